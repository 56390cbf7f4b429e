namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>
/// The input of the current frame: fingers, mouse, keys and written text. Everything comes in through
/// <see cref="InputState"/>, from the window or from a script, and is seen by the game from <see cref="Step"/> on.
/// Points are pixels from the bottom left.
/// </summary>
public static class Controls
{
    /// <summary>
    /// Fingers on the screen in the order in which they came; a held left mouse button counts as one.
    /// </summary>
    public static IReadOnlyList<Touch> Touches => InputState.TouchTracker.Seen;

    public static Vector2 MousePosition { get; private set; }

    /// <summary>The mouse movement since the last frame.</summary>
    public static Vector2 MouseDelta { get; private set; }

    /// <summary>Notches of the wheel in this frame; away from the player is positive.</summary>
    public static Vector2 Wheel { get; private set; }

    public static bool Pressed(MouseButton button) => InputState.Buttons[(int)button].Pressed;

    public static bool Held(MouseButton button) => InputState.Buttons[(int)button].Held;

    public static bool Released(MouseButton button) => InputState.Buttons[(int)button].Released;

    public static bool Pressed(Key key) => InputState.Keys[key].Pressed;

    public static bool Held(Key key) => InputState.Keys[key].Held;

    public static bool Released(Key key) => InputState.Keys[key].Released;

    public static bool Shift => Held(Key.LeftShift) || Held(Key.RightShift);

    /// <summary>The key of copy and paste: Control, on some keyboards Command.</summary>
    public static bool Command =>
        Held(Key.LeftControl) || Held(Key.RightControl) || Held(Key.LeftSuper) || Held(Key.RightSuper);

    /// <summary>
    /// What was written in this frame, also by an input method. Enter, Tab and the like are keys, not text.
    /// </summary>
    public static string Text { get; private set; } = "";

    /// <summary>
    /// Key presses of this frame in their order, with the repeats of a held key: what a text field listens to.
    /// </summary>
    public static IReadOnlyList<Key> Strokes => SeenStrokes;
    private static readonly List<Key> SeenStrokes = [];

    /// <summary>
    /// Begins a frame's input: publishes what <see cref="InputState"/> received since the last frame.
    /// </summary>
    public static void Step()
    {
        MouseDelta = InputState.Mouse - MousePosition;
        MousePosition = InputState.Mouse;
        Wheel = InputState.Wheel;
        InputState.Wheel = default;

        foreach (var button in InputState.Buttons)
            button.Step();
        // The movement to the place of a press is no part of the drag that may follow.
        if (Pressed(MouseButton.Left) || Pressed(MouseButton.Right) || Pressed(MouseButton.Middle))
            MouseDelta = default;
        foreach (var key in InputState.Keys.Values)
            key.Step();
        InputState.TouchTracker.Step();

        SeenStrokes.Clear();
        SeenStrokes.AddRange(InputState.Strokes);
        InputState.Strokes.Clear();
        Text = InputState.Text.Length == 0 ? "" : InputState.Text.ToString();
        InputState.Text.Clear();
    }
}
