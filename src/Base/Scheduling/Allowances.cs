namespace Hexmarch;

/// <summary>The same <see cref="Allowance"/> for each player or address. A new connection does not bring a new one.</summary>
public sealed class Allowances<TKey>(Func<double> clock, double atOnce, double perSecond)
    where TKey : notnull
{
    private const int Few = 1000;

    private readonly Dictionary<TKey, Allowance> _allowances = [];
    private int _most = Few;

    /// <inheritdoc cref="Allowance.Take"/>
    public bool Take(TKey who, double amount = 1) => Of(who, out var now).Take(now, amount);

    /// <inheritdoc cref="Allowance.Spend"/>
    public TimeSpan Spend(TKey who, double amount) => Of(who, out var now).Spend(now, amount);

    private Allowance Of(TKey who, out double now)
    {
        now = clock();
        if (!_allowances.TryGetValue(who, out var allowance))
        {
            if (_allowances.Count >= _most)
                Forget(now);
            _allowances[who] = allowance = new(atOnce, perSecond);
        }
        return allowance;
    }

    /// <summary>Whoever has a whole allowance again would get the same as a newcomer.</summary>
    private void Forget(double now)
    {
        foreach (var (who, allowance) in _allowances)
        {
            if (allowance.IsWhole(now))
                _allowances.Remove(who);
        }
        _most = Math.Max(Few, 2 * _allowances.Count);
    }
}
