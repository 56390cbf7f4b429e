namespace Game.Defines;

using Core;
using Core.Defines;
using Hexmarch;

/// <summary>
/// The tables straight from the folder that the content tool writes, for programs without a shell: tests, measurements,
/// matches among computer players. <c>ContentFiles.Use(); GameCoreManager.single.OnInit();</c>
/// </summary>
public static class ContentFiles
{
    public static void Use() => Use(Machine.ContentFolder);

    public static void Use(string folder)
    {
        var bundles = new List<BundleFile>();
        GameCoreManager.LoadBundle = (names, done) =>
        {
            bundles.AddRange(names.Select(name => BundleFile.Read(File.ReadAllBytes(FileOf(folder, name)))));
            done();
        };
        GameCoreManager.LoadAsset = name =>
            Asset(
                name,
                bundles.Select(bundle => bundle.Find($"{name}.bytes")).FirstOrDefault(bytes => bytes is not null)
            );
        BuiltIn.Source = (type, name) =>
            type == typeof(TextAsset)
                ? Asset(name, ReadIfThere($"{folder}/{name}.bytes") ?? ReadIfThere($"{folder}/{name}"))
            : ReadIfThere($"{folder}/settings/{name}.json") is { } settings ? SettingsFile.Read(type, settings)
            : null;
    }

    /// <summary>
    /// One table of a bundle by itself, without loading the game's. What its rows take from other tables is empty.
    /// </summary>
    public static List<T> ReadTable<T>(string folder, string bundle, string table)
        where T : DefineBase, new()
    {
        var bytes = BundleFile.Read(File.ReadAllBytes(FileOf(folder, bundle))).Find($"{table}.bytes");
        var module = new DefineModule();
        module.Register<T>(new TableFile(nameof(ContentFiles), table, bytes).Rows());
        return [.. module.GetAll<T>()];
    }

    private static string FileOf(string folder, string bundle) =>
        Directory
            .GetFiles($"{folder}/Namespace/{BundleManifest.PathOf("")}", $"{bundle.ToLowerInvariant()}_*")
            .Single();

    private static TextAsset? Asset(string name, byte[]? bytes) => bytes is null ? null : new(name, bytes);

    private static byte[]? ReadIfThere(string file) => File.Exists(file) ? File.ReadAllBytes(file) : null;
}
