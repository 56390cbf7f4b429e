namespace Flowgrid.Nodes;

using Game;
using Game.Basics;

/// <summary>Sends as many men as are needed against a hero or machine that wears down one of the side's buildings.</summary>
public sealed class Sally : InventoryNode
{
    protected override bool Act() =>
        new SallyPlanner(Player, Core).Search() is { } march && Do(GameAction.MoveByPath, march);
}
