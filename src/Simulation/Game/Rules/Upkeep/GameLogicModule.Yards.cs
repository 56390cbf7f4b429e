/*
 * Turns a finished machine in a yard into a moving unit. LaunchMachine picks a target by the
 * yard's targeting mode and hands it to MoveMachine, which finds a way, has MakeMachine build the
 * unit, adds it to the world and starts it moving. The yard's build flag marks a machine as ready;
 * it is cleared only after a launch, so a yard without a target or a way keeps its machine for a
 * later call.
 */
namespace Game;

using Core;
using Core.Basics;
using Core.Defines;
using Game.Basics;
using Game.Defines;

/// <summary>Yards build one machine after the other and send each against an enemy building.</summary>
public partial class GameLogicModule
{
    /// <summary>The most random draws before the search gives up.</summary>
    private const int MostDraws = 1000;

    /// <summary>Kinds of roads, as <see cref="RoadModule"/> counts them.</summary>
    internal const int LandRoad = 0,
        SeaRoad = 2;

    private void LaunchMachine(GameBuild b)
    {
        if (b is not { build: true, ParentKey: BuildFamily.Machine, Account: { } owner })
            return;
        var target = b.machineAutoType switch
        {
            GameBuild.MachineAutoType.Deploy => b.machineTarget,
            GameBuild.MachineAutoType.NearestEnemy => FindNearestEnemy(b),
            GameBuild.MachineAutoType.RandomEnemy => FindRandomEnemy(b),
            _ => null,
        };
        if (target is not null && GetPlayer(owner) is { } player)
            MoveMachine(player, b, target);
    }

    /// <summary>
    /// Drawn until an enemy comes up. On large maps not every building can be drawn, and perhaps no enemy.
    /// </summary>
    public GameBuild? FindRandomEnemy(GameBuild build)
    {
        // Lists the buildings that a roll can reach, lazily and in roll order. An empty list gives
        // no rolls, so GetIndex is not called with a count of zero.
        var drawable = Enumerable
            .Range(0, bList.Count == 0 ? 0 : FixedMath.Rolls)
            .Select(roll => bList[FixedMath.GetIndex(roll, bList.Count)]);
        // If no roll can reach an enemy, drawing would be futile, so the first enemy in list order
        // is taken, or null if there is none.
        if (drawable.FirstOrDefault(build.IsEnemy) is not { } enemy)
            return bList.Find(build.IsEnemy);
        for (var draw = 0; draw < MostDraws; draw++)
        {
            if (GetRandomBuild() is { } drawn && build.IsEnemy(drawn))
                return drawn;
        }

        // Reached when all 1000 draws miss: the first enemy found in roll order stands in, so an
        // existing enemy is still returned.
        return enemy;
    }

    /// <summary>Along the roads from neighbour to neighbour. Buildings of nobody are passed by.</summary>
    public GameBuild? FindNearestEnemy(GameBuild build) =>
        build.Nearest(isOpen: _ => true, next => next.Account is { } owner && build.Account?.IsEnemy(owner) == true);

    public void MoveMachine(GamePlayer player, GameBuild a, GameBuild b)
    {
        if (a.status != GameBuildStatus.Open || !a.build || a.Account != player.account)
            return;
        var attr = a.AbilityProp.Attr;
        var (road, way) = attr.MachineType switch
        {
            GameBuild.OnRoads => ("road", _roadModule.FindPath(a.GetPosition(), b.GetPosition(), LandRoad)),
            GameBuild.OnWater => ("sea", _roadModule.FindPath(a.GetPosition(), b.GetPosition(), SeaRoad)),
            GameBuild.InTheAir => (Sky, [a.GetPosition(), b.GetPosition()]),
            _ => ("", []),
        };
        // An unknown machine type has an empty way and ends here too. Nothing has changed yet, so
        // the yard stays ready.
        if (way.Length < 2 || _gameDefineModule.GetUnit(attr.MachineId) is not { } row)
            return;

        var machine = MakeMachine(player.account, a, row, road);
        machine.status = GameUnitStatus.Moving;
        if (road == Sky)
        {
            machine.MoveProp.type = MoveProp.Type.Line;
            machine.attackOnce = true;
        }
        // The unit must be complete by now, because CreateUnit registers it by its position and
        // account. Only then is it set moving.
        CreateUnit(machine);
        MoveUnit(machine, way);
        a.build = false;
        a.LastBuildTime = GameTime;
        MessageBuild(a, Say(MessageEvent.Build));
    }

    private GameUnit MakeMachine(GameAccount account, GameBuild build, UnitDefine row, string road)
    {
        var machine = MakeUnit(account, build.GetPosition(), row, 0);
        machine.AbilityProp.Level = 1;
        machine.RoadProp = new();
        machine.RoadProp.Set(road, row.Key, 1, machine.strengthenId);
        // Health comes from level row 1, or from row 0 if that is the only one: with one row,
        // Min(1, 0) gives 0. At least one row is required.
        machine.BattleProp.Health =
            machine.BattleProp.AllHealth =
            machine.BattleProp.MaxHealth =
                row.Levels[Math.Min(1, row.Levels.Length - 1)].Attr.AllHealth;
        machine.bindBuild = build;
        return machine;
    }
}
