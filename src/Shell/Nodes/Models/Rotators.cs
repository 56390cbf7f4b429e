namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>An area of the interface whose drags turn a model about the vertical axis.</summary>
public class ModelHandleHelper : Component, IPointerDown, IDrag
{
    private bool _isDragged;

    public SceneObject? obj;

    public void OnPointerDown(PointerInfo pointer) => _isDragged = false;

    /// <summary>The first step only tells where the drag begins.</summary>
    public void OnDrag(PointerInfo pointer)
    {
        if (_isDragged)
            obj?.TurnInWorld(new(0, -pointer.Delta.X, 0));
        _isDragged = true;
    }
}

/// <summary>Turns its object all the time, by degrees a second.</summary>
public class AutoRotate : Component
{
    public enum Space
    {
        World,
        Self,
    }

    public float speedX;
    public float speedY;
    public float speedZ;
    public Space space;

    protected override void EachFrame()
    {
        var degrees = new Vector3(speedX, speedY, speedZ) * Stage.Clock.Delta;
        if (space == Space.World)
            SceneObject.TurnInWorld(degrees);
        else
            SceneObject.TurnAboutOwnAxes(degrees);
    }
}

/// <summary>Turns the node while its flag is on, by degrees a second.</summary>
public class AutoRotateHelper : AllowedHelper
{
    public float speedX;
    public float speedY;
    public float speedZ;

    protected override void EachFrame()
    {
        if (allow)
            SceneObject.TurnInWorld(new Vector3(speedX, speedY, speedZ) * Stage.Clock.Delta);
    }
}

/// <summary>Spins the node like a die whenever its value, a time of the engine's clock, grows.</summary>
public class RandomRotateHelper : NodeHelper
{
    private const float Decay = 10;

    private int _startTime;
    private Vector2? _step;

    /// <summary>Seconds that it spins.</summary>
    public float waitTime = 3;
    public float speed = 100;

    public override BindDataType bindDataType => BindDataType.Int;
    public override IEnumerable<NodeAction> Actions => [UIEvent.Start, UIEvent.End];

    public override void BindData(int value)
    {
        if (value <= _startTime)
            return;
        _startTime = value;
        _step = new Vector2(Random.Shared.NextSingle(), Random.Shared.NextSingle()) * speed * waitTime;
        Emit(UIEvent.Start);
    }

    protected override void EachFrame()
    {
        if (_step is not { } step)
            return;
        if (Stage.Clock.Time >= _startTime + waitTime)
        {
            _step = null;
            Emit(UIEvent.End);
            return;
        }
        _step = step -= step / Decay / waitTime;
        SceneObject.TurnInWorld(new(step.Y, step.X, 0));
    }
}
