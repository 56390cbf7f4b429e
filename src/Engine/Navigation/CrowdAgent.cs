namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>A navigation agent: moves its object over the ground to a destination, and stops there.</summary>
public class CrowdAgent : Component
{
    public float speed = 3.5f;
    public float acceleration = 8;

    /// <summary>Degrees per second towards its walking direction; 0 leaves the turning to others.</summary>
    public float angularSpeed = 120;
    public float radius = 0.5f;
    public float height = 2;

    /// <summary>How far from the destination it has arrived.</summary>
    public float stoppingDistance;

    private readonly List<Vector3> _way = [];
    private Vector3? _destination;
    private float _currentSpeed;
    private bool _isHeld;

    public Vector3 Destination
    {
        get => _destination ?? SceneObject.Position;
        set
        {
            if (_destination == value)
                return;
            _destination = value;
            Ground.Mesh.FindPath(SceneObject.Position, value, _way);
        }
    }

    /// <summary>True also when it has arrived. Set it to hold the agent where it is, and to let it walk on.</summary>
    public bool IsStopped
    {
        get => _isHeld || RemainingDistance <= stoppingDistance;
        set => _isHeld = value;
    }

    /// <summary>The remaining horizontal distance along the path.</summary>
    public float RemainingDistance
    {
        get
        {
            var left = 0f;
            var at = SceneObject.Position;
            foreach (var corner in _way)
            {
                left += Flat(corner - at).Length();
                at = corner;
            }
            return left;
        }
    }

    /// <summary>Teleports the agent; it drops its path.</summary>
    public void Warp(Vector3 point)
    {
        SceneObject.Position = point;
        Forget();
    }

    private void Forget()
    {
        _destination = null;
        _currentSpeed = 0;
        _way.Clear();
    }

    /// <summary>An agent that comes back, from a pool for example, is not stopped and has no path.</summary>
    protected override void WhenHidden()
    {
        _isHeld = false;
        Forget();
    }

    protected override void EachFrame()
    {
        if (IsStopped)
        {
            _currentSpeed = 0;
            return;
        }
        var seconds = Stage.Clock.Delta;
        _currentSpeed = Vectors.MoveTowards(_currentSpeed, speed, acceleration * seconds);
        var from = SceneObject.Position;
        var at = Walk(from, Math.Min(_currentSpeed * seconds, RemainingDistance - stoppingDistance));
        SceneObject.Position = at with { Y = Ground.HeightAt(at) };
        if (angularSpeed > 0 && Flat(at - from) is var step && step.Length() > 0)
        {
            SceneObject.Rotation = Vectors.RotateTowards(
                SceneObject.Rotation,
                Vectors.LookRotation(step),
                angularSpeed * seconds
            );
        }
    }

    private Vector3 Walk(Vector3 at, float length)
    {
        while (_way.Count > 0)
        {
            var step = Flat(_way[0] - at);
            if (step.Length() > length)
                return at + step.Normalised() * length;
            length -= step.Length();
            at = _way[0];
            _way.RemoveAt(0);
        }
        return at;
    }

    private static Vector3 Flat(Vector3 v) => v with { Y = 0 };
}
