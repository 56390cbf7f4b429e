namespace Hexmarch.Tests;

using Kiv;

public class StorageFormTests
{
    [Theory]
    [InlineData(0, false)]
    [InlineData(63, false)]
    [InlineData(64, true)]
    [InlineData(100_000, true)]
    public void DocumentsOf64BytesAndMoreArePacked(int length, bool compressed)
    {
        var document = Enumerable.Range(0, length).Select(i => (byte)(i % 7)).ToArray();
        if (length > 0)
            document[0] = 0xC4;
        var packed = PackedBytes.Pack(document);
        Assert.Equal(document, PackedBytes.Unpack(packed));
        Assert.Equal(compressed, !document.SequenceEqual(packed));
        if (!compressed)
            return;
        Assert.Equal(
            new byte[]
            {
                0xC9,
                (byte)((packed.Length - 6) >> 24),
                (byte)((packed.Length - 6) >> 16),
                (byte)((packed.Length - 6) >> 8),
                (byte)(packed.Length - 6),
                0x63,
                0xD2,
            },
            packed[..7]
        );
        Assert.Equal(length, System.Buffers.Binary.BinaryPrimitives.ReadInt32BigEndian(packed.AsSpan(7)));
    }

    [Fact]
    public void DamagedDocumentsAreRefusedWithoutALargeAllocation()
    {
        var packed = PackedBytes.Pack(new byte[5000]);
        for (var length = 1; length < packed.Length; length++)
            Assert.Throws<InvalidDataException>(() => PackedBytes.Unpack(packed[..length]));
        var huge = packed.ToArray();
        huge[7] = 0x1F;
        Assert.Throws<InvalidDataException>(() => PackedBytes.Unpack(huge));
    }

    [Fact]
    public void AMapRoundTripsToAnIdenticalFile()
    {
        var map = new SavedMap { ["v"] = [2], ["b"] = PackedBytes.Pack(new byte[500]) };
        var file = map.ToFile();
        var read = SavedMap.Read(file);
        Assert.Equal(map.Keys, read.Keys);
        Assert.Equal(map["b"], read["b"]);
        Assert.Equal(file, read.ToFile());
        DamagedAnywhereItIsReadOrRefused(file, damaged => SavedMap.Read(damaged));
    }

    [Fact]
    public void AStoreThatIsDamagedAnywhereIsReadOrRefused()
    {
        var store = new Dictionary<string, object?>
        {
            ["gold"] = 5,
            ["name"] = "Ada",
            ["maps"] = new object?[] { null, null, 7L, 0.5f, true },
        };
        DamagedAnywhereItIsReadOrRefused(FileTools.Serialize(store), damaged => FileTools.Deserialize(damaged));
    }

    private static void DamagedAnywhereItIsReadOrRefused(byte[] file, Action<byte[]> read)
    {
        for (var i = 0; i < file.Length; i++)
        {
            foreach (var letter in new byte[] { 0, 0xC0, 0xFF, (byte)(file[i] + 1) })
            {
                var damaged = file.ToArray();
                damaged[i] = letter;
                try
                {
                    read(damaged);
                }
                catch (InvalidDataException) { }
            }
            try
            {
                read(file[..i]);
            }
            catch (InvalidDataException) { }
        }
    }

    [Fact]
    public void ABundleRoundTripsAndATruncatedOneIsRefused()
    {
        var bundle = new BundleFile { Name = "Common", Dependencies = { "Base" } };
        bundle.Add("Build", [1, 2, 3]);
        bundle.Add("empty", []);
        var file = bundle.ToFile();

        var read = BundleFile.Read(file);
        Assert.Equal(("Common", "Base", 2), (read.Name, read.Dependencies.Single(), read.AssetNames.Count));
        Assert.Equal([1, 2, 3], read.Find("BUILD")!);
        Assert.Null(read.Find("troop"));
        for (var length = 0; length < file.Length; length++)
            Assert.Throws<InvalidDataException>(() => BundleFile.Read(file[..length]));
        DamagedAnywhereItIsReadOrRefused(file, damaged => BundleFile.Read(damaged));
    }
}
