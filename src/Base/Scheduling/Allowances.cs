namespace Hexmarch;

/// <summary>The same <see cref="Allowance"/> for each player or address. A new connection does not bring a new one.</summary>
public sealed class Allowances<TKey>(TimeProvider time, double atOnce, double perSecond)
    where TKey : notnull
{
    private readonly Dictionary<TKey, Allowance> _allowances = [];

    /// <inheritdoc cref="Allowance.Take"/>
    public bool Take(TKey who, double amount = 1)
    {
        if (!_allowances.TryGetValue(who, out var allowance))
            _allowances[who] = allowance = new(atOnce, perSecond);
        return allowance.Take(time.GetUtcNow(), amount);
    }
}
