namespace Hexmarch.Tests;

using Hexmarch.Engine;
using Hexmarch.Title;
using Kiv;

/// <summary>The first thing that a player sees.</summary>
public sealed class TitleScene : TestScene
{
    protected override void Build()
    {
        GameCenter.Init();
        Display.SetSize(1600, 900, fullScreen: false);
        Scenes.Open("Title");
    }

    [Fact]
    public void TheGamesNameStandsOverATurningBoard()
    {
        using var folder = new DataFolder();
        Open(1600, 900);
        var eye = Scenes.Find<TitleEye>()!;
        Run(0.5f);
        Screenshot("opening");
        var before = eye.yaw;
        Run(3);
        Assert.True(eye.yaw > before, "the board does not turn");
        Screenshot("there");
        Resize(900, 900);
        Frames(2);
        Screenshot("upright");
    }
}
