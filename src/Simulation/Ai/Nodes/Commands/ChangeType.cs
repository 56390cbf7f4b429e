namespace Flowgrid.Nodes;

using Game;
using Game.Basics;

/// <summary>Converts a building to another type, which costs troops.</summary>
public class ChangeType() : CommandNode(GameAction.ChangeBuild)
{
    protected override void AddArguments()
    {
        AddArgument<GameBuild>("Build");
        AddArgument<string>("Type");
    }
}
