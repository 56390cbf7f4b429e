namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;
using Kiv;

/// <summary>The map of a room that players opened for friends.</summary>
public sealed class RoomMap : BaseMap
{
    public string No = "";
    public string Room = "";
    public int Result;
    public int PlayerNumber;
    public DateTime Date;
    public bool Single;

    public override void SetData(Json obj)
    {
        var mapInfo = obj["mapInfo"];
        Data = ObjectOf(obj["roomData"]);
        // Rules that came with the choice of the map count more than the map's own.
        MapConfig ??= MapConfig.Parse(mapInfo["data"]["mapConfig"]);
        ReadPlayersMap(DefineType.RoomMap, mapInfo, mapInfo["data"]);
        Room = obj["id"].Text;
        No = ZipId = mapInfo["map_no"].Text;
        Seed = Data["seed"].Int;
        Date = DateTools.GetDate(mapInfo["version_time"].Int);
        PlayerNumber = obj["playerData"].Count;
    }
}
