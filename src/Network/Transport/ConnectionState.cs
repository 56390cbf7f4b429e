namespace Kiv.Halvex.Network;

public enum ConnectionState
{
    Connecting,
    Connected,
    Disconnecting,
    Disconnected,
    Reconnecting,
    WaitReconnect,
}

/// <summary>Which side ended a connection.</summary>
public enum ExitStatus
{
    _,
    Client,
    Server,
}

/// <summary>The local time in milliseconds.</summary>
public delegate long TimestampDelegate();

public delegate void OnDataLengthDelegate(long length);
