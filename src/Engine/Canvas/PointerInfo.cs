namespace Hexmarch.Engine.Canvases;

using System.Numerics;

/// <summary>The data of a pointer event on a canvas. Points are pixels from the bottom left.</summary>
public sealed class PointerInfo
{
    /// <summary>0 is the mouse, or the finger that acts for it.</summary>
    public int Pointer { get; init; }
    public Vector2 Position { get; internal set; }

    /// <summary>The movement since the last event.</summary>
    public Vector2 Delta { get; internal set; }
    public Vector2 PressedAt { get; init; }

    /// <summary>The object whose graphic is under the pointer now; none beside all of them.</summary>
    public SceneObject? Over { get; internal set; }

    /// <summary>The wheel's notches; down and to the right are positive.</summary>
    public Vector2 Notches { get; init; }
}

// The pointer events that a component can handle. An event bubbles up to the nearest object with a handler for it, and
// every handler on that object is called.

public interface IPointerDown
{
    void OnPointerDown(PointerInfo pointer);
}

/// <summary>Sent to the object that got the press, wherever the pointer is by then.</summary>
public interface IPointerUp
{
    void OnPointerUp(PointerInfo pointer);
}

/// <summary>Pressed and released here, and no list was dragged in between.</summary>
public interface IPointerClick
{
    void OnPointerClick(PointerInfo pointer);
}

public interface IPointerEnter
{
    void OnPointerEnter(PointerInfo pointer);
}

public interface IPointerLeave
{
    void OnPointerLeave(PointerInfo pointer);
}

public interface IDragBegin
{
    void OnDragBegin(PointerInfo pointer);
}

public interface IDrag
{
    void OnDrag(PointerInfo pointer);
}

public interface IDragEnd
{
    void OnDragEnd(PointerInfo pointer);
}

public interface IWheel
{
    void OnWheel(PointerInfo pointer);
}
