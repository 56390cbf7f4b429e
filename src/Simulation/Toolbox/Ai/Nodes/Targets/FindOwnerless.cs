namespace Flowgrid.Nodes;

/// <summary>Takes no exit: the flow ends here.</summary>
public sealed class FindOwnerless : TargetNode
{
    protected internal override void RegisterPorts()
    {
        AddTargetPorts();
        AddFlowOutput("Find");
        AddFlowOutput("UnFind");
    }
}
