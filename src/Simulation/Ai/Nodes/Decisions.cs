namespace Flowgrid.Nodes;

using Core;
using Core.Defines;
using Game;
using Game.Basics;
using Hexmarch;
using Hexmarch.Flow;
using Kiv;

/// <summary>A random switch: takes a random numbered exit with a set chance, otherwise "Trance".</summary>
public sealed class Brain : BuildingNode
{
    public int _portCount = 4;

    /// <summary>The chance of a numbered exit, in percent.</summary>
    public int _brain = 50;

    protected internal override void RegisterPorts()
    {
        AddBuildingPorts();
        AddValueInput<int>("Index");
        var random = AddValueInput<SeededRandom>("Random");
        FlowOutput[] exits = [.. Enumerable.Range(0, _portCount).Select(number => AddFlowOutput($"{number}"))];
        var trance = AddFlowOutput("Trance");
        AddFlowInput(() =>
        {
            var generator = random.Value!;
            if (generator.Next(0, 100) < _brain)
                exits[FixedMath.RandomIndex(generator, _portCount)].Call();
            else
                trance.Call();
        });
    }
}

/// <summary>A per-player cooldown: takes "Over" at most once per interval, otherwise "Wait".</summary>
public sealed class Pause : FlowNode
{
    public int _seconds = 5;

    private readonly Dictionary<int, int> _until = [];

    protected internal override void RegisterPorts()
    {
        var agent = AddValueInput<AiInfo>("AiInfo");
        var over = AddFlowOutput("Over");
        var wait = AddFlowOutput("Wait");
        AddFlowInput(() =>
        {
            var id = agent.Value!.id;
            var now = agent.Value.now;
            var isOver = _until.GetValueOrDefault(id) <= now;
            if (isOver)
                _until[id] = now + _seconds * 1000;
            (isOver ? over : wait).Call();
        });
    }
}

/// <summary>
/// Chooses a building's role from its road neighbours. A cooldown then keeps the building from changing its role too
/// often.
/// </summary>
public sealed class Decision : BuildingNode
{
    /// <summary>The cooldown in seconds after a decision, and after a decision to expand.</summary>
    public int _time = 5,
        _expansionTime = 5;

    /// <summary>The greatest distance in cells of a neighbour to expand into.</summary>
    public int _expansionDistance = 6;

    private int total;
    private int pTotal;
    private int eTotal;
    private int zTotal;

    protected internal override void RegisterPorts()
    {
        AddBuildingPorts();
        AddValueInput<int>("Index");
        var random = AddValueInput<SeededRandom>("Random");
        var attack = AddFlowOutput("Attack");
        var defense = AddFlowOutput("Defense");
        var support = AddFlowOutput("Support");
        var expansion = AddFlowOutput("Expansion");
        var rest = AddFlowOutput("Rest");
        var machine = AddFlowOutput("Machine");
        AddValueOutput("Total", () => total);
        AddValueOutput("PTotal", () => pTotal);
        AddValueOutput("ETotal", () => eTotal);
        AddValueOutput("ZTotal", () => zTotal);
        AddFlowInput(() =>
        {
            // The result is unused, but removing the draw would change every stored replay.
            random.Value!.Next(0, 100);
            var build = Build;
            var record = Agent.decisionTimeRecord;
            var now = Agent.now;
            if (record.TryGetValue(build.IdProp.Id, out var cooldownEnd) && cooldownEnd > now)
            {
                rest.Call();
                return;
            }
            if (build.HasMachine)
            {
                machine.Call();
                return;
            }

            CountNeighbours(build);
            var exit = defense;
            if (total == pTotal)
                exit = support;
            else if (zTotal >= 1)
                exit = expansion;
            else if (eTotal == 1)
                exit = attack;
            record[build.IdProp.Id] = now + (exit == expansion ? _expansionTime : _time) * 1000;
            if (build.debug && total > 0)
                PlatformLog.Error($"{exit.Name}: id: {Agent.id} build: {build.IdProp.Id}");
            exit.Call();
        });
    }

    private void CountNeighbours(GameBuild build)
    {
        total = build.Builds.Count;
        pTotal = 0;
        eTotal = 0;
        zTotal = 0;
        foreach (var neighbour in build.Builds)
        {
            if (build.IsPartner(neighbour))
            {
                pTotal++;
            }
            else
            {
                eTotal++;
                if (CanExpandInto(build, neighbour))
                    zTotal++;
            }
        }
        if (build.debug)
        {
            PlatformLog.Error(
                $"Decision {build.IdProp.Id} : total: {total} pTotal: {pTotal} eTotal: {eTotal} zTotal: {zTotal}"
            );
        }
    }

    /// <summary>A ruined building treats every enemy within reach as a target for expansion.</summary>
    private bool CanExpandInto(GameBuild build, GameBuild neighbour) =>
        HexCube.Distance(build.GetPosition(), neighbour.GetPosition()) <= _expansionDistance
        && (neighbour.GetIdentity() == 0 || build.IsRuined)
        && build.ParentKey != BuildFamily.Machine;
}
