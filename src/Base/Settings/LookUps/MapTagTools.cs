/*
 * Serves map tags from the MapTagSettings record in two ways: single tags by id from a table
 * filled once, and the whole list as JSON from a record loaded at each call.
 */
namespace Kiv;

using Hexmarch;

/// <summary>The tags by which players describe their maps.</summary>
public static class MapTagTools
{
    private static readonly LookUp<string, MapTagSettings.TagItem> Table = new(
        LoadSettings().TagItems.Select(item => (item.id, item))
    );

    public static MapTagSettings LoadSettings() => SettingsAsset.Load<MapTagSettings>();

    /// <summary>
    /// An unknown id gives a new default item, not null.
    /// </summary>
    public static MapTagSettings.TagItem Get(string id) => Table.Get(id, new());

    public static Json GetAll() =>
        Json.List(
            LoadSettings()
                .TagItems.Select(item =>
                    Json.Object().With("id", item.id).With("label", item.label).With("show", item.show)
                )
        );
}
