namespace Hexmarch.Engine;

using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.ExceptionServices;
using System.Runtime.InteropServices;
using System.Text;
using SDL;
using static SDL.SDL3;

/// <summary>
/// Reads the window's SDL events into an <see cref="InputQueue"/>, and gives each frame its share of them.
/// </summary>
internal static unsafe class Devices
{
    private const SDL_Keymod ShortcutModifiers =
        SDL_Keymod.SDL_KMOD_CTRL | SDL_Keymod.SDL_KMOD_ALT | SDL_Keymod.SDL_KMOD_GUI;

    private static readonly Dictionary<SDL_Scancode, Key> Keys = MapKeys();
    private static readonly InputQueue Queue = new();

    /// <summary>Where the input method was last told to open; null while it is off.</summary>
    private static Vector2? _textPlace;
    private static bool _isComposing;

    /// <summary>Set only while the events are read, and not while it runs: no frame may begin inside another.</summary>
    private static Action? _drawMeanwhile;
    private static ExceptionDispatchInfo? _failure;

    /// <summary>For a newly opened window.</summary>
    public static void Listen() => SDL_AddEventWatch(&WhenEventComes, 0);

    /// <summary>Once a frame, before it is stepped.</summary>
    /// <param name="drawMeanwhile">
    /// Draws a frame. Windows does not return from here as long as the player moves the window or pulls its edge, and a
    /// battle has to go on for the others.
    /// </param>
    public static void Read(Action drawMeanwhile)
    {
        _drawMeanwhile = drawMeanwhile;
        SDL_Event happened;
        while (SDL_PollEvent(&happened))
            Decode(happened);
        _drawMeanwhile = null;
        if (Interlocked.Exchange(ref _failure, null) is { } failure)
            failure.Throw();
        SwitchInputMethod(TextEntry.Take());
        Queue.ApplyFrame();
    }

    /// <summary>Drops what the devices did so far. The window still answers its window manager.</summary>
    public static void Ignore()
    {
        SDL_Event happened;
        while (SDL_PollEvent(&happened)) { }
        Queue.Clear();
    }

    /// <summary>Before the window closes.</summary>
    public static void Forget()
    {
        Ignore();
        SwitchInputMethod(null);
    }

    /// <summary>Called by SDL as soon as something happens, before <see cref="SDL_PollEvent"/> returns it.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static SDLBool WhenEventComes(nint data, SDL_Event* happened)
    {
        const int IsHeldByPlayer = 1;
        if (happened->Type != SDL_EventType.SDL_EVENT_WINDOW_EXPOSED || happened->window.data1 != IsHeldByPlayer)
            return true;
        if (_drawMeanwhile is not { } draw || App.ExitCode is not null)
            return true;
        _drawMeanwhile = null;
        try
        {
            draw();
            _drawMeanwhile = draw;
        }
        catch (Exception error)
        {
            // It cannot pass through SDL: the loop throws it on.
            _failure = ExceptionDispatchInfo.Capture(error);
        }
        return true;
    }

    private static void Decode(in SDL_Event happened)
    {
        switch (happened.Type)
        {
            case SDL_EventType.SDL_EVENT_QUIT:
                App.Close();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST:
                Queue.Add(new(InputKind.FocusLost));
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_MOTION:
                MoveTo(happened.motion.x, happened.motion.y);
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN or SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP:
                DecodeButton(happened.button);
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_WHEEL:
                Queue.Add(new(InputKind.Wheel, Notches: happened.wheel.y));
                break;
            case SDL_EventType.SDL_EVENT_KEY_DOWN:
                DecodeKeyDown(happened.key);
                break;
            case SDL_EventType.SDL_EVENT_KEY_UP when Keys.TryGetValue(happened.key.scancode, out var key):
                Queue.Add(new(InputKind.KeyUp, Key: key));
                break;
            case SDL_EventType.SDL_EVENT_TEXT_EDITING:
                _isComposing = !string.IsNullOrEmpty(happened.edit.GetText());
                break;
            case SDL_EventType.SDL_EVENT_TEXT_INPUT:
                _isComposing = false;
                Queue.Add(new(InputKind.Text, Text: happened.text.GetText() ?? ""));
                break;
        }
    }

    private static void DecodeButton(in SDL_MouseButtonEvent happened)
    {
        MouseButton? button = happened.Button switch
        {
            SDLButton.SDL_BUTTON_LEFT => MouseButton.Left,
            SDLButton.SDL_BUTTON_RIGHT => MouseButton.Right,
            SDLButton.SDL_BUTTON_MIDDLE => MouseButton.Middle,
            _ => null,
        };
        if (button is null)
            return;
        MoveTo(happened.x, happened.y);
        Queue.Add(new(happened.down ? InputKind.ButtonDown : InputKind.ButtonUp, Button: button.Value));
    }

    private static void DecodeKeyDown(in SDL_KeyboardEvent happened)
    {
        // Enter, Backspace and the arrows belong to the input method while it composes a word.
        if (_isComposing)
            return;
        if (Keys.TryGetValue(happened.scancode, out var key))
        {
            var kind = happened.repeat ? InputKind.KeyRepeat : InputKind.KeyDown;
            Queue.Add(new(kind, Key: key, Shortcut: ShortcutOf(happened)));
        }

        // SDL sends no text while the input method is off, but the click that focuses a field may still be in the
        // queue.
        if (_textPlace is not null || (happened.mod & ShortcutModifiers) != 0)
            return;
        var letter =
            KeypadDigit(happened) ?? (uint)SDL_GetKeyFromScancode(happened.scancode, happened.mod, key_event: false);
        if (Rune.TryCreate(letter, out var rune) && !Rune.IsControl(rune))
            Queue.Add(new(InputKind.Text, Text: rune.ToString()));
    }

    /// <summary>
    /// Ctrl+C goes by the letter, which other layouts have in another place. For those without Latin letters SDL names
    /// the letter of a US keyboard.
    /// </summary>
    private static Key? ShortcutOf(in SDL_KeyboardEvent happened) =>
        (happened.mod & ShortcutModifiers) != 0 && happened.key is >= SDL_Keycode.SDLK_A and <= SDL_Keycode.SDLK_Z
            ? Key.A + (int)(happened.key - SDL_Keycode.SDLK_A)
            : null;

    /// <summary>For these, SDL names the key and not what it writes.</summary>
    private static char? KeypadDigit(in SDL_KeyboardEvent happened)
    {
        var place = happened.scancode - SDL_Scancode.SDL_SCANCODE_KP_1;
        return (happened.mod & SDL_Keymod.SDL_KMOD_NUM) != 0 && place is >= 0 and < 10 ? "1234567890"[place] : null;
    }

    private static void MoveTo(float x, float y)
    {
        var density = NativeWindow.PixelDensity;
        Queue.Add(new(InputKind.Move, new Vector2(x * density, GameWindow.Size.Y - 1 - y * density)));
    }

    private static void SwitchInputMethod(Vector2? place)
    {
        if (place == _textPlace)
            return;
        _textPlace = place;
        if (place is not { } pixel)
        {
            _isComposing = false;
            SDL_StopTextInput(NativeWindow.Handle);
            return;
        }
        var density = NativeWindow.PixelDensity;
        var area = new SDL_Rect
        {
            x = (int)(pixel.X / density),
            y = (int)((GameWindow.Size.Y - pixel.Y) / density),
            w = 1,
            h = 1,
        };
        SDL_SetTextInputArea(NativeWindow.Handle, &area, cursor: 0);
        SDL_StartTextInput(NativeWindow.Handle);
    }

    /// <summary>Keys are identified by scancode, so that WASD lie together in every layout.</summary>
    private static Dictionary<SDL_Scancode, Key> MapKeys()
    {
        var keys = Enum.GetValues<Key>()
            .ToDictionary(key => Enum.Parse<SDL_Scancode>($"SDL_SCANCODE_{ScancodeName(key)}"));
        keys[SDL_Scancode.SDL_SCANCODE_KP_ENTER] = Key.Enter;
        return keys;
    }

    private static string ScancodeName(Key key) =>
        key switch
        {
            >= Key.D0 and <= Key.D9 => $"{key - Key.D0}",
            Key.Equal => "EQUALS",
            Key.Enter => "RETURN",
            Key.LeftShift => "LSHIFT",
            Key.LeftControl => "LCTRL",
            Key.LeftAlt => "LALT",
            Key.LeftSuper => "LGUI",
            Key.RightShift => "RSHIFT",
            Key.RightControl => "RCTRL",
            Key.RightAlt => "RALT",
            Key.RightSuper => "RGUI",
            _ => key.ToString().ToUpperInvariant(),
        };
}
