/*
 * Carries entities towards their goals and then turns them, in four jobs that run one after
 * another in each update. For both movement and looking, a first job reads what other entities are
 * doing and stores the result in the entity's own record, and a second job writes the placement
 * from that record. The look jobs come last, so they see the positions this frame's movement has
 * produced. The status records choose the branch, and reaching a goal does not change them here.
 */
namespace Kiv;

using System.Numerics;
using Game;
using Hexmarch;
using Hexmarch.Engine.Entities;

/// <summary>
/// Moves and turns entities as their movement parts ask. Timed legs follow the game time, all else the frame time.
/// </summary>
public sealed class MoveSystem : EntitySystem
{
    private readonly Records<Placement> _placements;
    private readonly Records<EntityData> _elements;
    private readonly Records<MoveStatusData> _moveStatuses;
    private readonly Records<MoveData> _moves;
    private readonly Records<LookStatusData> _lookStatuses;
    private readonly Records<LookData> _looks;
    private readonly Work[] _jobs;
    /// <summary>
    /// Read once per update, so every timed leg in a frame is measured against the same moment.
    /// </summary>
    private double _gameTime;

    public MoveSystem(EntityWorld world)
        : base(world)
    {
        _placements = world.RecordsOf<Placement>();
        _elements = world.RecordsOf<EntityData>();
        _moveStatuses = world.RecordsOf<MoveStatusData>();
        _moves = world.RecordsOf<MoveData>();
        _lookStatuses = world.RecordsOf<LookStatusData>();
        _looks = world.RecordsOf<LookData>();
        // Other entities are read in separate jobs, during which no placement is written.
        _jobs =
        [
            Free(MovePreJob).With<MoveData>().With<MoveStatusData>(),
            Free(MoveJob).With<MoveData>().With<MoveStatusData>(),
            Free(LookPreJob).With<LookData>().With<LookStatusData>(),
            Free(LookJob).With<LookData>().With<LookStatusData>(),
        ];
    }

    public override void Update()
    {
        _gameTime = Global.gameTime;
        foreach (var job in _jobs)
            job.Run();
    }

    /// <summary>
    /// Frozen or held entities are skipped altogether. On release, a timed leg jumps to where the
    /// game time puts it, while a leg measured by distance goes on from its stored progress.
    /// </summary>
    private Work Free(Action<Entity> job) =>
        Each(job).With<Placement>().Without<ActionFrozenData>().Without<ActionHoldData>();

    /// <summary>
    /// Turns a target into a point to walk to. If the target is gone, move.position keeps the last
    /// point worked out.
    /// </summary>
    private void MovePreJob(Entity entity)
    {
        if (_moveStatuses[entity].status != MoveStatus.Target)
            return;
        ref var move = ref _moves[entity];
        if (!_elements.TryGet(move.target, out var target) || !_placements.TryGet(move.target, out var goal))
        {
            World.NextFrame.Set(entity, new MoveStatusData(MoveStatus.None));
            return;
        }
        _elements.TryGet(entity, out var own);
        var direction = (goal.Position - _placements[entity].Position).Normalised();
        // Stops where the two radii touch: from x = 0 towards a goal at x = 10 with radii 1 and 2,
        // the point is x = 7. An entity already at x = 9 gets the same point and so backs off.
        move.position = goal.Position - direction * (own.radius + target.radius);
    }

    private void MoveJob(Entity entity)
    {
        ref var move = ref _moves[entity];
        var position = _placements[entity].Position;
        var step = move.speed * World.Clock.Delta;
        switch (_moveStatuses[entity].status)
        {
            case MoveStatus.Target or MoveStatus.Position:
                position = Vectors.MoveTowards(position, move.position, step);
                break;
            // Lands exactly on the limit once this frame's stride would reach it: 0.5 away with a
            // stride of 0.6 gives the limit itself, not a point 0.1 beyond.
            case MoveStatus.Direction:
                var way = move.direction * step;
                position =
                    Vector3.Distance(position, move.limitPosition) <= way.Length()
                        ? move.limitPosition
                        : position + way;
                break;
            case MoveStatus.Teleport:
                position = move.position;
                break;
            case MoveStatus.Line:
                position = Advance(ref move, step) ? move.end : MathTools.Lerp(move.start, move.end, move.progress);
                break;
            case MoveStatus.Turn:
                position = Advance(ref move, step)
                    ? move.end
                    : MathTools.SBLP(move.start, move.middle, move.end, move.progress);
                break;
        }
        _placements[entity].Position = position;
    }

    /// <summary>Advances a leg; true at its end. A leg without a time or a length is over at once.</summary>
    private bool Advance(ref MoveData move, float step)
    {
        // With start 10, wait 1 and time 4, a game time of 13 gives progress 0.5. By distance,
        // progress adds up over the frames instead: a step of 0.5 on a length of 10 adds 0.05.
        if (move.time > 0)
            move.progress = (float)(_gameTime - move.startTime - move.waitTime) / move.time;
        else if (move.distance > 0)
            move.progress += step / move.distance;
        else
            move.progress = 1;
        // The cap makes the exact comparison with 1 dependable, even when a frame overshoots the
        // end.
        move.progress = Math.Min(move.progress, 1);
        return move.progress == 1;
    }

    private void LookPreJob(Entity entity)
    {
        ref var look = ref _looks[entity];
        var status = _lookStatuses[entity].status;
        if (status == LookStatus.ForWard)
        {
            var position = _placements[entity].Position;
            // Standing still keeps the former pair of points, so the entity goes on facing the way
            // it last moved.
            if (position == look.current)
                return;
            look.last = look.current;
            look.current = position;
        }
        else if (status is LookStatus.Sync or LookStatus.Target)
        {
            if (!_placements.TryGet(look.target, out var target))
                World.NextFrame.Set(entity, new LookStatusData(LookStatus.None));
            else if (status == LookStatus.Sync)
                look.rotation = target.Rotation;
            else
                look.position = target.Position;
        }
    }

    private void LookJob(Entity entity)
    {
        ref var placement = ref _placements[entity];
        ref var look = ref _looks[entity];
        if (Goal(_lookStatuses[entity].status, look, placement) is not { } goal)
            return;
        // The speed is in radians per second and the turn limit in degrees: a speed of 3.14 over
        // 0.02 seconds allows about 3.6 degrees.
        placement.Rotation = Vectors.RotateTowards(
            placement.Rotation,
            goal,
            look.speed * World.Clock.Delta * Vectors.ToDegrees
        );
    }

    /// <summary>
    /// Null leaves the rotation alone, as when the point to look at is the entity's own position
    /// and gives no direction. Rotate builds on the present rotation, so its goal moves along with
    /// each turn and is never reached for good.
    /// </summary>
    private static Quaternion? Goal(LookStatus status, in LookData look, in Placement placement) =>
        status switch
        {
            LookStatus.Target or LookStatus.Position when look.position != placement.Position => Vectors.LookRotation(
                look.position - placement.Position
            ),
            LookStatus.Angle => EulerAngles.ToRotation(new(0, look.angle, 0)),
            LookStatus.Direction => Vectors.LookRotation(look.direction),
            LookStatus.Rotate => Vectors.LookRotation(look.direction) * placement.Rotation,
            LookStatus.ForWard => Vectors.LookRotation(placement.Position - look.last),
            // The rotation is all zero if the entity to copy was gone before it was ever read.
            LookStatus.Sync when look.rotation != default => look.rotation,
            _ => null,
        };
}
