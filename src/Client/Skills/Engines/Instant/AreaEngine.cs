namespace Kiv;

/// <summary>An effect on a place, which the caster turns to.</summary>
public class AreaEngine : InstantEngine
{
    protected override void OnIgnition()
    {
        AddEffect()?.Move(GetPosition());
        LookAt(GetPosition());
    }
}
