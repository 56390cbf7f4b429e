namespace Kiv.Halvex.Network;

/// <summary>
/// Pings, the server's clock, and reconnecting. All times are milliseconds of <see cref="LocalTimestamp"/>.
/// </summary>
public abstract partial class Client
{
    /// <summary>Attempts after the first one.</summary>
    private const int ReconnectTimes = 5;
    private const int ReconnectInterval = 1000;
    private const int ReopenInterval = 2000;
    private const int UnansweredPingsOfADeadLink = 6;

    /// <summary>The server confirms an open link within this time, or it is dropped: before that nothing pings it.</summary>
    private const int AnswerTime = 5000;

    private int _nowReconnectTimes;
    private long _reconnectLast;
    private long _reopenLast;

    /// <summary>Pings since the last pong.</summary>
    public int PP { get; protected set; }

    /// <summary>Half the time from a ping to its pong.</summary>
    public long PingTime { get; private set; }

    /// <summary>Server time minus local time.</summary>
    public long DiffTimestamp { get; private set; }
    public long ServerTimestamp => LocalTimestamp() + DiffTimestamp;
    public long LastPingTimestamp { get; private set; }
    public long LastPongTimestamp { get; private set; }
    public long LastServerTimestamp { get; private set; }

    /// <summary>When the last frame arrived.</summary>
    public long LastTime { get; private set; }

    /// <summary>When the last frame was sent.</summary>
    public long LastTimestamp { get; private set; }

    /// <summary>Once a pump pass: services the links and starts a reconnect attempt when one is due.</summary>
    public void Refresh()
    {
        try
        {
            foreach (var link in allowConn)
            {
                link.Conn.Refresh();
                if (!link.Conn.Available && LocalTimestamp() - link.OpenedAt > AnswerTime)
                    Drop(link.Conn);
            }
            if (_state == ConnectionState.WaitReconnect)
                ReconnectWhenDue();
            else if (_state == ConnectionState.Connected)
                ReopenWebSocketWhenDue();
        }
        catch (Exception error)
        {
            NetworkLog.Caught("[ SOCKET ] Refresh", error);
        }
    }

    /// <summary>Allows six new attempts. Acts only while an attempt runs or after the attempts are used up.</summary>
    public bool Reconnect()
    {
        LogTools.Process("[ SOCKET ] Manual Reconnect called, state:{0}", [State]);
        lock (_lock)
        {
            if (_state != ConnectionState.Reconnecting)
                return false;
            ResetReconnect();
        }
        LogTools.Process("[ SOCKET ] Manual Reconnect: Trigger OnReconnecting");
        listener?.OnReconnecting();
        ReopenWebSocket();
        return true;
    }

    /// <summary>
    /// Pings on every link, and drops each that was silent for six pings. What it has swallowed is lost, so another link
    /// that answers must not hide it.
    /// </summary>
    public void Ping(bool force)
    {
        var wasConnected = IsConnected;
        foreach (var link in allowConn)
        {
            if (link.UnansweredPings++ < UnansweredPingsOfADeadLink)
                continue;
            LogTools.Process("[ SOCKET ] {0} is silent and is dropped", [link.Type]);
            Drop(link.Conn);
        }
        if (wasConnected && !IsConnected)
            return;
        LastPingTimestamp = LocalTimestamp();
        PP = force ? 0 : PP + 1;
        OnPingHandle();
    }

    protected void OnPong(ProtocolConn conn, ProtocolType protocolType, long time)
    {
        if (LastPingTimestamp > 0)
        {
            LastPongTimestamp = LocalTimestamp();
            LastServerTimestamp = time;
            PingTime = (LastPongTimestamp - LastPingTimestamp) / 2;
            DiffTimestamp = time + PingTime - LastPongTimestamp;
        }
        PP = 0;
        OnPongHandle(conn, protocolType, time);
    }

    /// <summary>Only the WebSocket is opened again: the other kinds of links are the server's to grant.</summary>
    private void ReopenWebSocket(bool isExtra = false)
    {
        if (mWebSocket.Length == 0)
            return;
        lock (_lock)
        {
            if (Find(ProtocolType.Safe) is { IsUsable: true })
                return;
        }
        LogTools.Warn("[ SOCKET ] Reconnect:{0}", [mWebSocket]);
        WebSocket(mWebSocket, isExtra);
    }

    /// <summary>
    /// A lost WebSocket comes back beside the links that are left, because only its pongs carry the server's clock.
    /// </summary>
    private void ReopenWebSocketWhenDue()
    {
        foreach (var link in allowConn)
        {
            if (link.Type == ProtocolType.Safe)
                return;
        }
        lock (_lock)
        {
            if (LocalTimestamp() - _reopenLast < ReopenInterval)
                return;
            _reopenLast = LocalTimestamp();
        }
        ReopenWebSocket(isExtra: true);
    }

    private void ReconnectWhenDue()
    {
        bool isUsedUp;
        lock (_lock)
        {
            if (_state != ConnectionState.WaitReconnect || LocalTimestamp() - _reconnectLast < ReconnectInterval)
                return;
            _state = ConnectionState.Reconnecting;
            _reconnectLast = LocalTimestamp();
            isUsedUp = _nowReconnectTimes > ReconnectTimes;
            if (!isUsedUp)
                _nowReconnectTimes++;
        }
        if (isUsedUp)
        {
            LogTools.Warn(
                "[ SOCKET ] Reconnect Times:{0} is max, stop reconnect, {1}",
                [_nowReconnectTimes, allowConn.Length]
            );
            listener?.OnReconnect(false);
            return;
        }
        // Listeners hear of the attempt before it starts: a near server answers before this thread would get to tell
        // them.
        LogTools.Process("[ SOCKET ] Trigger OnReconnecting, reconnectTimes:{0}", [_nowReconnectTimes]);
        NetworkLog.Guard("[ SOCKET ] OnReconnecting", () => listener?.OnReconnecting());
        if (_state == ConnectionState.Reconnecting)
            ReopenWebSocket();
    }

    private void ResetReconnect()
    {
        _nowReconnectTimes = 0;
        _reconnectLast = LocalTimestamp() - ReconnectInterval;
    }
}
