namespace Flowgrid.Nodes;

using Game;
using Game.Basics;
using Hexmarch.Flow;

/// <summary>Strengthens a fully grown building.</summary>
public sealed class PowerUpdate() : CommandNode(GameAction.PowerBuild)
{
    protected override void AddArguments() => AddArgument<GameBuild>("Build");
}
