namespace Hexmarch.Engine;

using System.Numerics;
using System.Text;

/// <summary>
/// Where input enters the engine. The window feeds it from the real devices; a test calls it directly, so that both
/// look the same to the game.
/// </summary>
public static class InputState
{
    /// <summary>The finger that a held left mouse button counts as.</summary>
    public const int MouseFinger = 0;

    internal static Vector2 Mouse;
    internal static Vector2 Wheel;
    internal static readonly ButtonState[] Buttons = [new(), new(), new()];
    internal static readonly Dictionary<Key, ButtonState> Keys = Enum.GetValues<Key>()
        .ToDictionary(key => key, _ => new ButtonState());
    internal static readonly List<Key> Strokes = [];
    internal static readonly StringBuilder Text = new();
    internal static readonly TouchTracker TouchTracker = new();

    public static void Move(Vector2 point)
    {
        Mouse = point;
        TouchTracker.Move(MouseFinger, point);
    }

    public static void Press(MouseButton button)
    {
        Buttons[(int)button].Down();
        if (button == MouseButton.Left)
            TouchTracker.Down(MouseFinger, Mouse);
    }

    public static void Release(MouseButton button)
    {
        Buttons[(int)button].Up();
        if (button == MouseButton.Left)
            TouchTracker.Up(MouseFinger);
    }

    public static void Scroll(float notches) => Wheel.Y += notches;

    /// <param name="key">by its place on the keyboard</param>
    /// <param name="shortcut">by its letter, as text fields know Ctrl+C; left out where that is the same key</param>
    public static void Press(Key key, Key? shortcut = null)
    {
        Keys[key].Down();
        Strokes.Add(shortcut ?? key);
    }

    /// <summary>The auto-repeat of a held key.</summary>
    public static void Repeat(Key key) => Strokes.Add(key);

    public static void Release(Key key) => Keys[key].Up();

    public static void Write(string text)
    {
        foreach (var rune in text.EnumerateRunes())
        {
            if (!Rune.IsControl(rune))
                Text.Append(rune.ToString());
        }
    }

    public static void FingerDown(int id, Vector2 point) => TouchTracker.Down(id, point);

    public static void FingerMove(int id, Vector2 point) => TouchTracker.Move(id, point);

    public static void FingerUp(int id) => TouchTracker.Up(id);

    /// <summary>Releases all buttons and keys: the window lost the focus and will get no release events.</summary>
    public static void LetGo()
    {
        foreach (var button in Buttons)
            button.Up();
        foreach (var key in Keys.Values)
            key.Up();
        TouchTracker.Cancel();
    }
}

/// <summary>
/// A button or key. A press and its release may fall into one long frame: both are seen, and it is not held.
/// </summary>
internal sealed class ButtonState
{
    private bool _down;
    private bool _pressed;
    private bool _released;

    public bool Pressed { get; private set; }
    public bool Held { get; private set; }
    public bool Released { get; private set; }

    public void Down()
    {
        if (!_down)
            _pressed = true;
        _down = true;
    }

    public void Up()
    {
        if (_down)
            _released = true;
        _down = false;
    }

    public void Step()
    {
        Pressed = _pressed;
        Held = _down;
        Released = _released;
        _pressed = _released = false;
    }
}
