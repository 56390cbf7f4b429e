/*
 * Routes a building to one of five exits when its flow input fires. The ports are created once,
 * and the local function Choose returns the exit to call.
 */
namespace Flowgrid.Nodes;

using Core.Defines;
using Game.Basics;
using Hexmarch.Flow;

/// <summary>Decides for a building without enemy neighbours: upgrade, help others, or convert a tower.</summary>
public sealed class Support : GrowthNode
{
    protected internal override void RegisterPorts()
    {
        AddGrowthPorts();
        var levelUp = AddFlowOutput("LevelUp");
        var powerUp = AddFlowOutput("PowerUp");
        var changeType = AddFlowOutput("ChangeType");
        var findHelp = AddFlowOutput("FindHelp");
        var wait = AddFlowOutput("Wait");
        AddFlowInput(() => Choose(Build).Call());

        FlowOutput Choose(GameBuild build)
        {
            // Tested first, so a free tower converts even if it is already strengthened or below
            // level 3. A tower that is not free goes through the same checks as other buildings.
            if (build.ParentKey == BuildFamily.Tower && IsFree(build))
                return changeType;
            if (build.strengthenId > 0 || build.IsFixed)
                return findHelp;
            // Grow gets no exit for a grown building here, whereas Attack passes Fight.
            if (build.ParentLevel < 3)
                return Grow(build, levelUp, wait);
            if (CanPower(build))
                return powerUp;
            return wait;
        }
    }
}
