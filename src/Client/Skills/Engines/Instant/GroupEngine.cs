namespace Kiv;

/// <summary>An effect on a place. The caster does not turn, and the targets are not marked.</summary>
public class GroupEngine : InstantEngine
{
    protected override bool sign => false;

    protected override void OnIgnition() => AddEffect()?.Move(GetPosition());
}
