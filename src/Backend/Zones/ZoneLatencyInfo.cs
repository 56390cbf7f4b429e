namespace Kiv;

/// <summary>One server of a zone.</summary>
public sealed class ServerLatencyInfo
{
    public const float Unreachable = -1;

    public string tcpEndpoint = "";
    public string wsEndpoint = "";
    public string ns = "";

    /// <summary>
    /// Milliseconds until its WebSocket opened: -1 when not measured or not reached, 0 when the test was skipped.
    /// </summary>
    public float latency = Unreachable;
    public bool isOnline = true;
}

/// <summary>A region of servers, with the one that answered fastest.</summary>
public sealed class ZoneLatencyInfo
{
    public string zoneId = "";
    public string[] namespaces = [];
    public bool isAvailable;
    public ServerLatencyInfo? bestServerInfo;

    public float bestLatency => bestServerInfo?.latency ?? ServerLatencyInfo.Unreachable;
    public string? bestServer => bestServerInfo?.tcpEndpoint;
    public string? bestWsServer => bestServerInfo?.wsEndpoint;
    public string? bestNamespace => bestServerInfo?.ns;
}
