namespace Kiv;

// Redirects connections to the configured centre address to the server that was chosen.
public static partial class ZoneLatencyService
{
    private const string SocketPath = "/vorlan.socket";

    /// <summary>
    /// Replaced as a whole on every change: the network's threads look addresses up while they reconnect.
    /// </summary>
    private static volatile OrderedDictionary<Uri, Uri>? _domainUriMap;

    /// <summary>Null before the first mapping.</summary>
    public static IReadOnlyDictionary<Uri, Uri>? DomainUriMap => _domainUriMap;

    /// <summary>"host:port" as the address of that server's WebSocket; null when it is no address.</summary>
    public static Uri? BuildWsUri(string? wsEndpoint)
    {
        if (string.IsNullOrEmpty(wsEndpoint))
            return null;

        var hasScheme =
            wsEndpoint.StartsWith("ws://", StringComparison.Ordinal)
            || wsEndpoint.StartsWith("wss://", StringComparison.Ordinal);
        var address = hasScheme ? wsEndpoint : "ws://" + wsEndpoint;
        if (!address.Contains(SocketPath))
            address = address.TrimEnd('/') + SocketPath;
        return Uri.TryCreate(address, UriKind.Absolute, out var uri) ? uri : null;
    }

    public static Uri? ApplyZoneMapping(string? centerUrl, ZoneLatencyInfo? zoneInfo) =>
        zoneInfo is { isAvailable: true } ? ApplyZoneMapping(centerUrl, zoneInfo.bestWsServer) : null;

    /// <summary>Returns the address that the centre is now mapped to; null when nothing was changed.</summary>
    public static Uri? ApplyZoneMapping(string? centerUrl, string? wsEndpoint)
    {
        if (CentreKey(centerUrl) is not { } key || BuildWsUri(wsEndpoint) is not { } target)
            return null;
        _domainUriMap = new(_domainUriMap ?? []) { [key] = target };
        return target;
    }

    /// <summary>Where to connect instead; null when the host is not mapped. Only the host name is compared.</summary>
    public static Uri? GetMappedUri(Uri? uri)
    {
        if (uri is null || _domainUriMap?.FirstOrDefault(entry => entry.Key.Host == uri.Host).Value is not { } target)
            return null;
        return Redirect(uri, target);
    }

    /// <summary>The address on the target's host and port. A target with a path of its own keeps that path.</summary>
    public static Uri Redirect(Uri uri, Uri target)
    {
        if (target.AbsolutePath == "/")
            return new UriBuilder(uri) { Host = target.Host, Port = target.Port }.Uri;
        return new UriBuilder(target) { Scheme = uri.Scheme }.Uri;
    }

    public static void RemoveMapping(string? centerUrl)
    {
        if (_domainUriMap is { } map && CentreKey(centerUrl) is { } key)
            _domainUriMap = new(map.Where(entry => entry.Key != key));
    }

    public static void ClearMapping()
    {
        if (_domainUriMap is not null)
            _domainUriMap = [];
    }

    private static Uri? CentreKey(string? centerUrl) =>
        Uri.TryCreate(centerUrl, UriKind.Absolute, out var uri) && uri.Host.Length > 0
            ? new UriBuilder(uri.Scheme, uri.Host, uri.Port).Uri
            : null;
}
