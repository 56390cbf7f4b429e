namespace Game.Modules;

using Hexmarch;
using Kiv;

/// <summary>
/// The raid of a castle. Troops walk the roads to the nearest standing building and hit it until it falls, while towers
/// shoot at them. It runs on this device only and uses no random numbers; the castle's scene ticks it every frame.
/// </summary>
public sealed partial class CastleLogicModule
{
    public int TroopHp = 10;
    public int TroopAtk = 3;

    /// <summary>Cells a second.</summary>
    public float TroopSpeed = 3;

    /// <summary>Milliseconds between two hits of a troop, and between two shots of a tower.</summary>
    public long TroopAtkGap = 400,
        TowerFireGap = 600;

    public Action<CTroop>? OnTroopSpawn,
        OnTroopMove,
        OnTroopDie;
    public Action<CBuild, int>? OnBuildDamage;
    public Action<CBuild>? OnBuildDestroy;
    public Action<CBuild, CTroop>? OnTowerFire;

    /// <summary>The stars, and the percentage of the buildings that have fallen.</summary>
    public Action<int, int>? OnEnd;

    private readonly OrderedDictionary<int, CBuild> _builds = [];
    private readonly Dictionary<Vector2Int, int> _buildAt = [];
    private readonly List<CTroop> _troops = [];
    private Dictionary<Vector2Int, List<Vector2Int>> _roadAdj = [];
    private long _now,
        _startTime,
        _timeLimit;
    private int _nextTroopId = 1,
        _totalBuilds;

    /// <summary>The troops that can still be put down.</summary>
    public int Army { get; private set; }
    public int DestroyedPercent => _totalBuilds >= 1 ? (_totalBuilds - LiveCount) * 100 / _totalBuilds : 0;
    public bool Ended { get; private set; }
    public IReadOnlyList<Vector2Int> Gates { get; private set; } = [];
    public IEnumerable<CBuild> Builds => _builds.Values;

    /// <summary>Oldest first. A fallen troop stays until the next tick.</summary>
    public IReadOnlyList<CTroop> Troops => _troops;

    /// <summary>Milliseconds.</summary>
    public long TimeLeft => Math.Max(0, _timeLimit - (_now - _startTime));

    private int LiveCount => _builds.Values.Count(build => !build.Destroyed);

    /// <summary>On the board's own layout, whose columns are staggered, so that a tower reaches as far to every side.</summary>
    public static (int Q, int R) ToCube(Vector2Int cell)
    {
        var cube = HexCube.FromOffset(cell);
        return (cube.Q, cube.R);
    }

    public static float HexDist(Vector2Int a, Vector2Int b) => HexCube.Distance(a, b);

    /// <param name="timeLimitMs">below 1 there is no limit</param>
    public void Load(
        IReadOnlyList<CBuild> buildings,
        IEnumerable<IReadOnlyList<Vector2Int>> roadPaths,
        IReadOnlyList<Vector2Int>? gates,
        int army,
        long timeLimitMs
    )
    {
        _builds.Clear();
        _buildAt.Clear();
        _troops.Clear();
        foreach (var build in buildings)
        {
            build.MaxHp = build.Hp;
            _builds[build.Id] = build;
            _buildAt[build.Pos] = build.Id;
        }
        _totalBuilds = buildings.Count;
        _roadAdj = GraphOf(roadPaths);
        Gates = gates ?? [];
        Army = army;
        _timeLimit = timeLimitMs;
        Ended = false;
    }

    public void Start(long now)
    {
        _now = _startTime = now;
        Ended = false;
    }

    /// <summary>False when the raid is over or the army is spent.</summary>
    public bool Deploy(Vector2Int gate)
    {
        if (Ended || Army <= 0)
            return false;
        Army--;
        var troop = new CTroop
        {
            Id = _nextTroopId++,
            Pos = gate,
            Hp = TroopHp,
            Atk = TroopAtk,
            MoveSpeed = TroopSpeed,
        };
        RetargetNearest(troop);
        _troops.Add(troop);
        OnTroopSpawn?.Invoke(troop);
        return true;
    }

    /// <param name="now">in milliseconds</param>
    /// <param name="dt">in seconds</param>
    public void Tick(long now, float dt)
    {
        if (Ended)
            return;
        _now = now;
        for (var i = _troops.Count - 1; i >= 0; i--)
        {
            if (!_troops[i].Dead)
            {
                TickTroop(_troops[i], dt);
                continue;
            }
            OnTroopDie?.Invoke(_troops[i]);
            _troops.RemoveAt(i);
        }
        foreach (var build in _builds.Values)
            TickTower(build);
        CheckEnd();
    }

    private void TickTroop(CTroop troop, float dt)
    {
        var hasTarget = _builds.GetValueOrDefault(troop.TargetBuildId) is { Destroyed: false };
        if (!hasTarget && !RetargetNearest(troop))
            return;
        var target = _builds[troop.TargetBuildId];
        if (troop.Pos == target.Pos)
            Hit(troop, target);
        else if (troop.Path is null || troop.PathIndex >= troop.Path.Count)
            RetargetNearest(troop);
        else
            March(troop, troop.Path, dt);
    }

    private void Hit(CTroop troop, CBuild target)
    {
        if (_now - troop.LastAtk < TroopAtkGap)
            return;
        troop.LastAtk = _now;
        target.Hp -= troop.Atk;
        OnBuildDamage?.Invoke(target, troop.Atk);
        if (target.Destroyed)
            OnBuildDestroy?.Invoke(target);
    }

    private void March(CTroop troop, List<Vector2Int> path, float dt)
    {
        troop.MoveAccum += troop.MoveSpeed * dt;
        while (troop.MoveAccum >= 1 && troop.PathIndex < path.Count)
        {
            troop.MoveAccum--;
            troop.Pos = path[troop.PathIndex++];
        }
        OnTroopMove?.Invoke(troop);
    }

    private void TickTower(CBuild tower)
    {
        var isLoaded = tower is { IsTower: true, Destroyed: false } && _now - tower.LastTowerFire >= TowerFireGap;
        if (!isLoaded || FindTroopInRange(tower) is not { } troop)
            return;
        tower.LastTowerFire = _now;
        troop.Hp -= tower.TowerAtk;
        OnTowerFire?.Invoke(tower, troop);
    }

    /// <summary>The nearest, and of equally near ones the oldest.</summary>
    private CTroop? FindTroopInRange(CBuild tower)
    {
        var nearest = _troops.MinBy(troop => HexDist(tower.Pos, troop.Pos));
        return nearest is not null && HexDist(tower.Pos, nearest.Pos) <= tower.TowerRange ? nearest : null;
    }

    private void CheckEnd()
    {
        var isTimeUp = _timeLimit >= 1 && TimeLeft == 0;
        var isArmyLost = _troops.Count == 0 && Army < 1;
        if (isTimeUp || isArmyLost || LiveCount == 0)
            Finish();
    }

    /// <summary>A star for the core, one for half of the buildings, and one for all of them.</summary>
    private void Finish()
    {
        Ended = true;
        var percent = DestroyedPercent;
        var coresDown = _builds.Values.All(build => !build.IsCore || build.Destroyed);
        var stars = (coresDown ? 1 : 0) + (percent >= 50 ? 1 : 0) + (percent >= 100 ? 1 : 0);
        OnEnd?.Invoke(stars, percent);
    }

    public sealed class CBuild
    {
        public int Id;
        public Vector2Int Pos;
        public int Hp,
            MaxHp;

        /// <summary>The key building of the layout.</summary>
        public bool IsCore;
        public bool IsTower;
        public int TowerRange,
            TowerAtk;
        public long LastTowerFire;

        public bool Destroyed => Hp < 1;
    }

    public sealed class CTroop
    {
        public int Id;
        public Vector2Int Pos;
        public int Hp,
            Atk;
        public float MoveSpeed;

        /// <summary>-1 while no standing building can be reached.</summary>
        public int TargetBuildId = -1;

        /// <summary>From the first step to the target's cell, and the place of the next step in it.</summary>
        public List<Vector2Int>? Path;
        public int PathIndex;

        /// <summary>How much of the next step it has walked.</summary>
        public float MoveAccum;
        public long LastAtk;

        public bool Dead => Hp < 1;
    }
}
