namespace Kiv;

using System.Numerics;
using global::Core;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// A map while it is being made: the board, the settings of what stands on it, the walls and the scripted events. It
/// needs no window. The editors and tools/Maps build on one, save it with <see cref="MapFile"/> and check it with
/// <see cref="MapChecks"/>.
/// </summary>
public sealed class MapDraft
{
    /// <summary>Sides 1 to this are players; the first is the map's maker.</summary>
    public const int Seats = MapArchive.MaxSeats;

    /// <param name="terrain">sized and initialised</param>
    public MapDraft(BuildGridTerrain terrain)
    {
        Terrain = terrain;
        Elements = new(this);
        Walls = new(this);
        Events = new(this);
    }

    /// <summary>Raised by every edit, and when the edits count as saved.</summary>
    public event Action? StatusChanged;

    public BuildGridTerrain Terrain { get; }
    public MapElements Elements { get; }
    public MapWalls Walls { get; }
    public MapEvents Events { get; }

    /// <summary>The road graph as of the last <see cref="RefreshRoads"/>.</summary>
    public RoadModule Roads { get; } = new();

    /// <summary>The place that each road had in the loaded file, by its ends.</summary>
    internal Dictionary<(Vector2Int From, Vector2Int To), int> RoadOrder { get; } = [];

    /// <summary>There are edits that no file holds.</summary>
    public bool HasChanges { get; private set; }

    public void MarkChanged()
    {
        HasChanges = true;
        StatusChanged?.Invoke();
    }

    public void MarkSaved()
    {
        HasChanges = false;
        StatusChanged?.Invoke();
    }

    public void Clear()
    {
        Terrain.Clear();
        Elements.Clear();
        Walls.Clear();
        Events.ClearEvents();
        Roads.Clear();
        RoadOrder.Clear();
    }

    public BuildBlock? BlockAt(Vector2Int cell) => Terrain.GetBlock(cell.X, cell.Y);

    public BuildItem? ItemAt(Vector2Int cell) => BlockAt(cell)?.item;

    /// <summary>The height of the cell's ground in the world.</summary>
    public float CellY(Vector2Int cell) => Terrain.heightStep * (BlockAt(cell)?.height ?? 0);

    /// <summary>The middle of the land and its extent, in the world.</summary>
    public (Vector3 Middle, Vector3 Extent) LandBounds()
    {
        var places = Terrain.blockList.ConvertAll(block => Terrain.FormatPosition(block.offset));
        if (places.Count == 0)
            return default;
        var lowest = places.Aggregate(Vector3.Min);
        var highest = places.Aggregate(Vector3.Max);
        return ((lowest + highest) / 2, highest - lowest);
    }

    public void RefreshRoads() => Roads.Refresh([.. TerrainEntry.Read(Terrain.GetRoadData())]);

    /// <summary>
    /// Runs a step of the board with the template that it adds. Between such steps the board has none, or every refresh
    /// would spread that template's kind of ground.
    /// </summary>
    public void With(SceneObject template, Action step)
    {
        Terrain.SetAddAssets(template);
        try
        {
            step();
        }
        finally
        {
            Terrain.SetAddAssets(null);
        }
    }

    /// <summary>Null when the cell takes no item.</summary>
    public BuildItem? AddItem(SceneObject template, Vector2Int cell)
    {
        if (ItemAt(cell) is not null)
            return null;
        With(template, () => Terrain.AddItem(MathTools.ToVector3(cell)));
        return ItemAt(cell);
    }

    /// <summary>The seats for the map's data, in the order of their numbers.</summary>
    public Json GetPlayerList()
    {
        var seats = new SortedDictionary<int, Json>();
        foreach (var (_, record) in Elements.Records)
        {
            var detail = record["detail"];
            if (detail["player"].Exists && detail["identity"].Int is >= 1 and <= Seats and var identity)
            {
                seats[identity] = Json.Object()
                    .With("identity", identity)
                    .With("name", detail["name"].Text)
                    .With("data", detail["player"].Copy());
            }
        }
        return Json.List(seats.Values);
    }
}
