namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// Turns mouse, keys and fingers into the gestures of a map: pan, zoom, turn and edge scroll. The scene's interface space sets
/// the switches, calls one of the handlings every frame, and finds the results in <see cref="SystemInput"/>.
/// </summary>
public partial class ScreenHandle : Component
{
    private const float DegreesPerPixel = 0.5f;

    /// <summary>The button that pans in <see cref="HandleComplex"/>.</summary>
    public int mouseIndexComplex = (int)MouseButton.Middle;

    /// <summary>Pixels a frame of the edge scroll and of a held key.</summary>
    public float boundarySpeed = 1,
        Speed = 1;

    /// <summary>The switches: pan by finger, zoom, edge scroll, pan by the left button.</summary>
    public bool move,
        scale,
        boundary,
        drag;

    /// <summary>The mouse or a finger pans, so the map follows it; keys move the view.</summary>
    public bool HoldsMap => drag || move;

    private Vector2 oldPosition;
    private bool moving;

    /// <summary>The touch handling; a desktop scene calls <see cref="HandlePc"/> instead.</summary>
    public void Handle() => HandleMobile();

    public void HandlePc()
    {
        SystemInput.si = 0;
        SystemInput.sr = 0;
        if (drag)
            PanByMouse();
        else
            PanByKeys();
        TurnByMouse();
        ZoomByWheel();
        if (boundary)
            BoundaryHandle(Controls.MousePosition);
        else
            StopEdgeScroll();
    }

    /// <summary>The middle button or two fingers pan; the wheel or a wide pinch zooms.</summary>
    public void HandleComplex()
    {
        var button = (MouseButton)mouseIndexComplex;
        var touches = Controls.Touches;
        if (moving && !Controls.Held(button) && touches.Count == 0)
            SystemInput.sm = moving = false;
        SystemInput.si = 0;

        if (GameCenter.IsPc())
        {
            if (move && Controls.Pressed(button))
                StartComplexPan();
            if (move && moving && Controls.Held(button))
                Pan(Controls.MousePosition - oldPosition);
            oldPosition = Controls.MousePosition;
            ZoomByWheel();
            if (boundary)
                BoundaryHandle(Controls.MousePosition);
        }
        if (touches.Count == 1 && !move && boundary)
            BoundaryHandle(touches[0].Position);
        if (touches.Count == 2 && move)
            PanOrPinch(touches[0], touches[1]);
    }

    public bool IsBoundary(Vector2 p) =>
        p.X < SystemInput.screenMin.X
        || p.Y < SystemInput.screenMin.Y
        || p.X > SystemInput.screenMax.X
        || p.Y > SystemInput.screenMax.Y;

    /// <summary>Near the edge of the screen the map is pushed towards the middle.</summary>
    public void BoundaryHandle(Vector2 p)
    {
        if (!IsBoundary(p))
        {
            StopEdgeScroll();
            return;
        }
        var push = (SystemInput.screenCenter - p).Normalised() * boundarySpeed;
        (SystemInput.bx, SystemInput.by) = (push.X, push.Y);
        SystemInput.sb = true;
    }

    private static void StopEdgeScroll()
    {
        (SystemInput.bx, SystemInput.by) = (0, 0);
        SystemInput.sb = false;
    }

    private static void Pan(Vector2 delta) => (SystemInput.sx, SystemInput.sy) = (delta.X, delta.Y);

    private static int Axis(Key letter, Key arrow) => Controls.Held(letter) || Controls.Held(arrow) ? 1 : 0;

    private void PanByMouse()
    {
        var held = Controls.Held(MouseButton.Left);
        Pan(held && !Controls.Pressed(MouseButton.Left) ? Controls.MouseDelta : Vector2.Zero);
        SystemInput.sm = held;
    }

    /// <summary>The keys move the view, so the map goes the other way.</summary>
    private void PanByKeys()
    {
        var x = Axis(Key.A, Key.Left) - Axis(Key.D, Key.Right);
        var y = Axis(Key.S, Key.Down) - Axis(Key.W, Key.Up);
        Pan(new Vector2(x, y) * Speed);
        SystemInput.sm = x != 0 || y != 0;
    }

    private static void TurnByMouse()
    {
        if (Controls.Held(MouseButton.Right) && !Controls.Pressed(MouseButton.Right))
            SystemInput.sr = Controls.MouseDelta.X * DegreesPerPixel;
    }

    private void ZoomByWheel()
    {
        if (scale)
            SystemInput.si = Controls.Wheel.Y;
    }

    private void StartComplexPan()
    {
        Pan(Vector2.Zero);
        SystemInput.sm = moving = true;
        oldPosition = Controls.MousePosition;
    }
}
