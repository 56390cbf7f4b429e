namespace Flowgrid.Nodes;

using Game;
using Game.Basics;

/// <summary>Sends a share of a building's troops to another building.</summary>
public sealed class Move() : CommandNode(GameAction.Move)
{
    protected override void AddArguments()
    {
        AddArgument<GameBuild>("Current");
        AddArgument<GameBuild>("Target");
        AddArgument<float>("Pre");
    }
}
