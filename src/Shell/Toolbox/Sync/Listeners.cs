namespace Kiv.Halvex.Logic;

using System.Numerics;

// The game's side of the synchronisation. All calls come on the main thread; a reader is valid only during its call.

/// <summary>Makes and removes the scene objects of networked entities.</summary>
public interface InstanceListener : SyncListener
{
    /// <summary>
    /// Make the object and hand its behaviour to the callback, once. Another client may have chosen the index: do not
    /// call back for one that you do not know.
    /// </summary>
    /// <param name="player">The owner; for an object that this client has asked for, the local player.</param>
    /// <param name="isLocal">This client drives the object.</param>
    void OnInstance(
        int templateIndex,
        byte relation,
        GamePlayer? player,
        Vector3 position,
        bool isLocal,
        NetworkEsse? master,
        Action<InitSyncListener> callback
    );

    void OnDestroy(NetworkEsse instance, GamePlayer? player);
}

public interface BroadcastListener
{
    void OnBroadcast(GamePlayer? player, byte code, Vector3 position, StreamReader reader);
}

public interface TimeListener
{
    void OnTimeMove(
        int startTime,
        int endTime,
        StreamReader reader,
        Vector3[] positions,
        int index,
        Vector3 middlePosition
    );

    void OnTimeProcess(int startTime, int endTime, StreamReader reader);
}

public interface ClusterListener
{
    /// <summary>The player's objects have moved to another part of the area's servers.</summary>
    void OnSwitchBucket();
}

/// <summary>The behaviour of one networked object. What its creator writes, the other clients read.</summary>
public interface InitSyncListener
{
    /// <summary>The first call: choose the entity's mode and attach its views here.</summary>
    void InitSync(NetworkEsse esse);

    /// <summary>Values that never change.</summary>
    void InitMeta(StreamWriter writer);
    void OnInitMeta(StreamReader reader);

    /// <summary>The order of these values gives their data indexes.</summary>
    void InitData(StreamWriter writer);
    void OnInitData(StreamReader reader);
    void OnRegister(NetworkEsse esse);

    /// <summary>This client drives the object from now on.</summary>
    void OnAgent();
    void OnRelieved();
    void OnDestroyed();
}

public interface MessageSyncListener
{
    /// <summary>True keeps the message from its method.</summary>
    bool OnMessage(byte code, StreamReader reader);
}

/// <summary>A view: the agent writes some of the object's state, and the others read it in the same order.</summary>
public interface GameObservable
{
    void Send(StreamWriter writer, MessageInfo info);
    void Receive(StreamReader reader, MessageInfo info);
}
