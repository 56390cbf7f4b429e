namespace Kiv;

using Hexmarch;

/// <summary>
/// Encodes a terrain piece's material set and category as the number that maps store: set index times 256 plus category
/// index, both counted from 1. 0 means no category.
/// </summary>
public static class TerrainCategoryTools
{
    public const int KeyBits = 8;
    public const int KeyMask = (1 << KeyBits) - 1;

    /// <summary>The version of the terrain in a saved map.</summary>
    public const int MapFormatVersion = 2;

    private static readonly List<string> _setList = [];
    private static readonly List<string> _keyList = [];

    static TerrainCategoryTools()
    {
        var materials = BuiltIn.Load<TerrainCategorySettings>(nameof(TerrainCategorySettings))?.materials;
        if (materials is null)
        {
            PlatformLog.Error("[CatTools] Init EMPTY (Settings or materials null)");
            return;
        }
        foreach (var material in materials)
        {
            if (material is null)
                continue;
            if (!string.IsNullOrEmpty(material.set) && !_setList.Contains(material.set))
                _setList.Add(material.set);
            if (!string.IsNullOrEmpty(material.key) && !_keyList.Contains(material.key))
                _keyList.Add(material.key);
        }
    }

    /// <summary>0 when either name is empty or unknown.</summary>
    public static int Encode(string? set, string? key)
    {
        var s = IndexOf(_setList, set);
        var k = IndexOf(_keyList, key);
        return s < 0 || k < 0 ? 0 : ((s + 1) << KeyBits) + k + 1;
    }

    /// <summary>Returns two empty strings for an unknown code, such as one from a newer list.</summary>
    public static (string Set, string Key) Decode(int code)
    {
        var s = code >> KeyBits;
        var k = code & KeyMask;
        return s <= 0 || k == 0 || s > _setList.Count || k > _keyList.Count
            ? ("", "")
            : (_setList[s - 1], _keyList[k - 1]);
    }

    private static int IndexOf(List<string> list, string? name) => string.IsNullOrEmpty(name) ? -1 : list.IndexOf(name);
}

/// <summary>Converts between road type names and the number that maps store: the index in the settings' list.</summary>
public static class TerrainRoadTypeTools
{
    private static readonly string[] list = [.. LoadSettings().roads];

    /// <summary>-1 for an unknown or empty name.</summary>
    public static int Get(string key) => key.Length == 0 ? -1 : Array.IndexOf(list, key);

    public static int[] Get(string[] keys) => Array.ConvertAll(keys, Get);

    /// <summary>Empty for an index that is out of range, such as one from a newer map.</summary>
    public static string Get(int index) => index >= 0 && index < list.Length ? list[index] : "";

    public static string[] List() => list;

    public static TerrainRoadTypeSettings LoadSettings() => SettingsAsset.Load<TerrainRoadTypeSettings>();
}
