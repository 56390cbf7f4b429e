namespace Kiv.Halvex.Network;

using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;
using System.Text;
using Hexmarch;

/// <summary>The addresses of this machine. They come from its interfaces: a name look-up can take seconds.</summary>
public static class LocalAddresses
{
    private const long CacheMilliseconds = 5 * 60 * 1000;

    private static readonly Lock CacheLock = new();
    private static HashSet<IPAddress>? _addresses;
    private static long _cachedAt;
    private static string? _hostName,
        _uniqueId;

    public static IReadOnlySet<IPAddress> GetLocalIPAddresses()
    {
        lock (CacheLock)
        {
            if (_addresses is not null && Environment.TickCount64 - _cachedAt <= CacheMilliseconds)
                return _addresses;
            _addresses = [IPAddress.Loopback, IPAddress.IPv6Loopback, .. Unicast().Select(entry => entry.Address)];
            _cachedAt = Environment.TickCount64;
            LogTools.Info("[UDP] Found {0} local IP addresses (cache refreshed)", [_addresses.Count]);
            return _addresses;
        }
    }

    public static void RefreshIPAddressCache()
    {
        lock (CacheLock)
            _addresses = null;
    }

    public static string GetIPCacheStatus()
    {
        lock (CacheLock)
        {
            if (_addresses is null)
                return "Cache not initialized";
            var age = Environment.TickCount64 - _cachedAt;
            return $"Cache age: {age / 1000.0:F1}s, Expired: {age > CacheMilliseconds}, Addresses: {_addresses.Count}";
        }
    }

    public static bool IsLocalAddress(IPAddress? address) =>
        address is not null && GetLocalIPAddresses().Contains(address);

    /// <summary>
    /// Also knows an address by its host name, such as one behind a router. Not for a receive thread: the look-up can
    /// take seconds.
    /// </summary>
    /// <param name="lookUp">The system's look-up when null.</param>
    public static bool IsLocalEndPoint(IPEndPoint? endPoint, Func<IPAddress, IPHostEntry>? lookUp = null)
    {
        if (endPoint is null || IsLocalAddress(endPoint.Address))
            return endPoint is not null;
        try
        {
            var host = (lookUp ?? Dns.GetHostEntry)(endPoint.Address);
            return host.Aliases.Prepend(host.HostName).Contains(GetLocalHostName(), StringComparer.OrdinalIgnoreCase);
        }
        catch (SocketException error)
        {
            PlatformLog.Warning($"[UDP] Failed to resolve hostname for endpoint {endPoint}: {error.Message}");
            return false;
        }
    }

    public static string GetLocalHostName()
    {
        lock (CacheLock)
            return _hostName ??= Dns.GetHostName();
    }

    /// <summary>The host name, and the second in which this was first asked for.</summary>
    public static string GetLocalUniqueId()
    {
        lock (CacheLock)
            return _uniqueId ??= $"{GetLocalHostName()}_{DateTimeOffset.UtcNow.ToUnixTimeSeconds()}";
    }

    /// <summary>Whether a text names this machine. No datagram is filtered by that: a room may be named after it.</summary>
    public static bool ContainsLocalIdentifier(byte[]? data)
    {
        var text = Encoding.UTF8.GetString(data ?? []);
        string[] names = [GetLocalHostName(), "localhost", "127.0.0.1", "::1"];
        return names.Any(name => name != "" && text.Contains(name, StringComparison.OrdinalIgnoreCase));
    }

    public static void ResetLocalInfoCache()
    {
        lock (CacheLock)
        {
            _addresses = null;
            _hostName = _uniqueId = null;
        }
    }

    /// <summary>Whether this machine is in any network at all.</summary>
    public static bool HasNetwork() =>
        Unicast().Exists(entry => entry.Address.AddressFamily == AddressFamily.InterNetwork);

    /// <summary>The address from which this machine speaks to that one; none when it has no way there.</summary>
    public static IPAddress SourceFor(IPEndPoint remote)
    {
        try
        {
            // This sends nothing, and only chooses the way.
            using var socket = new Socket(remote.AddressFamily, SocketType.Dgram, System.Net.Sockets.ProtocolType.Udp);
            socket.Connect(remote);
            return ((IPEndPoint)socket.LocalEndPoint!).Address;
        }
        catch (SocketException)
        {
            return IPAddress.None;
        }
    }

    /// <summary>Whether this machine still has that address, and a cable or a Wi-Fi there.</summary>
    public static bool IsInUse(IPAddress own) =>
        IPAddress.IsLoopback(own) || Unicast().Exists(entry => entry.Address.Equals(own));

    /// <summary>The broadcast address of each IPv4 network, and then the general one.</summary>
    public static IPAddress[] BroadcastAddresses()
    {
        var subnets = Unicast()
            .Where(entry => entry.Address.AddressFamily == AddressFamily.InterNetwork)
            .Select(entry => SubnetBroadcast(entry.Address, entry.IPv4Mask));
        return [.. subnets.Append(IPAddress.Broadcast).Distinct()];
    }

    private static IPAddress SubnetBroadcast(IPAddress address, IPAddress mask)
    {
        var bytes = address.GetAddressBytes().Zip(mask.GetAddressBytes(), (part, mask) => (byte)(part | ~mask));
        return new(bytes.ToArray());
    }

    private static List<UnicastIPAddressInformation> Unicast()
    {
        try
        {
            return NetworkInterface
                .GetAllNetworkInterfaces()
                .Where(card => card.OperationalStatus == OperationalStatus.Up)
                .Where(card => card.NetworkInterfaceType != NetworkInterfaceType.Loopback)
                .SelectMany(card => card.GetIPProperties().UnicastAddresses)
                .ToList();
        }
        catch (NetworkInformationException error)
        {
            PlatformLog.Warning("[UDP] Failed to enumerate network interfaces: " + error.Message);
            return [];
        }
    }
}
