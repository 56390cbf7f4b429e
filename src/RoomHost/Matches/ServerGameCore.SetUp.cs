namespace Game.ClientServer;

using System.Text;
using Game.Defines;
using Hexmarch;
using Kiv;
using Kiv.ClientServer;
using Kiv.Halvex.Network;

// From the matchmaker's data to the room's record and the world.
public sealed partial class ServerGameCore
{
    private const string Fog = "fog";

    /// <summary>The bots' brains by their sides.</summary>
    private readonly Dictionary<int, int> _botBrains = [];
    private readonly List<long> _realPlayerScores = [];

    /// <summary>Sends the room's record to the centre. A set-up that fails sends nothing, and the centre closes the room.</summary>
    public override void OnInitialize(string roomId, RoomInfo? roomInfo, byte[]? matchData)
    {
        _roomId = roomId;
        try
        {
            var request = ObjectOf(roomInfo?.data);
            var match = MatchResult.FromArray(Wire.Require<object?[]>(matchData ?? []));
            InitMap(request["mapId"].Text, request["mode"].Text, match.Players);
            _phase = Phase.SetUp;
        }
        catch (Exception error) when (error is InvalidDataException or IOException)
        {
            PlatformLog.Error($"[ServerGameCore] room {roomId} cannot be set up: {error.Message}");
        }
    }

    private void InitMap(string mapId, string mode, MatchPlayer[] players)
    {
        if (!int.TryParse(mapId, out var id) || GameCoreManager.single.GetMatchMap(id) is not { } define)
            throw new InvalidDataException($"MatchMapDefine not found for mapId={mapId}");
        if (define.MapFiles.Length == 0)
            throw new InvalidDataException($"MatchMapDefine.MapFiles empty for mapId={mapId}");

        var file = define.MapFiles[Random.Shared.Next(define.MapFiles.Length)].Trim();
        var archive = MatchArchive.Load(Global.MatchMapWithId(file));
        var config = PlayerRules.CreateRenderConfig();
        var data = archive.CopyData();
        SetupMatchPlayers(data.ListAt("playerList"), players, config);
        var mapInfo = Json.Object()
            .With("id", id)
            .With("map_no", file)
            .With("name", define.Name)
            .With("classes", "battle")
            .With("type", "battle")
            .With("version_time", 0)
            .With("data", data);
        ApplyTrophyFeatures(define, mapInfo);

        // Encoding draws the seed and drops what the record has no place for. So it happens once, and the world is built
        // from the decoded bytes, as on every client.
        var encoded = RoomDataSerializer.EncodeRoom(DescribeRoom(mode, mapInfo));
        _core = new(_roomId);
        _core.Init();
        _core.SyncModule.Bind(_action);
        _core.SyncModule.Open();
        _core.Build(RoomDataSerializer.DecodeRoom(encoded)!, archive, config);
        ServiceRoomManager.Instance.BroadcastToRoom(_roomId, (int)ServiceSubType.RoomDataReady, encoded);
        LogTools.Process(
            "[ServerGameCore] InitMap: room={0}, mapId={1}, mode={2}, realPlayers={3}, bots={4}, seed={5}",
            [_roomId, mapId, mode, _clients.Count, _botBrains.Count, Map.Seed]
        );
    }

    private Json DescribeRoom(string mode, Json mapInfo)
    {
        var seats = mapInfo["data"]["playerList"];
        return Json.Object()
            .With("id", _roomId)
            .With("mode", mode)
            .With("roomName", mode)
            .With("roomNumber", "")
            .With("playerNumber", seats.Count)
            .With("playerTotal", seats.Count)
            .With("mapInfo", mapInfo)
            .With("roomData", mapInfo["data"])
            .With("playerData", seats)
            .With("aiData", seats.Copy())
            .With("running", false)
            .With("version", Machine.Version);
    }

    /// <summary>
    /// Seats people and bots in the matchmaker's order, one team after the other, and takes away the seats that stay empty.
    /// </summary>
    private void SetupMatchPlayers(Json seats, MatchPlayer[] players, PlayerRenderConfig defaults)
    {
        while (seats.Count > players.Length)
            seats.Remove(seats[seats.Count - 1]);
        var seated = players.Take(seats.Count).Select(player => (Player: player, Data: StatementOf(player))).ToList();
        _realPlayerScores.AddRange(seated.Where(one => !IsBot(one.Data)).Select(one => one.Player.Score));

        var averageScore = _realPlayerScores.Count > 0 ? (long)_realPlayerScores.Average(score => (double)score) : 0;
        var botCount = seated.Count - _realPlayerScores.Count;
        var brains = Bots.DrawBrains(Bots.ScoreToBrain(averageScore), botCount, Random.Shared);
        var seatsByTeam = Enumerable.Range(0, seats.Count).OrderBy(seat => seats[seat]["data"]["group"].Int);
        foreach (var (seat, (player, data)) in seatsByTeam.ToList().Zip(seated))
        {
            var identity = seats[seat]["identity"].Int;
            var loadout = data;
            if (IsBot(data))
            {
                var brain = brains[_botBrains.Count];
                _botBrains[identity] = brain;
                loadout = Bots.BuildBotLoadout(brain, defaults, Random.Shared);
            }
            else
            {
                _clients[player.OpenId] = identity;
                _awaited.Add(player.OpenId);
                _orderless.Add(player.OpenId);
            }
            Global.FillPlayerSlot(seats, seat, DescribeUser(player.OpenId, data, loadout));
        }
    }

    private static int MaxCommanderLevel => GameCoreManager.single.GetConfig()?.CharacterConsume?.Length ?? 0;

    private static Json DescribeUser(string openId, Json data, Json loadout) =>
        Json.Object()
            .With("id", openId)
            .With("name", ForeignText.Clean(data["name"].Text, ForeignText.LongestName))
            .With("avatar", data["avatar"].Text)
            .With("title", data["title"].Int)
            .With("trophy", data["trophy"].Int)
            .With("characterId", loadout["characterId"].Int)
            .With("characterLevel", Math.Clamp(loadout["characterLevel"].Int, 0, MaxCommanderLevel))
            .With("characterSkin", loadout["characterSkin"].Int)
            .With("buildConfig", loadout["buildConfig"].IsObject ? loadout["buildConfig"] : Json.Object())
            .With("heroList", loadout["heroList"].IsList ? loadout["heroList"] : Json.List());

    /// <summary>
    /// A feature is on when every person in the match has the trophies for it. There is no fog against bots, which see through it.
    /// </summary>
    private void ApplyTrophyFeatures(MatchMapDefine define, Json mapInfo)
    {
        if (_realPlayerScores.Count == 0)
            return;
        var lowest = int.CreateSaturating(_realPlayerScores.Min());
        foreach (var feature in define.SupportedFeatures)
        {
            var isFair = feature != Fog || _botBrains.Count == 0;
            ApplyFeature(feature, isFair && PlayerRules.IsFeatureUnlocked(feature, lowest), mapInfo);
        }
    }

    private static void ApplyFeature(string feature, bool enabled, Json mapInfo)
    {
        var hidden = feature switch
        {
            "healthBarDisabled" => "statusShow",
            Fog => "viewShow",
            _ => null,
        };
        if (hidden is null)
        {
            LogTools.Warn("[ServerGameCore] ApplyFeature unknown feature='{0}'", [feature]);
            return;
        }
        mapInfo[hidden] = !enabled;
        mapInfo["data"][hidden] = !enabled;
    }

    private static bool IsBot(Json data) => data["isBot"].Flag;

    /// <summary>
    /// What a player says about himself. Who says too much is taken for somebody who says nothing: nobody could read the room, and its
    /// match would fail for the others too.
    /// </summary>
    private static Json StatementOf(MatchPlayer player)
    {
        var statement = ObjectOf(player.Data);
        return CountValues(statement) <= RoomLimits.ValuesOfMember ? statement : Json.Object();
    }

    private static int CountValues(Json value) => 1 + value.Sum(CountValues);

    /// <summary>What is no JSON object counts as an empty one.</summary>
    private static Json ObjectOf(byte[]? bytes) =>
        Json.TryParse(Encoding.UTF8.GetString(bytes ?? []), out var value) && value.IsObject ? value : Json.Object();
}
