namespace Flowgrid.Nodes;

using System.Globalization;
using Game.Basics;
using Hexmarch.Flow;

/// <summary>Finds the first enemy that a machine can reach from its side's territory.</summary>
public sealed class Machine : TargetNode
{
    protected internal override void RegisterPorts() => AddSearch(Search, "Current");

    private bool Search(GameBuild yard)
    {
        switch (yard.AbilityProp.Attr.MachineType)
        {
            case GameBuild.OnRoads:
                _target = FindEnemy(yard, [], overWater: false);
                return _target is not null;
            case GameBuild.InTheAir:
                _target = FindEnemy(yard, [], overWater: true);
                return _target is not null;
            case GameBuild.OnWater:
                foreach (var neighbour in yard.Builds)
                {
                    _target = neighbour;
                    if (IsSeaYard(neighbour) && !neighbour.IsRuined && yard.IsEnemy(neighbour))
                        return true;
                }
                return false;
            default:
                return false;
        }
    }

    /// <summary>Depth-first search through friendly buildings.</summary>
    private static GameBuild? FindEnemy(GameBuild from, HashSet<GameBuild> seen, bool overWater)
    {
        if (!seen.Add(from))
            return null;
        foreach (var next in from.Builds)
        {
            if (next.IsRuined || !overWater && IsSeaYard(next))
                continue;
            if (from.IsEnemy(next))
                return next;
            if (FindEnemy(next, seen, overWater) is { } found)
                return found;
        }
        return null;
    }

    private static bool IsSeaYard(GameBuild build) => build.AbilityProp.Attr.MachineType == GameBuild.OnWater;
}

/// <summary>Whether a building may send troops now: its cooldown has ended and it has enough troops.</summary>
public sealed class MoveCheck : BuildingNode
{
    /// <summary>The troops that a building of this level must have.</summary>
    public record struct CheckInfo(int level, int health);

    /// <summary>Written "1:30,2:60" in a graph. The last entry applies to all other levels.</summary>
    public List<CheckInfo> _checkInfos = [];
    public int _min = 20;

    /// <summary>The cooldown in seconds.</summary>
    public int _time = 5;

    public static List<CheckInfo> ReadCheckInfos(string text) => [.. text.Split(',').Select(ReadCheckInfo)];

    private static CheckInfo ReadCheckInfo(string entry)
    {
        var numbers = Array.ConvertAll(entry.Split(':'), number => int.Parse(number, CultureInfo.InvariantCulture));
        return numbers is [var level, var health] ? new(level, health) : throw new FormatException();
    }

    public CheckInfo Get(int level)
    {
        var index = _checkInfos.FindIndex(info => info.level == level);
        return index >= 0 ? _checkInfos[index] : _checkInfos.LastOrDefault();
    }

    protected internal override void RegisterPorts()
    {
        AddBuildingInputs("Current");
        var target = AddValueInput<GameBuild>("Target");
        var success = AddFlowOutput("Success");
        var fail = AddFlowOutput("Fail");
        var empty = AddFlowOutput("Empty");
        var machine = AddFlowOutput("Machine");
        AddFlowInput(() =>
        {
            var agent = Agent;
            var build = Build;
            var exit = Check(build, target.Value);
            exit.Call();
            if (exit != fail)
                agent.moveTimeRecord[build.IdProp.Id] = agent.now;
        });

        FlowOutput Check(GameBuild build, GameBuild? to)
        {
            if (Agent.moveTimeRecord.TryGetValue(build.IdProp.Id, out var last) && Agent.now - last < _time * 1000)
                return fail;
            if (build.HasMachine)
                return machine;
            if (to is null)
                return empty;
            if (build.Troops < _min || _checkInfos.Count == 0 || build.Troops < Get(build.AbilityProp.Level).health)
                return fail;
            if (to.IsSelf(build) || !build.IsPartner(to) || to.IsRuined)
                return success;
            return empty;
        }
    }
}
