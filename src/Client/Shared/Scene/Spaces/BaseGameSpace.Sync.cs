/*
 * Hands the making and removing of networked objects, broadcasts and timed moves to the plug-ins
 * through the same Relay as the room's notices, so they too are logged and run in registration
 * order. Arguments are shared between the plug-ins, except for the stream reader, which is copied
 * for each.
 */
namespace Kiv;

using System.Numerics;
using Kiv.Halvex.Logic;

/// <summary>The space as the listener of the object synchronisation. Its plug-ins make and remove the objects.</summary>
public partial class BaseGameSpace : InstanceListener, BroadcastListener, TimeListener
{
    /// <summary>
    /// Every plug-in gets the same callback, so it runs once for each plug-in that calls it.
    /// </summary>
    public virtual void OnInstance(
        int templateIndex,
        byte relation,
        GamePlayer? player,
        Vector3 position,
        bool isLocal,
        NetworkEsse? master,
        Action<InitSyncListener> callback
    ) =>
        Relay(
            "OnInstance",
            plugin => plugin.OnInstance(templateIndex, relation, player, position, isLocal, master, callback)
        );

    /// <summary>
    /// The cast selects the removal of one networked object; the plug-in's own OnDestroy, without
    /// arguments, ends the plug-in together with the scene.
    /// </summary>
    public virtual void OnDestroy(NetworkEsse instance, GamePlayer? player) =>
        Relay("OnDestroyInstance", plugin => ((InstanceListener)plugin).OnDestroy(instance, player));

    // Each plug-in gets its own reader, because reading consumes the values.
    public virtual void OnBroadcast(GamePlayer? player, byte code, Vector3 position, StreamReader reader) =>
        Relay("OnBroadcast", plugin => plugin.OnBroadcast(player, code, position, reader.Copy()));

    /// <summary>
    /// Unlike the reader, the positions array is one instance for all plug-ins: an element changed
    /// by one is seen changed by the next.
    /// </summary>
    public virtual void OnTimeMove(
        int startTime,
        int endTime,
        StreamReader reader,
        Vector3[] positions,
        int index,
        Vector3 middlePosition
    ) =>
        Relay(
            "OnTimeMove",
            plugin => plugin.OnTimeMove(startTime, endTime, reader.Copy(), positions, index, middlePosition)
        );

    public virtual void OnTimeProcess(int startTime, int endTime, StreamReader reader) =>
        Relay("OnTimeProcess", plugin => plugin.OnTimeProcess(startTime, endTime, reader.Copy()));
}
