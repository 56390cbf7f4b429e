namespace Game;

using Core;
using Core.Basics;
using Core.Defines;
using Game.Basics;
using Game.Defines;

/// <summary>Machine buildings launch each finished machine against an enemy building.</summary>
public partial class GameLogicModule
{
    /// <summary>The maximum number of random draws in one search.</summary>
    private const int MaxDraws = 1000;

    private const int CatapultUnitId = 11;

    /// <summary>Road type indexes of <see cref="RoadModule"/>.</summary>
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

    internal void SetMachineTargeting(GameBuild machine, GameBuild? target, GameBuild.MachineAutoType choice)
    {
        var report = Changed(DefineType.MachineTarget, machine.machineTarget);
        report.AddField(DefineType.MachineAutoType, machine.machineAutoType);
        machine.machineTarget = target;
        machine.machineAutoType = choice;
        UpdateBuild(machine, report);
    }

    /// <summary>
    /// Draws buildings until one is an enemy's. On a large map a percent roll cannot reach every building; if it can
    /// reach no enemy, the first enemy in the list is taken.
    /// </summary>
    public GameBuild? FindRandomEnemy(GameBuild build)
    {
        var drawable = Enumerable
            .Range(0, bList.Count == 0 ? 0 : FixedMath.Rolls)
            .Select(roll => bList[FixedMath.GetIndex(roll, bList.Count)]);
        if (drawable.FirstOrDefault(build.IsEnemy) is not { } enemy)
            return bList.Find(build.IsEnemy);
        for (var draw = 0; draw < MaxDraws; draw++)
        {
            if (GetRandomBuild() is { } drawn && build.IsEnemy(drawn))
                return drawn;
        }

        return enemy;
    }

    /// <summary>
    /// A breadth-first search along the roads for an enemy that the building's machines can reach. It passes through
    /// neutral buildings.
    /// </summary>
    public GameBuild? FindNearestEnemy(GameBuild build) =>
        build.Nearest(
            isOpen: _ => true,
            next => next.Account is { } owner && build.Account?.IsEnemy(owner) == true && MachinesReach(build, next)
        );

    private bool MachinesReach(GameBuild build, GameBuild target) =>
        build.AbilityProp.Attr.MachineType switch
        {
            GameBuild.OnRoads => HasPath(build, target, LandRoad),
            GameBuild.OnWater => HasPath(build, target, SeaRoad),
            _ => true,
        };

    public void MoveMachine(GamePlayer player, GameBuild a, GameBuild b)
    {
        if (a.status != GameBuildStatus.Open || !a.build || a.Account != player.account)
            return;
        var attr = a.AbilityProp.Attr;
        var (road, path) = attr.MachineType switch
        {
            GameBuild.OnRoads => ("road", _roadModule.FindPath(a.GetPosition(), b.GetPosition(), LandRoad)),
            GameBuild.OnWater => ("sea", _roadModule.FindPath(a.GetPosition(), b.GetPosition(), SeaRoad)),
            GameBuild.InTheAir => (Sky, [a.GetPosition(), b.GetPosition()]),
            _ => ("", []),
        };
        if (path.Length < 2 || _gameDefineModule.GetUnit(attr.MachineId) is not { } row)
            return;

        var machine = MakeMachine(player.account, a, row, road);
        machine.status = GameUnitStatus.Moving;
        if (road == Sky)
        {
            machine.MoveProp.type = MoveProp.Type.Line;
            machine.attackOnce = true;
        }
        CreateUnit(machine);
        MoveUnit(machine, path);
        a.build = false;
        a.LastBuildTime = GameTime;
        MessageBuild(a, NewMessage(MessageEvent.Build));
    }

    /// <summary>Creates a catapult that stands idle in a building.</summary>
    public GameUnit MakeMachine(GameAccount account, GameBuild build)
    {
        var machine = MakeMachine(account, build, _gameDefineModule.GetUnit(CatapultUnitId)!, "road");
        machine.inBuild = build;
        CreateUnit(machine);
        return machine;
    }

    private GameUnit MakeMachine(GameAccount account, GameBuild build, UnitDefine row, string road)
    {
        var machine = MakeUnit(account, build.GetPosition(), row, 0);
        machine.AbilityProp.Level = 1;
        machine.RoadProp = new();
        machine.RoadProp.Set(road, row.Key, 1, machine.strengthenId);
        var health = row.Levels[Math.Min(1, row.Levels.Length - 1)].Attr.AllHealth;
        machine.BattleProp.Health = health;
        machine.BattleProp.AllHealth = health;
        machine.BattleProp.MaxHealth = health;
        machine.bindBuild = build;
        return machine;
    }
}
