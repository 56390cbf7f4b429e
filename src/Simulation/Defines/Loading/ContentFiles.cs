/*
 * Points the static loading hooks at a content folder on disk. Use must run before
 * GameCoreManager.OnInit, because OnInit calls LoadBundle at once. ReadTable needs neither: it
 * reads one table into a module of its own.
 */
namespace Game.Defines;

using Core;
using Core.Defines;
using Hexmarch;

/// <summary>
/// Loads the tables directly from the content tool's output folder, for programs without a shell: tests, benchmarks and
/// the match tool. Usage: <c>ContentFiles.Use(); GameCoreManager.single.OnInit();</c>
/// </summary>
public static class ContentFiles
{
    public static void Use() => Use(Machine.ContentFolder);

    public static void Use(string folder)
    {
        // Shared by the two hooks below: LoadBundle fills it and LoadAsset searches it.
        var bundles = new List<BundleFile>();
        GameCoreManager.LoadBundle = (names, done) =>
        {
            // All files are read before done runs, since done starts the table loading that
            // searches the list.
            bundles.AddRange(names.Select(name => BundleFile.Read(File.ReadAllBytes(FileOf(folder, name)))));
            done();
        };
        // The first bundle in load order that has the file wins.
        GameCoreManager.LoadAsset = name =>
            Asset(
                name,
                bundles.Select(bundle => bundle.Find($"{name}.bytes")).FirstOrDefault(bytes => bytes is not null)
            );
        // Text assets try the name with ".bytes" first, then the bare name. Other types come from
        // a settings JSON file, or are null.
        BuiltIn.Source = (type, name) =>
            type == typeof(TextAsset)
                ? Asset(name, ReadIfExists($"{folder}/{name}.bytes") ?? ReadIfExists($"{folder}/{name}"))
            : ReadIfExists($"{folder}/settings/{name}.json") is { } settings ? SettingsFile.Read(type, settings)
            : null;
    }

    /// <summary>Reads a single table of a bundle. References to other tables stay unresolved.</summary>
    public static List<T> ReadTable<T>(string folder, string bundle, string table)
        where T : DefineBase, new()
    {
        var bytes = BundleFile.Read(File.ReadAllBytes(FileOf(folder, bundle))).Find($"{table}.bytes");
        var module = new DefineModule();
        module.Register<T>(new TableFile(nameof(ContentFiles), table, bytes).Rows());
        return [.. module.GetAll<T>()];
    }

    /// <summary>
    /// File names carry a suffix after the underscore, so "LocalData" is sought as "localdata_*".
    /// Single throws unless exactly one file matches.
    /// </summary>
    private static string FileOf(string folder, string bundle) =>
        Directory
            .GetFiles($"{folder}/Namespace/{BundleManifest.PathOf("")}", $"{bundle.ToLowerInvariant()}_*")
            .Single();

    private static TextAsset? Asset(string name, byte[]? bytes) => bytes is null ? null : new(name, bytes);

    private static byte[]? ReadIfExists(string file) => File.Exists(file) ? File.ReadAllBytes(file) : null;
}
