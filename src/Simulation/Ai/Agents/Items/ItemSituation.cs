namespace Game.AiScript;

using Core.Basics;
using Game.Basics;
using Kiv;

/// <summary>A side's land as somebody sees it who holds an item: is this its moment, and where is it best used?</summary>
/// <param name="own">The side's buildings in the order gained, ruined ones too.</param>
public sealed class ItemSituation(GamePlayer player, IReadOnlyList<Build> own, AiBehavior strategy)
{
    private const int ManyFronts = 2;

    private IEnumerable<GameBuild> Own => own.OfType<GameBuild>();
    private IEnumerable<GameBuild> Standing => Own.Where(build => build.status != GameBuildStatus.Destroy);
    /// <summary>The enemy's side of the front, each with the own building that it touches.</summary>
    private IEnumerable<(GameBuild Own, GameBuild Enemy)> Touching =>
        Own.SelectMany(build => build.Builds.Where(next => IsHostile(build, next)).Select(next => (build, next)));

    public bool CheckItemCondition(ItemUseStrategy item) => item.Condition switch
    {
        ItemCondition.Always => true,
        ItemCondition.BaseLowHealth => player.baseBuild is { } seat && Ratio(seat) < item.Threshold,
        ItemCondition.AnyLowHealth => FindWeakestBuild(item.Threshold) is not null,
        ItemCondition.FrontLowHealth => Standing.Any(build => IsFront(build) && Ratio(build) < item.Threshold),
        ItemCondition.Attacking => strategy == AiBehavior.Attack,
        ItemCondition.Defending => strategy == AiBehavior.Defense,
        ItemCondition.EnemyNearBase => player.baseBuild is { } seat && IsFront(seat),
        ItemCondition.MultiEnemy => Own.Count(IsFront) > ManyFronts,
        ItemCondition.HighTroops => Own.Any(build => Ratio(build) > item.Threshold),
        _ => false,
    };

    public GameBuild? FindItemTarget(ItemUseStrategy item) => item.Target switch
    {
        ItemTarget.Self => player.baseBuild,
        ItemTarget.WeakestBuild => FindWeakestBuild(1),
        ItemTarget.StrongestFront => FindStrongestFrontBuild(),
        ItemTarget.NearestEnemy or ItemTarget.WeakestEnemy => Touching.Select(pair => pair.Enemy).MinBy(Troops),
        ItemTarget.FriendlyRoad => FindStrongestFrontBuild() ?? player.baseBuild,
        ItemTarget.EnemyArea => FindNearestEnemyBuild(),
        ItemTarget.FriendlyArea or ItemTarget.StrongestBuild => FindStrongestBuild(),
        ItemTarget.FriendlyHouse => Standing.FirstOrDefault(build => build != player.baseBuild && !IsFront(build)),
        _ => null,
    };

    public GameBuild? FindWeakestBuild(float threshold) => Standing.Where(build => Ratio(build) < threshold).MinBy(Ratio);
    public GameBuild? FindStrongestBuild() => Standing.Where(build => Troops(build) > 0).MaxBy(Troops);
    public GameBuild? FindStrongestFrontBuild() => Standing.Where(build => Troops(build) > 0 && IsFront(build)).MaxBy(Troops);
    public GameBuild? FindNearestEnemyBuild() => Touching.OrderBy(pair => HexCube.Distance(pair.Own.GetPosition(), pair.Enemy.GetPosition())).FirstOrDefault().Enemy;

    private static bool IsFront(GameBuild build) => build.Builds.Exists(next => IsHostile(build, next));
    private static bool IsHostile(GameBuild build, GameBuild next) => next.GetIdentity() != 0 && build.IsEnemy(next);
    private static int Troops(GameBuild build) => build.BattleProp.Health;
    private static float Ratio(GameBuild build) => (float)build.BattleProp.Health / build.BattleProp.AllHealth;
}
