namespace Hexmarch.Matches;

/// <summary>
/// A newcomer who has a hero, and sends him alone against the nearest enemy capital whenever he is well. He wears its
/// garrison down, and the troops come when it is weak.
/// </summary>
public sealed class Raider(ComputerMatch match, int side) : Newcomer(match, side)
{
    protected override void Think()
    {
        LeadHero(NearestCapital, leastHealthPercent: 75);
        base.Think();
    }
}
