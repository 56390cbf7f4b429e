namespace Hexmarch.Matches;

using Game;

/// <summary>
/// A person who has found two buttons and presses nothing else: "Upgrade all", and "All-out attack" as soon as it is ready
/// again, always on the weakest building next to their own.
/// </summary>
public sealed class Presser(ComputerMatch match, int side) : Person(match, side, secondsPerThought: 8)
{
    private const int FarMore = 4;

    protected override void Think()
    {
        var weakest = Own.SelectMany(build => build.Builds.Where(build.IsEnemy)).MinBy(Troops);
        if (weakest is not null && Own.Sum(Troops) > FarMore * Troops(weakest))
            AttackWithAll(weakest);
        else
            Order(GameAction.AutoUpgradeBuilds);
    }
}
