namespace Game;

using Core.Defines;
using Game.Basics;
using Game.Defines;

/// <summary>Turns the rule engine's notices into messages for the HUD, and ranks the sides.</summary>
public partial class GameCore
{
    private Action<object?[]>? _eventMessageCb;

    /// <summary>Whether a catch-up plays frames whose notices are no longer news.</summary>
    protected virtual bool IsOld(MatchNotice notice) => false;

    /// <summary>
    /// The callback gets [actor, actor's colour, target, target's colour, "kill", "occupy", "giveUp", "leave" or
    /// "moveBase"] on the frame thread. The last three have no target.
    /// </summary>
    public void RegisterEventMessage(Action<object?[]>? cb) => _eventMessageCb = cb;

    public void OnEventMessage(MatchNotice notice)
    {
        if (IsOld(notice))
            return;
        switch (notice)
        {
            case MatchNotice.Kill kill:
                EventMessageKill(kill.Winner, kill.Eliminated);
                break;
            case MatchNotice.Capture capture:
                EventMessageOccupy(capture.Winner, capture.Build, capture.FormerOwner, capture.FormerKind);
                break;
            case MatchNotice.Surrender(var player, var hasLeft):
                _eventMessageCb?.Invoke([player.name, Colour(player.id), "", "", hasLeft ? "leave" : "giveUp"]);
                break;
            case MatchNotice.CapitalMoved(var player):
                _eventMessageCb?.Invoke([player.name, Colour(player.id), "", "", "moveBase"]);
                break;
            case MatchNotice.Event(var text):
                OnEventNotify(text);
                break;
            case MatchNotice.Production(var stage):
                OnProductionStage(stage);
                break;
            case MatchNotice.DoubleGold:
                OnDoubleGold();
                break;
            case MatchNotice.Achievement(var tag, var player):
                OnTagAchievement(tag, player.name, player.id);
                break;
        }
    }

    public void EventMessageKill(GamePlayer? attacker, GamePlayer target)
    {
        if (attacker is not null)
            _eventMessageCb?.Invoke([attacker.name, Colour(attacker.id), target.name, Colour(target.id), "kill"]);
    }

    /// <param name="formerKind">the name of what the building was: a capture changes its kind</param>
    public void EventMessageOccupy(GamePlayer? occupier, GameBuild build, int id, string? formerKind = null)
    {
        if (occupier is null)
            return;
        var name = build.GetName();
        if (string.IsNullOrEmpty(name))
            name = formerKind ?? GetModule<GameDefineModule>()!.GetBuild(build)?.Name ?? "";
        _eventMessageCb?.Invoke([occupier.name, Colour(occupier.id), name, Colour(id), "occupy"]);
    }

    private string Colour(int player) => $"{(Identity)Global.GetIdentity(Logic.FindAccount(player))}";

    public object?[][] GetAllPlayer() => [.. Logic.PlayerList.Select(player => player.ToObject())];

    /// <summary>Rows of [id, name, rank, buildings, score].</summary>
    public object?[][] GetSortList() =>
        [
            .. Logic.PlayerList.Select(player =>
                new object?[] { player.id, player.name, player.sort + 1, player.GetBuild(), player.score }
            ),
        ];

    /// <summary>Ranks the sides by score.</summary>
    public void MakeSort()
    {
        var rank = 0;
        foreach (var player in Logic.PlayerList.OrderByDescending(player => player.score))
            player.ChangeSort(rank++);
    }
}
