namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

// The mouse: the left button drags or pans, the right one turns, the wheel zooms.
public abstract partial class ScreenUISpace
{
    private const int InterfaceLayer = 5;

    /// <summary>Also right in the handler of a control, which runs before this frame's pointer has been read here.</summary>
    protected Vector2 PointerPosition => _usesFingers ? _fingerPosition : Controls.MousePosition;

    /// <summary>A part of a canvas's interface lies over the map there.</summary>
    protected static bool IsOverCanvas(Vector2 point) =>
        CanvasObjectsAt(point).Any(found => found.Layer == InterfaceLayer);

    private static IEnumerable<SceneObject> CanvasObjectsAt(Vector2 point) =>
        Canvas.Shown.Select(canvas => canvas.Pick(point)?.SceneObject).OfType<SceneObject>();

    private static bool IsButtonBusy(MouseButton button) =>
        Controls.Pressed(button) || Controls.Held(button) || Controls.Released(button);

    /// <summary>The wheel zooms over the HUD too, except where it scrolls a list.</summary>
    private static bool WheelReachesMap() =>
        !SystemInput.dialogOpen
        && !CanvasObjectsAt(Controls.MousePosition).Any(found => found.FindAbove<ScrollArea>() is not null);

    private void PCModel()
    {
        SystemInput.cp = Controls.MousePosition;
        SaveMouse();
        ScreenHandle.scale = true;
        ScreenHandle.boundary = touch || otherTouch;

        // While the left button is down, the right one turns the view and leaves that press alone.
        if (IsButtonBusy(MouseButton.Left))
            return;
        if (Controls.Pressed(MouseButton.Right))
            BeginPress(Controls.MousePosition);
        else if (!IsButtonBusy(MouseButton.Right) && !otherTouch)
            SystemInput.rUI = CheckRUI(Controls.MousePosition);
        if (Controls.Released(MouseButton.Right) && EndsAsClick())
            ScreenRightClick(SystemInput.cp.X, SystemInput.cp.Y);
    }

    private void SaveMouse()
    {
        var point = Controls.MousePosition;
        if (Controls.Pressed(MouseButton.Left))
        {
            BeginPress(point);
            var isOnMap = SystemInput.rUI == RUITypte.All;
            touchDown = isOnMap && ScreenCheckDrag(point.X, point.Y);
            ScreenHandle.drag = isOnMap && !touchDown;
            return;
        }
        if (Controls.Held(MouseButton.Left))
        {
            HoldDrag();
            return;
        }

        ScreenHandle.drag = false;
        EndDrag();
        if (Controls.Released(MouseButton.Left) && EndsAsClick())
            ScreenClick(point.X, point.Y);
    }
}
