namespace project.game.page;

using Hexmarch;
using Kiv;
using project.core.component;
using project.game.component;

/// <summary>
/// A part of the battle page. It is made anew for each match, binds its own controls, and keeps what only it has to remember.
/// </summary>
public abstract class BattlePart(SinglePage battle)
{
    protected SinglePage Battle { get; } = battle;
    protected BasePage Page => Battle.Page;

    /// <summary>What the battle's templates show.</summary>
    protected Json State => Battle.state;

    protected CommonComponent Common => Battle.Common;
    protected NetworkComponent Network => Battle.Network;
    protected PlayerRoomComponent PlayerRoom => Battle.PlayerRoom;
    protected GuideComponent Guide => Battle.Guide;
    protected HandleComponent Handle => Battle.Handle;
    protected Json MapInfo => Battle.MapInfo;
    protected bool IsMaster => Battle.IsMaster;
    protected bool IsRoomBattle => Battle.IsRoomBattle;
    protected bool IsInRoom => Battle.IsInRoom;
    protected bool HasEnded => Battle.HasEnded;
    protected bool EndsForOthers => Battle.EndsForOthers;

    protected T Get<T>()
        where T : BattlePart => Battle.Get<T>();

    /// <summary>Changes one member of the state and shows it.</summary>
    protected void Set(string key, Json value) => Page.Set(key, value);

    protected void Defer(SystemValue message, Action handler) => Page.Receive(message, () => Page.Sync(handler));

    /// <summary>With the next update: messages may come from the middle of a step of the match.</summary>
    protected Action<T> Later<T>(Action<T> handler) => value => Page.Sync(() => handler(value));

    /// <summary>In scaled time, and not at all once the scene has ended.</summary>
    protected void After(float seconds, Action action) => Battle.After(seconds, action);
}
