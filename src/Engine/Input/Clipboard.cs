namespace Hexmarch.Engine;

using Raylib_cs;

/// <summary>What copy and paste share with other programs; without a window it stays among ourselves.</summary>
public static class Clipboard
{
    private static string _text = "";

    public static string Text
    {
        get => GameWindow.IsOpen ? Raylib.GetClipboardText_() ?? "" : _text;
        set
        {
            _text = value;
            if (GameWindow.IsOpen)
                Raylib.SetClipboardText(value);
        }
    }
}
