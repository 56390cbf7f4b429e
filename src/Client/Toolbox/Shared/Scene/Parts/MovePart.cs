namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Entities;

/// <summary>
/// Moves an element freely: it asks the terrain for waypoints and hands them to <see cref="MoveSystem"/> one by one.
/// </summary>
public partial class MovePart : BasePart
{
    public interface Notice
    {
        void StopWithError();
        void StopWithSuccess();
    }

    /// <summary>A waypoint counts as reached within this distance.</summary>
    private const float WaypointRadius = 0.1f;

    /// <summary>Seconds between two plans towards a moving target.</summary>
    public float findTime = 0.1f;

    private Move _self = null!;
    private Notice? _notice;
    private MoveStatus _moveStatus;
    private MoveStatus _lastMoveStatus;
    private Vector3 _movePosition;
    private EngineObject? _moveTarget;
    private Vector3[] _paths = [];
    private int _waypointIndex;
    private Vector3 _waypoint;
    private float _planTime;
    private bool _moving;

    private Entity Body => _self.GetEntity();

    public void Init(Move target)
    {
        _self = target;
        _moving = false;
        SetStatus(MoveStatus.None);
        World.Set(Body, new MoveData());
        Look(LookStatus.None, default);
    }

    public void Set(Notice? notice) => _notice = notice;

    public Vector3 GetCurrentTarget() => _waypoint;

    public bool IsMoving()
    {
        if (World.TryGet(Body, out AnimationData tween) && !tween.end)
            return true;
        return _moving && World.Has<MoveStatusData>(Body);
    }

    public void MovePosition(Vector3 point)
    {
        if (!UpdatePath(point))
            return;
        _moveTarget = null;
        _self.OnMoveStart();
    }

    public void MoveTarget(EngineObject? target)
    {
        if (!UpdatePath(target))
            return;
        _moveTarget = target;
        _self.OnMoveStart();
    }

    /// <summary>Follows an object in a straight line, without asking the terrain for a way.</summary>
    public void SetTarget(EngineObject target)
    {
        if (_moveStatus == MoveStatus.Target && _moveTarget == target)
            return;
        _moving = false;
        _moveTarget = target;
        SetStatus(MoveStatus.Target);
        World.Set(Body, new MoveData { target = target.GetEntity(), speed = _self.GetMoveSpeed() });
    }

    /// <summary>Whether a point is nearer to the present goal than another one.</summary>
    public bool IsNear(Vector3 current, Vector3 point)
    {
        Vector3? goal = _moveStatus switch
        {
            MoveStatus.Target => _moveTarget?.GetPosition(),
            MoveStatus.Position => _movePosition,
            _ => null,
        };
        return goal is { } place && Vector3.Distance(point, place) < Vector3.Distance(current, place);
    }

    /// <summary>Moves the element one frame's way at once, past the movement system.</summary>
    public void MoveDirection(Vector3 direction) =>
        _self.SetPosition(_self.GetPosition() + direction * Stage.Clock.Delta * _self.GetMoveSpeed());

    /// <summary>The owner calls it in every frame.</summary>
    public void OnUpdate()
    {
        if (_moving && _moveTarget is not null && Stage.Clock.Time - _planTime > findTime)
            UpdatePath(_moveTarget);
        if (!_moving)
            return;

        var radius = WaypointRadius;
        if (_moveTarget is not null && _waypointIndex == _paths.Length - 1)
        {
            LookTarget(_moveTarget);
            radius = _moveTarget.GetRadius() + _self.GetKeepRadius();
        }
        else
        {
            LookPosition(_waypoint);
        }

        if (Vector3.Distance(_self.GetPosition(), _waypoint) <= radius)
            _waypointIndex++;
        if (_waypointIndex < _paths.Length)
        {
            _waypoint = _paths[_waypointIndex];
            SetPosition(_waypoint);
            return;
        }

        ObjectLog.Write(_self, "move success");
        Stop();
        _moving = false;
        _notice?.StopWithSuccess();
    }

    /// <summary>Halts until the next update: a path that is being followed goes on then.</summary>
    public void Stop()
    {
        _lastMoveStatus = _moveStatus;
        SetStatus(MoveStatus.Stop);
    }

    public void Resume()
    {
        SetStatus(_lastMoveStatus);
        World.Remove<ActionFrozenData>(Body);
    }

    public void Cancel()
    {
        SetStatus(MoveStatus.None);
        _moving = false;
        _self.OnMoveStop();
    }

    /// <summary>Takes over the element's current speed.</summary>
    public void ChangeSpeed()
    {
        if (World.TryGet(Body, out MoveData data))
            World.Set(Body, data with { speed = _self.GetMoveSpeed() });
    }

    private bool UpdatePath(EngineObject? target) =>
        target?.IsExist() == true ? UpdatePath(target.GetPosition()) : Fail("move target error");

    private bool UpdatePath(Vector3 point)
    {
        if (TerrainService.single.FindPosition(_self.GetPosition(), point) is not { Length: > 0 } path)
            return Fail("move position error");
        TerrainService.single.FixPaths(path, _self.GetKeepRadius());
        _paths = path;
        _waypointIndex = 0;
        _waypoint = path[0];
        _planTime = Stage.Clock.Time;
        _moving = true;
        return true;
    }

    private bool Fail(string reason)
    {
        PlatformLog.Error(reason);
        // The last waypoint would otherwise still be walked to.
        SetStatus(MoveStatus.None);
        _moving = false;
        _notice?.StopWithError();
        return false;
    }

    private void SetPosition(Vector3 point)
    {
        if (_moveStatus == MoveStatus.Position && point.IsNear(_movePosition))
            return;
        _movePosition = point;
        SetStatus(MoveStatus.Position);
        World.Set(Body, new MoveData { position = point, speed = _self.GetMoveSpeed() });
    }

    private void SetStatus(MoveStatus status)
    {
        _moveStatus = status;
        World.Set(Body, new MoveStatusData(status));
    }
}
