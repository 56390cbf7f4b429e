namespace Game;

using Core.Defines;
using Game.Basics;
using Game.Defines;
using Hexmarch;

/// <summary>Turns the rule engine's notices into messages for the HUD, and ranks the sides.</summary>
public partial class GameCore
{
    private Action<object?[]>? _eventMessageCb;

    /// <summary>True while a catch-up replays frames whose notices were already shown.</summary>
    protected virtual bool IsRepeating => false;

    /// <summary>
    /// The callback gets [actor, actor's colour, target, target's colour, "kill", "occupy" or "giveUp"] on the frame
    /// thread. Who gives up has no target.
    /// </summary>
    public void RegisterEventMessage(Action<object?[]>? cb) => _eventMessageCb = cb;

    /// <summary>
    /// Handles a kill, capture, text or achievement notice of the rule engine. Anything else is ignored.
    /// </summary>
    public void OnEventMessage(object?[]? data)
    {
        if (IsRepeating)
            return;
        switch (data)
        {
            case ["kill", GamePlayer attacker, GamePlayer target, ..]:
                EventMessageKill(attacker, target);
                break;
            case ["occupy", GamePlayer occupier, GameBuild build, int former, .. var rest]:
                EventMessageOccupy(occupier, build, former, rest.FirstOrDefault() as string);
                break;
            case ["giveUp", GamePlayer player, ..]:
                _eventMessageCb?.Invoke([player.name, Colour(player.id), "", "", "giveUp"]);
                break;
            case ["notify", var text, ..]:
                OnEventNotify(TableValue.Text(text));
                break;
            case ["tag", var tag, var player, int id, ..]:
                OnTagAchievement(TableValue.Text(tag), TableValue.Text(player), id);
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

    private static string Colour(int player) => $"{(Identity)Global.GetIdentity(player)}";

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
