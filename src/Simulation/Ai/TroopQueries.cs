namespace Game.Basics;

using Core.Defines;
using Kiv;

/// <summary>What troops can do: how many a building needs, spares and expects. Used by all computer players.</summary>
internal static class TroopQueries
{
    /// <summary>A smaller group is not worth an order.</summary>
    public const int FewestToSend = 8;

    /// <summary>
    /// How many troops a building's defenders would beat after some seconds, allowing for its defence bonus. One more takes it.
    /// </summary>
    public static int LossesAgainst(GameBuild build, int seconds = 0, int bonus = 0)
    {
        var troops = build.BattleProp;
        // Only owned buildings produce troops, and only up to their capacity.
        var grown =
            build.GetIdentity() == 0
                ? 0
                : Math.Min(Growth(build, bonus) * seconds / 60, Math.Max(0, troops.AllHealth - troops.Health));
        return (troops.Health + grown + troops.GroupHealth.Total() + Math.Max(0, troops.ShieldHealth))
            * (100 + build.AbilityProp.Attr.Defense)
            / 100;
    }

    /// <summary>How many troops a tower shoots while a group crosses its sight.</summary>
    public static int ShotOnTheWayTo(GameBuild build)
    {
        const int MillisecondsPerCell = 1400;
        if (build.AbilityProp.Attr is not { AttackSpeed: > 0 and var speed, Attack: var troops })
            return 0;
        var shots = 1 + build.AbilityProp.View * MillisecondsPerCell / speed;
        return shots * troops;
    }

    /// <summary>The troops produced per minute.</summary>
    public static int Growth(GameBuild build, int bonus = 0) =>
        build.AbilityProp.Attr is { RecoverySpeedResult: > 0 and var speed, NotRecovery: false } attr
            ? (attr.RecoveryValue + bonus) * 60000 / speed
            : 0;

    public static bool IsCapital(GameBuild build) =>
        build.GetIdentity() != 0 && build.ParentKey is BuildFamily.Base or BuildFamily.TeamBase;

    /// <summary>
    /// Troops pass through own and partners' buildings, and through neutral ruins that cannot be rebuilt.
    /// </summary>
    public static bool IsOpen(GameBuild build, GamePlayer player) =>
        !build.IsRuined
        && (player.IsPartner(build) || build.GetIdentity() == 0 && build.status == GameBuildStatus.Close);

    /// <summary>
    /// Whether a building has enough troops to send some without being left defenceless. A full capital makes none, and would stand still
    /// until it falls.
    /// </summary>
    public static bool CanSpare(GameBuild build) =>
        build.Troops >= FewestToSend
        && 4 * build.Troops >= build.Capacity
        && (
            !IsThreatenedCapital(build)
            || build.Troops >= build.Capacity
            || GarrisonQueries.HoldsAgainstNeighbours(build, build.Troops / 2)
        );

    /// <summary>Limits the share to a half for a threatened capital.</summary>
    public static float ShareOf(GameBuild build, float wanted) =>
        IsThreatenedCapital(build) ? Math.Min(wanted, 0.5f) : wanted;

    /// <summary>A nearly full building will soon stop producing, so sending its troops costs little.</summary>
    public static bool IsNearlyFull(GameBuild build) => 5 * build.Troops >= 4 * build.Capacity;

    private static bool IsThreatenedCapital(GameBuild build) =>
        build.ParentKey == BuildFamily.Base && build.IsThreatened;

    /// <summary>A side that has left most of its buildings nearly empty, as after an all-out attack.</summary>
    public static bool IsUnguarded(GamePlayer? side)
    {
        if (side is null)
            return false;
        GameBuild[] villages = [.. side.buildList.Where(build => build != side.baseBuild)];
        var empty = villages.Count(build => 5 * build.Troops < build.Capacity);
        return villages.Length >= 4 && 4 * empty >= 3 * villages.Length;
    }

    /// <summary>The number of troops marching to each building, counting the units that match the filter.</summary>
    public static OrderedDictionary<GameBuild, int> IncomingTroops(GameLogicModule logic, Func<GameUnit, bool> filter)
    {
        var troops = new OrderedDictionary<GameBuild, int>();
        foreach (var unit in logic.UnitList)
        {
            if (unit is { live: true, UnitCategory: 0 } && filter(unit) && GoalOf(unit, logic) is { } goal)
                troops[goal] = troops.GetValueOrDefault(goal) + unit.BattleProp.Health;
        }

        return troops;
    }

    /// <summary>
    /// A hostile hero is on his way to this capital, and so near that troops spent now would not have grown again when he comes.
    /// </summary>
    public static bool ExpectsHero(GameBuild build, GameLogicModule logic)
    {
        const int Cells = 10;
        var place = build.GetPosition();
        return IsCapital(build)
            && logic.UnitList.Any(unit =>
                unit
                    is {
                        live: true,
                        UnitCategory: GameLogicModule.Hero,
                        status: GameUnitStatus.Moving,
                        MoveProp.Plan: [.., var end]
                    }
                && end == place
                && unit.IsEnemy(build)
                && HexCube.Distance(unit.GetPosition(), place) <= Cells
            );
    }

    /// <summary>
    /// The armies on their way to a side's buildings outnumber the men in its capital. Who takes the one reaches the other next.
    /// Rebels don't count: their waves never end.
    /// </summary>
    public static bool ExpectsStorm(GamePlayer player, GameLogicModule logic)
    {
        var armies = IncomingTroops(logic, unit => player.IsEnemy(unit) && !Global.IsOther(unit.GetIdentity()));
        var attackers = armies.Where(army => player.IsSelf(army.Key)).Sum(army => army.Value);
        return player.baseBuild is GameBuild capital && attackers > capital.Troops;
    }

    /// <summary>The first hostile building on a unit's way, which it fights for, or else the end of the way.</summary>
    private static GameBuild? GoalOf(GameUnit unit, GameLogicModule logic)
    {
        if (unit.MoveProp is not { Moving: true, Plan: [.., var end] } march)
            return null;
        foreach (var cell in march.Plan.AsSpan(march.PlanIndex + 1))
        {
            if (logic.FindBuild(cell) is { } build && build.IsEnemy(unit))
                return build;
        }
        return logic.FindBuild(end);
    }

    /// <summary>The own buildings with spare troops within a number of roads, through the team's territory.</summary>
    public static List<GameBuild> FindNear(GameBuild target, GamePlayer player, int roads)
    {
        List<GameBuild> near = [];
        foreach (var (build, _) in target.Around(next => IsOpen(next, player), roads))
        {
            if (player.IsSelf(build) && CanSpare(build))
                near.Add(build);
        }
        return near;
    }
}
