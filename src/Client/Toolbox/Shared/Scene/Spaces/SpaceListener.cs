/*
 * Fans the notices of a room or of the synchronisation out to the plug-ins of one space. Each
 * public method names the listener interface that its notice belongs to and hands Relay a call for
 * it; Relay logs the text and runs the call on the matching plug-ins in list order. Some
 * milestones are also sent to AnalyticsManager before the plug-ins hear of them. The class holds
 * no state of its own besides the space.
 */
namespace Kiv;

using System.Numerics;
using Kiv.Halvex.Logic;

/// <summary>
/// Listens to a networked room, or to the object synchronisation, for a space: it logs every notice and passes it on to
/// the plug-ins that implement its interface.
/// </summary>
public sealed class SpaceListener(BaseGameSpace space)
    : GameListener,
        GameReadyListener,
        InstanceListener,
        BroadcastListener,
        TimeListener
{
    public void OnInitGame()
    {
        // The analytics event goes out first, so it is recorded even if a plug-in throws.
        AnalyticsManager.Event("initGame");
        Relay<GameListener>("OnInitGame", plugin => plugin.OnInitGame());
    }

    public void OnStart()
    {
        AnalyticsManager.Event("startGame");
        Relay<GameListener>("OnStart", plugin => plugin.OnStart());
    }

    public void OnFinish(object? result)
    {
        AnalyticsManager.Event("finishGame");
        Relay<GameListener>("OnFinish", plugin => plugin.OnFinish(result));
    }

    /// <summary>
    /// Plug-ins are picked by SyncListener here, not by GameListener as for the start and the
    /// finish.
    /// </summary>
    public void OnSwitchArea() => Relay<SyncListener>("OnSwitchArea", plugin => plugin.OnSwitchArea());

    /// <summary>
    /// The flag goes into the analytics data and the log text as well, so a first entry is logged
    /// as "OnEnter:True".
    /// </summary>
    public void OnEnterRoom(bool first)
    {
        AnalyticsManager.Event("enterRoom", new() { ["first"] = first });
        Relay<GameRoomListener>($"OnEnter:{first}", plugin => plugin.OnEnterRoom(first));
    }

    public void OnPlayerJoin(GamePlayer player) =>
        Relay<GameRoomListener>("OnPlayerJoin", plugin => plugin.OnPlayerJoin(player));

    public void OnPlayerLeave(GamePlayer player) =>
        Relay<GameRoomListener>("OnPlayerLeave", plugin => plugin.OnPlayerLeave(player));

    public void OnPlayerRejoin(GamePlayer player) =>
        Relay<GameRoomListener>("OnPlayerRejoin", plugin => plugin.OnPlayerRejoin(player));

    public void OnFailConnect() => Relay<GameRoomListener>("OnFailConnect", plugin => plugin.OnFailConnect());

    /// <summary>
    /// Every plug-in gets the same array, so one that writes to it changes what the later ones see.
    /// </summary>
    public void OnProcessRoom(object?[] data) =>
        Relay<GameRoomListener>("OnProcess", plugin => plugin.OnProcessRoom(data));

    public void OnReady() => Relay<GameReadyListener>("OnReady", plugin => plugin.OnReady());

    public void OnReadyPlayer(GamePlayer player) =>
        Relay<GameReadyListener>("OnReadyPlayer", plugin => plugin.OnReadyPlayer(player));

    public void OnReadyAll()
    {
        AnalyticsManager.Event("readyAllGame");
        Relay<GameReadyListener>("OnReadyAll", plugin => plugin.OnReadyAll());
    }

    /// <summary>
    /// The callback is handed to each InstanceListener as it is. Nothing here calls it or limits
    /// how often it is called, so that is up to the plug-ins.
    /// </summary>
    public void OnInstance(
        int templateIndex,
        byte relation,
        GamePlayer? player,
        Vector3 position,
        bool isLocal,
        NetworkEsse? master,
        Action<InitSyncListener> callback
    ) =>
        Relay<InstanceListener>(
            "OnInstance",
            plugin => plugin.OnInstance(templateIndex, relation, player, position, isLocal, master, callback)
        );

    /// <summary>
    /// The log text differs from the method's name, which tells the end of an instance apart from
    /// other kinds of destruction.
    /// </summary>
    public void OnDestroy(NetworkEsse instance, GamePlayer? player) =>
        Relay<InstanceListener>("OnDestroyInstance", plugin => plugin.OnDestroy(instance, player));

    // Each plug-in gets its own reader, because reading consumes the values.
    public void OnBroadcast(GamePlayer? player, byte code, Vector3 position, StreamReader reader) =>
        Relay<BroadcastListener>("OnBroadcast", plugin => plugin.OnBroadcast(player, code, position, reader.Copy()));

    /// <summary>
    /// The reader is copied for each plug-in, as for a broadcast, but the positions array is shared
    /// between them.
    /// </summary>
    public void OnTimeMove(
        int startTime,
        int endTime,
        StreamReader reader,
        Vector3[] positions,
        int index,
        Vector3 middlePosition
    ) =>
        Relay<TimeListener>(
            "OnTimeMove",
            plugin => plugin.OnTimeMove(startTime, endTime, reader.Copy(), positions, index, middlePosition)
        );

    public void OnTimeProcess(int startTime, int endTime, StreamReader reader) =>
        Relay<TimeListener>("OnTimeProcess", plugin => plugin.OnTimeProcess(startTime, endTime, reader.Copy()));

    /// <summary>
    /// T selects the plug-ins, so a new notice needs the interface that declares it. The text is
    /// logged even when no plug-in matches. An exception from one plug-in reaches the caller, and
    /// the plug-ins after it are not told.
    /// </summary>
    private void Relay<T>(string logText, Action<T> notice)
    {
        LogTools.Log(logText);
        foreach (var plugin in space.gamePlugins.OfType<T>())
            notice(plugin);
    }
}
