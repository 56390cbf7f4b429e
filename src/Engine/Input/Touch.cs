namespace Hexmarch.Engine;

using System.Numerics;

public enum TouchPhase
{
    Began,
    Moved,
    Stationary,
    Ended,
    Cancelled,
}

/// <summary>
/// A finger on the screen, in pixels from the bottom left; <c>Delta</c> is its movement since the last frame.
/// </summary>
public readonly record struct Touch(int FingerId, TouchPhase Phase, Vector2 Position, Vector2 Delta);

public enum MouseButton
{
    Left,
    Right,
    Middle,
}
