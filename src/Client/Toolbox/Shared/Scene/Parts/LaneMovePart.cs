/*
 * Turns a troop's simulated lane position into a smooth one for display. StartLane snaps to the
 * simulated place, then TickFrame moves the visual position after it and eases the facing towards
 * the velocity's heading. Both do nothing until Init has supplied a module, or when the unit has
 * no LaneMoveProp. TickFrame does not look at the moving flag, so its caller decides when ticking
 * ends.
 */
namespace Kiv;

using System.Numerics;
using global::Core;
using global::Core.Basics;
using Hexmarch;

/// <summary>Gives a troop that the simulation moves in lanes a smooth position and facing for the view.</summary>
public class LaneMovePart : BasePart
{
    public interface LaneNotice
    {
        void OnLaneStart();
        void OnLaneArrive();
    }

    private const float FacingSmoothTime = 0.1f;
    private const float MinCatchupRate = 0.5f;

    private LaneNotice? _notice;
    private LaneMoveModule? _module;
    private Vector3 _visualPos;
    private float _facing;
    private float _facingVelRef;
    private bool _hasFacing;
    private bool _moving;
    private float _catchupRate = 1;

    public Move? Self { get; private set; }

    public void Init(Move target, LaneMoveModule module)
    {
        Self = target;
        _module = module;
        // Makes the next heading apply at once instead of being eased in from an old facing.
        _hasFacing = false;
    }

    public void SetNotice(LaneNotice? notice) => _notice = notice;

    /// <summary>How fast the view follows, as a share of the troop's speed.</summary>
    public void SetCatchupRate(float rate) => _catchupRate = Math.Max(rate, MinCatchupRate);

    public bool IsMoving() => _moving;

    public Vector3 GetVisualPosition() => _visualPos;

    /// <summary>In degrees from +x towards +z.</summary>
    public float GetFacing() => _facing;

    public static Vector3 ToVector3(Fix2 fix) => fix.ToVector3();

    public void StartLane(Unit unit)
    {
        if (_module is null || unit is not ILaneUnit { LaneMoveProp: not null })
            return;
        _visualPos = ToVector3(_module.GetWorldFix(unit));
        _moving = true;
        _notice?.OnLaneStart();
    }

    public void TickFrame(Unit unit, float dt)
    {
        if (_module is null || unit is not ILaneUnit { LaneMoveProp: { } lane })
            return;
        // PRECISION scales the fixed-point speed down to world units; a rate of 1.5 lets the view
        // cover one and a half times the troop's own step.
        var speed = _catchupRate * lane.Speed / Fix2.PRECISION;
        _visualPos = Vectors.MoveTowards(_visualPos, ToVector3(_module.GetWorldFix(unit)), speed * dt);
        // The position has caught up by now, but a zero velocity has no heading, so the last
        // facing stays.
        if (!lane.Moving || lane.Velocity == Fix2.Zero)
            return;

        var heading = MathF.Atan2(lane.Velocity.y, lane.Velocity.x) * Vectors.ToDegrees;
        if (!_hasFacing)
            _facing = heading;
        _hasFacing = true;
        // Takes the short way round: from 170 to a heading of -170 the goal is 190, a turn of 20
        // degrees instead of 340.
        var goal = _facing + Vectors.ShortestAngle(_facing, heading);
        _facing = Vectors.SmoothDamp(_facing, goal, ref _facingVelRef, FacingSmoothTime, dt);
    }

    public void ArriveLane()
    {
        _moving = false;
        _notice?.OnLaneArrive();
    }

    /// <summary>
    /// Ends the movement without a notice, unlike ArriveLane.
    /// </summary>
    public void StopLane() => _moving = false;
}
