namespace Hexmarch.Servers;

/// <summary>
/// Counts what only a program does so often, such as trying one login code after the other. After a few, its address has to
/// wait for the end of the period.
/// </summary>
public sealed class AddressCounts(TimeProvider time, int seconds, int most)
{
    private readonly Lock _lock = new();
    private readonly Dictionary<string, int> _counts = [];
    private long _periodEnd;

    public bool HasToWait(string address) => !TryCount(address, amount: 0);

    /// <summary>False when the address has to wait.</summary>
    public bool TryCount(string address, int amount = 1)
    {
        lock (_lock)
        {
            if (time.Seconds() >= _periodEnd)
            {
                _counts.Clear();
                _periodEnd = time.Seconds() + seconds;
            }
            var count = _counts.GetValueOrDefault(address);
            if (count >= most)
                return false;
            _counts[address] = count + amount;
            return true;
        }
    }

    /// <summary>Undoes one count.</summary>
    public void TakeBack(string address)
    {
        lock (_lock)
        {
            if (_counts.TryGetValue(address, out var count) && count > 0)
                _counts[address] = count - 1;
        }
    }
}
