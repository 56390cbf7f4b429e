/*
 * Runs a subclass's search on each flow call, keeps its target and sources for the two value
 * outputs, then fires "Find" or, for a null target, "UnFind".
 */
namespace Flowgrid.Nodes;

using Game.Basics;
using Hexmarch.Flow;

/// <summary>The base of nodes that find one target and several source buildings.</summary>
public abstract class MultiSourceNode : FlowNode
{
    private GameBuild? _target;
    private readonly List<GameBuild> _sources = [];

    protected void AddSearch(Func<List<GameBuild>, GameBuild?> search)
    {
        var find = AddFlowOutput("Find");
        var unFind = AddFlowOutput("UnFind");
        AddValueOutput("Target", () => _target);
        AddValueOutput("Sources", () => _sources);
        AddFlowInput(() =>
        {
            // One list serves every run, so the last run's sources must go first.
            _sources.Clear();
            _target = search(_sources);
            (_target is null ? unFind : find).Call();
        });
    }
}
