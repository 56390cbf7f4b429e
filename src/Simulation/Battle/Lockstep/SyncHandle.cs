namespace Core;

/// <summary>The type code at the start of every message between the master and its clients.</summary>
public enum SyncMessageType
{
    Check,
    Start,
    Ready,
    Restart,
    Action,
    Frame,
    AllFrame,
    GetFrame,
    Pause,
    Resume,
    Die,
    Stop,
    End,
    Settlement,
    Hash,
    Error,
    Custom,
}

/// <summary>
/// The callbacks of the sync module into its match core. All but <see cref="ConnectTimeOut"/> run on the network
/// thread.
/// </summary>
public interface SyncHandle
{
    void HandleStart();
    void HandleCheck();

    /// <summary>A client has answered the start check. Called once per client.</summary>
    void HandleReady(string clientId);
    void HandleRestart(string? clientId);

    /// <summary>A client's command as [index, command]. The match core checks whether the client may give it.</summary>
    void HandleAction(string clientId, object? message);
    void HandleFrame(int frameIndex, object?[]? frameData);

    /// <summary>This peer has asked for frames, and the room has only so many.</summary>
    void HandleFrameCount(int count) { }
    void HandleDie();
    void HandleEnd(object? message);
    void HandleSettlement(object? message);
    void HandleHash(string clientId, int frame, int hash);
    void HandleAllFrame(object? message);
    void HandleGetFrame(string clientId, object? message);
    void HandleError(string error);

    /// <summary>The hashes of this frame differ: write what this peer has.</summary>
    void HandleDesync(int frame) { }

    /// <summary>This peer has become the master.</summary>
    void OnMasterSwitch();
    void OnPlayerLeave(string clientId);
    void OnPlayerDisconnect(string clientId);

    /// <summary>This peer has reconnected after a lost connection.</summary>
    void OnReconnect() { }

    /// <summary>Not all clients have answered in time.</summary>
    void ConnectTimeOut();
}
