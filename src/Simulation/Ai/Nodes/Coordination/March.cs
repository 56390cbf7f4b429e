/*
 * Turns one flow call into a move order for each source building, all to the same target, then
 * leaves through "Out".
 */
namespace Flowgrid.Nodes;

using Game;
using Game.Basics;
using Hexmarch.Flow;

/// <summary>Several buildings send a share of their troops to the same target.</summary>
public sealed class March : FlowNode
{
    protected internal override void RegisterPorts()
    {
        var agent = AddValueInput<AiInfo>("AiInfo");
        var sources = AddValueInput<List<GameBuild>>("Sources");
        var target = AddValueInput<GameBuild>("Target");
        var core = AddValueInput<global::Core.Core>("Core");
        var share = AddValueInput<float>("Pre");
        var done = AddFlowOutput("Out");
        AddFlowInput(() =>
        {
            var game = core.Value!.GetModule<GameModule>()!;
            // A missing list counts as empty: no order goes out, yet "Out" still fires.
            foreach (var source in sources.Value ?? [])
            {
                // The share is worked out per source, so two buildings may send different parts of
                // their troops.
                game.AiHandleGameAction(
                    agent.Value!,
                    GameAction.Move,
                    [source.GetId(), target.Value?.GetId(), TroopQueries.ShareOf(source, share.Value)]
                );
            }

            done.Call();
        });
    }
}
