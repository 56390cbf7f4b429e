namespace Hexmarch.Engine;

using Raylib_cs;

/// <summary>Moves the <see cref="InputState"/> after the window's mouse and keyboard.</summary>
internal static class Devices
{
    private static readonly Raylib_cs.MouseButton[] MouseButtons =
    [
        Raylib_cs.MouseButton.Left,
        Raylib_cs.MouseButton.Right,
        Raylib_cs.MouseButton.Middle,
    ];
    private static readonly Key[] Keys = Enum.GetValues<Key>();
    private static readonly KeyboardKey[] Modifiers =
    [
        KeyboardKey.LeftControl,
        KeyboardKey.RightControl,
        KeyboardKey.LeftAlt,
        KeyboardKey.RightAlt,
        KeyboardKey.LeftSuper,
        KeyboardKey.RightSuper,
    ];

    // Letters that an input method took and has not yet turned into text.
    private static int _composing;
    private static bool _focused = true;

    public static void Read(int screenHeight)
    {
        var focused = (bool)Raylib.IsWindowFocused();
        if (_focused && !focused)
            InputState.LetGo();
        _focused = focused;

        var point = Raylib.GetMousePosition();
        InputState.Move(new(point.X, screenHeight - 1 - point.Y));
        for (var i = 0; i < MouseButtons.Length; i++)
        {
            if (Raylib.IsMouseButtonPressed(MouseButtons[i]))
            {
                InputState.Press((MouseButton)i);
                _composing = 0;
            }
            if (Raylib.IsMouseButtonReleased(MouseButtons[i]))
                InputState.Release((MouseButton)i);
        }
        InputState.Scroll(Raylib.GetMouseWheelMove());

        var written = ReadText();
        ReadKeys(written);
    }

    private static bool ReadText()
    {
        var written = false;
        for (var letter = Raylib.GetCharPressed(); letter != 0; letter = Raylib.GetCharPressed())
        {
            if (System.Text.Rune.IsValid(letter))
                InputState.Write(new System.Text.Rune(letter).ToString());
            written = true;
        }
        return written;
    }

    /// <summary>
    /// The window system reports keys also while an input method composes a word. A letter without text tells that one is
    /// at work: until its text arrives, or its letters are rubbed out again, it has Enter, Backspace and arrows for itself.
    /// </summary>
    private static void ReadKeys(bool written)
    {
        var hidden = _composing > 0;
        var withModifier = Array.Exists(Modifiers, key => Raylib.IsKeyDown(key));
        if (written)
            _composing = 0;
        foreach (var key in Keys)
        {
            var code = (KeyboardKey)key;
            var pressed = (bool)Raylib.IsKeyPressed(code);
            var repeated = !pressed && Raylib.IsKeyPressedRepeat(code);
            if (Raylib.IsKeyReleased(code))
                InputState.Release(key);
            if (!pressed && !repeated)
                continue;

            if (key is >= Key.A and <= Key.Z && !written && !withModifier)
                _composing++;
            else if (hidden && key == Key.Backspace)
                _composing = Math.Max(0, _composing - 1);
            else if (key == Key.Escape)
                _composing = 0;

            if (hidden && key >= Key.Escape && key < Key.F1)
                continue;
            if (pressed)
                InputState.Press(key);
            else
                InputState.Repeat(key);
        }
    }
}
