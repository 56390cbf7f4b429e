namespace Game.Basics;

using Core;
using Core.Basics;
using Hexmarch;

/// <summary>
/// Heroes and machines stop on a road and wear a garrison down from there. Finds the building whose men can go out and beat
/// such an attacker. Graphs and code agents defend themselves with it.
/// </summary>
internal sealed class SallyPlanner(GamePlayer player, Core core)
{
    /// <summary>How many roads away a building may be that helps an attacked one.</summary>
    private const int HelpingRoads = 1;

    private readonly GameLogicModule _logic = core.GetModule<GameLogicModule>()!;
    private readonly RoadModule _roads = core.GetModule<RoadModule>()!;
    private OrderedDictionary<GameBuild, int>? _incoming;

    /// <summary>The arguments of <see cref="GameAction.MoveByPath"/>. Null if nobody needs to go out, or nobody can win.</summary>
    public object?[]? Search()
    {
        foreach (var attacker in _logic.UnitList)
        {
            if (AttackedBy(attacker) is not { } build || ForceAgainst(attacker) is not (> 0 and var force))
                continue;
            var helpers = build.Around(player.IsSelf, HelpingRoads).Select(near => near.Build);
            foreach (var source in helpers.Prepend(build))
            {
                if (
                    CanSpare(source, force)
                    && FindWay(source, attacker) is { } way
                    && _logic.FindBuild(way[^1]) is { } end
                )
                {
                    return [source.GetId(), end.GetId(), ShareFor(force, source), SerializeByte.Vector2Byte(way)];
                }
            }
        }
        return null;
    }

    /// <summary>The side's building that a unit has stopped to attack.</summary>
    private GameBuild? AttackedBy(GameUnit unit) =>
        unit is { live: true, status: GameUnitStatus.Moving, MoveProp: { Moving: false, type: MoveProp.Type.Road } }
        && unit.AbilityProp.LastAttackTarget is GameBuild { IsRuined: false } build
        && player.IsSelf(build)
            ? build
            : null;

    /// <summary>The men who beat everybody on the attacker's road, less those who will meet him anyway.</summary>
    private int ForceAgainst(GameUnit attacker)
    {
        var force = 0;
        foreach (var unit in _logic.UnitList)
        {
            if (unit is not { live: true, status: GameUnitStatus.Moving })
                continue;
            if (player.IsEnemy(unit) && unit.MoveProp.Positions.SequenceEqual(attacker.MoveProp.Positions))
                force += unit.BattleProp.Health * (100 + unit.AbilityProp.Attr.Defense) / 100 + 1;
            else if (player.IsPartner(unit) && unit.UnitCategory == 0 && Passes(unit.MoveProp, attacker.GetPosition()))
                force -= unit.BattleProp.Health;
        }
        return force;
    }

    private bool Passes(MoveProp march, Vector2Int cell) =>
        _roads.GetRoad(march.Plan[march.PlanIndex..]).Contains(cell);

    /// <summary>
    /// Those who stay must hold the building against the troops that are on their way to it, and against those next to it. Else
    /// a hero would be the bait that opens a capital.
    /// </summary>
    private bool CanSpare(GameBuild source, int force)
    {
        var left = source.Troops - force;
        _incoming ??= TroopQueries.IncomingTroops(_logic, player.IsEnemy);
        return left >= 0
            && left >= _incoming.GetValueOrDefault(source)
            && GarrisonQueries.HoldsAgainstNeighbours(source, left);
    }

    /// <summary>Half a man more, so that rounding loses none.</summary>
    private static float ShareFor(int force, GameBuild source) => Math.Min(1, (force + 0.5f) / source.Troops);

    /// <summary>
    /// By land of friends to the end of the attacker's road, and then towards him. Null if he stands elsewhere, as ships do.
    /// </summary>
    private Vector2Int[]? FindWay(GameBuild source, GameUnit attacker)
    {
        var road = attacker.MoveProp.Positions;
        var toRoad = _roads.FindPath(
            source.GetPosition(),
            RoadModule.AllRoadTypes,
            cell => cell == road[^1] && IsFriendly(cell),
            IsFriendly
        );
        Vector2Int[] way = [.. toRoad, road[0]];
        return toRoad.Length > 0 && _roads.GetRoad(way).Contains(attacker.GetPosition()) ? way : null;
    }

    private bool IsFriendly(Vector2Int cell) => _logic.FindBuild(cell)?.IsEnemy(player.account) != true;
}
