namespace Flowgrid.Nodes;

using Core;
using Game.Basics;
using Game.Defines;
using Hexmarch.Flow;

/// <summary>The base of nodes that decide whether a building upgrades, and into what.</summary>
public abstract class GrowthNode : BuildingNode
{
    /// <summary>The type to upgrade to. It keeps the last choice when a run makes none.</summary>
    public string? _type;

    private ValueInput<Core>? _core;

    private GameDefineModule? Tables => _core?.Value?.GetModule<GameDefineModule>();

    /// <summary>The upgrade path. Subclasses override it for some types.</summary>
    protected virtual string? NextForm(string key) => key == "watch" ? "arrow" : GrowByItself(key);

    /// <summary>Ruins are left alone.</summary>
    protected string? GrowByItself(string key) =>
        Tables?.GetBuild(key) is { ParentLevel: > 0 } row ? row.DefaultNext : null;

    protected void AddGrowthPorts()
    {
        AddBuildingPorts();
        _core = AddValueInput<Core>("Core");
        AddValueOutput("Type", () => _type);
    }

    protected static bool IsFree(GameBuild build) => !build.IsFixed && !build.AbilityProp.Attr.NotControl;

    /// <summary>
    /// Chooses the next form and tests its cost. Without a next form it takes <c>grown</c>, or else keeps the previous
    /// choice.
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
        && Tables?.GetBuild(_type) is { Levels: [var first, ..] }
        && build.Troops + more >= first.Attr.Need;

    protected static bool CanPower(GameBuild build, int more = 0) =>
        build.Troops + more >= build.AbilityProp.Attr.PowerUpdate;
}
