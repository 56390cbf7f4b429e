namespace Kiv.Halvex.Network;

/// <summary>
/// Judges by their silence which links of a room on the local network work. While this game itself stands still, it has heard nobody,
/// and that says nothing about the lines.
/// </summary>
internal sealed class LineWatch(NetworkStack stack)
{
    /// <summary>Milliseconds after which everybody is told that a line is broken.</summary>
    private const long LongestSilence = 2500;

    /// <summary>Milliseconds until this device looks whether its own network is gone. A match sends a frame every 200.</summary>
    private const long ShortSilence = 700,
        LookInterval = 200;

    /// <summary>Milliseconds that a new cable has to reach somebody. After that, whoever is silent has gone.</summary>
    private const long NewCable = 10_000;

    /// <summary>Milliseconds between the last words of those who fall silent together.</summary>
    private const long Together = 1000;

    private long _awakeSince,
        _checkedAt,
        _lookedAt;
    private long? _lastWithoutNetwork,
        _lastAlone;

    /// <summary>Call it once a second.</summary>
    public void StayAwake()
    {
        // While a game changes its scene, it asks nobody for a sign of life.
        if (stack.Now - _checkedAt > LongestSilence)
            _awakeSince = stack.Now;
        _checkedAt = stack.Now;
    }

    /// <summary>Whoever was silent is so until something is heard, also if this game has stopped for a moment meanwhile.</summary>
    public bool IsSilent(ProtocolConn link, bool wasSilent) =>
        wasSilent ? link is UdpSocket { Silence: > LongestSilence } : SilenceOf(link) > LongestSilence;

    /// <summary>Milliseconds in which this device could have heard the other one, and has not.</summary>
    private long SilenceOf(ProtocolConn link) =>
        link is UdpSocket { Silence: var silence } ? Math.Min(silence, stack.Now - _awakeSince) : 0;

    /// <summary>Whether this device has no network for its match. Once this is so, it lasts until somebody is heard, or could have been.</summary>
    public bool HasNoNetwork(IEnumerable<UdpSocket> all)
    {
        if (stack.Now - _lookedAt > LookInterval)
        {
            _lookedAt = stack.Now;
            Look(all);
        }
        return stack.Now - _lastWithoutNetwork < NewCable;
    }

    /// <summary>The same, or all others have fallen silent together: then it is rather this device whose packets are lost.</summary>
    public bool IsCutOff(IEnumerable<UdpSocket> all) => HasNoNetwork(all) || stack.Now - _lastAlone < NewCable;

    private void Look(IEnumerable<UdpSocket> all)
    {
        // A second game on this computer is also heard without a network.
        var links = all.Where(link => !link.StaysHere).ToList();
        if (links.Count == 0)
            links = [.. all];
        if (links.Exists(link => link.Silence < ShortSilence))
            _lastWithoutNetwork = _lastAlone = null;
        else if (links.Count > 0 && !links.Exists(link => link.HasNetwork))
            _lastWithoutNetwork = stack.Now;
        else if (links.Count > 1 && AreSilentTogether(links))
            _lastAlone = stack.Now;
    }

    private bool AreSilentTogether(List<UdpSocket> links) =>
        links.TrueForAll(link => SilenceOf(link) > LongestSilence)
        && links.Max(link => link.Silence) - links.Min(link => link.Silence) < Together;
}
