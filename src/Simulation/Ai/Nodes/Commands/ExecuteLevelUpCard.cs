/*
 * Sends SelectCard with a single int through the flow that CommandNode registers.
 */
namespace Flowgrid.Nodes;

using Game;

/// <summary>Selects a card.</summary>
public sealed class ExecuteLevelUpCard() : CommandNode(GameAction.SelectCard)
{
    protected override void AddArguments() => AddArgument<int>("CardId");
}
