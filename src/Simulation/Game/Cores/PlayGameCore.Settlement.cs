namespace Game;

using Core;
using Game.Basics;
using Game.Defines;
using Hexmarch;

/// <summary>Everybody gets his result, and everybody sees all results.</summary>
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
        Settle();
        EndForAll();
    }

    /// <summary>Teams win and lose together.</summary>
    private void MapSettlementBattle()
    {
        var teams = new Dictionary<int, GamePlayer.Status>();
        foreach (var (seat, player) in Seats())
        {
            player.status = Logic.CheckPlayer(player);
            if (seat["data"]["group"].Int is not (not 0 and var team))
                continue;
            var before = teams.GetValueOrDefault(team, GamePlayer.Status.Fail);
            teams[team] =
                player.status == GamePlayer.Status.Success
                || before == GamePlayer.Status.Fail && player.status == GamePlayer.Status.Playing
                    ? player.status
                    : before;
        }

        BaseMap.Data["gameTime"] = RunTime;
        foreach (var (seat, player) in Seats())
        {
            seat.Remove("isSelf");
            if (!seat["isUser"].Flag)
                seat["user"] = Json.Object().With("id", player.id).With("name", player.name);
            if (teams.TryGetValue(seat["data"]["group"].Int, out var status))
                player.status = status;
            var detail = seat["detail"] = Json.Object();
            if (player.status is GamePlayer.Status.Fail)
                detail["result"] = 2;
            else if (player.status is GamePlayer.Status.Success)
                detail["result"] = 1;
            else if (player.status is GamePlayer.Status.Playing)
                detail["result"] = 0;
            detail
                .With("die", !player.live)
                .With("dieTime", player.endTime)
                .With("talentList", player.GetCardListToJSON());
        }
        Settle();
        EndForAll();
    }

    /// <summary>
    /// The others first: the end of this peer's own player closes the room, and the main thread may see to it at once.
    /// </summary>
    private void EndForAll()
    {
        var people = Seats().Where(entry => entry.Seat["isUser"].Flag).ToLookup(entry => IsOwn(entry.Seat));
        if (_online)
        {
            foreach (var (seat, player) in people[false])
                SyncModule.Notice(SyncMessageType.End, seat["user"]["id"].Text, (byte)player.status);
        }

        foreach (var (_, player) in people[true])
            HandleEnd((byte)player.status);
    }

    private void Settle()
    {
        var data = BaseMap.Data;
        _settled = true;
        Tell(callback => callback.OnSettlement(data));
        if (_online)
            SyncModule.Broadcast(SyncMessageType.Settlement, data.ToString());
    }

    /// <summary>The master's settlement arrives.</summary>
    public void HandleSettlement(object? message)
    {
        if (!Json.TryParse(message as string, out var data))
            return;
        Tell(callback => callback.OnSettlement(data));
        // Only now: the end of the match, which follows on the main thread, waits for it.
        _settled = true;
    }

    /// <summary>The ranking so far, for whoever asks. None for a map without seats.</summary>
    public Json? BuildMatchReport() =>
        BaseMap?.PlayerList.Count > 0
            ? MatchSettlementHelper.BuildReport(BaseMap.Data, Logic, RankRule, RunTime)
            : null;
}
