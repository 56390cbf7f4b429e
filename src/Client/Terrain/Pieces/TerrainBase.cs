namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// The base of all terrains: a size, a part in the window of blocks around the view, and a navigation mesh.
/// </summary>
public partial class TerrainBase : Component
{
    /// <summary>Size in cells.</summary>
    public int x = 5,
        y = 5;

    /// <summary>Whether every run has another random seed.</summary>
    public bool random;
    public int randomSeed;

    /// <summary>Half the size of a block on level 1; level 0 switches the window off.</summary>
    public int xg = 6,
        zg = 6;

    protected int type;
    protected SeededRandom? r;
    protected byte level;
    private Vector3 _center;
    private Action<int>? _process;
    private bool _listens;

    public Vector3 center => _center;

    public void Create(int x, int y, SeededRandom r, int t, Action<int>? b)
    {
        (this.x, this.y) = (x, y);
        Create(r, t, b);
    }

    public void Create(SeededRandom r, int type = 0, Action<int>? b = null)
    {
        this.r = r;
        this.type = type;
        _process = b;
        Create();
    }

    public virtual void Create()
    {
        Listen();
        BlockTools.SyncManager.Init(xg * level, zg * level, xg * level / 2, zg * level / 2);
    }

    public void Open(Action<int>? b)
    {
        _process = b;
        r = GetRandom();
        Open();
    }

    protected virtual void Open() { }

    public SeededRandom GetRandom() => new(random ? Environment.TickCount : randomSeed);

    /// <summary>Reports the loading progress, up to 100.</summary>
    protected void BuildProcess(int i) => _process?.Invoke(i);

    protected virtual void OnAddBlock(Block block) { }

    protected virtual void OnRemoveBlock(Block block) { }

    protected virtual void OnUpdateBefore(Block block) { }

    protected virtual void OnUpdateAfter(Block block) { }

    protected virtual void OnKeep(Block block) { }

    public virtual void ChangeLevel(byte level)
    {
        this.level = level;
        var xGap = xg * level;
        var zGap = zg * level;
        BlockTools.SyncManager.Update(xGap, zGap, xGap / 2, zGap / 2);
        BlockTools.SyncManager.UpdateCenter(_center);
    }

    public void InitCenter(Vector3 position)
    {
        _center = position;
        BlockTools.SyncManager.UpdateCenter(position);
    }

    /// <summary>The window follows a place of the world, cell by cell.</summary>
    public virtual void UpdateCenter(Vector3 position)
    {
        var point = GetPoint(position);
        if (!point.IsNear(_center))
            InitCenter(point);
    }

    /// <summary>The cell that holds a place of the world, as (column, 0, row).</summary>
    public static Vector3 GetPoint(Vector3 position)
    {
        var cell = HexCube.FromPosition(position).ToOffset();
        return new(cell.X, 0, cell.Y);
    }

    public virtual Vector3 GetRandomPoint(SeededRandom? r) => Vector3.Zero;

    public virtual Vector3 GetRandomPoint() => GetRandomPoint(r);

    public virtual Vector3 GetBirthPoint(int i) => Vector3.Zero;

    /// <summary>The window of blocks is static, and outlives the terrain.</summary>
    protected override void WhenDestroyed()
    {
        Hide();
        if (!_listens)
            return;
        _listens = false;
        var window = BlockTools.SyncManager;
        window.OnKeepEvent -= OnKeep;
        window.OnAddBlockEvent -= OnAddBlock;
        window.OnRemoveBlockEvent -= OnRemoveBlock;
        window.OnUpdateBeforeEvent -= OnUpdateBefore;
        window.OnUpdateAfterEvent -= OnUpdateAfter;
    }

    protected void Listen()
    {
        if (_listens)
            return;
        _listens = true;
        var window = BlockTools.SyncManager;
        window.OnKeepEvent += OnKeep;
        window.OnAddBlockEvent += OnAddBlock;
        window.OnRemoveBlockEvent += OnRemoveBlock;
        window.OnUpdateBeforeEvent += OnUpdateBefore;
        window.OnUpdateAfterEvent += OnUpdateAfter;
    }
}
