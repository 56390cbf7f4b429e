/*
 * Answers two separate questions about an item strategy from the current state of the map: does
 * its condition hold, and which building should it go to. CheckItemCondition does not imply a
 * target, so a caller must still handle null from FindItemTarget. Both read the side's buildings
 * through lazy queries that run again on each use, so results follow changes in troops and
 * ownership.
 */
namespace Game.AiScript;

using Core.Basics;
using Game.Basics;
using Kiv;

/// <summary>Evaluates item strategies for one side: whether to use an item now, and on which building.</summary>
/// <param name="own">The side's buildings in the order gained, including ruins.</param>
public sealed class ItemSituation(GamePlayer player, IReadOnlyList<Build> own, AiBehavior strategy)
{
    /// <summary>
    /// The count must exceed this, so MultiEnemy needs at least three front buildings.
    /// </summary>
    private const int ManyFronts = 2;

    private IEnumerable<GameBuild> Own => own.OfType<GameBuild>();
    private IEnumerable<GameBuild> Intact => Own.Where(build => !build.IsRuined);

    /// <summary>Each pair of an own building and an adjacent hostile one.</summary>
    private IEnumerable<(GameBuild Own, GameBuild Enemy)> FrontPairs =>
        Own.SelectMany(build => build.Builds.Where(build.IsHostile).Select(next => (build, next)));

    /// <summary>
    /// Thresholds are strict: with 0.3, a building holding 30 of 100 is not low, one holding 29 is.
    /// MultiEnemy and HighTroops go through Own and so count ruins too, while AnyLowHealth and
    /// FrontLowHealth skip them.
    /// </summary>
    public bool CheckItemCondition(ItemUseStrategy item) =>
        item.Condition switch
        {
            ItemCondition.Always => true,
            ItemCondition.BaseLowHealth => player.baseBuild is { } capital && capital.Fill < item.Threshold,
            ItemCondition.AnyLowHealth => FindWeakestBuild(item.Threshold) is not null,
            ItemCondition.FrontLowHealth => Intact.Any(build => build.IsFront && build.Fill < item.Threshold),
            ItemCondition.Attacking => strategy == AiBehavior.Attack,
            ItemCondition.Defending => strategy == AiBehavior.Defense,
            ItemCondition.EnemyNearBase => player.baseBuild is { } capital && capital.IsFront,
            ItemCondition.MultiEnemy => Own.Count(build => build.IsFront) > ManyFronts,
            ItemCondition.HighTroops => Own.Any(build => build.Fill > item.Threshold),
            _ => false,
        };

    /// <summary>
    /// Null if no building qualifies. WeakestBuild passes 1, so a full building is never chosen: 50
    /// of 50 gives a fill of 1, which is not below it.
    /// </summary>
    public GameBuild? FindItemTarget(ItemUseStrategy item) =>
        item.Target switch
        {
            ItemTarget.Self => player.baseBuild,
            ItemTarget.WeakestBuild => FindWeakestBuild(1),
            ItemTarget.StrongestFront => FindStrongestFrontBuild(),
            ItemTarget.NearestEnemy or ItemTarget.WeakestEnemy => FrontPairs
                .Select(pair => pair.Enemy)
                .MinBy(build => build.Troops),
            ItemTarget.FriendlyRoad => FindStrongestFrontBuild() ?? player.baseBuild,
            ItemTarget.EnemyArea => FindNearestEnemyBuild(),
            ItemTarget.FriendlyArea or ItemTarget.StrongestBuild => FindStrongestBuild(),
            ItemTarget.FriendlyHouse => Intact.FirstOrDefault(build => build != player.baseBuild && !build.IsFront),
            _ => null,
        };

    /// <summary>
    /// Among equal fills the building gained first wins, because MinBy keeps the first minimum.
    /// </summary>
    public GameBuild? FindWeakestBuild(float threshold) =>
        Intact.Where(build => build.Fill < threshold).MinBy(build => build.Fill);

    /// <summary>
    /// Empty buildings are left out, so this is null when no intact one has troops.
    /// </summary>
    public GameBuild? FindStrongestBuild() => Intact.Where(build => build.Troops > 0).MaxBy(build => build.Troops);

    public GameBuild? FindStrongestFrontBuild() =>
        Intact.Where(build => build.Troops > 0 && build.IsFront).MaxBy(build => build.Troops);

    public GameBuild? FindNearestEnemyBuild() => NearestEnemies.FirstOrDefault();

    /// <summary>
    /// An enemy next to several own buildings occurs in several pairs. Sorting before Distinct
    /// places it by its shortest distance.
    /// </summary>
    public IEnumerable<GameBuild> NearestEnemies =>
        FrontPairs
            .OrderBy(pair => HexCube.Distance(pair.Own.GetPosition(), pair.Enemy.GetPosition()))
            .Select(pair => pair.Enemy)
            .Distinct();
}
