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
        Data = obj["data"].IsObject ? obj["data"] : Json.Object();
        Id = Seed = obj["id"].Int;
        Name = obj["name"].Text;
        Category = obj["classes"].Text;
        OpenItem = Data["openItem"].Flag;
        Type = DefineType.LocalMap;
        Official = true;
        ReadShow(Data);
        ReadEnd(obj["type"].Text, Data);
        SetCard(Data);
        SetItem(Data);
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
        Data = obj["data"].IsObject ? obj["data"] : Json.Object();
        Id = obj["id"].Int;
        Name = obj["name"].Text;
        No = ZipId = obj["map_no"].Text;
        Category = obj["classes"].Text;
        Seed = Data["seed"].Int;
        Date = DateTools.GetDate(obj["version_time"].Int);
        OpenItem = Data["openItem"].Flag;
        Type = DefineType.CustomMap;
        Official = true;
        ReadShow(Data);
        ReadEnd(obj["type"].Text, Data);
        SetCard(Data);
        SetItem(Data);
    }
}

/// <summary>The map of a room that players opened for friends.</summary>
public sealed class RoomMap : BaseMap
{
    public string No = "", Room = "";
    public int Result, PlayerNumber;
    public DateTime Date;
    public bool Single;

    public override void SetData(Json obj)
    {
        var mapInfo = obj["mapInfo"];
        var mapData = mapInfo["data"];
        Data = obj["roomData"].IsObject ? obj["roomData"] : Json.Object();
        Room = obj["id"].Text;
        Id = mapInfo["id"].Int;
        Name = mapInfo["name"].Text;
        No = ZipId = mapInfo["map_no"].Text;
        Category = mapInfo["classes"].Text;
        Seed = Data["seed"].Int;
        Date = DateTools.GetDate(mapInfo["version_time"].Int);
        OpenItem = mapData["openItem"].Flag;
        PlayerNumber = obj["playerData"].Count;
        Type = DefineType.RoomMap;
        Official = true;
        ReadShow(Data);
        ReadEnd(mapInfo["type"].Text, mapData);
        // Rules that came with the choice of the map count more than the map's own.
        MapConfig ??= MapConfig.Parse(mapData["mapConfig"]);
        SetCard(mapData);
        SetItem(mapData);
    }
}

/// <summary>The map of a match that was made between strangers, or of its local rehearsal.</summary>
public sealed class MatchMap : BaseMap
{
    public new string MapId;
    public string Mode, No = "";
    public int Result, PlayerNumber;
    public DateTime Date;
    public bool Single;

    /// <summary>There is no room: the player tries the map out alone.</summary>
    public bool IsPreview;

    public MatchMap() : this("", "") { }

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
        Data = obj["roomData"].IsObject ? obj["roomData"] : Json.Object();
        IsPreview = obj["id"].Text.Length == 0 || obj["id"].IsNull;
        Id = mapInfo["id"].Int;
        Name = mapInfo["name"].Text;
        No = ZipId = mapInfo["map_no"].Text;
        Category = mapInfo["classes"].Exists ? mapInfo["classes"].Text : "battle";
        Mode = mapInfo["mode"].Exists ? mapInfo["mode"].Text : "match";
        Date = mapInfo["version_time"].Exists ? DateTools.GetDate(mapInfo["version_time"].Int) : DateTools.GetNow();
        PlayerList = Data["playerList"].IsList ? Data["playerList"] : Json.List();
        Seed = Data["seed"].Int;
        PlayerNumber = obj["playerData"].Count;
        if (!IsPreview) return;
        StatusShow = mapInfo["data"]["statusShow"].Flag;
        ViewShow = mapInfo["data"]["viewShow"].Flag;
    }

    /// <summary>Adds what the map's file says, once it is read.</summary>
    public void ApplyMapData(Json mapData)
    {
        Infinite = mapData["infinite"].Flag;
        OpenItem = mapData["openItem"].Flag;
        if (mapData["target"].Exists) Target = mapData["target"].Text;
        if (mapData["keyBuild"].Exists) KeyBuild = mapData["keyBuild"].Text;
        EndType = mapData["type"].Text == "defend" ? "score" : "time";
        if (PlayerList.Count == 0 && mapData["playerList"].Count > 0)
        {
            Data = mapData;
            PlayerList = mapData["playerList"];
            PlayerNumber = PlayerList.Count;
            Single = PlayerNumber < 2;
        }
        if (Seed == 0) Seed = mapData["seed"].Int;
        MapConfig ??= MapConfig.Parse(mapData["mapConfig"]);
        SetCard(mapData);
        SetItem(mapData);
        if (MapConfig is { RankRule: RankRule.BuildCount }) EndType = "countdown";
    }
}

/// <summary>The raid of a castle.</summary>
public sealed class CastleMap : BaseMap
{
    public void SetCastleData(Json? data, string path)
    {
        this.path = path;
        Data = data is { IsObject: true } ? data : Json.Object();
        PlayerList = Data["playerList"].IsList ? Data["playerList"] : Json.List();
        Seed = Data["seed"].Int;
        Type = DefineType.LocalMap;
        EndType = "time";
        Official = true;
    }
}

public abstract partial class BaseMap
{
    private protected void ReadShow(Json data)
    {
        StatusShow = data["statusShow"].Flag;
        ViewShow = data["viewShow"].Flag;
        Infinite = data["infinite"].Flag;
        PlayerList = data["playerList"].IsList ? data["playerList"] : Json.List();
    }

    /// <summary>A map to defend is won by score, one to fight for by taking its target, every other one by time.</summary>
    private protected void ReadEnd(string type, Json data)
    {
        EndType = type == "defend" ? "score" : "time";
        if (type == "fight") Target = data["target"].Text;
    }
}
