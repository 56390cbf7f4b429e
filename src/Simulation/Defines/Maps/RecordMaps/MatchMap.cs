/*
 * Describes a matchmaking match in two stages. SetData reads the room's record, or a preview's,
 * and ApplyMapData later fills the gaps from the map's file. OfRoom wraps the first stage and lays
 * the rules of the matching mode over it. Because the second stage mostly fills what is still
 * empty, seats, seed and rules from the room or mode take precedence over the file's.
 */
namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;
using Kiv;

/// <summary>The map of a matchmaking match, or of its offline preview.</summary>
public sealed class MatchMap : BaseMap
{
    /// <summary>
    /// Hides the int field of BaseMap: code holding a BaseMap reference sees that other field, not
    /// this text.
    /// </summary>
    public new string MapId;
    public string Mode;
    public string No = "";
    public int Result;
    public int PlayerNumber;
    public DateTime Date;
    public bool Single;

    /// <summary>The record has no room: the player previews the map offline.</summary>
    public bool IsPreview;

    public override int FrameDelay => 6000;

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

    /// <summary>
    /// Builds the map from a room's record and the rules of its mode. Used by clients and the room host.
    /// </summary>
    public static MatchMap OfRoom(Json room)
    {
        var tables = GameCoreManager.single;
        var map = tables.DefineModule!.Make<MatchMap>();
        // SetData gets a copy, so that changes to the map's data do not reach the caller's room
        // record.
        map.SetData(room.Copy());
        map.path = Global.MatchMapWithId(map.No);
        if (room["mapInfo"]["data"] is { IsObject: true } data)
        {
            map.StatusShow = data["statusShow"].Flag;
            map.ViewShow = data["viewShow"].Flag;
        }
        if (tables.GetMatchMap(map.Id) is not { } mode)
            return map;
        // The mode's rules win here, and ApplyMapData parses the file's rules only while MapConfig
        // is null, so they cannot replace these.
        map.MapConfig = mode.MapConfig ?? map.MapConfig;
        if (mode.TimeOut >= 1)
            map.TimeOut = mode.TimeOut;
        return map;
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
        // For a real room the two display flags are left to OfRoom, which sets them only if the
        // map's data is an object.
        if (!IsPreview)
            return;
        StatusShow = mapInfo["data"]["statusShow"].Flag;
        ViewShow = mapInfo["data"]["viewShow"].Flag;
    }

    /// <summary>Applies the data of the map's file once it has been read.</summary>
    public void ApplyMapData(Json mapData)
    {
        Infinite = mapData["infinite"].Flag;
        OpenItem = mapData["openItem"].Flag;
        if (mapData["target"].Exists)
            Target = mapData["target"].Text;
        if (mapData["keyBuild"].Exists)
            KeyBuild = mapData["keyBuild"].Text;
        EndType = mapData["type"].Text == "defend" ? "score" : "time";
        // The file's seats count only if the record brought none. Data changes along with them, so
        // both stem from the same record; one seat makes the match Single, two do not.
        if (PlayerList.Count == 0 && mapData["playerList"].Count > 0)
        {
            Data = mapData;
            PlayerList = mapData["playerList"];
            PlayerNumber = PlayerList.Count;
            Single = PlayerNumber < 2;
        }
        // A seed of 0 counts as not set.
        if (Seed == 0)
            Seed = mapData["seed"].Int;
        MapConfig ??= MapConfig.Parse(mapData["mapConfig"]);
        SetCard(mapData);
        SetItem(mapData);
        // Must follow the parsing of MapConfig above. It overrides the earlier choice: a "defend"
        // map ranked by buildCount ends by "countdown", not "score".
        if (MapConfig is { RankRule: RankRule.BuildCount })
            EndType = "countdown";
    }
}
