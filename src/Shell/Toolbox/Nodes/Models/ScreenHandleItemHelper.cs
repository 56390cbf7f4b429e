namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Entities;

/// <summary>A model in the world that is picked by a press on one of its parts, turned by dragging and zoomed by wheel or pinch.</summary>
public class ScreenHandleItemHelper : HandleItemHelper
{
    private const float SmallestPinchScale = 0.3f;
    private const float PinchPixelsPerScale = 100;

    private float _pinchDistance;

    /// <summary>The name of the object whose parts can be picked, beside this one's.</summary>
    public string name = "";

    /// <summary>The main camera when it is not set.</summary>
    public Camera? camera;
    public float maxScale = 2;
    public float minScale = 0.1f;

    /// <summary>The change of scale for one notch of the wheel.</summary>
    public float scaleSpeed = 0.1f;

    protected override SceneObject Model => SceneObject;

    // A held mouse button counts as a finger.
    protected override void EachFrame()
    {
        var touches = Controls.Touches;
        if (touches.Count == 0)
            Coast();
        if (!allow)
            return;
        if (Controls.Wheel.Y != 0 && !Zoom(SceneObject.LocalScale.X + Controls.Wheel.Y * scaleSpeed))
            return;
        if (touches.Count == 0)
            return;

        if (touches[0].Phase == TouchPhase.Began && IsOwnPartAt(touches[0].Position))
            Begin();
        if (touches.Count > 1)
            Pinch(touches[0], touches[1]);
        else if (IsMoving && touches[0].Phase is TouchPhase.Moved or TouchPhase.Stationary)
            Follow(touches[0].Delta);
    }

    private bool IsOwnPartAt(Vector2 pixel)
    {
        if ((camera ?? Camera.Main) is not { } view)
            return false;
        var ray = view.ToRay(pixel);
        var isHit = new Collisions(Stage.World!).Cast(ray.Origin, ray.At(view.Far), out var hit);
        return isHit && hit.SceneObject?.Parent is { } parent && (parent == SceneObject || parent.Name == name);
    }

    /// <summary>False for a scale that is out of range.</summary>
    private bool Zoom(float scale)
    {
        if (scale < minScale || scale > maxScale)
            return false;
        SceneObject.LocalScale = new(scale);
        return true;
    }

    private void Pinch(Touch first, Touch second)
    {
        var distance = Vector2.Distance(first.Position, second.Position);
        var scale = SceneObject.LocalScale + new Vector3((distance - _pinchDistance) / PinchPixelsPerScale);
        _pinchDistance = distance;
        if (second.Phase != TouchPhase.Began && Math.Min(scale.X, Math.Min(scale.Y, scale.Z)) > SmallestPinchScale)
            SceneObject.LocalScale = scale;
    }
}
