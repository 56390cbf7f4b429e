namespace project.game.page;

using Hexmarch;
using Kiv;

/// <summary>The records of maps that the workshop's server sends.</summary>
public static class WorkshopMaps
{
    /// <summary>The maps that this version of the game can play.</summary>
    public static Json FilterByVersion(Json arr) => Json.List(arr.Where(IsPlayable));

    /// <summary>
    /// The version comes from another client and may be any text. An invalid one counts as not playable.
    /// </summary>
    public static bool IsPlayable(Json map)
    {
        if (map["app_version"] is not { Exists: true, Text: { Length: > 0 } version })
            return true;
        var isVersion = version.Split('.').All(part => int.TryParse(part, out _));
        return isVersion && MathTools.CompareVersion(version, GameCenter.GetVersion());
    }

    /// <summary>Gives each map the labels of its tags.</summary>
    public static Json WithTagNames(Json maps)
    {
        foreach (var map in maps.Where(map => map.IsObject))
        {
            var tags = map["tags"].Select(id => MapTagTools.Get(id.Text)).Where(tag => tag.show);
            map[WorkshopLists.TAG_NAMES] = Json.List(
                tags.Select(tag => (Json)tag.label).DistinctBy(label => label.Text)
            );
        }
        return maps;
    }
}
