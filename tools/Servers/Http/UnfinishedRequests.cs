namespace Hexmarch.Servers;

/// <summary>
/// How much the servers hold of requests whose end has not come yet. One address can have hundreds, and never finish them.
/// </summary>
public sealed class UnfinishedRequests
{
    private const long MostBytesOfAnAddress = 16 << 20;

    private readonly Lock _lock = new();
    private readonly Dictionary<string, long> _bytes = [];

    /// <summary>False when the address has to finish others first.</summary>
    public bool TryAdd(string address, int bytes)
    {
        lock (_lock)
        {
            var sum = _bytes.GetValueOrDefault(address) + bytes;
            if (sum > MostBytesOfAnAddress)
                return false;
            _bytes[address] = sum;
            return true;
        }
    }

    public void Remove(string address, long bytes)
    {
        lock (_lock)
        {
            if ((_bytes[address] -= bytes) == 0)
                _bytes.Remove(address);
        }
    }
}
