namespace Kiv.Network.IpRouting;

using Hexmarch;

/// <summary>
/// The addresses at which one service can be reached. The address in use is kept while it is available; after that the
/// one with the lowest latency takes over. Safe to use from any thread.
/// </summary>
public sealed class IpRouter(Echo.Sender? echo = null)
{
    private const int EchoTimeoutMs = 5000;

    private readonly Echo.Sender _echo = echo ?? Echo.Send;
    private readonly List<IpInfo> _ipList = [];
    private readonly Lock _lockObject = new();
    private IpInfo? _currentBestIp;
    private bool _isCheckingLatency;

    /// <summary>A shared default router. The backend transport does not use it.</summary>
    public static IpRouter Instance { get; } = new();

    public void AddIp(string ip, int port) => AddIpList([new IpInfo(ip, port)]);

    public void AddIpList(IEnumerable<IpInfo> list)
    {
        lock (_lockObject)
        {
            foreach (var entry in list)
            {
                if (Find(entry.ip, entry.port) is null)
                    _ipList.Add(entry);
            }
        }
    }

    public void RemoveIp(string ip, int port)
    {
        lock (_lockObject)
        {
            if (Find(ip, port) is { } entry)
            {
                _ipList.Remove(entry);
                StopUsing(entry);
            }
        }
    }

    public void ClearAllIps()
    {
        lock (_lockObject)
        {
            _ipList.Clear();
            _currentBestIp = null;
        }
    }

    public List<IpInfo> GetAllIpStatus()
    {
        lock (_lockObject)
            return [.. _ipList];
    }

    /// <summary>Null when no address is available.</summary>
    public IpInfo? GetBestIp()
    {
        lock (_lockObject)
        {
            if (_currentBestIp is { isAvailable: true })
                return _currentBestIp;
            var fastest = _ipList.Where(entry => entry.isAvailable).MinBy(entry => entry.latency);
            _currentBestIp = fastest ?? _currentBestIp;
            return fastest;
        }
    }

    public void MarkIpFailed(string ip, int port)
    {
        lock (_lockObject)
        {
            if (Find(ip, port) is not { } entry)
                return;
            entry.failureCount++;
            if (entry.failureCount >= entry.maxFailures)
            {
                entry.isAvailable = false;
                StopUsing(entry);
            }
        }
    }

    public void ResetIpStatus(string ip, int port)
    {
        lock (_lockObject)
        {
            if (Find(ip, port) is { } entry)
            {
                entry.failureCount = 0;
                entry.isAvailable = true;
            }
        }
    }

    /// <summary>Pings all addresses. Completes at once when another check is running.</summary>
    public async Task CheckAllLatencyAsync()
    {
        List<Task> checks;
        lock (_lockObject)
        {
            if (_isCheckingLatency)
                return;
            _isCheckingLatency = true;
            checks = _ipList.ConvertAll(entry => Task.Run(() => CheckLatency(entry)));
        }

        try
        {
            await Task.WhenAll(checks).ConfigureAwait(false);
        }
        finally
        {
            lock (_lockObject)
                _isCheckingLatency = false;
        }
        GetBestIp();
    }

    /// <summary>One lost echo makes an address unavailable at once, unlike a reported failure.</summary>
    private async Task CheckLatency(IpInfo entry)
    {
        var reply = await _echo(entry.ip, EchoTimeoutMs);
        lock (_lockObject)
        {
            entry.isAvailable = reply.Succeeded;
            if (!reply.Succeeded)
            {
                entry.failureCount++;
                return;
            }
            entry.failureCount = 0;
            entry.latency = reply.Milliseconds;
            entry.lastChecked = DateTime.Now;
        }
    }

    private IpInfo? Find(string ip, int port) => _ipList.Find(entry => entry.ip == ip && entry.port == port);

    private void StopUsing(IpInfo entry)
    {
        if (_currentBestIp == entry)
            _currentBestIp = null;
    }

    /// <summary>
    /// One address. The router changes it under its lock; others read only <see cref="ip"/> and <see cref="port"/>.
    /// </summary>
    public sealed class IpInfo(string ip, int port)
    {
        public readonly string ip = ip;
        public readonly int port = port;

        /// <summary>Milliseconds; an address that was never measured sorts last.</summary>
        public float latency = float.MaxValue;
        public bool isAvailable = true;
        public DateTime lastChecked = DateTime.MinValue;
        public int failureCount;
        public int maxFailures = 3;

        public string GetRequestIp() => $"{ip}:{port}";
    }
}
