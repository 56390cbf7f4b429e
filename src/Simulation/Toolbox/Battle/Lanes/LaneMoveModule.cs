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

/// <summary>How a troop selects its goal. There is only one mode.</summary>
public enum TargetResolveMode
{
    Default,
}

/// <summary>How a troop avoids others. There is only one mode.</summary>
public enum SteerMode
{
    TargetSideFollow,
}

/// <summary>
/// Hard: a troop stops rather than overlap anything. Soft: some overlap is allowed and resolved afterwards.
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
/// Moves troops continuously along lanes in fixed-point coordinates, so that movement is deterministic on every peer.
/// Troops steer around friends and obstacles, take attack slots around their target and can be pushed. The owner binds
/// the roads, precomputes the lanes, starts a troop on a lane and calls <see cref="Tick"/> for it every frame, all on
/// the thread that plays frames.
/// </summary>
public sealed partial class LaneMoveModule : ModuleBase
{
    /// <summary>The distance at which a lane cell counts as reached.</summary>
    private int _waypointThresholdFix = 200;
    private TargetResolveMode _targetResolveMode;
    private SteerMode _steerMode;
    private CollisionMode _collisionMode = CollisionMode.Soft;
    private ResolveMode _resolveMode = ResolveMode.WallSlide;
    private int _softOverlapMaxPct = 15;

    public override string Key => "LaneMove";

    /// <summary>
    /// The module started last, for the view. Rules must get it from their core: a room host runs several.
    /// </summary>
    public static LaneMoveModule? Instance { get; private set; }

    /// <summary>The lanes between buildings; null before <see cref="Bind"/>.</summary>
    public LanePathTable? PathTable { get; private set; }

    /// <summary>Draws up to seven troops of a cell at fixed offsets instead of at their real positions.</summary>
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
        ClearIndexes();
        PathTable = null;
        Instance = this;
    }

    public override void OnDestroy()
    {
        ClearIndexes();
        PathTable?.Clear();
        if (Instance == this)
            Instance = null;
    }

    private void ClearIndexes()
    {
        _bucket.Clear();
        _slotOwners.Clear();
        _obstacleIndex.Clear();
        _obstacleBucket.Clear();
    }

    /// <summary>Call after the module has started.</summary>
    public void Bind(RoadModule roadModule) => PathTable = new(roadModule);

    public void Precompute(IReadOnlyList<Build?>? builds) => PathTable?.Precompute(builds);

    public void AddBuildPaths(Build? newBuild, IEnumerable<Build?>? existingBuilds) =>
        PathTable?.AddBuild(newBuild, existingBuilds);

    /// <summary>Puts a troop at the start of a lane. False if the path has fewer than two cells.</summary>
    public bool StartLaneMove(Unit? unit, Vector2Int[]? path)
    {
        if (unit is null || ((ILaneUnit)unit).LaneMoveProp is not { } lane || path is not { Length: > 1 })
            return false;
        var from = lane.Position;
        var start = path[0];
        LeaveCell(unit, unit.MapProp.Position);
        lane.Path = path;
        lane.PathIdx = 1;
        // The id's hash spreads troops over the start cell deterministically.
        var hash = DeterministicHash(unit.GetId().ToString()) & int.MaxValue;
        lane.Position = GridToWorldFix(start) + SubCellOffsets[hash % SubCellOffsets.Length];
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

    /// <summary>Switches the troop to another lane from its current position.</summary>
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

    /// <summary>After a push, heads for the nearest cell of the lane, but never backwards.</summary>
    public void ResumePathFromCurrentPos(Unit? unit)
    {
        if (LaneOf(unit) is not { Path: { Length: > 0 } path } lane)
            return;
        var closest = LanePathTable.FindClosestIndex(path, WorldToGrid(lane.Position));
        lane.PathIdx = (short)Math.Min(Math.Max(lane.PathIdx, closest), path.Length - 1);
    }

    /// <summary>Stops a troop and removes it from the spatial index.</summary>
    public void StopLaneMove(Unit? unit)
    {
        if (LaneOf(unit) is not { } lane)
            return;
        lane.Moving = false;
        ResetSteering(lane);
        ReleaseSlot(unit!);
        LeaveCell(unit!, unit!.MapProp.Position);
    }

    public void ResetOrbitState(Unit? unit)
    {
        if (LaneOf(unit) is { } lane)
            ResetSteering(lane);
    }

    /// <summary>Null for a unit that does not use lanes.</summary>
    private static LaneMoveProp? LaneOf(Unit? unit) => (unit as ILaneUnit)?.LaneMoveProp;

    private static bool LogsProcess => LogTools.debug && LogTools.settings.process;
    private static bool LogsAction => LogTools.debug && LogTools.settings.action;
}
