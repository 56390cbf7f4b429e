namespace Kiv;

/// <summary>
/// Connection messages. The game may use two links at once; the page gets one message for a lost connection and one for
/// the reconnect's result, not one per link.
/// </summary>
public sealed partial class ProjectUpdateManager
{
    private enum Outcome
    {
        None,
        Success,
        Failure,
    }

    private readonly Lock _links = new();
    private readonly bool[] _isReconnecting = new bool[2];
    private readonly Outcome[] _outcomes = new Outcome[2];
    private bool _reconnectNotified;

    public void UpdateClient(bool success)
    {
        lock (_links)
        {
            Array.Clear(_isReconnecting);
            Array.Clear(_outcomes);
        }
        Post(() =>
        {
            AnalyticsManager.Event(success ? "clientConnectSuccess" : "clientConnectFail");
            Project.NoticeGameServer(success);
        });
    }

    /// <summary>Link 1 or 2 was lost and is reconnecting.</summary>
    public void ReconnectClient(int tt)
    {
        if (tt is not (1 or 2))
            return;
        lock (_links)
        {
            var isKnown = tt == 2 && _isReconnecting[0];
            _isReconnecting[tt - 1] = true;
            _outcomes[tt - 1] = Outcome.None;
            _reconnectNotified = false;
            if (!isKnown)
                Post(Project.ReconnectingGameServer);
        }
    }

    public void ReconnectClient(int tt, bool success)
    {
        LogTools.Log($"reconnect {tt}->{success}");
        if (tt is not (1 or 2))
            return;
        lock (_links)
        {
            _isReconnecting[tt - 1] = !success;
            _outcomes[tt - 1] = success ? Outcome.Success : Outcome.Failure;
            // While the second link is still reconnecting, its result decides.
            if (_reconnectNotified || (_outcomes[1] == Outcome.None && _isReconnecting[1]))
                return;
            _reconnectNotified = true;
            var isAlone = _outcomes[1] == Outcome.None;
            Post(() => Project.ReconnectGameServer(isAlone ? success : _outcomes[1] == Outcome.Success));
        }
    }

    public void ReconnectCenterClient() => Post(Project.ReconnectingCenterServer);

    public void ReconnectCenterClient(bool success) => Post(() => Project.ReconnectCenterServer(success));
}
