namespace Hexmarch.Engine;

using System.Numerics;

internal enum InputKind
{
    Move,
    ButtonDown,
    ButtonUp,
    Wheel,
    KeyDown,
    KeyRepeat,
    KeyUp,
    Text,
    FocusLost,
}

/// <summary>A mouse or keyboard event.</summary>
/// <param name="Shortcut">see <see cref="InputState.Press(Key, Key?)"/></param>
internal readonly record struct InputEvent(
    InputKind Kind,
    Vector2 Point = default,
    MouseButton Button = default,
    float Notches = 0,
    Key Key = default,
    Key? Shortcut = null,
    string Text = ""
);

/// <summary>
/// The events that the game has not seen yet. A frame shows one pointer position and one state of each button, so a slow
/// frame cannot hold all that happened during it: the rest waits, in order, for the next frames.
/// </summary>
internal sealed class InputQueue
{
    /// <summary>A pointer that stays within so many pixels still scrolls the same thing.</summary>
    private const float WheelReach = 24;

    private readonly Queue<InputEvent> _events = new();
    private FrameLoad _frame;

    public void Add(in InputEvent happened) => _events.Enqueue(happened);

    public void Clear() => _events.Clear();

    /// <summary>Passes as many events to <see cref="InputState"/> as the next frame can show.</summary>
    public void ApplyFrame()
    {
        _frame = default;
        while (_events.TryPeek(out var next) && Fits(next))
            Apply(_events.Dequeue());
    }

    private bool Fits(in InputEvent next)
    {
        // A press or release is seen at its own place, and may move the focus that later keys go to.
        if (_frame.ChangedButton)
            return false;
        return next.Kind switch
        {
            InputKind.Move => _frame.ScrolledAt is not { } place || Vector2.Distance(place, next.Point) <= WheelReach,
            // A tapped key may close a dialog: a press after it is meant for what lies below.
            InputKind.ButtonDown => !_frame.Typed && !_frame.ReleasedKey && _frame.ScrolledAt is null,
            // A drag is seen at its end before it is let go.
            InputKind.ButtonUp => !_frame.Moved && !_frame.Typed,
            // A tapped key is held for a frame, and Control is still down when its letter is read.
            InputKind.KeyUp or InputKind.FocusLost => !_frame.Typed,
            // Text fields take a frame's text before its editing keys.
            InputKind.Text => !_frame.Edited,
            _ => true,
        };
    }

    private void Apply(in InputEvent happened)
    {
        switch (happened.Kind)
        {
            case InputKind.Move:
                _frame.Moved |= happened.Point != InputState.Mouse;
                InputState.Move(happened.Point);
                break;
            case InputKind.ButtonDown:
                InputState.Press(happened.Button);
                _frame.ChangedButton = true;
                break;
            case InputKind.ButtonUp:
                InputState.Release(happened.Button);
                _frame.ChangedButton = true;
                break;
            case InputKind.Wheel:
                InputState.Scroll(happened.Notches);
                _frame.ScrolledAt ??= InputState.Mouse;
                break;
            case InputKind.KeyDown:
                InputState.Press(happened.Key, happened.Shortcut);
                NoteStroke(happened.Key);
                break;
            case InputKind.KeyRepeat:
                InputState.Repeat(happened.Shortcut ?? happened.Key);
                NoteStroke(happened.Key);
                break;
            case InputKind.KeyUp:
                InputState.Release(happened.Key);
                _frame.ReleasedKey = true;
                break;
            case InputKind.Text:
                InputState.Write(happened.Text);
                _frame.Typed = true;
                break;
            case InputKind.FocusLost:
                InputState.LetGo();
                break;
        }
    }

    private void NoteStroke(Key key)
    {
        _frame.Typed = true;
        _frame.Edited |= key is >= Key.Escape and < Key.F1;
    }

    /// <summary>What the next frame already holds.</summary>
    private struct FrameLoad
    {
        public bool Moved;
        public bool ChangedButton;
        public bool Typed;
        public bool ReleasedKey;
        public bool Edited;
        public Vector2? ScrolledAt;
    }
}
