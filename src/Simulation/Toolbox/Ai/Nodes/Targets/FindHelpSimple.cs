/*
 * Picks an urgent own building, or else a lone neighbour, and calls Find with it in _target; a
 * null Build or no result leads to OtherTarget.
 */
namespace Flowgrid.Nodes;

/// <summary>Like <see cref="FindHelp"/>, without the search for front buildings.</summary>
public sealed class FindHelpSimple : TargetNode
{
    protected internal override void RegisterPorts()
    {
        AddTargetPorts();
        var find = AddFlowOutput("Find");
        var otherTarget = AddFlowOutput("OtherTarget");
        AddFlowInput(() =>
        {
            _target = Build is null ? null : FindHelp.FindUrgent(Agent) ?? FindHelp.OnlyNeighbour(Build);
            (_target is null ? otherTarget : find).Call();
        });
    }
}
