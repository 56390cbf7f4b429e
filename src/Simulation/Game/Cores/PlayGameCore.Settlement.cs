namespace Game;

using Core;
using Game.Basics;
using Game.Defines;
using Hexmarch;

/// <summary>The settlement: each player gets a final status, and all players get the results of all sides.</summary>
public partial class PlayGameCore
{
    private bool HasSettlement => IsMatchMap || BaseMap.Category == "battle";
    private bool HasResults => HasSettlement || BaseMap.Category == "stage";
    private RankRule RankRule => BaseMap.MapConfig?.RankRule ?? RankRule.Elimination;

    public void MapSettlement()
    {
        if (IsMatchMap)
            MapSettlementMatch();
        else if (BaseMap.Category == "stage")
            MapSettlementStage();
        else if (BaseMap.Category == "battle")
            MapSettlementBattle();
    }

    private void MapSettlementStage()
    {
        foreach (var (_, player) in Seats())
            player.status = Logic.CheckPlayer(player);
        EndForAll();
    }

    private void MapSettlementMatch()
    {
        MatchSettlementHelper.BuildSettlement(BaseMap.Data, BaseMap.PlayerList, Logic, RankRule, RunTime);
        PublishSettlement();
        EndForAll();
    }

    /// <summary>
    /// Ends a battle of the local network, which cannot go on without the device that makes its frames. Its player has lost.
    /// The others have won if no enemies are left among them; else nobody has. That device calls this when its player
    /// leaves, the others when it is gone.
    /// </summary>
    public void EndWithoutMaster() =>
        OnFrames(() =>
        {
            if (IsOver)
                return;
            Stop();
            BaseMap.Data["leaver"] = NameOfMaster();
            MapSettlementBattle(isBrokenOff: true);
        });

    private string NameOfMaster() => Seats().FirstOrDefault(IsOfMaster).Player?.name ?? "";

    private static bool IsOfMaster((Json Seat, GamePlayer Player) side) => side.Seat["isMaster"].Flag;

    private bool HoldsOut((Json Seat, GamePlayer Player) side) => side.Player.live && !IsOfMaster(side);

    private GamePlayer.Status StatusWithoutMaster((Json Seat, GamePlayer Player) side)
    {
        if (!HoldsOut(side))
            return GamePlayer.Status.Fail;
        return HasEnemy(side.Player, Seats().Where(HoldsOut).Select(seat => seat.Player))
            ? GamePlayer.Status.Playing
            : GamePlayer.Status.Success;
    }

    /// <summary>Teams win and lose together.</summary>
    private void MapSettlementBattle(bool isBrokenOff = false)
    {
        var teams = new Dictionary<int, GamePlayer.Status>();
        foreach (var (seat, player) in Seats())
        {
            player.status = isBrokenOff ? StatusWithoutMaster((seat, player)) : Logic.CheckPlayer(player);
            var team = seat["data"]["group"].Int;
            if (team == 0)
                continue;
            var before = teams.GetValueOrDefault(team, GamePlayer.Status.Fail);
            var hasWon = player.status == GamePlayer.Status.Success;
            var savesTeam = player.status == GamePlayer.Status.Playing && before == GamePlayer.Status.Fail;
            teams[team] = hasWon || savesTeam ? player.status : before;
        }

        BaseMap.Data["gameTime"] = RunTime;
        foreach (var (seat, player) in Seats())
        {
            if (teams.TryGetValue(seat["data"]["group"].Int, out var status))
                player.status = status;
            // Also when a partner has saved the team.
            if (isBrokenOff && IsOfMaster((seat, player)))
                player.status = GamePlayer.Status.Fail;
            var result = player.status switch
            {
                GamePlayer.Status.Fail => SideResult.Lost,
                GamePlayer.Status.Success => SideResult.Won,
                _ => SideResult.Undecided,
            };
            WriteBattleResult(seat, player, result, !player.live, player.endTime);
        }
        PublishSettlement();
        EndForAll();
    }

    private static void WriteBattleResult(Json seat, GamePlayer player, SideResult result, bool hasFallen, int endTime)
    {
        seat.Remove("isSelf");
        if (!seat["isUser"].Flag)
            seat["user"] = MatchSettlementHelper.DescribeUnseated(player).With("id", player.id);
        seat["detail"] = Json.Object()
            .With("result", (int)result)
            .With("die", hasFallen)
            .With("dieTime", endTime)
            .With("talentList", player.GetCardListToJSON());
    }

    /// <summary>Notifies the other players first, because the local player's end closes the room link.</summary>
    private void EndForAll()
    {
        var humans = Seats().Where(entry => entry.Seat["isUser"].Flag).ToLookup(entry => IsOwn(entry.Seat));
        foreach (var (seat, player) in humans[false])
            SyncModule.Notice(SyncMessageType.End, seat["user"]["id"].Text, (byte)player.status);
        foreach (var (_, player) in humans[true])
            HandleEnd((byte)player.status);
    }

    private void PublishSettlement()
    {
        var data = BaseMap.Data;
        _settled = true;
        InvokeCallback(callback => callback.OnSettlement(data));
        SyncModule.Broadcast(SyncMessageType.Settlement, data.ToString());
    }

    /// <summary>
    /// Handles the settlement that the master broadcasts. A match's comes from the room host. A room's comes from another
    /// player's game, which is believed only how each side has ended, once and not before the battle: who they are is known here.
    /// </summary>
    public void HandleSettlement(object? message)
    {
        if (_settled || IsWaiting || !Json.TryParse(message as string, out var data))
            return;
        // On the main thread, where no catch-up can just have emptied the world.
        InvokeCallback(callback =>
        {
            if (IsMatchMap)
                NameComputers(data["playerList"]);
            else
                Frames.WithoutFrames(() => data = WithOwnSeats(data));
            callback.OnSettlement(data);
        });
        // Set after the callback is queued: the pending end waits for this flag.
        _settled = true;
    }

    /// <summary>The master's names of the computer players are in its own language.</summary>
    private void NameComputers(Json seats)
    {
        foreach (var seat in seats.Where(seat => !seat["isUser"].Flag && !seat["user"]["hasLeft"].Flag))
        {
            if (Logic.GetPlayer(seat["identity"].Int) is { } player)
                seat["user"]["name"] = player.name;
        }
    }

    private Json WithOwnSeats(Json settlement)
    {
        foreach (var (seat, told) in BaseMap.PlayerList.Zip(settlement["playerList"]))
        {
            var detail = told["detail"];
            var result = MatchSettlementHelper.ResultOf(told);
            if (Logic.GetPlayer(seat["identity"].Int) is { } player)
                WriteBattleResult(seat, player, result, detail["die"].Flag, detail["dieTime"].Int);
        }
        if (settlement["leaver"].Exists)
            BaseMap.Data["leaver"] = NameOfMaster();
        return BaseMap.Data.With("gameTime", settlement["gameTime"].Int);
    }

    /// <summary>The current ranking; null for a map without a player list.</summary>
    public Json? BuildMatchReport() =>
        BaseMap?.PlayerList.Count > 0
            ? MatchSettlementHelper.BuildReport(BaseMap.Data, Logic, RankRule, RunTime)
            : null;
}
