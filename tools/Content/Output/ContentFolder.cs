namespace Hexmarch.Content;

using System.Text;

/// <summary>
/// Writes the folder that the game loads its content from. Files that have not changed are left alone, and what is no
/// longer part of the content disappears.
/// </summary>
public sealed class ContentFolder(string folder)
{
    private readonly HashSet<string> _written = [];

    public void Write(ContentBuild build)
    {
        var package = BundleManifest.Pack([
            build.Bundle("Common"),
            build.Bundle("LocalData"),
            build.Bundle("OnlineData"),
        ]);
        foreach (var (path, bytes) in package)
            Write($"Namespace/{path}", bytes);
        WriteManifests(build.Folder, package.Values.Sum(bytes => bytes.Length));
        foreach (var form in TableForms.All.Where(form => form.BuiltIn))
            Write($"Bundle/{form.Bundle}/{form.Name}.bytes", build.Made[form.Name]);
        Write("Language/Chinese.txt", build.Words.LocalFile(english: false));
        Write("Language/English.txt", build.Words.LocalFile(english: true));
        WriteSounds(build);
        foreach (var (name, settings) in build.Settings)
            Write($"settings/{name}.json", settings);

        // Fonts are part of the engine. Everything else is loaded as it is written; the files of maps lie in folders of
        // their own, where the game looks for them.
        foreach (
            var part in Directory
                .EnumerateDirectories(build.Folder)
                .Where(part => Path.GetFileName(part) is not ("tables" or "texts" or "fonts"))
        )
        {
            Copy(part, Path.GetFileName(part) == "maps" ? "" : Path.GetFileName(part));
        }

        RemoveTheRest();
    }

    /// <summary>The content's version is the moment of its last change.</summary>
    private void WriteManifests(string source, int size)
    {
        var changed = Directory.EnumerateFiles(source, "*", SearchOption.AllDirectories).Max(File.GetLastWriteTimeUtc);
        var program = Json.Object()
            .With("version", $"{changed:yyyyMMddHHmmss}")
            .With("date", $"{changed:yyyy-MM-dd HH:mm:ss}");
        Write("manifest.json", program);
        Write(
            "manifest_namespace.json",
            Json.Object().With("main", program.Copy().With("size", size).With("local", true))
        );
    }

    /// <summary>
    /// Synthesis is slow, so a sound file is kept while neither its notes nor this tool have changed.
    /// </summary>
    private void WriteSounds(ContentBuild build)
    {
        if (build.Sounds.Count == 0)
            return;
        var changed = Directory
            .EnumerateFiles(Path.Combine(build.Folder, "sounds"))
            .Append(typeof(Tune).Assembly.Location)
            .Max(File.GetLastWriteTimeUtc);
        var old = build
            .Sounds.Select(sound => (File: Place($"sounds/{sound.Key}.wav"), Tune: sound.Value))
            .Where(sound => File.GetLastWriteTimeUtc(sound.File) < changed)
            .ToArray();
        Directory.CreateDirectory(Path.Combine(folder, "sounds"));
        Parallel.ForEach(old, sound => File.WriteAllBytes(sound.File, WaveFile.Write(sound.Tune.Play())));
    }

    private void Copy(string from, string to)
    {
        foreach (var file in Directory.EnumerateFiles(from, "*", SearchOption.AllDirectories))
        {
            var name = Path.Combine(to, Path.GetRelativePath(from, file));
            var source = new FileInfo(file);
            var target = new FileInfo(Place(name));
            if (target.Exists && target.Length == source.Length && target.LastWriteTimeUtc == source.LastWriteTimeUtc)
                continue;
            target.Directory!.Create();
            source.CopyTo(target.FullName, overwrite: true);
        }
    }

    private void Write(string name, Json record) => Write(name, Encoding.UTF8.GetBytes(record.ToReadableString()));

    private void Write(string name, byte[] bytes)
    {
        var file = Place(name);
        if (File.Exists(file) && File.ReadAllBytes(file).AsSpan().SequenceEqual(bytes))
            return;
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllBytes(file, bytes);
    }

    private string Place(string name)
    {
        var file = Path.GetFullPath(Path.Combine(folder, name));
        _written.Add(file);
        return file;
    }

    private void RemoveTheRest()
    {
        foreach (var file in Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories))
        {
            if (!_written.Contains(Path.GetFullPath(file)))
                File.Delete(file);
        }
    }
}
