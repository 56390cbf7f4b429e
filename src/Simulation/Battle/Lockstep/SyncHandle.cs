namespace Core;

/// <summary>The code that travels first in every message between the master's match and its clients'.</summary>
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
/// What a match core does for its sync module. All calls but <see cref="ConnectTimeOut"/> come on the network's thread.
/// </summary>
public interface SyncHandle
{
    void HandleStart();
    void HandleCheck();

    /// <summary>A client is there; told once for each.</summary>
    void HandleReady(string clientId);
    void HandleRestart(string? clientId);

    /// <summary>
    /// A client's command: [index, command]. Whether this client may give it is for the match core to say.
    /// </summary>
    void HandleAction(string clientId, object? message);
    void HandleFrame(int frameIndex, object?[]? frameData);
    void HandleDie();
    void HandleEnd(object? message);
    void HandleSettlement(object? message);
    void HandleHash(string clientId, int frame, int hash);
    void HandleAllFrame(object? message);
    void HandleGetFrame(string clientId, object? message);
    void HandleError(string error);

    /// <summary>This peer is the master from now on.</summary>
    void OnMasterSwitch();
    void OnPlayerLeave(string clientId);
    void OnPlayerDisconnect(string clientId);

    /// <summary>This peer's line was broken and is back.</summary>
    void OnReconnect() { }

    /// <summary>Not all clients have answered in time.</summary>
    void ConnectTimeOut();
}
