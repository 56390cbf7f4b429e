namespace Hexmarch.Engine;

/// <summary>
/// The resources that come with the program, by name without regard to case: files of folders and bundles, read once
/// into what the caller asks for and shared by all. <see cref="BuiltIn"/> hands them to the lower layers.
/// </summary>
public static class Resources
{
    private static readonly Dictionary<string, (string Path, Func<byte[]> Read)> _files = new(
        StringComparer.OrdinalIgnoreCase
    );
    private static readonly HashSet<string> _folders = [];
    private static readonly Dictionary<Type, Kind> _kinds = [];
    private static readonly Dictionary<(Type, string), object> _loaded = [];

    static Resources()
    {
        Know("", (name, bytes) => new TextAsset(name, bytes));
        Know("", (_, bytes) => Texture.Read(bytes)!);
        Know("materials", (_, bytes) => SettingsFile.Read<Material>(bytes));
        _kinds[typeof(SoundClip)] = new("sounds", (name, readFile) => new SoundClip(name, readFile));
        Know("styles", (name, bytes) => Documents.StyleSheet.Read(name, TextOf(bytes)));
        Know("documents", (name, bytes) => Documents.DocumentTemplate.Read(name, TextOf(bytes)));
        Know("widgets", (name, bytes) => new WidgetFile(name, TextOf(bytes)));
        Know("templates", (name, bytes) => TemplateReader.Read(name, TextOf(bytes)));
    }

    /// <summary>
    /// Makes the files below this folder known, by their path in it. What is known already stays. The start lists it once
    /// for the first scenes and once for the shell, so a second call does nothing.
    /// </summary>
    public static void AddFolder(string folder)
    {
        if (_folders.Add(folder))
            ListFolder(folder);
        BuiltIn.Source = Load;
    }

    public static void AddBundle(BundleFile bundle)
    {
        foreach (var asset in bundle.AssetNames)
            Add(asset, () => bundle.Find(asset)!);
        BuiltIn.Source = Load;
    }

    /// <summary>
    /// Registers a kind of resource: its files lie in this folder, and <paramref name="read"/> turns a file's name and
    /// bytes into one.
    /// </summary>
    public static void Know<T>(string folder, Func<string, byte[], T> read)
        where T : class => _kinds[typeof(T)] = new(folder, (name, readFile) => read(name, readFile()));

    public static T? Load<T>(string name)
        where T : class => (T?)Load(typeof(T), name);

    /// <summary>None where there is no such file, neither here nor in an open <see cref="Bundle"/>.</summary>
    public static object? Load(Type type, string name)
    {
        var path =
            _kinds.TryGetValue(type, out var kind) && kind.Folder == "" ? name : $"{kind?.Folder ?? "settings"}/{name}";
        if (!_files.TryGetValue(path, out var file))
            return Bundle.LoadFromOpen(type, path);
        if (!_loaded.TryGetValue((type, file.Path), out var known))
            _loaded[(type, file.Path)] = known = Read(type, file.Path, file.Read);
        return known;
    }

    /// <summary>Unregistered types are read as settings records.</summary>
    internal static object Read(Type type, string path, Func<byte[]> readFile) =>
        _kinds.TryGetValue(type, out var kind) ? kind.Read(path, readFile) : SettingsFile.Read(type, readFile());

    /// <summary>Names of all resources of this kind, for suggestions and for checks that load every file.</summary>
    public static IEnumerable<string> NamesOf<T>()
        where T : class
    {
        var folder = _kinds[typeof(T)].Folder;
        return _files
            .Keys.Where(name => name.StartsWith(folder, StringComparison.OrdinalIgnoreCase) && !Path.HasExtension(name))
            .Select(name => name[folder.Length..].TrimStart('/'));
    }

    /// <summary>
    /// Reads templates, styles, documents and texts again when they are next asked for, and finds new files. Pictures,
    /// sounds and materials stay as they are.
    /// </summary>
    public static void ReadTextsAgain(string folder)
    {
        Type[] texts =
        [
            typeof(SceneObject),
            typeof(WidgetFile),
            typeof(Documents.DocumentTemplate),
            typeof(Documents.StyleSheet),
            typeof(TextAsset),
        ];
        foreach (var key in _loaded.Keys.Where(key => texts.Contains(key.Item1)).ToList())
            _loaded.Remove(key);
        ListFolder(folder);
    }

    /// <summary>Removes a resource from the cache. False when it is not there, because it comes from a bundle.</summary>
    internal static bool Forget(object resource) =>
        _loaded.FirstOrDefault(known => known.Value == resource) is { Value: not null } known
        && _loaded.Remove(known.Key);

    /// <summary>Forgets all files and what was read from them.</summary>
    public static void Clear()
    {
        _files.Clear();
        _folders.Clear();
        _loaded.Clear();
    }

    private static void ListFolder(string folder)
    {
        foreach (
            var file in Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories).Order(StringComparer.Ordinal)
        )
        {
            Add(Path.GetRelativePath(folder, file).Replace('\\', '/'), () => File.ReadAllBytes(file));
        }
    }

    private static void Add(string path, Func<byte[]> read)
    {
        _files.TryAdd(path, (path, read));
        _files.TryAdd(Path.ChangeExtension(path, null), (path, read));
        // Documents lie in a folder for each feature, but are known by their own name.
        if (path.StartsWith("documents/", StringComparison.OrdinalIgnoreCase))
            _files.TryAdd($"documents/{Path.GetFileNameWithoutExtension(path)}", (path, read));
    }

    /// <summary>Some editors begin a file with a byte order mark.</summary>
    private static string TextOf(byte[] bytes) => new StreamReader(new MemoryStream(bytes)).ReadToEnd();

    private sealed record Kind(string Folder, Func<string, Func<byte[]>, object> Read);
}
