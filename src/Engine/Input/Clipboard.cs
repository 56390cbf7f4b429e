namespace Hexmarch.Engine;

using SDL;

/// <summary>The system clipboard; without a window, a text of this process.</summary>
public static class Clipboard
{
    private static string _text = "";

    public static string Text
    {
        get => GameWindow.IsOpen ? SDL3.SDL_GetClipboardText() ?? "" : _text;
        set
        {
            _text = value;
            if (GameWindow.IsOpen)
                SDL3.SDL_SetClipboardText(value);
        }
    }
}
