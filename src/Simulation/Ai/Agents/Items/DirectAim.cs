namespace Game.AiScript;

using Core;
using Core.Defines;
using Game.Basics;
using Hexmarch;
using Kiv;

/// <summary>
/// Turns a direct and a target building into command arguments: the building's id, or a free road cell near it.
/// </summary>
public static class DirectAim
{
    /// <summary>Null if the direct would do nothing there or no road leads to the building.</summary>
    public static (byte DataType, object Place)? At(
        Core core,
        GamePlayer player,
        DirectDefine direct,
        GameBuild target
    ) =>
        Aim(core, player, direct, target) is var (dataType, place)
        && core.GetModule<GameLogicModule>()!.Commands.RefuseAim(player, direct.Id, dataType, place).Length == 0
            ? (dataType, place)
            : null;

    /// <summary>The road cell on which most enemies will be soon. Null while too few march to be worth the effort.</summary>
    public static (byte DataType, object Place)? BeforeArmies(Core core, GamePlayer player, DirectDefine direct)
    {
        const int FewestTroops = 10;
        // An army needs about ten seconds for them.
        const int Cells = 7;
        var logic = core.GetModule<GameLogicModule>()!;
        var troops = new OrderedDictionary<Vector2Int, int>();
        foreach (var enemy in MarchingTroops(logic).Where(player.IsEnemy))
        {
            foreach (var cell in CellsAhead(logic, enemy).Take(Cells))
                troops[cell] = troops.GetValueOrDefault(cell) + enemy.BattleProp.Health;
        }
        var crowded = troops.Where(entry => entry.Value >= FewestTroops).OrderByDescending(entry => entry.Value);
        foreach (var (cell, _) in crowded)
        {
            object place = SerializeByte.Vector2Byte(cell);
            var isFree = logic.FindBuild(cell) is null;
            if (isFree && logic.Commands.RefuseAim(player, direct.Id, DefineType.NodeByte, place).Length == 0)
                return (DefineType.NodeByte, place);
        }
        return null;
    }

    private static (byte DataType, object Place)? Aim(
        Core core,
        GamePlayer player,
        DirectDefine direct,
        GameBuild target
    )
    {
        var usage = AiDirectUsageTools.Classify(direct);
        return AiDirectUsageTools.GetDataType(usage) switch
        {
            DefineType.BuildByte => (DefineType.BuildByte, target.GetId()),
            DefineType.NodeByte when direct.ValidIdentity(player, target) && FindCell() is { } cell => (
                DefineType.NodeByte,
                SerializeByte.Vector2Byte(cell)
            ),
            _ => null,
        };

        Vector2Int? FindCell() =>
            direct.Mode == DirectMode.Create
                ? FindCellBeforeEnemies(core, player)
                : FindRoadPositionForArea(core, player, target, usage, direct);
    }

    /// <summary>
    /// The first cell of the own land on the way of enemies who come. A boulder hurts whoever passes first, so none is dropped
    /// where own troops march.
    /// </summary>
    private static Vector2Int? FindCellBeforeEnemies(Core core, GamePlayer player)
    {
        var logic = core.GetModule<GameLogicModule>()!;
        if (player.baseBuild is not { } capital)
            return null;
        var taken = MarchingTroops(logic).Where(player.IsPartner).SelectMany(unit => WayOf(logic, unit)).ToHashSet();
        taken.UnionWith(logic.ItemList.Select(item => item.GetPosition()));
        foreach (var enemy in MarchingTroops(logic).Where(player.IsEnemy))
        {
            foreach (var cell in CellsAhead(logic, enemy))
            {
                if (logic.Commands.IsOwnRoad(capital, cell) && !taken.Contains(cell))
                    return cell;
            }
        }
        return null;
    }

    private static IEnumerable<GameUnit> MarchingTroops(GameLogicModule logic) =>
        logic.UnitList.Where(unit => unit is { live: true, UnitCategory: 0, MoveProp.Moving: true });

    /// <summary>Without the next cell: the unit may have set out for it already.</summary>
    private static IEnumerable<Vector2Int> CellsAhead(GameLogicModule logic, GameUnit unit) =>
        WayOf(logic, unit).SkipWhile(cell => cell != unit.GetPosition()).Skip(2);

    private static Vector2Int[] WayOf(GameLogicModule logic, GameUnit unit) =>
        logic.Roads.GetRoad(unit.MoveProp.Plan[unit.MoveProp.PlanIndex..]);

    /// <summary>
    /// A free cell on the road from the capital to the target (or to its neighbour, if the target is the capital):
    /// near the target for hostile directs, near the capital for friendly ones.
    /// </summary>
    private static Vector2Int? FindRoadPositionForArea(
        Core core,
        GamePlayer player,
        GameBuild target,
        DirectUsage usage,
        DirectDefine direct
    )
    {
        if (
            player.baseBuild is not { } capital
            || core.GetModule<RoadModule>() is not { } roads
            || core.GetModule<GameLogicModule>() is not { } logic
        )
        {
            return null;
        }

        if (target == capital && capital.Builds is [var neighbour, ..])
            target = neighbour;
        var path = roads.GetRoad(roads.FindPath(capital.GetPosition(), target.GetPosition()));
        if (AiDirectUsageTools.IsEnemyOriented(usage))
            Array.Reverse(path);
        var occupied = logic.BuildList.Select(build => build.GetPosition()).ToHashSet();
        foreach (var cell in path)
        {
            if (
                !occupied.Contains(cell)
                && logic.BuildList.MinBy(build => HexCube.Distance(build.GetPosition(), cell)) is { } nearest
                && direct.ValidIdentity(player, nearest)
                && (direct.TargetMode != TargetModeDefine.Single || logic.Commands.IsOwnRoad(capital, cell))
            )
            {
                return cell;
            }
        }

        return null;
    }
}
