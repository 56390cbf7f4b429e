namespace Kiv;

using Hexmarch;

/// <summary>Colours by group and key, "Player" and "Player1"; black where there is none.</summary>
public static class ColorTools
{
    private static readonly LookUp<string, Colour> Table = new(
        from one in LoadSettings().ColorGroups
        from item in one.list
        select (FormatKey(one.type, item.key), item.value)
    );

    public static ColorSettings LoadSettings() => SettingsAsset.Load<ColorSettings>();

    public static string FormatKey(string type, string key) => $"{type}-{key}";

    public static Colour Get(string key) => Table.Get(key, Colour.Black);

    public static Colour Get(string type, string key) => Get(FormatKey(type, key));
}
