namespace Kiv;

using Hexmarch.Engine;

/// <summary>
/// An engine that delivers a cast as several shots: one for each shooter, for each target, or as many as the skill
/// says. Each <see cref="Cast"/> launches the next one, and the engine stops when all have landed.
/// </summary>
public abstract class VolleyEngine : BaseEngine
{
    private readonly List<Shot> _shots = [];
    private int _count;
    private int _launched;
    private int _finished;
    private int _shooter;

    protected sealed override bool sign => true;
    protected sealed override bool multiple => true;
    protected sealed override bool EndsByItself => true;

    /// <summary>Asked once, at the ignition.</summary>
    protected abstract int ShotCount { get; }

    /// <summary>The shots are fired by the caster's figures, so those of dead figures are skipped.</summary>
    protected virtual bool NeedsShooters => true;

    public Shot GetItem(int index) => _shots[index];

    /// <summary>The target of a shot. Shots beyond the last target share it.</summary>
    public Life? GetTarget(int index) =>
        index < 0 || Targets.Count == 0 ? null : Targets[Math.Min(index, Targets.Count - 1)];

    /// <summary>Takes a shot out of the air. The cast ends with the last one.</summary>
    public void DestroyEffect(int index)
    {
        if (!_shots[index].shooting)
            return;
        _shots[index].Clear();
        CountFinished();
    }

    /// <summary>Turns the caster and gives every shot its target. False cancels the cast.</summary>
    protected abstract bool Aim();

    protected abstract void Launch(int index, Shot shot, int shooter);

    /// <summary>Shows the impact and gives out the changes that this shot carries.</summary>
    protected virtual void Land(int index, Shot shot)
    {
        shot.Land();
        HitTarget(index);
    }

    /// <summary>Spreads the shots over the target's figures. False without a target, or when it shows none.</summary>
    protected bool AimAtFigures(Func<int, SceneObject?> pointOf)
    {
        if (GetTarget() is not { } target)
            return false;
        var figures = target.GetNumber();
        if (figures < 1)
            return false;
        for (var i = 0; i < _count; i++)
        {
            var point = pointOf(i % figures) ?? target.GetSceneObject();
            _shots[i].target = point.Position;
        }
        return true;
    }

    protected void LookAtTarget()
    {
        if (GetTarget() is { } target)
            LookAt(target.GetPosition());
    }

    protected sealed override void OnIgnition()
    {
        _count = Math.Max(ShotCount, 0);
        _launched = 0;
        _finished = 0;
        _shooter = 0;
        while (_shots.Count < _count)
            _shots.Add(new());
        if (_count == 0 || !Aim())
            Cancel();
    }

    protected override void Cast() => LaunchNext();

    /// <summary>
    /// Without an interval there is no later cast, so all shots leave now, whatever the skill's number.
    /// </summary>
    protected sealed override void CastAtOnce()
    {
        while (IsRunning && _launched < _count)
            LaunchNext();
    }

    protected override void OnDestroyEffect()
    {
        foreach (var shot in _shots)
            shot.Clear();
    }

    protected override void EachFrame()
    {
        for (var i = 0; i < _count && IsRunning; i++)
        {
            var shot = _shots[i];
            if (!shot.shooting)
                continue;
            shot.Advance();
            if (!shot.HasLanded)
                continue;
            Land(i, shot);
            DestroyEffect(i);
        }
    }

    private void LaunchNext()
    {
        if (_launched >= _count)
            return;
        var index = _launched++;
        if (_launched == _count)
            Over();

        var shooters = GetNumber();
        if (NeedsShooters && shooters < 1)
        {
            HitMultipleTarget(index, hit: false);
            CountFinished();
            return;
        }
        if (_shooter >= shooters)
            _shooter = 0;
        Launch(index, _shots[index], _shooter++);
    }

    private void CountFinished()
    {
        if (++_finished == _count)
            Stop();
    }
}
