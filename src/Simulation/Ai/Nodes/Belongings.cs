namespace Flowgrid.Nodes;

using Game;
using Game.AiScript;
using Game.Basics;
using Game.Defines;
using Hexmarch;
using Hexmarch.Flow;

/// <summary>Buys or uses something, if there is anything that makes sense.</summary>
public abstract class BelongingsNode : FlowNode
{
    private ValueInput<AiInfo> _agent = null!;
    private ValueInput<global::Core.Core> _core = null!;

    protected AiInfo Agent => _agent.Value!;
    protected GamePlayer Player => Agent.player;
    protected global::Core.Core Core => _core.Value!;
    protected GameDefineModule Tables => Core.GetModule<GameDefineModule>()!;
    protected SeededRandom Luck => Core.RunRandom;

    protected ItemSituation Situation(AiBehavior strategy = AiBehavior.Attack) => new(Player, Agent.list, strategy);

    protected internal override void RegisterPorts()
    {
        _agent = AddValueInput<AiInfo>("AiInfo");
        _core = AddValueInput<global::Core.Core>("Core");
        var (done, nothing) = (AddFlowOutput("Done"), AddFlowOutput("Nothing"));
        AddFlowInput(() => (Act() ? done : nothing).Call());
    }

    protected abstract bool Act();

    protected bool Do(GameAction code, params object?[] data)
    {
        Core.GetModule<GameModule>()!.AiHandleGameAction(Agent, code, data);
        return true;
    }

    protected T? Any<T>(List<T> things)
        where T : class => things.Count == 0 ? null : things[global::Core.FixedMath.RandomIndex(Luck, things.Count)];
}

/// <summary>Buys something that the gold allows.</summary>
public abstract class BuyingNode : BelongingsNode
{
    /// <summary>Gold that stays.</summary>
    public int _reserve = 5;

    protected BaseMap? Map => Core.GetModule<GameLogicModule>()!.Map;

    protected bool CanPay(int price) => price + _reserve <= Player.gold;

    protected List<Tool> Affordable(IEnumerable<int>? goods) =>
        [.. (goods ?? []).Select(id => Tables.GetTool(id)).OfType<Tool>().Where(tool => CanPay(tool.Buy))];
}

/// <summary>Puts an item into a free slot, one of each kind.</summary>
public sealed class BuyItem : BuyingNode
{
    protected override bool Act() =>
        Player.account.itemList.Contains(0)
        && Any(Affordable(Map?.UseList.Except(Player.account.itemList))) is { } item
        && Do(GameAction.BuyItem, item.Id);
}

/// <summary>Builds a badge into a building that has none, at the front first; once all have one, it makes them better.</summary>
public sealed class BuyBadge : BuyingNode
{
    protected override bool Act()
    {
        // A changed building may have one again when the change ends.
        var without = Agent
            .list.OfType<GameBuild>()
            .Where(build => build is { toolId: 0, ParentKey: not "custom", status: not GameBuildStatus.Destroy })
            .ToList();
        if ((without.Find(build => build.HasEnemy) ?? without.FirstOrDefault()) is not { } build)
            return Raise();
        var isTower = build.ParentKey == "tower";
        return Any(Affordable(Map?.InstallList).FindAll(badge => isTower || !IsForTowers(badge))) is { } badge
            && Do(GameAction.BuyItemToBuild, badge.Id, build.GetId());
    }

    private bool Raise()
    {
        var better = Agent
            .list.OfType<GameBuild>()
            .Where(build => Tables.GetTool(build.toolId) is { LevelUp: > 0 and var price } && CanPay(price))
            .ToList();
        return Any(better) is { } build && Do(GameAction.LevelUpItemByBuild, build.GetId());
    }

    private static bool IsForTowers(Tool badge) =>
        badge.Category is "infect" or "destroy" or "frozenTower" or "artilleryTower";
}

/// <summary>Uses the first item whose moment has come, where it helps most. Who can afford many does not wait for the moment.</summary>
public sealed class UseItem : BelongingsNode
{
    /// <summary>Gold for so many more of an item is plenty.</summary>
    private const int Plenty = 5;

    protected override bool Act()
    {
        // Whoever attacks somewhere may be attacked elsewhere: items for both have their moment.
        var (situation, threatened) = (Situation(), Situation(AiBehavior.Defense));
        var isThreatened = Player.baseBuild is { } seat && seat.IsThreatened;
        foreach (var (slot, id) in Player.account.itemList.Index())
        {
            if (
                id == 0
                || Tables.GetTool(id) is not { Type: "use" } item
                || Tables.GetDirect(item.DirectId) is not { } direct
            )
            {
                continue;
            }

            var use =
                AiItemStrategyManager.Instance.Get(id)
                ?? new(id, ItemCondition.EnemyNearBase, ItemTarget.FriendlyHouse, 0, 0);
            if (
                item.Buy * Plenty > Player.gold
                && !situation.CheckItemCondition(use)
                && !(isThreatened && threatened.CheckItemCondition(use))
            )
            {
                continue;
            }

            if ((Aim(situation.FindItemTarget(use)) ?? Aim(situation.FindNearestEnemyBuild())) is var (dataType, place))
                return Do(GameAction.UseItem, slot, dataType, place);

            (byte, object)? Aim(GameBuild? target) =>
                target is null ? null : DirectAim.At(Core, Player, direct, target);
        }
        return false;
    }
}

/// <summary>Uses the character's skill as soon as it is ready.</summary>
public sealed class UseSkill : BelongingsNode
{
    private readonly Dictionary<int, int> _readyAt = [];

    protected override bool Act()
    {
        if (_readyAt.GetValueOrDefault(Agent.id) > Agent.now)
            return false;
        if (Tables.GetDirect(Tables.GetCharacter(Player.account.characterId)?.DirectId ?? 0) is not { } direct)
            return false;
        var situation = Situation();
        var target = AiDirectUsageTools.IsEnemyOriented(AiDirectUsageTools.Classify(direct))
            ? situation.FindNearestEnemyBuild()
            : situation.FindStrongestFrontBuild() ?? situation.FindStrongestBuild();
        if (target is null || DirectAim.At(Core, Player, direct, target) is not var (dataType, place))
            return false;
        _readyAt[Agent.id] = Agent.now + direct.CoolTime;
        return Do(GameAction.UseSkill, direct.Id, dataType, place);
    }
}

/// <summary>Calls the side's hero, and back to life when he has fallen; sends him against the nearest enemy when he is rested.</summary>
public sealed class LeadHero : BelongingsNode
{
    protected override bool Act()
    {
        if (Player.baseBuild is null)
            return false;
        if (Player.heroUnit is not [var hero, ..])
        {
            return Player.account.heroMap.Values.FirstOrDefault(info => !info.Recruit) is { Id: > 0 and var id }
                && Do(GameAction.UnitRecruit, id);
        }

        if (hero.status == GameUnitStatus.Die)
            return Do(GameAction.UnitRevive, hero.IdProp.Id);
        var isReady = hero.status == GameUnitStatus.Free && 4 * hero.BattleProp.Health >= 3 * hero.BattleProp.AllHealth;
        return isReady
            && Situation().FindNearestEnemyBuild() is { } enemy
            && Do(GameAction.UnitMove, hero.IdProp.Id, enemy.GetId());
    }
}
