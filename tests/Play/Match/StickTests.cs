/*
 * Feeds key presses and a stick into a steering space and compares the calls it hears with an
 * expected list. SteeredSpace writes down the three callbacks, and its object stays inactive until
 * its fields are set.
 */
namespace Hexmarch.Tests.Match;

using Hexmarch.Engine;
using Kiv;

public sealed class StickTests
{
    [Fact]
    public void SticksAndKeysSteerOnlyBetweenTheStartAndTheEndOfPlay()
    {
        using var game = GameDriver.LoggedIn();
        var root = new SceneObject("sticks") { Active = false };
        var space = root.Add<SteeredSpace>();
        space.ScreenHandle = root.Add<ScreenHandle>();
        space.leftRocker = true;
        root.Active = true;

        game.Press(Key.W);
        space.StartPlay();
        game.Press(Key.A);
        (SystemInput.lo, SystemInput.lh, SystemInput.lv) = (true, 1, -1);
        game.Frames(1);
        space.EndPlay();
        game.Frames(1);
        SystemInput.lo = false;

        // Angles run clockwise from up: A, to the left, is 270, and the stick at 1 and -1, right
        // and down, is 135. W came before StartPlay and leaves no entry.
        Assert.Equal(["enter", "270", "exit", "enter", "135", "exit"], space.Heard);
    }

    private sealed class SteeredSpace : MobileGameUISpace
    {
        public List<string> Heard { get; } = [];

        public override void LeftRockerEnter() => Heard.Add("enter");

        public override void LeftRocker(float angle, float h, float v) => Heard.Add($"{angle:0}");

        public override void LeftRockerExit() => Heard.Add("exit");

        // It joins the open scene, and starts no page of its own.
        protected override void WhenCreated() { }
    }
}
