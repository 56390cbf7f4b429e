namespace Core;

using global::Core.Basics;
using Hexmarch;
using Kiv;

public enum LaneMoveStatus
{
    Moving = 0,
    Arrived = 1,
    Invalid = 3,
    Idle = 4,
}

/// <summary>How a troop finds what it walks to; there is one way.</summary>
public enum TargetResolveMode
{
    Default,
}

/// <summary>How it goes round others; there is one way.</summary>
public enum SteerMode
{
    TargetSideFollow,
}

/// <summary>
/// Hard: who would touch anybody stands still. Soft: some overlap is allowed and pushed apart afterwards.
/// </summary>
public enum CollisionMode
{
    Hard,
    Soft,
}

public enum ResolveMode
{
    None,
    WallSlide,
}

/// <summary>
/// Walks troops along lanes without cells in between, in thousandths of a world unit, so that movement is deterministic
/// on every peer. Troops go round friends and obstacles, gather in a ring of places around whom they attack, and can be
/// pushed. <para>The owner binds the roads, has the lanes found, starts a troop on a lane and calls <see cref="Tick"/>
/// for it once a frame. All of it runs on the thread that plays frames.</para>
/// </summary>
public sealed partial class LaneMoveModule : ModuleBase
{
    /// <summary>How near a troop must come to a cell's centre before it heads for the next one.</summary>
    private int _waypointThresholdFix = 200;
    private TargetResolveMode _targetResolveMode;
    private SteerMode _steerMode;
    private CollisionMode _collisionMode = CollisionMode.Soft;
    private ResolveMode _resolveMode = ResolveMode.WallSlide;
    private int _softOverlapMaxPct = 15;

    public override string Key => "LaneMove";

    /// <summary>
    /// The module started last, for the view of the match on screen. Rules ask their core: in a room host this is any
    /// match's.
    /// </summary>
    public static LaneMoveModule? Instance { get; private set; }

    /// <summary>The lanes between buildings; none before <see cref="Bind"/>.</summary>
    public LanePathTable? PathTable { get; private set; }

    /// <summary>Draws up to seven troops of a cell apart instead of where they really are.</summary>
    public bool UseSevenCell { get; private set; }

    public void SetUseSevenCell(bool b) => UseSevenCell = b;

    public void SetTargetResolveMode(TargetResolveMode m) => _targetResolveMode = m;

    public TargetResolveMode GetTargetResolveMode() => _targetResolveMode;

    public void SetSteerMode(SteerMode m) => _steerMode = m;

    public SteerMode GetSteerMode() => _steerMode;

    public void SetCollisionMode(CollisionMode m) => _collisionMode = m;

    public CollisionMode GetCollisionMode() => _collisionMode;

    public void SetResolveMode(ResolveMode m) => _resolveMode = m;

    public ResolveMode GetResolveMode() => _resolveMode;

    public void SetEnableCollision(bool b) => _resolveMode = b ? ResolveMode.WallSlide : ResolveMode.None;

    public void SetSoftOverlapMaxPct(int pct) => _softOverlapMaxPct = Math.Clamp(pct, 0, 100);

    public int GetSoftOverlapMaxPct() => _softOverlapMaxPct;

    public void SetWaypointThreshold(int fix) => _waypointThresholdFix = Math.Max(fix, 1);

    public override void OnInit()
    {
        Forget();
        PathTable = null;
        Instance = this;
    }

    public override void OnDestroy()
    {
        Forget();
        PathTable?.Clear();
        if (Instance == this)
            Instance = null;
    }

    private void Forget()
    {
        _bucket.Clear();
        _slotOwners.Clear();
        _obstacleIndex.Clear();
        _obstacleBucket.Clear();
    }

    /// <summary>After the module has started.</summary>
    public void Bind(RoadModule roadModule) => PathTable = new(roadModule);

    public void Precompute(IReadOnlyList<Build?>? builds) => PathTable?.Precompute(builds);

    public void AddBuildPaths(Build? newBuild, IEnumerable<Build?>? existingBuilds) =>
        PathTable?.AddBuild(newBuild, existingBuilds);

    /// <summary>Puts a troop at the lane's beginning; false when there is nothing to walk.</summary>
    public bool StartLaneMove(Unit? unit, Vector2Int[]? path)
    {
        if (unit is null || ((ILaneUnit)unit).LaneMoveProp is not { } lane || path is not { Length: > 1 })
            return false;
        var from = lane.Position;
        var start = path[0];
        LeaveCell(unit, unit.MapProp.Position);
        lane.Path = path;
        lane.PathIdx = 1;
        // Troops that start together spread over the cell, on every peer alike.
        lane.Position =
            GridToWorldFix(start)
            + SubCellOffsets[(DeterministicHash(unit.GetId().ToString()) & int.MaxValue) % SubCellOffsets.Length];
        lane.Velocity = Fix2.Zero;
        lane.Moving = true;
        unit.MapProp.Position = WorldToGrid(lane.Position);
        EnterCell(unit, unit.MapProp.Position);
        if (LogsProcess)
        {
            LogTools.Process(
                "[StartLane] u={0} path[{1}..{2}] startHex={3} oldPos={4} newPos={5} (TELEPORT)",
                [unit.GetId(), path[0], path[^1], start, from, lane.Position]
            );
        }

        return true;
    }

    /// <summary>The troop goes on from where it is along another lane.</summary>
    public bool SwitchLaneMovePath(Unit? unit, Vector2Int[]? path)
    {
        if (LaneOf(unit) is not { } lane || path is not { Length: > 1 })
            return false;
        var oldPath = lane.Path;
        var oldIndex = lane.PathIdx;
        var cell = WorldToGrid(lane.Position);
        var closest = LanePathTable.FindClosestIndex(path, cell);
        lane.Path = path;
        lane.PathIdx = (short)Math.Min(closest + 1, path.Length - 1);
        lane.Moving = true;
        lane.Velocity = Fix2.Zero;
        if (LogsProcess)
        {
            LogTools.Process(
                "[SwitchPath] u={0} pos={1} hex={2} closestIdx={3} pathIdx {4}/{5}->{6}/{7} newPath[{8}..{9}] oldPath[{10}..{11}]",
                [
                    unit!.GetId(),
                    lane.Position,
                    cell,
                    closest,
                    oldIndex,
                    oldPath?.Length ?? 0,
                    lane.PathIdx,
                    path.Length,
                    path[0],
                    path[^1],
                    oldPath is { Length: > 0 } ? oldPath[0] : "-",
                    oldPath is { Length: > 0 } ? oldPath[^1] : "-",
                ]
            );
        }

        return true;
    }

    /// <summary>After a push: heads for the nearest cell of the lane, but never back.</summary>
    public void ResumePathFromCurrentPos(Unit? unit)
    {
        if (LaneOf(unit) is not { Path: { Length: > 0 } path } lane)
            return;
        var closest = LanePathTable.FindClosestIndex(path, WorldToGrid(lane.Position));
        lane.PathIdx = (short)Math.Min(Math.Max(lane.PathIdx, closest), path.Length - 1);
    }

    /// <summary>Takes a troop off its lane; it no longer stands in anybody's way.</summary>
    public void StopLaneMove(Unit? unit)
    {
        if (LaneOf(unit) is not { } lane)
            return;
        lane.Moving = false;
        ForgetSteering(lane);
        ReleaseSlot(unit!);
        LeaveCell(unit!, unit!.MapProp.Position);
    }

    public void ResetOrbitState(Unit? unit)
    {
        if (LaneOf(unit) is { } lane)
            ForgetSteering(lane);
    }

    /// <summary>None for what does not walk on lanes.</summary>
    private static LaneMoveProp? LaneOf(Unit? unit) => (unit as ILaneUnit)?.LaneMoveProp;

    private static bool LogsProcess => LogTools.debug && LogTools.settings.process;
    private static bool LogsAction => LogTools.debug && LogTools.settings.action;
}
