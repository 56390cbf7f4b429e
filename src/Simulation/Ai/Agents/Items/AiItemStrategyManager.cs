/*
 * Holds one use strategy per item id in a table shared by the whole process. The private
 * constructor fills it with the built-in entries when Instance is created, and later registrations
 * add to them or replace them. A strategy is only data: ItemSituation tests its condition and
 * looks up its target.
 */
namespace Game.AiScript;

/// <summary>The condition under which an item is used.</summary>
public enum ItemCondition
{
    Always,
    BaseLowHealth,
    AnyLowHealth,
    FrontLowHealth,
    Attacking,
    Defending,
    EnemyNearBase,
    MultiEnemy,
    HighTroops,
}

/// <summary>The target of an item.</summary>
public enum ItemTarget
{
    Self,
    WeakestBuild,
    StrongestFront,
    NearestEnemy,
    WeakestEnemy,
    AllBuilds,
    FriendlyRoad,
    EnemyArea,
    FriendlyArea,
    StrongestBuild,
    FriendlyHouse,
}

/// <param name="Threshold">A building's fill, for the conditions that compare one.</param>
public sealed record ItemUseStrategy(
    int ItemId,
    ItemCondition Condition,
    ItemTarget Target,
    float Threshold,
    int Priority
);

/// <summary>The rules for using each item, by item id.</summary>
public sealed class AiItemStrategyManager
{
    /// <summary>
    /// Keyed by ItemUseStrategy.ItemId, so an item has at most one strategy.
    /// </summary>
    private readonly Dictionary<int, ItemUseStrategy> _strategies = [];

    /// <summary>
    /// The Threshold is 0 throughout because none of the conditions used here compares a building's
    /// fill.
    /// </summary>
    private AiItemStrategyManager() =>
        RegisterAll([
            new(29, ItemCondition.Attacking, ItemTarget.WeakestEnemy, 0, 10),
            new(30, ItemCondition.Attacking, ItemTarget.NearestEnemy, 0, 7),
            new(31, ItemCondition.Always, ItemTarget.EnemyArea, 0, 5),
            new(32, ItemCondition.Always, ItemTarget.FriendlyArea, 0, 5),
            new(33, ItemCondition.Always, ItemTarget.StrongestBuild, 0, 4),
            new(34, ItemCondition.Always, ItemTarget.NearestEnemy, 0, 4),
            new(35, ItemCondition.Defending, ItemTarget.FriendlyRoad, 0, 6),
            new(36, ItemCondition.Defending, ItemTarget.FriendlyRoad, 0, 6),
            new(37, ItemCondition.Attacking, ItemTarget.FriendlyRoad, 0, 5),
            new(38, ItemCondition.MultiEnemy, ItemTarget.EnemyArea, 0, 8),
        ]);

    public static AiItemStrategyManager Instance { get; } = new();

    /// <summary>Replaces an earlier strategy for the same item.</summary>
    public void Register(ItemUseStrategy strategy) => _strategies[strategy.ItemId] = strategy;

    /// <summary>
    /// Entries are applied in order, so the last one wins if an id occurs twice.
    /// </summary>
    public void RegisterAll(IEnumerable<ItemUseStrategy> strategies)
    {
        foreach (var strategy in strategies)
            Register(strategy);
    }

    /// <summary>
    /// Null for an item without a strategy.
    /// </summary>
    public ItemUseStrategy? Get(int itemId) => _strategies.GetValueOrDefault(itemId);

    /// <summary>
    /// Also drops the built-in entries. They are registered only in the constructor, so they do not
    /// come back by themselves.
    /// </summary>
    public void Clear() => _strategies.Clear();
}
