namespace Hexmarch.Engine.Documents;

using System.Numerics;

/// <summary>
/// An event of an element. It trickles down from the panel's root to the target and bubbles up again.
/// </summary>
public abstract class ElementEvent
{
    public Element Target { get; internal set; } = null!;

    /// <summary>The element whose handler runs.</summary>
    public Element Current { get; internal set; } = null!;
    public bool IsStopped { get; private set; }
    internal bool IsStoppedAtOnce { get; private set; }

    /// <summary>Stops propagation after this element.</summary>
    public void Stop() => IsStopped = true;

    /// <summary>Stops propagation at once, also to other handlers of this element.</summary>
    public void StopAtOnce() => IsStopped = IsStoppedAtOnce = true;
}

/// <summary>An event of a finger or the mouse.</summary>
public abstract class PointerEvent : ElementEvent
{
    /// <summary>In panel units from the top left of the panel.</summary>
    public Vector2 Position { get; init; }

    /// <summary>0 is the mouse with any button, or the finger that acts for it; further fingers count up.</summary>
    public int Pointer { get; init; }

    /// <summary>0 is the main button.</summary>
    public int Button { get; init; }

    /// <summary>The position from the top left of the element whose handler runs.</summary>
    public Vector2 Local => Current.ToLocal(Position);
}

public sealed class PointerDown : PointerEvent;

public sealed class PointerMove : PointerEvent;

public sealed class PointerUp : PointerEvent;

/// <summary>The pointer came over this element or something inside it.</summary>
public sealed class PointerEnter : PointerEvent;

public sealed class PointerLeave : PointerEvent;

/// <summary>Another element has taken the captured pointer, or this one was removed.</summary>
public sealed class CaptureLost : PointerEvent;

/// <summary>A press and its release on the same element. Code may send one as well.</summary>
public sealed class Click : PointerEvent;

public sealed class WheelTurned : PointerEvent
{
    /// <summary>In notches; down and to the right are positive.</summary>
    public Vector2 Notches { get; init; }
}

public sealed class KeyPressed(Key key) : ElementEvent
{
    public Key Key => key;
}

public sealed class TextTyped(string text) : ElementEvent
{
    public string Text => text;
}

public sealed class Focused : ElementEvent;

public sealed class Unfocused : ElementEvent;

public sealed class Attached : ElementEvent;

public sealed class Detached : ElementEvent;

/// <summary>The layout gave the element another place or size.</summary>
public sealed class GeometryChanged : ElementEvent;

public sealed class LinkClicked(string id) : ElementEvent
{
    public string Id => id;
}

/// <summary>A control's value was changed by the player, or by code that asked for the event.</summary>
public sealed class Changed<T>(T before, T value) : ElementEvent
{
    public T Before => before;
    public T Value => value;
}
