namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>Materials by group and key, "DefaultRoad" and "Enemy".</summary>
public static class MaterialTools
{
    private static readonly LookUp<string, Material?> Table = new(
        from one in LoadSettings().MaterialGroups
        from item in one.list
        select (FormatKey(one.type, item.key), Load(item))
    );

    private static Material? Load(MaterialSettings.MaterialItem item)
    {
        var material = BuiltIn.Load<Material>(item.value);
        if (material is null || item.color is not { } colour)
            return material;
        var coloured = material.Copy();
        coloured.Colour = colour;
        coloured.SecondColour = colour;
        return coloured;
    }

    public static MaterialSettings LoadSettings() => SettingsAsset.Load<MaterialSettings>();

    public static string FormatKey(string type, string key) => $"{type}-{key}";

    public static Material? Get(string key) => Table.Get(key, null);

    public static Material? Get(string type, string key) => Get(FormatKey(type, key));
}

/// <summary>The sound of a click, a capture, a reward.</summary>
public static class SoundTools
{
    private static readonly LookUp<SoundType, SoundClip?> Table = new(
        LoadSettings().SoundItems.Select(item => (item.key, BuiltIn.Load<SoundClip>(item.value)))
    );

    public static SoundSettings LoadSettings() => SettingsAsset.Load<SoundSettings>();

    public static SoundClip? Get(SoundType type) => Table.Get(type, null);
}
