namespace Hexmarch.Matches;

using Game;
using Game.Basics;
using Kiv;

/// <summary>
/// A player who grows once and then attacks for good: a standing order sends all men of the capital against the nearest
/// enemy capital, and the other buildings take what lies next to them. The capital stays nearly empty.
/// </summary>
public sealed class Rusher(ComputerMatch match, int side) : Person(match, side, secondsPerThought: 3)
{
    private const int FirstMarch = 12;
    private const int LastingAttack = 30;

    private readonly ComputerMatch _match = match;
    private bool _hasMarched;

    protected override void Think()
    {
        if (Player.baseBuild is not GameBuild home)
            return;
        LeadHero(NextOnTheWay, leastHealthPercent: 0);
        if (home.MapProp.Key == "camp")
            Order(GameAction.LevelUpBuild, home.GetId());
        else if (_match.Seconds >= FirstMarch && !_hasMarched)
            _hasMarched = TakeNext(home);
        else if (_match.Seconds >= LastingAttack && !home.autoMaps.ContainsKey(Player.id))
            Order(GameAction.AutoMove, home.GetId(), NearestCapital(home)?.GetId(), "retain", 0);
        else if (!Own.Where(build => build != home).Any(TakeNext))
            Order(GameAction.AutoUpgradeBuilds);
    }

    /// <summary>All men go to the weakest neighbour whom they can beat.</summary>
    private bool TakeNext(GameBuild build)
    {
        var target = build.Builds.Where(build.IsEnemy).MinBy(Troops);
        if (target is null || Troops(target) + 5 > Troops(build))
            return false;
        Order(GameAction.Move, build.GetId(), target.GetId(), 1f);
        return true;
    }

    /// <summary>The hero takes what lies on the way to the enemy.</summary>
    private GameBuild? NextOnTheWay(GameUnit hero) =>
        Own.SelectMany(build => build.Builds.Where(next => build.IsEnemy(next) && next.BattleProp.ShieldHealth == 0))
            .MinBy(build => HexCube.Distance(build.GetPosition(), hero.GetPosition()));
}
