namespace Flowgrid.Nodes;

using Game.Basics;
using Hexmarch.Flow;

/// <summary>Whether a building upgrades. Higher levels need a higher brain.</summary>
public sealed class LevelUpCheck : GrowthNode
{
    /// <summary>The brain needed for the second level, the third level and strengthening.</summary>
    public int _level1,
        _level2,
        _level3;

    /// <summary>Has no effect here; graphs may set it on every check.</summary>
    public int _num;

    protected internal override void RegisterPorts()
    {
        AddGrowthPorts();
        var levelUp = AddFlowOutput("LevelUp");
        var powerUp = AddFlowOutput("PowerUp");
        var fail = AddFlowOutput("Fail");
        AddFlowInput(() => Choose(Build, Agent.brain).Call());

        FlowOutput Choose(GameBuild build, int brain)
        {
            if (build.IsFixed || brain < _level1)
                return fail;
            if (build.ParentLevel < 2)
                return Grow(build, levelUp, fail);
            if (brain < _level2)
                return fail;
            if (build.ParentLevel < 3)
                return Grow(build, levelUp, fail);
            return build.strengthenId == 0 && brain >= _level3 && CanPower(build) ? powerUp : fail;
        }
    }
}
