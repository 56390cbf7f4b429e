namespace Flowgrid.Nodes;

using Game;
using Game.Basics;

/// <summary>Strengthens a building of the highest level.</summary>
public sealed class PowerUpdate() : CommandNode(GameAction.PowerBuild)
{
    protected override void AddArguments() => AddArgument<GameBuild>("Build");
}
