namespace Hexmarch.Engine.Canvases;

using System.Numerics;

/// <summary>A pointer as the components of a canvas hear of it. Points are pixels from the bottom left.</summary>
public sealed class PointerInfo
{
    /// <summary>0 is the mouse, or the finger that acts for it.</summary>
    public int Pointer { get; init; }
    public Vector2 Position { get; internal set; }

    /// <summary>Its way since the last notice.</summary>
    public Vector2 Delta { get; internal set; }
    public Vector2 PressedAt { get; init; }

    /// <summary>The object whose graphic is under the pointer now; none beside all of them.</summary>
    public SceneObject? Over { get; internal set; }

    /// <summary>The wheel's notches; down and to the right are positive.</summary>
    public Vector2 Notches { get; init; }
}

// What a component can hear of the pointer. A graphic whose object does not hear a kind of notice leaves it to the nearest
// object above that does; there every component that listens is told.

public interface IPointerDown
{
    void OnPointerDown(PointerInfo pointer);
}

/// <summary>Told to whoever got the press, wherever the pointer is by then.</summary>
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
