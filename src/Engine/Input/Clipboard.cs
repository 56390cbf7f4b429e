namespace Hexmarch.Engine;

using SDL;

/// <summary>The system clipboard; without a window, a text of this process.</summary>
public static class Clipboard
{
    public static string Text
    {
        get => GameWindow.IsOpen ? SDL3.SDL_GetClipboardText() ?? "" : field;
        set
        {
            field = value;
            if (GameWindow.IsOpen)
                SDL3.SDL_SetClipboardText(value);
        }
    } = "";
}
