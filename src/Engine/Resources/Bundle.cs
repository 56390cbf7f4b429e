namespace Hexmarch.Engine;

/// <summary>
/// An open content bundle with the assets loaded from it so far. It is reference-counted: requests for the same file
/// share it, and the last release closes it. Assets that are still in use stay alive.
/// </summary>
public sealed class Bundle
{
    private static readonly Dictionary<string, Bundle> _open = [];

    private readonly Dictionary<(Type, string), object> _assets = [];
    private readonly Dictionary<string, string> _names = new(StringComparer.OrdinalIgnoreCase);
    private readonly BundleFile _file;
    private readonly string _key;
    private int _holders = 1;

    private Bundle(string key, BundleFile file)
    {
        _key = key;
        _file = file;
        foreach (var asset in file.AssetNames)
        {
            _names.TryAdd(asset, asset);
            _names.TryAdd(Path.ChangeExtension(asset, null), asset);
        }
    }

    public string Name => _file.Name;
    public IReadOnlyList<string> Dependencies => _file.Dependencies;

    /// <summary>All assets, in the order of the file.</summary>
    public IReadOnlyCollection<string> AssetNames => _file.AssetNames;

    /// <summary>
    /// The scenes among them; <see cref="Scenes.Open"/> finds them by file name while the bundle is open.
    /// </summary>
    public IEnumerable<string> SceneNames =>
        AssetNames.Where(asset => asset.StartsWith("templates/scenes/", StringComparison.OrdinalIgnoreCase));

    public bool IsOpen => _holders > 0;

    public T? Load<T>(string asset)
        where T : class => (T?)Load(typeof(T), asset);

    /// <summary>
    /// The asset of this name, with or without its file's ending, the same one every time; none if the bundle has none.
    /// </summary>
    public object? Load(Type type, string asset)
    {
        if (!_names.TryGetValue(asset, out var name))
            return null;
        if (!_assets.TryGetValue((type, name), out var known))
            _assets[(type, name)] = known = Resources.Read(type, name, () => _file.Find(name)!);
        return known;
    }

    /// <summary>Releases the bundle; call it once for each request that returned it.</summary>
    public void Close()
    {
        if (_holders == 0 || --_holders > 0)
            return;
        _open.Remove(_key);
        _assets.Clear();
    }

    internal static Bundle? FindOpen(string key)
    {
        if (_open.GetValueOrDefault(key) is not { } bundle)
            return null;
        bundle._holders++;
        return bundle;
    }

    internal static Bundle Open(string key, BundleFile file) => FindOpen(key) ?? (_open[key] = new(key, file));

    internal static object? LoadFromOpen(Type type, string asset)
    {
        foreach (var bundle in _open.Values)
        {
            if (bundle.Load(type, asset) is { } found)
                return found;
        }

        return null;
    }
}
