namespace Hexmarch.Servers;

/// <summary>
/// Counts wrong login codes, since a program could soon have tried all million. After a few, their address has to wait;
/// after many, everybody has. Callers hold the database's lock.
/// </summary>
internal sealed class WrongCodes(TimeProvider time)
{
    private const int MostOfAnAddress = 20,
        MostOfAll = 100;

    /// <summary>As long as a code is good.</summary>
    private const int PeriodSeconds = Tokens.CodeSeconds;

    private readonly Dictionary<string, int> _byAddress = [];
    private long _periodEnd;

    public bool AreTooMany(string address)
    {
        if (time.Seconds() >= _periodEnd)
        {
            _byAddress.Clear();
            _periodEnd = time.Seconds() + PeriodSeconds;
        }
        return _byAddress.GetValueOrDefault(address) >= MostOfAnAddress || _byAddress.Values.Sum() >= MostOfAll;
    }

    public void Count(string address) => _byAddress[address] = _byAddress.GetValueOrDefault(address) + 1;
}
