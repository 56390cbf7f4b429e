namespace Flowgrid.Nodes;

using Game;
using Game.Basics;

/// <summary>Sends a share of a building's troops against an enemy that the rules choose.</summary>
public sealed class AttackTarget() : CommandNode(GameAction.AttackTarget)
{
    protected override void AddArguments()
    {
        AddArgument<GameBuild>("Current");
        AddArgument<float>("Pre");
    }
}
