namespace project.game.component;

using Game;
using Hexmarch;
using project.game.define;
using project.game.request;

/// <summary>
/// The battle maps that come with the game, with the records that a room is made from. Every copy has them, so a room
/// on one of them needs no workshop.
/// </summary>
public static class ShippedMaps
{
    /// <summary>In the record of such a map: the path of its file on this device, for its picture.</summary>
    public const string File = "mapFile";

    /// <summary>The smallest first.</summary>
    public static Json All() =>
        Json.List(
            Directory
                .EnumerateFiles(Global.MatchMapWithId("").TrimEnd('/'))
                .Select(file => Path.GetFileName(file))
                .Order(StringComparer.Ordinal)
                .Select(Read)
        );

    private static Json Read(string no)
    {
        var file = MapArchive.Read(Global.MatchMapWithId(no));
        var map = Json.Object()
            .With(CustomMapInfo.No, no)
            .With(CustomMapInfo.Category, "battle")
            .With(CustomMapInfo.Type, "battle")
            .With(CustomMapInfo.Data, Json.Parse(PackedBytes.Read<string>(file["data"])))
            .With(File, Global.MatchMapWithId(no));
        CustomMapInfo.Refresh(map);
        MapRequest.TranslateName(map);
        return map;
    }
}
