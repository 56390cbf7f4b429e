namespace Kiv.Network;

public enum NetworkQuality
{
    Excellent,
    Good,
    Fair,
    Poor,
    Bad,
}

/// <summary>The result of one network check. The defaults describe no connection.</summary>
public sealed record NetworkStatusInfo
{
    public NetworkQuality quality { get; init; } = NetworkQuality.Bad;

    /// <summary>Milliseconds.</summary>
    public float averageLatency { get; init; } = float.MaxValue;

    /// <summary>Percent.</summary>
    public float packetLossRate { get; init; } = 100;
    public bool isConnected { get; init; }
    public DateTime lastChecked { get; init; }
    public int testCount { get; init; }
    public int successCount { get; init; }
    public int failureCount { get; init; }
}
