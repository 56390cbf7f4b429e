namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>The material of each category of ground, by material set and key. Built once, from the settings.</summary>
public static class TerrainCategory
{
    private static Dictionary<(string Set, string Key), Material?>? _map;

    public static Material? GetMaterial(string? set, string? key) =>
        string.IsNullOrEmpty(key) ? null : (_map ??= Load()).GetValueOrDefault((set ?? "", key));

    public static bool HasMaterial(string? set, string? key) => GetMaterial(set, key) is not null;

    /// <summary>
    /// Gives everything below the object, hidden parts included, the category's material, if there is one.
    /// </summary>
    public static void Apply(string set, string key, SceneObject to)
    {
        if (HasMaterial(set, key))
            Apply(set, key, to.FindAll<MeshRenderer>());
    }

    public static void Apply(string set, string key, List<MeshRenderer> to)
    {
        if (GetMaterial(set, key) is not { } material)
            return;
        foreach (var renderer in to)
            renderer.Materials = [material];
    }

    private static Dictionary<(string, string), Material?> Load()
    {
        var map = new Dictionary<(string, string), Material?>();
        foreach (var entry in SettingsAsset.Load<TerrainCategorySettings>().materials)
        {
            if (entry is { key.Length: > 0 })
                map[(entry.set ?? "", entry.key)] = BuiltIn.Load<Material>(entry.material);
        }

        return map;
    }
}
