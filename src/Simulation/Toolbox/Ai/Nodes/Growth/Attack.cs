/*
 * Routes a building to one of four exits when its flow input fires. RegisterPorts creates the
 * exits, and Develop picks one, which is then called. Defense reuses Develop but creates the ports
 * itself.
 */
namespace Flowgrid.Nodes;

using Game.Basics;
using Hexmarch.Flow;

/// <summary>Decides whether a front building upgrades or fights.</summary>
public class Attack : GrowthNode
{
    protected FlowOutput LevelUp = null!;
    protected FlowOutput PowerUp = null!;
    protected FlowOutput Fight = null!;
    protected FlowOutput Wait = null!;

    protected override string? NextForm(string key) => key == "flat" ? "ground" : base.NextForm(key);

    protected internal override void RegisterPorts()
    {
        AddGrowthPorts();
        LevelUp = AddFlowOutput("LevelUp");
        PowerUp = AddFlowOutput("PowerUp");
        Fight = AddFlowOutput("Fight");
        Wait = AddFlowOutput("Wait");
        AddFlowInput(() => Develop(Build).Call());
    }

    /// <summary>
    /// The first match wins: a strengthened or fixed building fights, one below level 3 is left to
    /// Grow, and one at level 3 powers up or waits. The exit fields must be set before this runs.
    /// </summary>
    protected FlowOutput Develop(GameBuild build)
    {
        if (build.strengthenId > 0 || build.IsFixed)
            return Fight;
        if (build.ParentLevel < 3)
            return Grow(build, LevelUp, Wait, grown: Fight);
        if (CanPower(build))
            return PowerUp;
        return Wait;
    }
}
