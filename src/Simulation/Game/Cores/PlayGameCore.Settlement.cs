namespace Game;

using Core;
using Core.Defines;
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
        if (IsMatchMap) MapSettlementMatch();
        else if (BaseMap.Category == "stage") MapSettlementStage();
        else if (BaseMap.Category == "battle") MapSettlementBattle();
    }

    private void MapSettlementStage()
    {
        foreach (var (seat, player) in Seats()) EndFor(seat, player.status = Logic.CheckPlayer(player));
    }

    private void MapSettlementMatch()
    {
        MatchSettlementHelper.BuildSettlement(BaseMap.Data, BaseMap.PlayerList, Logic, RankRule, RunTime);
        foreach (var (seat, player) in Seats()) EndFor(seat, player.status);
        Settle();
    }

    /// <summary>Teams win and lose together.</summary>
    private void MapSettlementBattle()
    {
        var teams = new Dictionary<int, GamePlayer.Status>();
        foreach (var (seat, player) in Seats())
        {
            player.status = Logic.CheckPlayer(player);
            if (seat["data"]["group"].Int is not (not 0 and var team)) continue;
            var before = teams.GetValueOrDefault(team, GamePlayer.Status.Fail);
            teams[team] = player.status == GamePlayer.Status.Success || before == GamePlayer.Status.Fail && player.status == GamePlayer.Status.Playing
                ? player.status : before;
        }

        BaseMap.Data["gameTime"] = RunTime;
        foreach (var (seat, player) in Seats())
        {
            seat.Remove("isSelf");
            if (!seat["isUser"].Flag) seat["user"] = Json.Object().With("id", player.id).With("name", player.name);
            if (teams.TryGetValue(seat["data"]["group"].Int, out var status)) player.status = status;
            var detail = seat["detail"] = Json.Object();
            if (player.status is GamePlayer.Status.Fail) detail["result"] = 2;
            else if (player.status is GamePlayer.Status.Success) detail["result"] = 1;
            else if (player.status is GamePlayer.Status.Playing) detail["result"] = 0;
            detail.With("die", !player.live).With("dieTime", player.endTime).With("talentList", player.GetCardListToJSON());
            EndFor(seat, player.status);
        }
        Settle();
    }

    private void EndFor(Json seat, GamePlayer.Status status)
    {
        if (!seat["isUser"].Flag) return;
        if (IsOwn(seat)) HandleEnd((byte)status);
        else if (_online) SyncModule.Notice(SyncMessageType.End, seat["user"]["id"].Text, (byte)status);
    }

    private void Settle()
    {
        var data = BaseMap.Data;
        _settled = true;
        Tell(callback => callback.OnSettlement(data));
        if (_online) SyncModule.Broadcast(SyncMessageType.Settlement, data.ToString());
    }

    /// <summary>The master's settlement arrives.</summary>
    public void HandleSettlement(object? message)
    {
        if (!Json.TryParse(message as string, out var data)) return;
        Tell(callback => callback.OnSettlement(data));
        // Only now: the end of the match, which follows on the main thread, waits for it.
        _settled = true;
    }

    /// <summary>The ranking so far, for whoever asks. None for a map without seats.</summary>
    public Json? BuildMatchReport() =>
        BaseMap?.PlayerList.Count > 0 ? MatchSettlementHelper.BuildReport(BaseMap.Data, Logic, RankRule, RunTime) : null;
}
