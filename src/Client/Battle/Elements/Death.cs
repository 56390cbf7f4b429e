namespace Game.Elements;

using Kiv;

/// <summary>
/// The end of a unit as the view shows it. It is shown to its last moment, and waits for the last shot that is still in the
/// air, before the element may go.
/// </summary>
internal sealed class Death(UnitElement unit)
{
    /// <summary>Casts that are aimed at the unit and have not landed.</summary>
    private int _shots;

    /// <summary>The unit has fallen.</summary>
    public bool HasBegun { get; private set; }

    /// <summary>There is still something to show.</summary>
    public bool IsRunning { get; private set; }

    /// <summary>The rules have destroyed the unit meanwhile.</summary>
    public bool IsConfirmed { get; set; }

    public bool IsUnderFire => _shots > 0;

    public void CountShots(int change)
    {
        _shots = Math.Max(0, _shots + change);
        if (_shots == 0 && IsRunning)
            Finish();
    }

    public void Begin(float seconds)
    {
        HasBegun = IsRunning = true;
        unit.CallLater(nameof(Finish), Finish, IsUnderFire ? unit.willDestroyTime : seconds);
    }

    /// <summary>The unit is revived, or its element goes back to the pool.</summary>
    public void Cancel()
    {
        Stop();
        HasBegun = IsRunning = IsConfirmed = false;
    }

    /// <summary>The element goes, whatever there was to show.</summary>
    public void Stop() => unit.CancelCalls(nameof(Finish));

    public void ForgetShots() => _shots = 0;

    private void Finish()
    {
        Stop();
        if (!unit.exist)
            return;
        IsRunning = false;
        unit.delayDestroy = true;
        unit.UnitSkin.Die();
        if (IsConfirmed)
            BigGameService.single.DestroyUnit(unit);
    }
}
