namespace Hexmarch.Servers;

/// <summary>
/// How much the servers hold in memory for requests that are under way. One address can have hundreds, and never finish them.
/// </summary>
public sealed class HeldBytes
{
    private const long MostOfAnAddress = 16 << 20;

    /// <summary>
    /// One computer can have hundreds of addresses. While all together hold more than this, each may hold no more than a few usual
    /// requests.
    /// </summary>
    private const long MostOfAll = 256 << 20,
        FewRequests = 1 << 20;

    private readonly Lock _lock = new();
    private readonly Dictionary<string, long> _bytes = [];
    private long _bytesOfAll;

    public Holding Begin(string address) => new(this, address);

    private bool IsFull(string address)
    {
        lock (_lock)
            return _bytes.GetValueOrDefault(address) >= (_bytesOfAll < MostOfAll ? MostOfAnAddress : FewRequests);
    }

    private void Change(string address, long bytes)
    {
        lock (_lock)
        {
            _bytesOfAll += bytes;
            var sum = _bytes.GetValueOrDefault(address) + bytes;
            if (sum > 0)
                _bytes[address] = sum;
            else
                _bytes.Remove(address);
        }
    }

    /// <summary>What is held for one request, until it is disposed.</summary>
    public sealed class Holding(HeldBytes all, string address) : IDisposable
    {
        private long _bytes;

        /// <summary>The address has to finish other requests first.</summary>
        public bool IsAddressFull => all.IsFull(address);

        public void Add(long bytes)
        {
            all.Change(address, bytes);
            _bytes += bytes;
        }

        public void Dispose()
        {
            all.Change(address, -_bytes);
            _bytes = 0;
        }
    }
}
