namespace Hexmarch.Matches;

/// <summary>
/// A player who has spent all gold on a hero and lets him win alone: he goes against the nearest enemy capital from the first
/// seconds on, and again whenever he is well. The troops stay at home.
/// </summary>
public sealed class Loner(ComputerMatch match, int side) : Person(match, side, secondsPerThought: 1)
{
    protected override void Think() => LeadHero(NearestCapital, leastHealthPercent: 75);
}
