namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine.Entities;

/// <summary>
/// A body with a part that aims by itself, such as a turret or a head. Each of the two has an entity.
/// </summary>
public interface Aim
{
    float GetAimRotateSpeed();
    Entity GetAimEntity();
    Entity GetEntity();
    Vector3 GetPosition();
    Quaternion GetRotation();
    Vector3 GetAimPosition();
    Quaternion GetAimRotation();
    void SetAimPosition(Vector3 point);
    void SetAimRotation(Quaternion rotation);
}

/// <summary>
/// Turns a turret towards a target or a point, reports when it is on target, and realigns it with its body.
/// </summary>
public class AimPart : BasePart
{
    public enum AimStatus
    {
        /// <summary>Turning towards the goal.</summary>
        Start,

        /// <summary>On the goal.</summary>
        Ing,

        /// <summary>Turning back to the body.</summary>
        End,
        Wait,
        Rotate,

        /// <summary>In line with the body.</summary>
        Follow,
    }

    public enum AimType
    {
        None,
        Target,
        Position,
    }

    private Aim _self = null!;
    private EngineObject? _target;
    private Vector3 _position;
    private Action? _successNotice;
    private Action? _failNotice;

    public AimStatus status { get; private set; } = AimStatus.Follow;
    public AimType type { get; private set; }

    private Quaternion GoalRotation
    {
        get
        {
            var goal = type == AimType.Target ? _target?.GetPosition() ?? _position : _position;
            return Vectors.LookRotation(goal - _self.GetAimPosition());
        }
    }

    public void Init(Aim target)
    {
        _self = target;
        Stop();
    }

    public bool IsAiming() => status is AimStatus.Start or AimStatus.Ing or AimStatus.End;

    public bool IsFollow() => status == AimStatus.Follow;

    public bool IsEnd() => status == AimStatus.End;

    public bool IsPosition() => type == AimType.Position;

    public void Target(EngineObject? target, Action? success, Action? fail)
    {
        _successNotice = success;
        _failNotice = fail;
        Target(target);
    }

    /// <summary>Keeps the callbacks that it had.</summary>
    public void Target(EngineObject? target)
    {
        status = AimStatus.Start;
        type = AimType.Target;
        if (target is null)
            return;
        _target = target;
        Look(LookStatus.Target, new() { target = target.GetEntity() });
    }

    public void Position(Vector3 point, Action? success, Action? fail)
    {
        _successNotice = success;
        _failNotice = fail;
        Position(point);
    }

    public void Position(Vector3 point)
    {
        status = AimStatus.Start;
        type = AimType.Position;
        _position = point;
        Look(LookStatus.Position, new() { position = point });
    }

    /// <summary>Spins at half speed, like a turret that searches.</summary>
    public void Rotate()
    {
        status = AimStatus.Rotate;
        WriteLook(
            _self.GetAimEntity(),
            LookStatus.Rotate,
            new() { direction = Vector3.UnitX, speed = _self.GetAimRotateSpeed() * 0.5f }
        );
    }

    public void Follow() => status = AimStatus.Follow;

    /// <summary>Turns back in line with the body: from a point at any time, from a target once that is lost.</summary>
    public void Recovery()
    {
        var mayReturn = IsPosition() ? !IsEnd() && !IsFollow() : status == AimStatus.Wait;
        if (!mayReturn)
            return;
        status = AimStatus.End;
        Look(LookStatus.Sync, new() { target = _self.GetEntity() });
    }

    /// <summary>Gives up aiming. An aim that is still turning snaps onto its goal first.</summary>
    public void Clear()
    {
        if (status == AimStatus.Start)
            _self.SetAimRotation(GoalRotation);
        Stop();
        status = AimStatus.Wait;
    }

    public void Stop()
    {
        _target = null;
        World.Set(_self.GetAimEntity(), new LookStatusData(LookStatus.None));
    }

    /// <summary>The owner calls it in every frame.</summary>
    public void OnUpdate()
    {
        if (status == AimStatus.End && Faces(_self.GetRotation()))
        {
            Stop();
            status = AimStatus.Follow;
        }
        if (status != AimStatus.Start)
            return;

        if (type == AimType.Target && _target?.IsExist() != true)
        {
            Stop();
            status = AimStatus.Wait;
            _failNotice?.Invoke();
        }
        else if (Faces(GoalRotation))
        {
            status = AimStatus.Ing;
            _successNotice?.Invoke();
        }
    }

    private bool Faces(Quaternion rotation) => Vectors.Angle(_self.GetAimRotation(), rotation) == 0;

    private void Look(LookStatus lookStatus, LookData look) =>
        WriteLook(_self.GetAimEntity(), lookStatus, look with { speed = _self.GetAimRotateSpeed() });
}
