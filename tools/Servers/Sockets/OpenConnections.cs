namespace Hexmarch.Servers;

using System.Net;

/// <summary>
/// The connections to the servers. At the limit of its process for open files the whole program would end, and all matches
/// with it.
/// </summary>
public sealed class OpenConnections(SocketOptions limits, TimeProvider time)
{
    private readonly Lock _lock = new();

    /// <summary>By address, the latest last. Each is kept as what closes it.</summary>
    private readonly Dictionary<IPAddress, List<Action>> _open = [];
    private readonly Allowances<IPAddress> _bytes = new(
        time,
        atOnce: limits.BytesPerSecondOfAnAddress / 4.0,
        perSecond: limits.BytesPerSecondOfAnAddress
    );

    /// <summary>Serves a connection, unless its address has too many.</summary>
    public async Task Serve(EndPoint? client, Action close, Func<Task> serve)
    {
        var address = AddressOf(client);
        if (!TryAdd(address, close))
            return;
        try
        {
            await serve();
        }
        finally
        {
            lock (_lock)
                Remove(address, close);
        }
    }

    /// <summary>Gets how many bytes the client has sent, and returns how long to wait with the next.</summary>
    public Func<long, TimeSpan> PaceOf(EndPoint? client)
    {
        var address = AddressOf(client);
        return bytes =>
        {
            lock (_lock)
                return _bytes.Spend(address, bytes);
        };
    }

    private static IPAddress AddressOf(EndPoint? client) => ClientAddress.Of((client as IPEndPoint)?.Address);

    private bool TryAdd(IPAddress address, Action close)
    {
        lock (_lock)
        {
            if (_open.GetValueOrDefault(address)?.Count >= limits.ConnectionsOfAnAddress)
                return false;
            if (_open.Values.Sum(connections => connections.Count) >= limits.Connections)
                MakeRoom();
            if (!_open.TryGetValue(address, out var own))
                _open[address] = own = [];
            own.Add(close);
            return true;
        }
    }

    /// <summary>The address with the most connections loses its latest one, so that nobody can keep the others out.</summary>
    private void MakeRoom()
    {
        var (address, connections) = _open.MaxBy(entry => entry.Value.Count);
        var close = connections[^1];
        Remove(address, close);
        close();
    }

    private void Remove(IPAddress address, Action close)
    {
        if (_open.TryGetValue(address, out var connections) && connections.Remove(close) && connections.Count == 0)
            _open.Remove(address);
    }
}
