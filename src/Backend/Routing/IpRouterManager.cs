namespace Kiv.Network.IpRouting;

using Hexmarch;

/// <summary>
/// A router together with the retry settings of its user. The backend transport owns <see cref="Default"/>.
/// </summary>
public sealed class IpRouterManager
{
    private readonly IpRouter _ipRouter = new();
    private readonly string _instanceName;
    private int _maxRetries = 3;
    private int _retryDelayMs = 1000;

    public IpRouterManager(string instanceName)
    {
        _instanceName = instanceName;
        LogTools.Log("[IpRouterManager] Created instance: " + instanceName);
    }

    public static IpRouterManager Default { get; } = new("Default");

    public void AddIp(string ip, int port) => _ipRouter.AddIp(ip, port);

    public void RemoveIp(string ip, int port) => _ipRouter.RemoveIp(ip, port);

    public IpRouter.IpInfo? GetBestIp() => _ipRouter.GetBestIp();

    public void MarkIpFailed(string ip, int port) => _ipRouter.MarkIpFailed(ip, port);

    public void ResetIpStatus(string ip, int port) => _ipRouter.ResetIpStatus(ip, port);

    public List<IpRouter.IpInfo> GetAllIpStatus() => _ipRouter.GetAllIpStatus();

    public Task CheckAllLatencyAsync() => _ipRouter.CheckAllLatencyAsync();

    public Task CheckAllIpLatency() => CheckAllLatencyAsync();

    /// <summary>Starts a latency check in the background.</summary>
    public void InitializeDefaultIps() => Task.Run(CheckAllLatencyAsync);

    /// <summary><paramref name="maxRetries"/> counts all attempts, the first one included.</summary>
    public void SetRetryConfig(int maxRetries, int retryDelayMs)
    {
        _maxRetries = maxRetries;
        _retryDelayMs = retryDelayMs;
        PlatformLog.Info(
            $"[IpRouterManager-{_instanceName}] Set retry config - Max retries: {maxRetries}, Delay: {retryDelayMs}ms"
        );
    }

    public (int MaxRetries, int RetryDelayMs) GetRetryConfig() => (_maxRetries, _retryDelayMs);

    public int GetMaxRetries() => _maxRetries;

    public int GetRetryDelayMs() => _retryDelayMs;

    public void ResetIpRouter()
    {
        _ipRouter.ClearAllIps();
        InitializeDefaultIps();
        PlatformLog.Info($"[IpRouterManager-{_instanceName}] IP router reset and reinitialized");
    }
}
