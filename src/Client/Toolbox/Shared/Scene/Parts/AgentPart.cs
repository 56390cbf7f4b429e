/*
 * Walks an element by steering a CrowdAgent and copying the agent's position back to the element.
 * The move methods set a status that EachFrame turns into a fresh destination or an arrival;
 * EachLateFrame then takes the agent's position, adds the vehicle's movement, turns the element
 * along its step and writes the result. Init has to come first, since the late frame does nothing
 * without an element, and Clear returns to that state.
 */
namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// Moves an element with the <see cref="CrowdAgent"/> of its own scene object, and carries it along on a vehicle.
/// </summary>
public class AgentPart : BasePart
{
    public interface Notice : MovePart.Notice;

    private const float Acceleration = 10;
    private const float ArrivalDistance = 0.1f;

    /// <summary>The gap that is left between the element and its target.</summary>
    private const float TargetGap = 0.05f;

    /// <summary>How far ahead the destination is put while the element walks in a direction.</summary>
    private const float DirectionLead = 0.5f;

    private Move? _self;
    private MoveStatus _moveStatus;
    private MoveStatus _lastMoveStatus;
    private Vector3 _moveDirection;
    private EngineObject? _moveTarget;
    private EngineObject? _vehicle;
    private Vector3 _vehicleLastPosition;

    /// <summary>Kept for the owner; the agent itself reports nothing.</summary>
    public Notice? notice { get; private set; }

    private CrowdAgent Agent => field ??= SceneObject.GetOrAdd<CrowdAgent>();

    public void Init(Move target)
    {
        _self = target;
        Agent.Warp(target.GetPosition());
        Agent.speed = target.GetMoveSpeed();
        // Turning is left to EachLateFrame, which uses the element's own rotate speed.
        Agent.angularSpeed = 0;
        Agent.acceleration = Acceleration;
        Agent.radius = target.GetRadius();
        Agent.height = target.GetHeight();
        Agent.stoppingDistance = 0;
        _moveStatus = MoveStatus.Stop;
    }

    public void Set(Notice? receiver) => notice = receiver;

    public bool IsMoving() => _moveStatus is MoveStatus.Target or MoveStatus.Position or MoveStatus.Direction;

    public void UpdatePosition(Vector3 point) => Agent.Warp(point);

    public void Ready() => Agent.IsStopped = false;

    public void ChangeSpeed() => Agent.speed = _self?.GetMoveSpeed() ?? Agent.speed;

    public void SetVehicle(EngineObject? vehicle)
    {
        _vehicle = vehicle;
        // Taken on boarding, so that the first offset holds only what the vehicle moves from now
        // on.
        _vehicleLastPosition = vehicle?.GetPosition() ?? default;
    }

    public void Clear()
    {
        _self = null;
        _moveStatus = MoveStatus.None;
    }

    public void MovePosition(Vector3 point) => HeadFor(MoveStatus.Position, point, 0);

    /// <summary>Follows the target until told otherwise.</summary>
    public void MoveTarget(EngineObject target)
    {
        _moveTarget = target;
        // Both radii count, so the bodies stop short of each other: with radii 0.5 and 1 the agent
        // halts 1.55 from the target's centre.
        HeadFor(MoveStatus.Target, target.GetPosition(), Agent.radius + target.GetRadius() + TargetGap);
    }

    /// <summary>A stopped agent stays where it is until <see cref="Ready"/> or <see cref="Resume"/>.</summary>
    public void MoveDirection(Vector3 direction)
    {
        _moveDirection = direction;
        _moveStatus = MoveStatus.Direction;
    }

    public void Stop()
    {
        Agent.IsStopped = true;
        // Saved before it is overwritten, because Resume restores the walk from it.
        _lastMoveStatus = _moveStatus;
        _moveStatus = MoveStatus.Stop;
    }

    public void Resume()
    {
        Ready();
        _moveStatus = _lastMoveStatus;
    }

    public void Cancel()
    {
        Agent.IsStopped = true;
        // Unlike Stop, this does not record the status that it ends.
        _moveStatus = MoveStatus.None;
    }

    protected override void EachFrame()
    {
        switch (_moveStatus)
        {
            case MoveStatus.Target when _moveTarget is not null:
                Agent.Destination = _moveTarget.GetPosition();
                break;
            // Of the three walks only the one to a point ends here; a target is followed on, and a
            // direction has no end.
            case MoveStatus.Position when Agent.RemainingDistance <= ArrivalDistance:
                Stop();
                break;
            case MoveStatus.Direction when _self is not null:
                // Measured from the element in each frame, so the goal moves along with it: at (2,
                // 0, 0) with direction (1, 0, 0) it is (2.5, 0, 0).
                Agent.Destination = _self.GetPosition() + _moveDirection * DirectionLead;
                break;
        }
    }

    protected override void EachLateFrame()
    {
        if (_self is null)
            return;
        var before = _self.GetPosition();
        var position = Carried(SceneObject.Position, before);
        // The comparison keeps a zero vector, which has no direction, out of LookRotation. An
        // element that merely rides along keeps its facing.
        if (IsMoving() && position != before)
        {
            var ahead = Vectors.LookRotation(position - before);
            var rotation = Vectors.RotateTowards(
                _self.GetRotation(),
                ahead,
                _self.GetRotateSpeed() * Stage.Clock.Delta
            );
            _self.SetRotation(rotation);
            _self.UpdateRotation(rotation);
        }
        _self.SetPosition(position);
        _self.UpdatePosition(position);
    }

    private void HeadFor(MoveStatus status, Vector3 destination, float stoppingDistance)
    {
        Ready();
        Agent.Destination = destination;
        Agent.stoppingDistance = stoppingDistance;
        _moveStatus = status;
    }

    /// <summary>Adds the vehicle's movement while the element stands on it.</summary>
    private Vector3 Carried(Vector3 agentPosition, Vector3 elementPosition)
    {
        if (_vehicle is null)
            return agentPosition;
        var vehiclePosition = _vehicle.GetPosition();
        var offset = vehiclePosition - _vehicleLastPosition;
        // Updated even when the element is out of reach, so that an offset never spans more than
        // the time since the last call.
        _vehicleLastPosition = vehiclePosition;
        // A halted element starts from its own position, which already contains the carry of
        // earlier frames; the agent's may not.
        var own = IsMoving() ? agentPosition : elementPosition;
        // With radius 2 and a vehicle that went from x = 10 to 11, a halted element at x = 10 is 1
        // away and moves to 11. One at x = 8 is 3 away and gets the agent's position.
        return Vector3.Distance(vehiclePosition, own) <= _vehicle.GetRadius() ? own + offset : agentPosition;
    }
}
