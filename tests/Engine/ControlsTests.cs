/*
 * Checks how raw input becomes the state that a frame of the game sees. The tests put events into
 * InputState, directly or through an InputQueue, and Controls.Step then turns what has gathered
 * into presses, strokes, text and touches for one frame. Both classes are static, so state
 * outlives a test and has to be cleared after each one.
 */
namespace Hexmarch.Tests;

using Hexmarch.Engine;

public class ControlsTests : IDisposable
{
    /// <summary>
    /// Lets go of all that is held, then runs frames so that the releases and the last phases of
    /// touches pass before another test begins.
    /// </summary>
    public void Dispose()
    {
        InputState.LetGo();
        for (var i = 0; i < 3; i++)
            Controls.Step();
        GC.SuppressFinalize(this);
    }

    [Fact]
    public void ATapWithinOneFrameIsSeenByThoseWhoWaitForPressesAndByThoseWhoCountFingers()
    {
        InputState.Move(new(40, 30));
        InputState.Press(MouseButton.Left);
        InputState.Release(MouseButton.Left);

        Controls.Step();
        Assert.True(
            Controls.Pressed(MouseButton.Left)
                && Controls.Released(MouseButton.Left)
                && !Controls.Held(MouseButton.Left)
        );
        // Press and release share one frame for the button, but the finger made from the mouse
        // spreads over two: it begins in this frame, ends in the next and is gone in the third.
        Assert.Equal([new Touch(InputState.MouseFinger, TouchPhase.Began, new(40, 30), default)], Controls.Touches);
        Controls.Step();
        Assert.False(Controls.Pressed(MouseButton.Left) || Controls.Released(MouseButton.Left));
        Assert.Equal(TouchPhase.Ended, Assert.Single(Controls.Touches).Phase);
        Controls.Step();
        Assert.Empty(Controls.Touches);
    }

    [Fact]
    public void APressAfterATappedKeyWaitsForWhatTheKeyChanges()
    {
        var queue = new InputQueue();
        queue.Add(new(InputKind.KeyDown, Key: Key.P));
        queue.Add(new(InputKind.KeyUp, Key: Key.P));
        queue.Add(new(InputKind.ButtonDown, Button: MouseButton.Left));

        // The release waits a frame after the press, and the click waits until the key is through,
        // so a page opened by the key can be there before the click arrives.
        Assert.Equal((true, false, false), Frame());
        Assert.Equal((false, true, false), Frame());
        Assert.Equal((false, false, true), Frame());

        (bool, bool, bool) Frame()
        {
            queue.ApplyFrame();
            Controls.Step();
            return (Controls.Pressed(Key.P), Controls.Released(Key.P), Controls.Pressed(MouseButton.Left));
        }
    }

    [Fact]
    public void TwoFingersKeepTheirNumbersAndTellTheirWay()
    {
        InputState.FingerDown(1, new(10, 10));
        Controls.Step();
        InputState.FingerDown(2, new(90, 10));
        InputState.FingerMove(1, new(15, 12));
        Controls.Step();
        // The second value is the way since the last frame: from (10, 10) to (15, 12) is (5, 2).
        Assert.Equal(
            [
                new Touch(1, TouchPhase.Moved, new(15, 12), new(5, 2)),
                new Touch(2, TouchPhase.Began, new(90, 10), default),
            ],
            Controls.Touches
        );

        // The window loses the focus, so no release events will come.
        InputState.FingerUp(1);
        // Finger 1 was lifted before this and ends normally; finger 2 is still down and is
        // cancelled.
        InputState.LetGo();
        Controls.Step();
        Assert.Equal([TouchPhase.Ended, TouchPhase.Cancelled], Controls.Touches.Select(touch => touch.Phase));
    }

    [Fact]
    public void WrittenTextAndKeyStrokesLastOneFrame()
    {
        InputState.Write("你好\n");
        InputState.Press(Key.Backspace);
        InputState.Repeat(Key.Backspace);
        InputState.Scroll(1);
        InputState.Scroll(1);
        Controls.Step();
        // The line break does not count as text, the press and its repeat make two strokes, and
        // both turns of the wheel add up.
        Assert.Equal(("你好", 2, 2f), (Controls.Text, Controls.Strokes.Count, Controls.Wheel.Y));
        Controls.Step();
        Assert.Equal(("", 0, 0f), (Controls.Text, Controls.Strokes.Count, Controls.Wheel.Y));
        // Only the stroke is over after a frame; the key was not released and stays held.
        Assert.True(Controls.Held(Key.Backspace));
    }
}
