namespace Flowgrid.Nodes;

using Core;
using Game;
using Game.Basics;
using Game.Defines;
using Hexmarch.Flow;

/// <summary>Chooses whether a building grows, and into what.</summary>
public abstract class GrowthNode : BuildingNode
{
    /// <summary>What the building is to become: the last choice, also while none is made.</summary>
    public string? _type;

    private ValueInput<Core>? _core;

    /// <summary>Where this node departs from the usual.</summary>
    protected virtual string? NextForm(string key) => key == "watch" ? "arrow" : GameLogicModule.NextForm(key);

    protected void AddGrowthPorts()
    {
        AddBuildingPorts();
        _core = AddValueInput<Core>("Core");
        AddValueOutput("Type", () => _type);
    }

    protected static bool IsFree(GameBuild build) => !build.IsFixed && !build.AbilityProp.Attr.NotControl;

    /// <summary>
    /// The next form costs troops, which the building must have. Where there is none, the former choice stays.
    /// </summary>
    protected FlowOutput Grow(GameBuild build, FlowOutput grow, FlowOutput wait, FlowOutput? grown = null)
    {
        if (NextForm(build.MapProp.Key) is { } next)
            _type = next;
        else if (grown is not null)
            return grown;
        return CanPay(build, 0) ? grow : wait;
    }

    protected bool CanPay(GameBuild build, int more) =>
        _type is not null
        && _core?.Value?.GetModule<GameDefineModule>()?.GetBuild(_type) is { Levels: [var first, ..] }
        && build.Troops + more >= first.Attr.Need;

    protected static bool CanPower(GameBuild build, int more = 0) =>
        build.Troops + more >= build.AbilityProp.Attr.PowerUpdate;
}
