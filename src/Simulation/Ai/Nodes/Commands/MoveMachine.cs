/*
 * Sends MoveMachine with two buildings, which CommandNode turns into ids; if either is null, no
 * command goes out.
 */
namespace Flowgrid.Nodes;

using Game;
using Game.Basics;

/// <summary>Launches a finished machine.</summary>
public sealed class MoveMachine() : CommandNode(GameAction.MoveMachine)
{
    protected override void AddArguments()
    {
        AddArgument<GameBuild>("Current");
        AddArgument<GameBuild>("Target");
    }
}
