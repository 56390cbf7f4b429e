namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;
using Kiv;

/// <summary>The map of a room opened by a player.</summary>
public sealed class RoomMap : BaseMap
{
    public string No = "";
    public string Room = "";
    public int Result;
    public int PlayerNumber;
    public DateTime Date;
    public bool Single;

    /// <summary>A battle map of the game itself. Only maps of the workshop have the time of a version.</summary>
    public bool IsShipped;

    public override void SetData(Json obj)
    {
        var mapInfo = obj["mapInfo"];
        Data = ObjectOf(obj["roomData"]);
        ReadPlayersMap(DefineType.RoomMap, mapInfo, mapInfo["data"]);
        Room = obj["id"].Text;
        No = ZipId = mapInfo["map_no"].Text;
        Seed = Data["seed"].Int;
        Date = DateTools.GetDate(mapInfo["version_time"].Int);
        IsShipped = mapInfo["version_time"].Int == 0;
        PlayerNumber = obj["playerData"].Count;
    }
}
