namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;
using Kiv;

// Maps that are described by a record made at run time.

/// <summary>A map that the player has built and kept on this device.</summary>
public sealed class LocalMap : BaseMap
{
    public override void SetData(Json obj)
    {
        Data = ObjectOf(obj["data"]);
        ReadPlayersMap(DefineType.LocalMap, obj, Data);
        Seed = Id;
    }
}

/// <summary>A map of the workshop.</summary>
public sealed class CustomMap : BaseMap
{
    public string No = "";
    public int Result;
    public DateTime Date;

    public override void SetData(Json obj)
    {
        Data = ObjectOf(obj["data"]);
        ReadPlayersMap(DefineType.CustomMap, obj, Data);
        No = ZipId = obj["map_no"].Text;
        Seed = Data["seed"].Int;
        Date = DateTools.GetDate(obj["version_time"].Int);
    }
}

/// <summary>The map of a room that players opened for friends.</summary>
public sealed class RoomMap : BaseMap
{
    public string No = "",
        Room = "";
    public int Result,
        PlayerNumber;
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

/// <summary>The map of a match that was made between strangers, or of its local rehearsal.</summary>
public sealed class MatchMap : BaseMap
{
    public new string MapId;
    public string Mode,
        No = "";
    public int Result,
        PlayerNumber;
    public DateTime Date;
    public bool Single;

    /// <summary>There is no room: the player tries the map out alone.</summary>
    public bool IsPreview;

    public MatchMap()
        : this("", "") { }

    public MatchMap(string mapId, string mode)
    {
        MapId = mapId;
        Mode = mode;
        Type = DefineType.MatchMap;
        Official = true;
        AiMode = AiMode.Custom;
    }

    public override void SetData(Json obj)
    {
        var mapInfo = obj["mapInfo"];
        Data = ObjectOf(obj["roomData"]);
        IsPreview = obj["id"].Text.Length == 0 || obj["id"].IsNull;
        Id = mapInfo["id"].Int;
        Name = mapInfo["name"].Text;
        No = ZipId = mapInfo["map_no"].Text;
        Category = mapInfo["classes"].Exists ? mapInfo["classes"].Text : "battle";
        Mode = mapInfo["mode"].Exists ? mapInfo["mode"].Text : "match";
        Date = mapInfo["version_time"].Exists ? DateTools.GetDate(mapInfo["version_time"].Int) : DateTools.GetNow();
        PlayerList = SeatsOf(Data);
        Seed = Data["seed"].Int;
        PlayerNumber = obj["playerData"].Count;
        if (!IsPreview)
            return;
        StatusShow = mapInfo["data"]["statusShow"].Flag;
        ViewShow = mapInfo["data"]["viewShow"].Flag;
    }

    /// <summary>Adds what the map's file says, once it is read.</summary>
    public void ApplyMapData(Json mapData)
    {
        Infinite = mapData["infinite"].Flag;
        OpenItem = mapData["openItem"].Flag;
        if (mapData["target"].Exists)
            Target = mapData["target"].Text;
        if (mapData["keyBuild"].Exists)
            KeyBuild = mapData["keyBuild"].Text;
        EndType = mapData["type"].Text == "defend" ? "score" : "time";
        if (PlayerList.Count == 0 && mapData["playerList"].Count > 0)
        {
            Data = mapData;
            PlayerList = mapData["playerList"];
            PlayerNumber = PlayerList.Count;
            Single = PlayerNumber < 2;
        }
        if (Seed == 0)
            Seed = mapData["seed"].Int;
        MapConfig ??= MapConfig.Parse(mapData["mapConfig"]);
        SetCard(mapData);
        SetItem(mapData);
        if (MapConfig is { RankRule: RankRule.BuildCount })
            EndType = "countdown";
    }
}

/// <summary>The raid of a castle.</summary>
public sealed class CastleMap : BaseMap
{
    public void SetCastleData(Json? data, string path)
    {
        this.path = path;
        Data = data is { IsObject: true } ? data : Json.Object();
        PlayerList = SeatsOf(Data);
        Seed = Data["seed"].Int;
        Type = DefineType.LocalMap;
        EndType = "time";
        Official = true;
    }
}
