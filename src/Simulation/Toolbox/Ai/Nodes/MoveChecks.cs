/*
 * Two flow nodes for sending troops and machines. MachineTargetCheck makes a single draw per
 * trigger, stores the accepted building in _target and leaves through Find or UnFind.
 * MoveRelationCheck compares the owners of two buildings, stores the matching share in _pre and
 * passes the buildings on. Both store their result before calling an exit, so that the nodes
 * behind it read the new value.
 */
namespace Flowgrid.Nodes;

using Core;
using Game;
using Game.Basics;
using Hexmarch;
using Hexmarch.Flow;

/// <summary>Draws a random building, and accepts it if it is an enemy that the machine can reach.</summary>
public sealed class MachineTargetCheck : TargetNode
{
    protected internal override void RegisterPorts()
    {
        AddBuildingInputs("Current");
        var random = AddValueInput<SeededRandom>("Random");
        var core = AddValueInput<Core>("Core");
        var find = AddFlowOutput("Find");
        var unFind = AddFlowOutput("UnFind");
        AddValueOutput("Target", () => _target);
        AddFlowInput(() =>
        {
            var yard = Build;
            var logic = core.Value!.GetModule<GameLogicModule>()!;
            // Road and air machines draw through the game logic, while water machines draw from
            // the yard's own Builds with the Random input. An index outside that list gives null,
            // as does any other machine type, and null leads to UnFind.
            var drawn = yard.AbilityProp.Attr.MachineType switch
            {
                GameBuild.OnRoads or GameBuild.InTheAir => logic.GetRandomBuild(),
                GameBuild.OnWater => yard.Builds.ElementAtOrDefault(
                    FixedMath.RandomIndex(random.Value!, yard.Builds.Count)
                ),
                _ => null,
            };
            // A rejected draw is not repeated. It clears the target, so Target never keeps a
            // building from an earlier trigger.
            _target = drawn is not null && CanAttack(yard, drawn, logic) ? drawn : null;
            (_target is null ? unFind : find).Call();
        });
    }

    private static bool CanAttack(GameBuild yard, GameBuild target, GameLogicModule logic)
    {
        if (target.IsRuined || !yard.IsEnemy(target))
            return false;
        var needsRoad = yard.AbilityProp.Attr.MachineType == GameBuild.OnRoads;
        // Only road machines need a land path; for air and water machines, an enemy that is not
        // ruined is enough.
        return !needsRoad || logic.HasPath(yard, target, GameLogicModule.LandRoad);
    }
}

/// <summary>Selects the troop share: one value for own buildings, another for all others.</summary>
public sealed class MoveRelationCheck : FlowNode
{
    /// <summary>
    /// Pre gives 1 until the flow has passed through once.
    /// </summary>
    private float _pre = 1;

    protected internal override void RegisterPorts()
    {
        var current = AddValueInput<GameBuild>("Current");
        var target = AddValueInput<GameBuild>("Target");
        var partner = AddValueInput<float>("Partner");
        var enemy = AddValueInput<float>("Enemy");
        var done = AddFlowOutput("Out");
        AddValueOutput("Current", () => current.Value);
        AddValueOutput("Target", () => target.Value);
        AddValueOutput("Pre", () => _pre);
        AddFlowInput(() =>
        {
            // Ownership is decided by account id, so a building of another account in the same
            // group gets the Enemy share. With Partner 0.5 and Enemy 0.8, a move between two
            // buildings of one account gives 0.5. If both inputs are null, the ids compare equal
            // and Partner is used.
            _pre = (current.Value?.GetAccountId() == target.Value?.GetAccountId() ? partner : enemy).Value;
            done.Call();
        });
    }
}
