namespace Hexmarch;

/// <summary>What one client may have of something: so much at once, and then so much in each second.</summary>
public sealed class Allowance(double atOnce, double perSecond)
{
    private double _used;
    private DateTimeOffset _asOf;

    /// <summary>Nothing of it is used any more.</summary>
    public bool IsWhole(DateTimeOffset now) => (now - _asOf).TotalSeconds * perSecond >= _used;

    /// <summary>False when it is used up. The last amount may be larger than what was left.</summary>
    public bool Take(DateTimeOffset now, double amount = 1)
    {
        Spend(now, 0);
        if (_used > atOnce - 1)
            return false;
        _used += amount;
        return true;
    }

    /// <summary>Returns how long the client has to wait for more.</summary>
    public TimeSpan Spend(DateTimeOffset now, double amount)
    {
        var seconds = Math.Max(0, (now - _asOf).TotalSeconds);
        _asOf = now;
        _used = Math.Max(0, _used - seconds * perSecond) + amount;
        return TimeSpan.FromSeconds(Math.Max(0, _used - atOnce) / perSecond);
    }
}
