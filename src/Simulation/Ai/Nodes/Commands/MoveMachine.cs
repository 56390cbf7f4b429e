namespace Flowgrid.Nodes;

using Game;
using Game.Basics;
using Hexmarch.Flow;

/// <summary>Sends a finished machine out.</summary>
public sealed class MoveMachine() : CommandNode(GameAction.MoveMachine)
{
    protected override void AddArguments()
    {
        AddArgument<GameBuild>("Current");
        AddArgument<GameBuild>("Target");
    }
}
