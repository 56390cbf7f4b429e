namespace Kiv;

using System.Numerics;
using Hexmarch;

/// <summary>
/// Walks an element along the cells that the rules report. It cuts the path into legs from edge to edge, reads their
/// progress back in every frame, and tells the element when it sets off, enters a cell, passes its centre and stops.
/// </summary>
public partial class GridPathPart : GridPart
{
    public interface Notice
    {
        /// <summary>The element now belongs to this cell.</summary>
        void OnJoin(Vector2Int cell);

        /// <summary>It heads for this point. Repeated while a leg waits for its first step.</summary>
        void OnDestination(Vector3 point);

        /// <summary>It has reached the cell's centre, or crossed into the cell on a straight flight.</summary>
        void OnReach(Vector2Int cell);
        void OnStay();
        void OnStartUp();
    }

    /// <summary>Notifications for the route display. The walk raises StartPath, Change, Arrive and Stop.</summary>
    public interface PathNotice
    {
        void StartPath(Vector2Int[] positions, int index, Vector2Int[] planPositions, int planIndex);
        void UpdatePath(Vector2Int[] positions, int index, Vector2Int[] planPositions, int planIndex) { }
        void RefreshPath(Vector2Int[] positions, int index, Vector2Int[] planPositions, int planIndex) { }
        void AddPath(Vector2Int[] positions, int planIndex) { }
        void Change(int index, int planIndex);
        void Arrive() { }
        void Stop(Vector2Int cell);
    }

    public enum PathMode
    {
        Default,
        Hex,
        Line,
    }

    public enum PathStatus
    {
        Stay,
        Wait,
        Move,
        Stop,
        Next,
    }

    public enum PathMoveStep
    {
        Ready,

        /// <summary>The next leg has to be written.</summary>
        Start,

        /// <summary>A leg is running.</summary>
        Check,
        End,
    }

    public enum PathMoveType
    {
        /// <summary>Back to the centre of the current cell.</summary>
        Init,

        /// <summary>To the edge towards the next cell.</summary>
        Start,
        Line,
        Turn,
        Slope,

        /// <summary>From the last edge to the centre of the last cell.</summary>
        End,
    }

    /// <summary>The distance between the centres of two neighbouring cells.</summary>
    private const float hexGridDis = 0.86f;

    private Notice? _notice;
    private PathNotice? _pathNotice;
    private Vector2Int _lastPosition;
    private Vector2Int _prePosition;
    private Vector3 _startPosition;
    private float _startTime;
    private float _moveTime;

    /// <summary>The leg's progress at the check before.</summary>
    private float _process;

    public PathMode mode { get; private set; }
    public PathStatus status { get; private set; }
    public PathMoveStep step { get; private set; } = PathMoveStep.Start;
    public PathMoveType type { get; private set; } = PathMoveType.Start;

    /// <summary>The section that is being walked, and the place of the current cell in it.</summary>
    public Vector2Int[] positions { get; private set; } = [];
    public int index { get; private set; }

    /// <summary>The whole planned route, and the place of this section in it.</summary>
    public Vector2Int[] planPositions { get; private set; } = [];
    public int pIndex { get; private set; }
    public Vector2Int position { get; private set; }
    public Vector2Int nextPosition { get; private set; }

    /// <summary>Where the current leg ends.</summary>
    public Vector3 endPosition { get; private set; }

    public void SetNotice(Notice? notice) => _notice = notice;

    public void SetPathNotice(PathNotice? notice) => _pathNotice = notice;

    public bool IsTurn() => World.TryGet(Self.GetEntity(), out MoveStatusData data) && data.status == MoveStatus.Turn;

    public void UpdateSpeed() => UpdateSpeed(Self.GetMoveSpeed());

    public void LookDirection(Vector3 direction) => Look(LookStatus.Direction, new() { direction = direction });

    public void LookForWard() => Look(LookStatus.ForWard, new() { current = Self.GetPosition() });

    /// <summary>The element calls it in every frame.</summary>
    public void OnUpdate()
    {
        if (CurrentStatus == MoveStatus.Stop || status != PathStatus.Move)
            return;
        if (mode == PathMode.Hex)
            Move();
        else if (mode == PathMode.Line)
            MoveLine();
    }

    /// <summary>Halts where the walk has come to by now.</summary>
    public override void Stop()
    {
        CatchUp();
        base.Stop();
    }

    /// <summary>Call it before the speed changes: what was due by then was walked at the former one.</summary>
    public void CatchUp(int time)
    {
        ReportTime = time;
        CatchUp();
    }

    /// <summary>Ends any movement and forgets the path.</summary>
    public void Clear()
    {
        if (IsMoving())
            End();
        else
            None();
        status = PathStatus.Stay;
        positions = [];
        planPositions = [];
        index = 0;
        pIndex = 0;
    }

    /// <summary>Ends the legs that are over by now. When many frames came at once, the walk is some legs behind.</summary>
    private void CatchUp()
    {
        OnUpdate();
        while (IsMoving() && Leg is { progress: < 1 } leg && leg.startTime + leg.waitTime + leg.time <= Now)
        {
            Self.SetPosition(leg.end);
            World.Set(Self.GetEntity(), leg with { progress = 1 });
            OnUpdate();
        }
    }

    /// <summary>
    /// Takes over a reported path. False when no new leg is needed: the path is over, or the running leg fits it.
    /// </summary>
    private bool TakePath(Vector2Int[] path, int i, Vector2Int[] plan, int pi)
    {
        CatchUp();
        if (!IsMoving())
            Self.OnMoveStart();
        if (i < 0 || i >= path.Length)
            return false;

        var formerNext = nextPosition;
        positions = path;
        index = i;
        planPositions = plan;
        pIndex = pi;
        position = path[i];
        nextPosition = path[Math.Min(i + 1, path.Length - 1)];
        if (IsMoving() && nextPosition == formerNext)
            return false;

        status = PathStatus.Move;
        step = PathMoveStep.Start;
        _startTime = Now;
        return true;
    }

    private void MoveInit(Vector3 start, Vector3 end)
    {
        if (Self.IsDebug())
            ObjectLog.Write(Self, "MoveInit", "{0} {1}", [start, end]);
        StartLeg(start, null, end);
    }

    private void MoveLineInit(Vector3 start, Vector3 end)
    {
        if (Self.IsDebug())
            ObjectLog.Write(Self, "MoveLineInit", "{0} {1}", [start, end]);
        StartLeg(start, null, end);
    }

    private void MoveTurnInit(Vector3 start, Vector3 middle, Vector3 end)
    {
        if (Self.IsDebug())
            ObjectLog.Write(Self, "MoveTurnInit", "{0} {1} {2}", [start, middle, end]);
        StartLeg(start, middle, end);
    }

    /// <summary>A leg between two heights always arches, also one that is straight on the map.</summary>
    private void StartLeg(Vector3 start, Vector3? middle, Vector3 end)
    {
        _startPosition = start;
        endPosition = end;
        if (IsSlope(start.Y, end.Y))
            middle = (middle ?? MathTools.GetMiddle(start, end)) with { Y = ArchHeight(start, end) };
        WriteLeg(start, middle, end, _startTime, _moveTime, GetSpeed());
    }

    // A timed leg carries no speed, and a leg that inherited none would never end.
    private float GetSpeed() => Leg.speed is > 0 and var speed ? speed : Self.GetMoveSpeed();
}
