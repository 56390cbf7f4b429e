namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>
/// Tells the window that a text field has the focus. Only then is the input method switched on: at other times it would
/// take the keys that move the camera.
/// </summary>
internal static class TextEntry
{
    private static Vector2? _place;

    /// <summary>Called by the focused field in every frame, with the pixel where the input method should open.</summary>
    public static void Claim(Vector2 place) => _place = place;

    /// <summary>The claim of the last frame, if there was one.</summary>
    public static Vector2? Take()
    {
        var place = _place;
        _place = null;
        return place;
    }
}
