namespace Kiv.MapData;

using System.Drawing;
using Hexmarch;
using Kiv.Halvex.Logic;

public interface MapDataNotice
{
    void OnReady();
    void OnSwitchMap(string mapNoId);
    void OnSwitchLevel(byte level);
}

public interface MapDataLocation
{
    bool Contains(Vector2Int position);
}

/// <summary>
/// Keeps the feed registered for the blocks under the four corners of a view's visible area. The view derives from it.
/// The server's confirmations come on the receive thread, so every hook runs under one lock: keep them short.
/// </summary>
public partial class Render(int gap, MapDataNotice? notice) : CooperateRenderListener
{
    private readonly Lock _lock = new();
    private readonly List<Rectangle> _addedLocations = [];
    private readonly List<Rectangle> _removedLocations = [];
    private Vector2Int[] _centres = [];
    private Vector2Int _block;

    /// <summary>An area that waits for the server to confirm a level.</summary>
    private Area? _parked;

    /// <summary>The level that it waits for; 0 for any.</summary>
    private int _parkedLevel;

    public MapDataNotice? Notice { get; private set; } = notice;
    public MapDataLocation? Location { get; private set; }

    /// <summary>A margin in cells, for <see cref="Direction"/>.</summary>
    public int CacheGap { get; private set; } = gap;

    /// <summary>The viewing level: blocks grow with it. 0 means none yet.</summary>
    public int Level { get; private set; }

    /// <summary>As the server has last announced it.</summary>
    public int Mode { get; private set; }

    protected Area? CurrentArea { get; private set; }
    protected Area? PreviousArea { get; private set; }

    public void Reload(int gap, MapDataNotice? notice)
    {
        CacheGap = gap;
        Notice = notice;
    }

    public void BindLocation(MapDataLocation? location) => Location = location;

    public virtual void BindBlock(Vector2Int block)
    {
        lock (_lock)
            _block = block;
    }

    public virtual void OnReady(bool reconnect)
    {
        lock (_lock)
        {
            // The feed forgets its registrations whenever it is joined, also when nobody asked for the map again.
            _centres = [];
            _parked ??= CurrentArea;
            CurrentArea = null;
            Level = 0;
            Notice?.OnReady();
        }
    }

    public virtual void OnSwitchMode(int mode) => Mode = mode;

    public virtual void SwitchMap(string mapNoId) { }

    /// <summary>This client has asked for a level.</summary>
    public virtual void SwitchLevel(byte level)
    {
        lock (_lock)
        {
            if (level == Level)
            {
                Notice?.OnSwitchLevel(level);
                return;
            }
            OnUpdateLevelBefore();
            Level = level;
            _centres = [];
        }
    }

    /// <summary>The server has confirmed a level.</summary>
    public virtual void OnSwitchLevel(byte level)
    {
        lock (_lock)
        {
            LogTools.Info("[ Render ] on change level{0}:{1}", [level, _parked]);
            // Blocks that were registered at this level since it was asked for are still registered.
            if (level != Level)
                _centres = [];
            Level = level;
            if (_parkedLevel == level || _parkedLevel == 0)
                Unpark();
            Notice?.OnSwitchLevel(level);
            OnUpdateLevelAfter();
        }
    }

    public virtual void OnSwitchMap(string mapNoId)
    {
        lock (_lock)
        {
            LogTools.Info("[ Render ] on change map{0}:{1}", [mapNoId, _parked]);
            Clear();
            Unpark();
            Notice?.OnSwitchMap(mapNoId);
        }
    }

    public virtual void Leave()
    {
        lock (_lock)
            Clear();
    }

    /// <summary>Follows the visible area. Before a level is known, or while an area is parked, it is parked.</summary>
    public void ListenerNode(Vector2Int position, int width, int height)
    {
        var area = new Area(position, width, height);
        lock (_lock)
        {
            if (Level == 0 || _parked is not null)
                _parked = area;
            else if (_centres.Length == 0 || area != CurrentArea)
                Follow(area);
        }
    }

    /// <summary>Parks an area until the server confirms a level.</summary>
    /// <param name="level">0 keeps the level that was waited for.</param>
    public void PreCenterSize(Vector2Int position, int width, int height, int level)
    {
        lock (_lock)
        {
            _parked = new(position, width, height);
            if (level >= 1)
                _parkedLevel = level;
        }
    }

    public void OnAddLocation(Rectangle rect)
    {
        lock (_lock)
            _addedLocations.Add(rect);
    }

    public void OnRemoveLocation(Rectangle rect)
    {
        lock (_lock)
            _removedLocations.Add(rect);
    }

    /// <summary>Tells the hooks which registered blocks the locations reported since the last call touch.</summary>
    public void OnChangeLocation()
    {
        lock (_lock)
        {
            foreach (var centre in _centres)
            {
                var block = CenterToRect(centre);
                if (_removedLocations.Exists(rect => EngineTools.Overlaps(block, rect)))
                    RemoveLocation(centre);
                if (_addedLocations.Exists(rect => EngineTools.Overlaps(block, rect)))
                    AddLocation(centre);
            }
            _addedLocations.Clear();
            _removedLocations.Clear();
        }
    }

    /// <summary>Drop whatever is shown.</summary>
    protected virtual void Clear() { }

    protected virtual void OnUpdateLevelBefore() { }

    protected virtual void OnUpdateLevelAfter() { }

    protected virtual void AddLocation(Vector2Int center) { }

    protected virtual void RemoveLocation(Vector2Int center) { }

    /// <summary>A block has come into sight.</summary>
    /// <param name="position">The centre of the visible area.</param>
    protected virtual void ListenerNode(Vector2Int center, Vector2Int position) => ChessService.Register(center);

    protected virtual void RemoveNode(Vector2Int center) => ChessService.UnRegister(center);

    private void Unpark()
    {
        if (_parked is not { } area || Level == 0)
            return;
        _parked = null;
        _parkedLevel = 0;
        try
        {
            ListenerNode(area.Centre, area.Width, area.Height);
        }
        catch (Exception error)
        {
            PlatformLog.Error(error, "[ Render ] the parked area");
        }
    }

    private void Follow(Area area)
    {
        PreviousArea = CurrentArea;
        CurrentArea = area;
        var (x, y) = (area.Width / 2, area.Height / 2);
        Vector2Int[] corners =
        [
            ComputeBlock(area.Centre + new Vector2Int(-x, -y), BlockDirection.LeftBottom),
            ComputeBlock(area.Centre + new Vector2Int(-x, y), BlockDirection.LeftTop),
            ComputeBlock(area.Centre + new Vector2Int(x, -y), BlockDirection.RightBottom),
            ComputeBlock(area.Centre + new Vector2Int(x, y), BlockDirection.RightTop),
        ];
        var before = _centres;
        _centres = [.. corners.Distinct()];
        foreach (var centre in corners.Except(before))
            ListenerNode(centre, area.Centre);
        foreach (var centre in before.Except(corners))
            RemoveNode(centre);
    }

    protected readonly record struct Area(Vector2Int Centre, int Width, int Height);
}
