namespace Kiv;

using System.Globalization;
using System.Numerics;
using Hexmarch;

// What settings records answer: each is read at the first question and never again.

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

/// <summary>Where the figures of a troop stand around its middle.</summary>
public static class FormationTools
{
    private static readonly LookUp<string, List<Vector2>> Table = new(
        LoadSettings().formationItems.Select(item => (item.key, item.values))
    );

    public static FormationSettings LoadSettings() => SettingsAsset.Load<FormationSettings>();

    public static List<Vector2> Get(int key, float radius) =>
        [.. Table.Get(key.ToString(CultureInfo.InvariantCulture), []).Select(place => place * radius)];
}

/// <summary>Other texts and sprites in place of those that the tables name.</summary>
public static class ReplaceTools
{
    private static readonly LookUp<string, string> Table = new(
        LoadSettings().replaceItems.Select(item => (item.key, item.value))
    );

    public static ReplaceSettings LoadSettings() => SettingsAsset.Load<ReplaceSettings>();

    public static string Get(string key) => Table.Get(key, "");

    public static string GetSprite(string type, string id) => Get($"{type}|{id}");
}

public static class BuffTools
{
    private static readonly LookUp<string, string> Table = new(
        LoadSettings().buffItems.Select(item => (item.key, item.type))
    );

    public static BuffSettings LoadSettings() => SettingsAsset.Load<BuffSettings>();

    public static string Get(string key) => Table.Get(key, "");
}

/// <summary>The tags by which players describe their maps.</summary>
public static class MapTagTools
{
    private static readonly LookUp<string, MapTagSettings.TagItem> Table = new(
        LoadSettings().TagItems.Select(item => (item.id, item))
    );

    public static MapTagSettings LoadSettings() => SettingsAsset.Load<MapTagSettings>();

    public static MapTagSettings.TagItem Get(string id) => Table.Get(id, new());

    public static Json GetAll() =>
        Json.List(
            LoadSettings()
                .TagItems.Select(item =>
                    Json.Object().With("id", item.id).With("label", item.label).With("show", item.show)
                )
        );
}
