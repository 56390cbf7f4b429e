namespace Flowgrid.Nodes;

using Core.Defines;

/// <summary>Whether a barracks can become a tower, or a tower a house.</summary>
public sealed class ChangeTypeCheck : GrowthNode
{
    /// <summary>The number of troops that may be missing.</summary>
    public int _num;

    protected internal override void RegisterPorts()
    {
        AddGrowthPorts();
        var success = AddFlowOutput("Success");
        var fail = AddFlowOutput("Fail");
        AddFlowInput(() =>
        {
            var other = Build.ParentKey switch
            {
                BuildFamily.Train => "guard",
                BuildFamily.Tower => "house",
                _ => null,
            };
            _type = other ?? _type;
            (other is not null && CanPay(Build, _num) ? success : fail).Call();
        });
    }
}
