namespace Game.ClientServer;

using System.Collections;
using Core;
using Game.Basics;
using Game.Defines;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;

// Who is out, when the match is over, and its result for the clients and the trophy service.
public sealed partial class ServerGameCore
{
    internal const string ResultReport = "TrophyEnd";

    /// <summary>The seats of people and bots.</summary>
    private IEnumerable<Json> UserSeats => Map.PlayerList.Where(seat => seat["isUser"].Flag);

    private void MapCheckEnd()
    {
        MapCheckPlayer();
        if (MapCheckMatchEnd())
            MapSettlement();
    }

    /// <summary>
    /// Tells every beaten player once. The flag is for the centre: whether this player had quit. Beaten players who had not may
    /// leave without a penalty.
    /// </summary>
    private void MapCheckPlayer()
    {
        foreach (var (client, identity) in _clients)
        {
            if (Logic.GetPlayer(identity) is not { live: false, die: false } player)
                continue;
            player.die = true;
            Sync.Notice(SyncMessageType.Die, client, HasQuit(client));
        }
    }

    private bool MapCheckMatchEnd()
    {
        var alive = Logic.PlayerList.Where(player => player is { isTarget: true, live: true }).ToList();
        var parties = Map.MapConfig is { TeamMode: true }
            ? alive.Select(player => player.GetGroup()).Where(group => group != 0).Distinct().Count()
            : alive.Count;
        return parties < 2 || alive.Exists(IsDecided);
    }

    private bool IsDecided(GamePlayer player)
    {
        if (player.status < GamePlayer.Status.Success)
            player.status = Logic.CheckPlayer(player);
        return player.status >= GamePlayer.Status.Success;
    }

    private void MapSettlement()
    {
        LogTools.Process(
            "[ServerGameCore] MapSettlement: roomId={0}, category={1}, mapType={2}",
            [_roomId, Map.Category, Map.Type]
        );
        EndGame();
        var rule = Map.MapConfig?.RankRule ?? RankRule.Elimination;
        MatchSettlementHelper.BuildSettlement(Map.Data, Map.PlayerList, Logic, rule, _core!.RunTime);
        // Else the second place of a duel, or a partner's victory, could be had for leaving at once.
        foreach (var seat in UserSeats.Where(seat => HasQuit(seat["user"]["id"].Text)))
            seat["detail"]["trophy"] = Math.Min(0, seat["detail"]["trophy"].Int);
        Sync.Broadcast(SyncMessageType.Settlement, Map.Data.ToString());
        foreach (var seat in UserSeats)
        {
            LogTools.Process(
                "[ServerGameCore] SettlementMatch: rank={0}, identity={1}, name={2}, bonusTags={3}",
                [seat["detail"]["rank"], seat["identity"], seat["user"]["name"].Text, seat["detail"]["bonusTags"]]
            );
        }
        foreach (var (client, identity) in _clients)
        {
            if (Logic.GetPlayer(identity) is { } player)
                Sync.Notice(SyncMessageType.End, client, (byte)player.status);
        }
        SendTrophyEnd();
    }

    /// <summary>
    /// With the commanders whom they play. A changed client may state any number, and the servers keep boards for each.
    /// </summary>
    private void SendTrophyBegin()
    {
        var players = Logic
            .PlayerList.Where(player => player.userId != "")
            .Select(player => new TrophyPlayer(player.userId, player.account.characterId))
            .ToList();
        Report("TrophyBegin", attempts: 1, done => Manager.TrophyBegin(_roomId, Map.Id, Map.ZipId, players, done));
    }

    /// <summary>
    /// Also whoever has given no order in two minutes. By then, a player who has lost the line at the beginning has been back for one.
    /// </summary>
    internal bool HasQuit(string playerId)
    {
        const int IdleFrames = 600;
        var isIdle = GameModule.FrameModule.Times > IdleFrames && _orderless.Contains(playerId);
        return isIdle || _deserters.Contains(playerId);
    }

    private void SendTrophyEnd()
    {
        var results = UserSeats
            .Select(seat => new TrophyResult(
                seat["user"]["id"].Text,
                seat["detail"]["rank"].Int,
                seat["detail"]["trophy"].Int,
                HasQuit: HasQuit(seat["user"]["id"].Text)
            ))
            .ToList();
        // The servers may have a full disk, or be down for a while. However often they hear of a room, they award once.
        var (roomId, mapId, zipId) = (_roomId, Map.Id, Map.ZipId);
        Report(ResultReport, attempts: 60, done => Manager.TrophyEnd(roomId, mapId, zipId, results, done));
    }

    /// <summary>A failed report costs the players their trophies, so it is logged whatever the switches say.</summary>
    private void Report(string name, int attempts, Func<Action<bool>, IEnumerator> request)
    {
        const float SecondsBetween = 10;
        var roomId = _roomId;
        Stage.Routines.Start(Insist(), name);

        IEnumerator Insist()
        {
            for (var attempt = 1; attempt <= attempts; attempt++)
            {
                var isDone = false;
                yield return request(success => isDone = success);
                if (isDone)
                {
                    LogTools.Process("[ServerGameCore] {0}: ok=True, roomId={1}", [name, roomId]);
                    yield break;
                }
                PlatformLog.Warning($"[ServerGameCore] {name}: ok=False, roomId={roomId}");
                yield return Wait.RealSeconds(SecondsBetween);
            }
        }
    }
}
