namespace Hexmarch.Engine;

using SDL;

/// <summary>What copy and paste share with other programs; without a window it stays among ourselves.</summary>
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
