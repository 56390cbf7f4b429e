namespace Kiv;

using Game;
using Game.Basics;
using Game.Defines;
using global::Core.Basics;
using global::Core.Defines;
using Hexmarch;

/// <summary>A side's standing order to a building.</summary>
public readonly record struct AutoOrder(int PlayerId, Vector2Int Target, AutoMoveType Type, int Value);

/// <summary>A building at the moment of a report.</summary>
public sealed class BuildState(GameBuild build) : ObjectState(build)
{
    public GameBuild Build => (GameBuild)Source;
    public Account? Account { get; } = build.Account;

    /// <summary>"base", "train", "tower" and so on.</summary>
    public string Family { get; } = build.ParentKey;
    public int Level { get; } = build.ParentLevel;
    public GameBuildStatus Status { get; } = build.status;

    public string Name { get; } = build.GetName();
    public string ShowName { get; } = build.ShowName;
    public string Mark { get; } = build.mark;
    public bool HasCustomName { get; } = build.CustomName;

    public int Health { get; } = build.BattleProp.Health;
    public int AllHealth { get; } = build.BattleProp.AllHealth;
    public bool HasTroopLimit => AllHealth < GameLogicModule.MaxTroops;
    public int ShieldHealth { get; } = build.BattleProp.ShieldHealth;
    public int AllShieldHealth { get; } = build.BattleProp.AllShieldHealth;

    /// <summary>Troops of partners that stand inside: all of them, and those of the local player.</summary>
    public int GuestTroops { get; } = build.BattleProp.GroupHealth.Total();
    public int LocalGuestTroops { get; } =
        build.BattleProp.GroupHealth.Length == 0 ? 0 : (int)build.BattleProp.GroupHealth.GetValue(Global.identity)!;

    /// <summary>The partner whose troops stand inside, or one of them.</summary>
    public Identity Guest { get; } = (Identity)Global.GetIdentity(build.BattleProp.GroupHealth.First?.No ?? 0);

    /// <summary>When its temporary form ends, in game time; 0 if it has none.</summary>
    public int FormEnds { get; } = GameLogicModule.EndOfTemporaryForm(build);

    /// <summary>The kinds of the heroes inside.</summary>
    public string[] Heroes { get; } = [.. build.Units.Select(hero => hero.MapProp.Key)];

    public int View { get; } = build.AbilityProp.View;
    public int StrengthenId { get; } = build.strengthenId;
    public int ToolId { get; } = build.toolId;
    public int ActionType { get; } = build.ActionType;
    public ShowAttr Attr { get; } = CopyAttributes(build.AbilityProp);
    public BuffInfo[] Buffs { get; } = CopyBuffs(build.AbilityProp);

    /// <summary>The fixed ways of the troops that it sends in waves.</summary>
    public Vector2Int[][] WaveWays { get; } = build.allPositions.ToArray();
    public AutoOrder[] AutoOrders { get; } = CopyOrders(build);
    public Vector2Int? MachineTarget { get; } = build.machineTarget?.GetPosition();

    /// <summary>Troops that strengthening it would cost; null when its side has chosen nothing for this building.</summary>
    public int? StrengthenCost { get; } = FindStrengthenCost(build);

    /// <summary>The standing order of the player who watches.</summary>
    public AutoOrder? OwnOrder
    {
        get
        {
            foreach (var order in AutoOrders)
            {
                if (order.PlayerId == Global.playerId)
                    return order;
            }
            return null;
        }
    }

    /// <summary>The troops that the player who watches has in this building of his side.</summary>
    public int OwnTroops => Relation == Relation.Partner ? LocalGuestTroops : Health;

    /// <summary>The most that he can have there. A partner lends half of his room.</summary>
    public int OwnRoom => Relation == Relation.Partner ? AllHealth / 2 : AllHealth;

    /// <summary>The buildings of a side that is out turn neutral, but keep its account.</summary>
    public override bool IsSelf => IdentityNumber != 0 && Global.IdentityData?.GetAccountId() == AccountId;

    private static ShowAttr CopyAttributes(AbilityProp ability)
    {
        var attributes = new ObjectAttr(ability.attrProvider);
        attributes.CopyFrom(ability.AttrAbility);
        return new(attributes);
    }

    private static AutoOrder[] CopyOrders(GameBuild build)
    {
        if (build.autoMaps.Count == 0)
            return [];
        var orders = new List<AutoOrder>();
        foreach (var (playerId, setting) in build.autoMaps)
        {
            if (setting.autoTarget is { } target)
                orders.Add(new(playerId, target.GetPosition(), setting.autoType, setting.autoValue));
        }
        return [.. orders];
    }

    private static int? FindStrengthenCost(GameBuild build) =>
        build.Account is GameAccount owner && owner.strengthenMap.TryGetValue(build.MapProp.Key, out var id)
            ? GameCoreManager.single.GetStrengthenConsume(id)
            : null;
}
