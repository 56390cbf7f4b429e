namespace Hexmarch.Tests;

using System.Formats.Nrbf;
using Kiv;

public sealed class FileToolsTests : IDisposable
{
    private static readonly object?[] Shared = ["both", null, 7];
    private static readonly Dictionary<string, object?> Store = new()
    {
        ["name"] = "阿尔法",
        ["gold"] = -12,
        ["ratio"] = 0.25f,
        ["done"] = true,
        ["stamp"] = 5_000_000_000L,
        ["nothing"] = null,
        ["list"] = new object?[] { Shared, "x", null, null, null, new object?[300], 1f },
        ["again"] = Shared,
    };

    private readonly string _folder = Directory.CreateTempSubdirectory("hexmarch").FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Fact]
    public void AStoreRoundTripsAndAStandardReaderAcceptsIt()
    {
        var file = At("a", "store");
        FileTools.SaveByteFile(file, [.. FileTools.Serialize(Store), 0, 0, 0], append: true);
        var back = FileTools.Deserialize(FileTools.LoadByteFile(file)!);
        Assert.Equal(Store, back);
        Assert.Same(back["again"], ((object?[])back["list"]!)[0]);

        var record = Assert.IsAssignableFrom<ClassRecord>(NrbfDecoder.Decode(File.OpenRead(file)));
        Assert.True(record.TypeNameMatches(typeof(System.Collections.Hashtable)));
        Assert.Equal(
            Store.Keys,
            ((SZArrayRecord<SerializationRecord>)record.GetArrayRecord("Keys")!)
                .GetArray()
                .Select(key => ((PrimitiveTypeRecord<string>)key!).Value)
        );
    }

    [Fact]
    public void ADamagedStoreIsRefusedWithoutALargeAllocation()
    {
        var file = FileTools.Serialize(Store);
        var before = GC.GetAllocatedBytesForCurrentThread();
        for (var length = 0; length < file.Length; length++)
            Assert.Throws<InvalidDataException>(() => FileTools.Deserialize(file[..length]));
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 50_000L * file.Length);

        // Any single wrong byte gives a table or a refusal, never another error.
        for (var i = 0; i < file.Length; i++)
        {
            foreach (var wrong in new byte[] { 0, 0x0D, 0x0E, 0x7F, 0xFF })
            {
                var damaged = file.ToArray();
                damaged[i] = wrong;
                try
                {
                    FileTools.Deserialize(damaged);
                }
                catch (InvalidDataException) { }
            }
        }
    }

    [Fact]
    public void ExistingFilesChangeOnlyWithTheAppendFlag()
    {
        FileTools.SaveFile(At("t"), "one", append: false);
        FileTools.SaveFile(At("t"), "kept out", append: false);
        FileTools.SaveFile(At("t"), "two", append: true);
        Assert.Equal(["one", "two"], FileTools.LoadFile(At("t"))!);

        FileTools.SaveByteFile(At("b", "f"), new byte[1500], append: false);
        FileTools.SaveByteFile(At("b", "f"), [1], append: false);
        FileTools.SaveByteFile(At("b", "c", "g"), new byte[1500], append: true);
        Assert.Equal(2, FileTools.AllFileSize(At("b")));
        FileTools.SaveByteFile(At("b", "f"), [1, 2], append: true);
        Assert.Equal([1, 2], FileTools.LoadByteFile(At("b", "f"))!);
        Assert.Equal(1, FileTools.FileSize(At("b", "c") + "/", "g"));

        using var log = new LogCapture();
        Assert.Null(FileTools.LoadByteFile(At("none")));
        Assert.Null(FileTools.LoadFile(At("none")));
        Assert.Single(log.Lines);
        Errors.Expect("a file cannot be read");
    }

    [Fact]
    public void AMovedFolderReplacesItsDestinationButNeverItself()
    {
        Write("from/a", "from/sub/b", "to/old");
        var seen = new List<string>();
        FileTools.CopyFile(At("from"), At("copy"));
        FileTools.MoveFile(At("from"), At("to"), entry => seen.Add(Path.GetFileName(entry)));
        Assert.Equal(["a", "sub"], seen.Order());
        Assert.Equal(["copy/a", "copy/sub/b", "to/a", "to/sub/b"], Files());

        foreach (var (source, dest) in new[] { ("to", "to"), ("to", "to/sub"), ("to/sub", "to"), ("to/a", "to/./a") })
        {
            Assert.Throws<IOException>(() => FileTools.MoveFile(At(source), At(dest)));
            Assert.Throws<IOException>(() => FileTools.CopyFile(At(source), At(dest)));
        }
        FileTools.MoveFile(At("copy", "a"), At("to", "new", "a"));
        Assert.Equal(["copy/sub/b", "to/a", "to/new/a", "to/sub/b"], Files());
    }

    private string At(params string[] parts) => Path.Combine([_folder, .. parts]);

    private void Write(params string[] files)
    {
        foreach (var file in files)
            FileTools.SaveByteFile(At(file), [1], append: true);
    }

    private IEnumerable<string> Files() =>
        Directory
            .GetFiles(_folder, "*", SearchOption.AllDirectories)
            .Select(file => Path.GetRelativePath(_folder, file))
            .Order(StringComparer.Ordinal);
}
