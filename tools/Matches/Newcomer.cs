namespace Hexmarch.Matches;

using Game;
using Game.Basics;

/// <summary>
/// A person in their first matches: one thought every ten seconds, and only what the first lessons teach. They click an
/// enemy capital and choose "All-out attack" if they have far more troops; or drag all troops of one building to a neighbour
/// that shows a smaller number; or press "Upgrade all". They use no skills, items, talents, heroes or machines.
/// </summary>
public class Newcomer(ComputerMatch match, int side) : Person(match, side, secondsPerThought: 10)
{
    private const int FarMore = 3;

    protected override void Think()
    {
        GameBuild[] own = [.. Own.OrderByDescending(Troops)];
        var all = own.Sum(Troops);
        if (Goals().FirstOrDefault(goal => all > FarMore * Troops(goal)) is { } weak)
        {
            AttackWithAll(weak);
            return;
        }
        foreach (var build in own)
        {
            var target = build.Builds.Where(build.IsEnemy).MinBy(Troops);
            if (target is not null && Troops(target) < Troops(build))
            {
                Order(GameAction.Move, build.GetId(), target.GetId(), 1f);
                return;
            }
        }
        Order(GameAction.AutoUpgradeBuilds);
    }
}
