namespace Flowgrid.Nodes;

using Game;
using Game.Basics;
using Hexmarch.Flow;

/// <summary>Turns a building into another kind, for troops.</summary>
public class ChangeType() : CommandNode(GameAction.ChangeBuild)
{
    protected override void AddArguments()
    {
        AddArgument<GameBuild>("Build");
        AddArgument<string>("Type");
    }
}
