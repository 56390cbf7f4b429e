namespace Game.AiScript;

using Core.Basics;
using Game.Basics;
using Kiv;

/// <summary>Judges a side's position for an item: whether to use it now, and where.</summary>
/// <param name="own">The side's buildings in the order gained, ruined ones too.</param>
public sealed class ItemSituation(GamePlayer player, IReadOnlyList<Build> own, AiBehavior strategy)
{
    private const int ManyFronts = 2;

    private IEnumerable<GameBuild> Own => own.OfType<GameBuild>();
    private IEnumerable<GameBuild> Standing => Own.Where(build => !build.IsRuined);

    /// <summary>The enemy's side of the front, each with the own building that it touches.</summary>
    private IEnumerable<(GameBuild Own, GameBuild Enemy)> Touching =>
        Own.SelectMany(build => build.Builds.Where(build.IsFoe).Select(next => (build, next)));

    public bool CheckItemCondition(ItemUseStrategy item) =>
        item.Condition switch
        {
            ItemCondition.Always => true,
            ItemCondition.BaseLowHealth => player.baseBuild is { } seat && seat.Fill < item.Threshold,
            ItemCondition.AnyLowHealth => FindWeakestBuild(item.Threshold) is not null,
            ItemCondition.FrontLowHealth => Standing.Any(build => build.IsFront && build.Fill < item.Threshold),
            ItemCondition.Attacking => strategy == AiBehavior.Attack,
            ItemCondition.Defending => strategy == AiBehavior.Defense,
            ItemCondition.EnemyNearBase => player.baseBuild is { } seat && seat.IsFront,
            ItemCondition.MultiEnemy => Own.Count(build => build.IsFront) > ManyFronts,
            ItemCondition.HighTroops => Own.Any(build => build.Fill > item.Threshold),
            _ => false,
        };

    public GameBuild? FindItemTarget(ItemUseStrategy item) =>
        item.Target switch
        {
            ItemTarget.Self => player.baseBuild,
            ItemTarget.WeakestBuild => FindWeakestBuild(1),
            ItemTarget.StrongestFront => FindStrongestFrontBuild(),
            ItemTarget.NearestEnemy or ItemTarget.WeakestEnemy => Touching
                .Select(pair => pair.Enemy)
                .MinBy(build => build.Troops),
            ItemTarget.FriendlyRoad => FindStrongestFrontBuild() ?? player.baseBuild,
            ItemTarget.EnemyArea => FindNearestEnemyBuild(),
            ItemTarget.FriendlyArea or ItemTarget.StrongestBuild => FindStrongestBuild(),
            ItemTarget.FriendlyHouse => Standing.FirstOrDefault(build => build != player.baseBuild && !build.IsFront),
            _ => null,
        };

    public GameBuild? FindWeakestBuild(float threshold) =>
        Standing.Where(build => build.Fill < threshold).MinBy(build => build.Fill);

    public GameBuild? FindStrongestBuild() => Standing.Where(build => build.Troops > 0).MaxBy(build => build.Troops);

    public GameBuild? FindStrongestFrontBuild() =>
        Standing.Where(build => build.Troops > 0 && build.IsFront).MaxBy(build => build.Troops);

    public GameBuild? FindNearestEnemyBuild() =>
        Touching
            .OrderBy(pair => HexCube.Distance(pair.Own.GetPosition(), pair.Enemy.GetPosition()))
            .FirstOrDefault()
            .Enemy;
}
