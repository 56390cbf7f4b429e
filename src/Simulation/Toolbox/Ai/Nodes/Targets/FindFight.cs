namespace Flowgrid.Nodes;

using Game.Basics;
using Kiv;

/// <summary>Finds a weaker enemy neighbour, or any enemy neighbour if the building is full.</summary>
public class FindFight : TargetNode
{
    /// <summary>The troop advantage that the building needs.</summary>
    protected virtual int Margin => 0;

    protected internal override void RegisterPorts()
    {
        AddSearch(Search);
        AddValueOutput("Pre", () => _pre);
    }

    protected virtual bool Search(GameBuild build)
    {
        if (build.debug)
            LogTools.Log("FindFight {0}", [build.GetPosition()]);
        return SearchEnemy(build);
    }

    protected bool SearchEnemy(GameBuild build)
    {
        foreach (var neighbour in build.Builds)
        {
            _target = neighbour;
            if (!build.IsEnemy(neighbour))
                continue;
            var isWeaker = neighbour.Troops + Margin < build.Troops;
            if (!isWeaker && build.Troops < build.Capacity)
                continue;
            _pre = isWeaker ? 1 : 0.5f;
            return true;
        }
        return false;
    }
}
