namespace Hexmarch.Servers;

/// <summary>Who has used how much of which <see cref="Limits">limit</see>. Safe from any thread.</summary>
public sealed class Allowances(TimeProvider time)
{
    private readonly Lock _lock = new();
    private readonly Dictionary<Limit, Allowances<string>> _used = [];

    /// <summary>False when the player or address has used up the limit and has to wait.</summary>
    public bool Take(Limit limit, string who, double amount = 1)
    {
        lock (_lock)
            return Of(limit).Take(who, amount);
    }

    /// <summary>Returns how long the player or address has to wait for more.</summary>
    public TimeSpan Spend(Limit limit, string who, double amount)
    {
        lock (_lock)
            return Of(limit).Spend(who, amount);
    }

    private Allowances<string> Of(Limit limit)
    {
        if (!_used.TryGetValue(limit, out var allowances))
            _used[limit] = allowances = new(time.GetSeconds, limit.AtOnce, limit.PerSecond);
        return allowances;
    }
}
