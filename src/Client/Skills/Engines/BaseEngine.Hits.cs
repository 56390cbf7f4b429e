namespace Kiv;

using Hexmarch.Engine;

/// <summary>
/// The changes that a cast carries. A marked target knows that a cast is on its way, and a dying one waits for it, so
/// every mark that was set is released exactly once, however the cast ends.
/// </summary>
public partial class BaseEngine
{
    private enum Delivery
    {
        Open,
        Marked,
        Done,
    }

    private LifeChange[] _targetChanges = [];
    private Delivery[] _deliveries = [];

    public BaseEngine Set(LifeChange change) => Set([change]);

    public BaseEngine Set(LifeChange[]? changes)
    {
        _targetChanges = changes ?? [];
        _deliveries = new Delivery[_targetChanges.Length];
        return this;
    }

    /// <summary>False when changes are meant for a target that has no element.</summary>
    protected bool CheckTargets()
    {
        LogTargets("CheckTargets");
        return Array.TrueForAll(_targetChanges, static entry => entry.target is not null);
    }

    protected void SignTargets()
    {
        LogTargets("SignTargets");
        for (var i = 0; i < _targetChanges.Length; i++)
        {
            _deliveries[i] = Delivery.Marked;
            TargetAt(i)?.SignChange(Caster, skill, 1);
        }
    }

    /// <summary>Gives every target all its changes.</summary>
    protected void HitTargets()
    {
        LogTargets("HitTargets");
        for (var i = 0; i < _targetChanges.Length; i++)
            HitTarget(i);
    }

    /// <summary>Gives one target all its changes.</summary>
    protected void HitTarget(int index)
    {
        if (index >= _targetChanges.Length)
            return;
        Log("HitTarget", "{0} {1}", _targetChanges.Length, index);
        var target = TargetAt(index);
        foreach (var change in _targetChanges[index].changes ?? [])
            target?.OnChange(Caster, change);
        Release(index);
    }

    /// <summary>
    /// Gives each target its change of this number, or with hit off only counts it as given. It ends at the first
    /// target that has no such change.
    /// </summary>
    protected void HitMultipleTarget(int index, bool hit)
    {
        for (var i = 0; i < _targetChanges.Length; i++)
        {
            var changes = _targetChanges[i].changes ?? [];
            Log("HitTarget", "{0} {1} {2}", _targetChanges.Length, changes.Length, index);
            if (index >= changes.Length)
                return;
            if (hit)
                TargetAt(i)?.OnChange(Caster, changes[index]);
            if (index == changes.Length - 1)
                Release(i);
        }
    }

    private void HitRemainingTargets()
    {
        for (var i = 0; i < _deliveries.Length; i++)
        {
            if (_deliveries[i] != Delivery.Done)
                HitTarget(i);
        }
    }

    private void HitMarkedTargets()
    {
        for (var i = 0; i < _deliveries.Length; i++)
        {
            if (_deliveries[i] == Delivery.Marked)
                HitTarget(i);
        }
    }

    private void Release(int index)
    {
        // A target may have cancelled the cast when it got its changes.
        if (index >= _deliveries.Length)
            return;
        var wasMarked = _deliveries[index] == Delivery.Marked;
        _deliveries[index] = Delivery.Done;
        if (wasMarked)
            TargetAt(index)?.SignChange(Caster, skill, -1);
    }

    /// <summary>Null also for a target that has ended with its scene.</summary>
    private Life? TargetAt(int index) =>
        _targetChanges[index].target is { } target && target.GetSceneObject().Exists() ? target : null;

    private void ForgetTargets()
    {
        _targets = null;
        _positions = null;
        _targetChanges = [];
        _deliveries = [];
    }

    private void LogTargets(string title)
    {
        if (_targetChanges.Length > 0)
            Log(title, "{0}", _targetChanges.Length);
    }
}
