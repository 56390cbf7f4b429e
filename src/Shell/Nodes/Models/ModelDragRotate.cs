namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>Lets the player turn a shown model by dragging on the screen. Let go, it turns on and slows down.</summary>
public class ModelDragRotate : Component
{
    private bool _isDragged;

    /// <summary>Pitch and yaw in degrees a second.</summary>
    private Vector2 _velocity;
    private float _pitch;

    /// <summary>The component's own object when it is not set.</summary>
    public SceneObject? target;

    /// <summary>Degrees a pixel.</summary>
    public float rotateSpeed = 0.3f;
    public bool allowPitch;
    public float pitchMin = -30;
    public float pitchMax = 30;
    public bool inertia = true;
    public float damp = 5;

    /// <summary>Where a drag may begin, in parts of the screen: x, y, width, height.</summary>
    public Vector4 dragRect = new(0, 0, 1, 1);

    /// <summary>A press on the interface does not turn the model.</summary>
    public bool blockOnUI = true;

    private SceneObject Turned => target.Exists() ? target : SceneObject;

    public void SetTarget(SceneObject? model)
    {
        target = model;
        EnsureTarget();
    }

    /// <summary>Takes over the pitch that the target has now.</summary>
    public void EnsureTarget() => _pitch = Vectors.ShortestAngle(0, Turned.LocalAngles.X);

    public void TryBegin(Vector2 pixel)
    {
        var part =
            pixel / Vector2.Max(Vector2.One, new(Display.Size.X, Display.Size.Y)) - new Vector2(dragRect.X, dragRect.Y);
        var isInside = part is { X: >= 0, Y: >= 0 } && part.X < dragRect.Z && part.Y < dragRect.W;
        if (!isInside || (blockOnUI && Overlays.PointerOverUi(pixel)))
            return;
        _isDragged = true;
        _velocity = Vector2.Zero;
    }

    public void EndDrag() => _isDragged = false;

    public void ApplyRotation(float pitch, float yaw)
    {
        if (allowPitch && pitch != 0)
        {
            _pitch = Math.Clamp(_pitch + pitch, pitchMin, pitchMax);
            Turned.LocalAngles = Turned.LocalAngles with { X = _pitch };
        }
        if (yaw != 0)
            Turned.TurnInWorld(new(0, yaw, 0));
    }

    protected override void WhenCreated() => EnsureTarget();

    protected override void WhenShown()
    {
        _isDragged = false;
        _velocity = Vector2.Zero;
    }

    protected override void EachFrame()
    {
        var seconds = Stage.Clock.RealDelta;
        if (Controls.Touches.Count > 0)
            HandleTouch(Controls.Touches[0], seconds);
        if (_isDragged || !inertia || _velocity.LengthSquared() <= 0.0001f)
            return;
        ApplyRotation(_velocity.X * seconds, _velocity.Y * seconds);
        _velocity *= 1 - Math.Clamp(damp * seconds, 0, 1);
    }

    private void HandleTouch(Touch touch, float seconds)
    {
        if (touch.Phase == TouchPhase.Began)
        {
            TryBegin(touch.Position);
        }
        else if (touch.Phase is TouchPhase.Ended or TouchPhase.Cancelled)
        {
            EndDrag();
        }
        else if (_isDragged && seconds > 0)
        {
            var step = new Vector2(-touch.Delta.Y, -touch.Delta.X) * rotateSpeed;
            ApplyRotation(step.X, step.Y);
            _velocity = step / seconds;
        }
    }
}
