namespace Hexmarch;

/// <summary>
/// What one client may have of something: so much at once, and then so much in each second. The caller says how many seconds
/// its clock shows.
/// </summary>
public sealed class Allowance(double atOnce, double perSecond)
{
    private double _used;
    private double _asOf;

    /// <summary>Nothing of it is used any more.</summary>
    public bool IsWhole(double now) => (now - _asOf) * perSecond >= _used;

    /// <summary>False when it is used up. The last amount may be larger than what was left.</summary>
    public bool Take(double now, double amount = 1)
    {
        Spend(now, 0);
        if (_used > atOnce - 1)
            return false;
        _used += amount;
        return true;
    }

    /// <summary>Returns how long the client has to wait for more.</summary>
    public TimeSpan Spend(double now, double amount)
    {
        var seconds = Math.Max(0, now - _asOf);
        _asOf = now;
        _used = Math.Max(0, _used - seconds * perSecond) + amount;
        return TimeSpan.FromSeconds(Math.Max(0, _used - atOnce) / perSecond);
    }
}
