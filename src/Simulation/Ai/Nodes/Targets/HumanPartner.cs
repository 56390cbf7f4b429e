namespace Flowgrid.Nodes;

using Game;
using Hexmarch.Flow;

/// <summary>Whether the side fights beside a person who is still in the match.</summary>
public sealed class HumanPartner : FlowNode
{
    protected internal override void RegisterPorts()
    {
        var agent = AddValueInput<AiInfo>("AiInfo");
        var core = AddValueInput<global::Core.Core>("Core");
        var find = AddFlowOutput("Find");
        var unFind = AddFlowOutput("UnFind");
        AddFlowInput(() =>
        {
            var player = agent.Value!.player;
            var sides = core.Value!.GetModule<GameLogicModule>()!.PlayerList;
            var helpsPerson = sides.Any(side =>
                side is { isPlayer: true, live: true } && side.IsUser() && side.IsPartner(player.account)
            );
            (helpsPerson ? find : unFind).Call();
        });
    }
}
