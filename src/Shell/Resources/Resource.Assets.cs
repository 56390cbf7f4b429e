namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>Assets by short name, from any loaded bundle, else built in.</summary>
public static partial class Resource
{
    private static readonly Remembered<Texture> _textureMap = new("Texture/");
    private static readonly Remembered<SoundClip> _audioClipMap = new("Audio/");

    public static T? LoadAsset<T>(string name)
        where T : class => LoadAsset<T>(name, out _);

    public static T? Load<T>(string name)
        where T : class => LoadAsset<T>(name);

    public static Texture? GetTexture(string tag) => _textureMap.Get(tag);

    public static SoundClip? GetAudioClip(string tag) => _audioClipMap.Get(tag);

    public static TextAsset? GetOnlineLanguage(string language) => LoadAsset<TextAsset>("language/" + language);

    public static TextAsset? GetLocalLanguage(string language) => LoadAsset<TextAsset>("Language/" + language);

    public static TextAsset? GetData(string data, string? language = null) =>
        LoadAsset<TextAsset>(language is null ? "Data/" + data : $"Data/{language}/{data}");

    /// <summary>A built-in template.</summary>
    public static SceneObject? GetObject(string path) => BuiltIn.Load<SceneObject>(path);

    public static List<SceneObject> GetAllObject(string path) =>
        [
            .. Resources
                .NamesOf<SceneObject>()
                .Where(name => name.StartsWith(path.TrimEnd('/') + "/", StringComparison.OrdinalIgnoreCase))
                .Select(name => GetObject(name)!),
        ];

    private static T? LoadAsset<T>(string name, out Bundle? from)
        where T : class
    {
        from = null;
        if (AssetBundleStatus)
        {
            LogTools.Process("Load Assets {0}", [name]);
            foreach (var level in _levels)
            {
                if (level.Find(name.ToLowerInvariant()) is not var (bundle, asset))
                    continue;
                LogTools.Process("Resource Load {0}", [asset]);
                return (from = bundle).Load<T>(asset);
            }
            return BuiltIn.Load<T>(name);
        }
        foreach (var folder in _levels.SelectMany(level => level.Folders))
        {
            if ((BuiltIn.Load<T>($"Bundle/{folder}/{name}") ?? BuiltIn.Load<T>($"{folder}/{name}")) is { } found)
                return found;
        }

        if (BuiltIn.Load<T>(name) is { } builtIn)
            return builtIn;
        LogTools.Warn("Resource Load Local miss: " + name);
        return null;
    }

    /// <summary>Assets by tag; null for those that do not exist.</summary>
    private sealed class Remembered<T>(string folder)
        where T : class
    {
        private readonly Dictionary<string, (T? Asset, Bundle? From)> _known = [];

        public T? Get(string tag)
        {
            if (!_known.TryGetValue(tag, out var known))
                _known[tag] = known = (LoadAsset<T>(folder + tag, out var from), from);
            return known.Asset;
        }

        public void Drop(Bundle bundle)
        {
            foreach (var (tag, known) in _known)
            {
                if (known.From == bundle)
                    _known.Remove(tag);
            }
        }

        public void Clear() => _known.Clear();
    }
}
