namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>Turns a model by the pointer, one degree a pixel. Let go, it coasts the longer the faster it was moved.</summary>
public abstract class HandleItemHelper : AllowedHelper
{
    private const float Decay = 10;

    private Vector2 _step;
    private float _movedAt = float.NegativeInfinity;
    private float _coastSeconds = 1;

    /// <summary>The larger, the shorter the coast.</summary>
    public float speed = 10;

    public override IEnumerable<NodeAction> Actions => [UIEvent.Start, UIEvent.End];

    protected abstract SceneObject? Model { get; }

    /// <summary>A gesture has begun and has not come to rest.</summary>
    protected bool IsMoving { get; private set; }

    protected void Begin()
    {
        IsMoving = true;
        Emit(UIEvent.Start);
    }

    protected void Follow(Vector2 step)
    {
        _step = step;
        _movedAt = Stage.Clock.Time;
        _coastSeconds = (Math.Abs(step.X) + Math.Abs(step.Y)) * 0.25f / speed;
        Turn();
    }

    /// <summary>Call it in every frame in which nothing holds the model.</summary>
    protected void Coast()
    {
        if (Stage.Clock.Time < _movedAt + _coastSeconds)
        {
            // A very short coast would turn the step round instead of shrinking it.
            _step *= Math.Max(0, 1 - 1 / Decay / _coastSeconds);
            Turn();
        }
        else if (IsMoving)
        {
            IsMoving = false;
            Emit(UIEvent.End);
        }
    }

    private void Turn() => Model?.TurnInWorld(new(_step.Y, -_step.X, 0));
}

/// <summary>An area of the interface whose drags turn a model.</summary>
public class CanvasHandleItemHelper : HandleItemHelper, IPointerDown, IPointerUp, IDrag
{
    private bool _isHeld;
    private bool _isDragged;

    public SceneObject? item;

    /// <summary>It coasts after the release, and raises End again when it stands.</summary>
    public bool motion;

    protected override SceneObject? Model => item;

    public void OnPointerDown(PointerInfo pointer)
    {
        if (!allow)
            return;
        _isHeld = true;
        _isDragged = false;
        Begin();
    }

    /// <summary>The first step only tells where the drag begins.</summary>
    public void OnDrag(PointerInfo pointer)
    {
        if (!allow)
            return;
        if (_isDragged)
            Follow(pointer.Delta);
        _isDragged = true;
    }

    public void OnPointerUp(PointerInfo pointer)
    {
        _isHeld = false;
        Emit(UIEvent.End);
    }

    protected override void EachFrame()
    {
        if (motion && IsMoving && !_isHeld)
            Coast();
    }
}
