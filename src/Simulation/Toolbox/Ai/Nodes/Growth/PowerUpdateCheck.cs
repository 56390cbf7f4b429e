namespace Flowgrid.Nodes;

/// <summary>Whether a building can be strengthened.</summary>
public sealed class PowerUpdateCheck : GrowthNode
{
    /// <summary>The number of troops that may be missing.</summary>
    public int _num;

    protected internal override void RegisterPorts()
    {
        AddBuildingPorts();
        var success = AddFlowOutput("Success");
        var fail = AddFlowOutput("Fail");
        AddFlowInput(() =>
            (Build is { strengthenId: < 1, ParentLevel: 3 } && CanPower(Build, _num) ? success : fail).Call()
        );
    }
}
