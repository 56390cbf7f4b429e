namespace Hexmarch.Servers;

using System.Net;

/// <summary>
/// Counts the connections to the servers. At the limit of its process for open files the whole program would end, and all
/// matches with it.
/// </summary>
public sealed class OpenConnections(int mostOfAnAddress)
{
    private const int Most = 4000;

    private readonly Dictionary<IPAddress, int> _counts = [];
    private int _total;

    /// <summary>Serves a connection, unless its address has too many.</summary>
    public async Task Serve(EndPoint? client, Func<Task> serve)
    {
        var address = (client as IPEndPoint)?.Address ?? IPAddress.None;
        if (!TryAdd(address))
            return;
        try
        {
            await serve();
        }
        finally
        {
            Remove(address);
        }
    }

    private bool TryAdd(IPAddress address)
    {
        lock (_counts)
        {
            var count = _counts.GetValueOrDefault(address);
            if (count >= mostOfAnAddress || _total >= Most)
                return false;
            _counts[address] = count + 1;
            _total++;
            return true;
        }
    }

    private void Remove(IPAddress address)
    {
        lock (_counts)
        {
            _total--;
            if (--_counts[address] == 0)
                _counts.Remove(address);
        }
    }
}
