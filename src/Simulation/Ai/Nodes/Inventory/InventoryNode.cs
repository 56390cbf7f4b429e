namespace Flowgrid.Nodes;

using Game;
using Game.AiScript;
using Game.Basics;
using Game.Defines;
using Hexmarch;
using Hexmarch.Flow;

/// <summary>
/// The base of nodes that buy or use something. Takes "Done" if it sent a command, otherwise "Nothing".
/// </summary>
public abstract class InventoryNode : FlowNode
{
    private ValueInput<AiInfo> _agent = null!;
    private ValueInput<global::Core.Core> _core = null!;

    protected AiInfo Agent => _agent.Value!;
    protected GamePlayer Player => Agent.player;
    protected global::Core.Core Core => _core.Value!;
    protected GameDefineModule Tables => Core.GetModule<GameDefineModule>()!;
    protected GameLogicModule Logic => Core.GetModule<GameLogicModule>()!;
    protected SeededRandom FrameRandom => Core.RunRandom;

    protected ItemSituation Situation(AiBehavior strategy = AiBehavior.Attack) => new(Player, Agent.list, strategy);

    protected internal override void RegisterPorts()
    {
        _agent = AddValueInput<AiInfo>("AiInfo");
        _core = AddValueInput<global::Core.Core>("Core");
        var done = AddFlowOutput("Done");
        var nothing = AddFlowOutput("Nothing");
        AddFlowInput(() => (Act() ? done : nothing).Call());
    }

    protected abstract bool Act();

    protected bool Do(GameAction code, params object?[] data)
    {
        Core.GetModule<GameModule>()!.AiHandleGameAction(Agent, code, data);
        return true;
    }

    protected T? Any<T>(List<T> items)
        where T : class =>
        items.Count == 0 ? null : items[global::Core.FixedMath.RandomIndex(FrameRandom, items.Count)];
}
