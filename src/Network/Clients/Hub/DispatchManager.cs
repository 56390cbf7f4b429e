namespace Kiv.Halvex;

using static Kiv.Halvex.ConnectManager;

/// <summary>
/// The pump: it drives the network from the main thread. The program calls <see cref="Update"/> once a frame and passes
/// on when it is paused and when it quits.
/// </summary>
public sealed class DispatchManager
{
    private const long KeepAliveInterval = 1000;

    private double _seconds;
    private long _nextFrameTime,
        _nextStat,
        _nextKeepAlive = KeepAliveInterval;
    private long? _pausedAt;

    /// <summary>Null until the network is first used.</summary>
    public static DispatchManager? DM { get; private set; }

    public static bool sendThreadShouldRun { get; private set; }

    private static bool WatchesBackground => backgroundTimeout > 0.1f;

    public static void StartKeepAlive() => sendThreadShouldRun = true;

    public static void StopKeepAlive() => sendThreadShouldRun = false;

    /// <param name="realDelta">Seconds since the last call, whatever the speed of the game.</param>
    public void Update(float realDelta)
    {
        _seconds += realDelta;
        var time = (long)(_seconds * 1000);
        Pump(time);
        if (time < _nextKeepAlive)
            return;
        _nextKeepAlive = time + KeepAliveInterval;
        KeepAliveStep();
    }

    /// <summary>Pings the connections whose last ping is old, and expires overdue requests.</summary>
    public void KeepAliveStep()
    {
        if (!sendThreadShouldRun)
            return;
        if (P2PServer.IsConnected && P2PServer.LocalTimestamp() - P2PServer.LastPingTimestamp > pingInterval)
        {
            P2PServer.BroadcastPing();
            P2PServer.OnTimeout();
        }
        if (isOfflineMode)
            return;
        if (WatchesBackground && LocalTimestamp() - _pausedAt > backgroundTimeout * 1000)
        {
            _pausedAt = null;
            CloseConnected();
            return;
        }
        if (IsPingDue(GameClient))
        {
            GameClient.Ping(false);
            GameClient.OnTimeout();
        }
        if (IsPingDue(CenterClient))
            CenterClient.Ping(false);
    }

    public void OnPause(bool isPaused)
    {
        if (!WatchesBackground)
            return;
        _pausedAt = isPaused ? LocalTimestamp() : null;
        if (!isPaused && GameClient.IsConnected)
            GameClient.Ping(false);
        if (!isPaused && CenterClient.IsConnected)
            CenterClient.Ping(false);
    }

    public void OnQuit()
    {
        StopKeepAlive();
        GameClient.Close();
        AbandonMatch();
        CenterClient.Close();
        StopP2p();
    }

    internal static void Start()
    {
        DM = new();
        StartKeepAlive();
    }

    private void Pump(long time)
    {
        // The local network needs no server, so it is driven offline too.
        if (isOfflineMode && !P2PServer.IsRuning)
        {
            RunFrameHooks(time);
            return;
        }
        Refresh();
        if (!GameClient.IsConnected && !P2PServer.IsConnected && !CenterClient.IsConnected)
            return;
        DispatchIncomingCommands();
        RunFrameHooks(time);
        SendOutgoingCommands();
        if (time < _nextStat)
            return;
        _nextStat = time + statInterval;
        Stat();
    }

    private void RunFrameHooks(long time)
    {
        BeforeFrame(time);
        if (time >= _nextFrameTime)
        {
            UpdateFrame();
            _nextFrameTime += frameInterval;
        }
        AfterFrame(time);
    }

    private static bool IsPingDue(Network.Client client) =>
        client.IsConnected && client.LocalTimestamp() - client.LastPingTimestamp > pingInterval;

    private static void CloseConnected()
    {
        if (GameClient.IsConnected)
            GameClient.Close();
        if (CenterClient.IsConnected)
            CenterClient.Close();
    }
}
