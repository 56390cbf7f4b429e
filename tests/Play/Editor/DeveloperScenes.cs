namespace Hexmarch.Tests;

using Hexmarch.Engine;
using Kiv;

/// <summary>Starts the game and goes from the title to a scene that no menu leads to.</summary>
public abstract class DeveloperScene(string scene) : TestScene
{
    private bool _hasJumped;

    protected override void Build() => ClientProgram.Start(server: "");

    protected override void Frame(float seconds)
    {
        Stage.Step(seconds);
        if (_hasJumped || History.CurrentScene != "Login" || History.wait)
            return;
        _hasJumped = true;
        Project.CurrentPage!.Trigger(SystemEvent.JumpScene, scene);
    }
}

public sealed class MapMakerScene() : DeveloperScene("Make");

public sealed class TileEditorScene() : DeveloperScene("Empty");
