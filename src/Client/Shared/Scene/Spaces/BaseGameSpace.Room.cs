/*
 * Passes a room's notices to the plug-ins that RegisterPlugin has collected, in the order of their
 * registration. Each notice ends in Relay, which calls the matching plug-in method synchronously,
 * so the room's call returns only after the last plug-in has run. Some milestones, such as start
 * and finish, first record an analytics event. The methods are virtual: an override that does not
 * call its base method keeps the notice from the plug-ins and leaves it out of the log and the
 * analytics.
 */
namespace Kiv;

using Kiv.Halvex.Logic;

/// <summary>
/// The space as the listener of a networked room: it logs every notice and passes it on to its plug-ins.
/// </summary>
public partial class BaseGameSpace : GameListener, GameReadyListener
{
    public virtual void OnInitGame()
    {
        AnalyticsManager.Event("initGame");
        Relay("OnInitGame", plugin => plugin.OnInitGame());
    }

    public virtual void OnStart()
    {
        AnalyticsManager.Event("startGame");
        Relay("OnStart", plugin => plugin.OnStart());
    }

    public virtual void OnFinish(object? result)
    {
        AnalyticsManager.Event("finishGame");
        Relay("OnFinish", plugin => plugin.OnFinish(result));
    }

    public virtual void OnSwitchArea() => Relay("OnSwitchArea", plugin => plugin.OnSwitchArea());

    public virtual void OnEnterRoom(bool first)
    {
        AnalyticsManager.Event("enterRoom", new() { ["first"] = first });
        // The flag becomes part of the log text, so a first entry is logged as "OnEnter:True".
        Relay($"OnEnter:{first}", plugin => plugin.OnEnterRoom(first));
    }

    public virtual void OnPlayerJoin(GamePlayer player) => Relay("OnPlayerJoin", plugin => plugin.OnPlayerJoin(player));

    public virtual void OnPlayerLeave(GamePlayer player) =>
        Relay("OnPlayerLeave", plugin => plugin.OnPlayerLeave(player));

    public virtual void OnPlayerRejoin(GamePlayer player) =>
        Relay("OnPlayerRejoin", plugin => plugin.OnPlayerRejoin(player));

    public virtual void OnFailConnect() => Relay("OnFailConnect", plugin => plugin.OnFailConnect());

    public virtual void OnProcessRoom(object?[] data) => Relay("OnProcess", plugin => plugin.OnProcessRoom(data));

    public virtual void OnReady() => Relay("OnReady", plugin => plugin.OnReady());

    public virtual void OnReadyPlayer(GamePlayer player) =>
        Relay("OnReadyPlayer", plugin => plugin.OnReadyPlayer(player));

    public virtual void OnReadyAll()
    {
        AnalyticsManager.Event("readyAllGame");
        Relay("OnReadyAll", plugin => plugin.OnReadyAll());
    }

    /// <summary>
    /// Logs before the loop, so the line is there even when a plug-in throws; the exception then
    /// ends the loop and later plug-ins miss the notice. A notice must not lead to RegisterPlugin
    /// adding a plug-in, because changing the list during the loop throws.
    /// </summary>
    private void Relay(string logText, Action<GamePlugin> notice)
    {
        LogTools.Log(logText);
        foreach (var plugin in _plugins)
            notice(plugin);
    }
}
