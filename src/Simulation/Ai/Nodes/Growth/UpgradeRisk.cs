namespace Flowgrid.Nodes;

using Core;
using Game;
using Game.Basics;

/// <summary>Whether a building that pays for its next upgrade could then be taken by the enemies around it.</summary>
public sealed class UpgradeRisk : BuildingNode
{
    /// <summary>1 to fear only heroes and machines at the gates.</summary>
    public int _siege;

    /// <summary>0 to ignore armies that have yet to take another building first.</summary>
    public int _storm = 1;

    protected internal override void RegisterPorts()
    {
        AddBuildingPorts();
        var core = AddValueInput<Core>("Core");
        var safe = AddFlowOutput("Safe");
        var danger = AddFlowOutput("Danger");
        AddFlowInput(() =>
        {
            var rules = core.Value!.GetModule<GameLogicModule>()!;
            var isRisky =
                _siege == 1
                    ? rules.IsBesieged(Build)
                    : rules.NeedsItsTroops(Build)
                        || TroopQueries.ExpectsHero(Build, rules)
                        || _storm == 1
                            && !TroopQueries.IsNearlyFull(Build)
                            && TroopQueries.ExpectsStorm(Agent.player, rules);
            (isRisky ? danger : safe).Call();
        });
    }
}
