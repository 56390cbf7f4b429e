namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>
/// A navigation agent: walks its object over the ground to a destination, round others that walk or stand there, and
/// stops.
/// </summary>
public class CrowdAgent : Component
{
    /// <summary>Seconds between two looks at whether the path is still the right one.</summary>
    private const float Reconsider = 0.25f;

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
    private int _plannedOn;
    private float _sinceLook;

    /// <summary>A place beside the ground stands for the nearest one on it.</summary>
    public Vector3 Destination
    {
        get => _destination ?? SceneObject.Position;
        set
        {
            if (_destination == value)
                return;
            _destination = value;
            Plan();
        }
    }

    /// <summary>Whether a path leads to the destination, or what is left of it.</summary>
    public bool HasPath => _way.Count > 0;

    /// <summary>The horizontal movement of the last frame, for each second.</summary>
    public Vector3 Velocity { get; private set; }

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

    /// <summary>Teleports the agent; it drops its path. False when there is no ground near that place.</summary>
    public bool Warp(Vector3 point)
    {
        var isOnGround = Ground.FindNearest(point, height, out var nearest);
        SceneObject.Position = nearest;
        Forget();
        return isOnGround;
    }

    private void Forget()
    {
        _destination = null;
        _currentSpeed = 0;
        Velocity = default;
        _way.Clear();
    }

    private void Plan()
    {
        _plannedOn = Ground.Version;
        _sinceLook = 0;
        if (_destination is not { } goal)
            return;
        if (!Ground.FindPath(SceneObject.Position, goal, _way) && Ground.FindNearest(goal, height, out var nearest))
            Ground.FindPath(SceneObject.Position, nearest, _way);
        if (_way.Count > 0)
            _way.RemoveAt(0);
    }

    protected override void WhenShown() => Crowd.Add(this);

    /// <summary>An agent that comes back, from a pool for example, is not stopped and has no path.</summary>
    protected override void WhenHidden()
    {
        Crowd.Remove(this);
        _isHeld = false;
        Forget();
    }

    protected override void EachFrame()
    {
        if (_plannedOn != Ground.Version)
            Plan();
        if (IsStopped)
        {
            _currentSpeed = 0;
            Velocity = default;
            return;
        }
        var seconds = Stage.Clock.Delta;
        _sinceLook += seconds;
        if (_sinceLook > Reconsider)
            LookAhead();

        _currentSpeed = Vectors.MoveTowards(_currentSpeed, speed, acceleration * seconds);
        var from = SceneObject.Position;
        var at = Walk(from, Math.Min(_currentSpeed * seconds, RemainingDistance - stoppingDistance));
        at = Slide(from, Crowd.KeepApart(this, at, out var standing));
        // Somebody stands on its destination: this is as near as it gets.
        if (standing is not null && _way.Count == 1 && Flat(_way[0] - at).Length() < radius + standing.radius)
            _way.Clear();
        SceneObject.Position = at with { Y = Ground.HeightAt(at) };
        Velocity = seconds > 0 ? Flat(at - from) / seconds : default;
        if (angularSpeed > 0 && Velocity.Length() > speed / 10)
        {
            SceneObject.Rotation = Vectors.RotateTowards(
                SceneObject.Rotation,
                Vectors.LookRotation(Velocity),
                angularSpeed * seconds
            );
        }
    }

    /// <summary>Others may have pushed it past a corner, or behind one.</summary>
    private void LookAhead()
    {
        _sinceLook = 0;
        if (Ground.Cast(SceneObject.Position, _way[0], out _))
            Plan();
        else if (_way.Count > 1 && !Ground.Cast(SceneObject.Position, _way[1], out _))
            _way.RemoveAt(0);
    }

    private Vector3 Walk(Vector3 at, float length)
    {
        while (_way.Count > 0)
        {
            var step = Flat(_way[0] - at);
            if (step.Length() > length)
                return at + Crowd.Steer(this, step.Normalised()) * length;
            length -= step.Length();
            at = _way[0];
            _way.RemoveAt(0);
        }
        return at;
    }

    /// <summary>A step that an edge cuts short goes on along it.</summary>
    private static Vector3 Slide(Vector3 from, Vector3 to)
    {
        if (!Ground.Cast(from, to, out var edge))
            return to;
        var rest = Flat(to - edge.Point);
        var along = edge.Point + rest - edge.Normal * Vector3.Dot(rest, edge.Normal);
        return Ground.Cast(edge.Point, along, out var end) ? end.Point : along;
    }

    private static Vector3 Flat(Vector3 v) => v with { Y = 0 };
}
