/*
 * Holds letter keys down and records what the game space reports to its control, which is the test
 * class itself. Keys count only between StartPlay and EndPlay, and each short Pass gives the space
 * one turn to read them.
 */
namespace Hexmarch.Tests;

using Hexmarch.Engine;
using Kiv;

/// <summary>A scene that is steered by sticks, without fingers.</summary>
public sealed class StickTests : NodeTest, MobilePlayerControl
{
    private readonly List<string> _steered = [];
    private readonly MobileGameUISpace _space;

    public StickTests()
    {
        _space = new SceneObject("space").Add<MobileGameUISpace>();
        _space.ScreenHandle = _space.SceneObject.Add<ScreenHandle>();
        _space.leftRocker = true;
        _space.SetControl(this);
        // Sticks need no page.
        Errors.Allow("could not start");
    }

    [Fact]
    public void TheLetterKeysAreTheLeftStick()
    {
        // The key goes down before play starts and must not be reported yet. It is still held when
        // play begins, which gives the first angle, 0.
        InputState.Press(Key.W);
        Pass(0.02f);
        Assert.Empty(_steered);

        _space.StartPlay();
        Pass(0.02f);
        InputState.Press(Key.D);
        Pass(0.02f);
        InputState.Release(Key.W);
        Pass(0.02f);
        InputState.Press(Key.S);
        InputState.Release(Key.D);
        Pass(0.02f);
        _space.EndPlay();
        Pass(0.02f);
        // The angles run clockwise from W: W alone is 0, W with D 45, D alone 90 and S alone 180.
        // S is still held at the end, so it is EndPlay that lets go of the stick.
        Assert.Equal(["begins", "0", "45", "90", "180", "ends"], _steered);
    }

    void MobilePlayerControl.LeftRockerEnter() => _steered.Add("begins");

    void MobilePlayerControl.LeftRocker(float angle, float h, float v) => _steered.Add($"{angle:0}");

    void MobilePlayerControl.LeftRockerExit() => _steered.Add("ends");

    /// <summary>
    /// Recorded so that a letter key that moved the right stick would spoil the expected list.
    /// </summary>
    void MobilePlayerControl.RightRockerEnter() => _steered.Add("right begins");

    void MobilePlayerControl.RightRocker(float angle, float h, float v) { }

    void MobilePlayerControl.RightRockerExit() { }
}
