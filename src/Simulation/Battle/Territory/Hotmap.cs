namespace Core.Utils;

using Hexmarch;
using Kiv;

/// <summary>
/// Divides a map into territories: all seeds grow over the allowed cells at the same pace, and a cell belongs to the
/// first seed that reaches it. Each territory stores its cells, neighbours and edge cells. Arguments and results are in
/// map coordinates, except for the groups of <see cref="MergeGroup"/> and <see cref="MergeEdge"/> and all loops, which
/// are in grid coordinates (<see cref="SizeGrid"/>).
/// </summary>
public sealed partial class Hotmap
{
    /// <summary>The signs of the four quadrants.</summary>
    public static readonly Vector2Int R1 = new(1, 1),
        R2 = new(1, -1),
        R3 = new(-1, -1),
        R4 = new(-1, 1);

    private readonly List<Region> _regions = [];
    private readonly Dictionary<Vector2Int, int> _seeds = [];

    /// <summary>The region index plus 1 of each cell, 0 if unclaimed. Columns are allocated on first write.</summary>
    private readonly int[]?[] _navigable;
    private Func<Vector2Int, bool> _can = static _ => true;

    public Hotmap(Vector2Int center, Vector2Int size)
    {
        SG = new(center, size);
        _navigable = new int[]?[size.X];
    }

    public SizeGrid SG { get; }

    /// <summary>Called with every edge cell of a territory whose outline cannot be traced.</summary>
    public Action<Vector2Int>? makeCb { get; set; }

    private sealed class Region(Vector2Int seed)
    {
        public readonly Vector2Int Seed = seed;

        /// <summary>Null until the first entry: queries distinguish null from empty.</summary>
        public List<Vector2Int>? Cells;
        public UniqueList<Vector2Int>? Edge;
        public UniqueList<int>? Neighbours;
        public List<Vector2Int>? Frontier;
    }

    /// <summary>Sets the predicate for the map cells that a territory may claim.</summary>
    public void BindCan(Func<Vector2Int, bool> can) => _can = can;

    public void Append(Vector2Int position)
    {
        var seed = position - SG.start;
        if (_seeds.TryAdd(seed, _regions.Count))
            _regions.Add(new(seed));
    }

    /// <summary>Grows all seeds ring by ring. Within a ring the earlier seed has priority.</summary>
    public void Run()
    {
        foreach (var region in _regions)
            region.Frontier = [region.Seed];
        for (var grows = true; grows; )
        {
            grows = false;
            for (var i = 0; i < _regions.Count; i++)
            {
                if (_regions[i].Frontier is not { } frontier)
                    continue;
                grows = true;
                var claimed = new List<Vector2Int>();
                foreach (var cell in frontier)
                {
                    for (var d = 0; d < 6; d++)
                    {
                        if (Claim(i, cell, Step(cell, d)))
                            claimed.Add(Step(cell, d));
                    }
                }

                _regions[i].Frontier = claimed.Count > 0 ? claimed : null;
            }
        }
    }

    /// <summary>Tries to claim a cell for region i, and records edges and neighbours if it cannot.</summary>
    private bool Claim(int i, Vector2Int from, Vector2Int to)
    {
        var region = _regions[i];
        if (!IsAllowed(to))
        {
            (region.Edge ??= new()).Add(from);
            return false;
        }
        ref var holder = ref (_navigable[to.X] ??= new int[SG.size.Y])[to.Y];
        if (holder == 0)
        {
            holder = i + 1;
            (region.Cells ??= []).Add(to);
            return true;
        }
        if (holder == i + 1)
            return false;
        var other = _regions[holder - 1];
        (region.Neighbours ??= new()).Add(holder - 1);
        (region.Edge ??= new()).Add(from);
        (other.Neighbours ??= new()).Add(i);
        (other.Edge ??= new()).Add(to);
        return false;
    }

    /// <summary>
    /// Exports, for each seed in order, its cells (seed first), its neighbouring seeds and its edge cells.
    /// </summary>
    public void DownloadData(
        out List<Vector2Int[]> result,
        out List<Vector2Int[]> neighbour,
        out List<Vector2Int[]> edge
    )
    {
        result = [];
        neighbour = [];
        edge = [];
        foreach (var region in _regions)
        {
            if (region.Cells is { } cells)
            {
                // The seed is listed first even if another region claimed its cell.
                cells.Remove(region.Seed);
                cells.Insert(0, region.Seed);
            }
            result.Add(ToMap(region.Cells ?? [region.Seed]));
            neighbour.Add(ToMap(SeedsOf(region.Neighbours)));
            edge.Add(ToMap(region.Edge?.Items ?? []));
            if (region.Edge is not null)
                Outline(region);
        }
    }

    /// <summary>Loads a stored territory instead of growing it. Its seed must have been appended.</summary>
    public void AddAndData(Vector2Int position, Vector2Int[] block, Vector2Int[] neighbour, Vector2Int[] edge)
    {
        if (Find(position) is not { } region)
            return;
        if (region.Cells is not null)
            throw new ArgumentException($"the territory of {position} is there already");
        region.Cells = [.. ToGrid(block)];
        region.Neighbours = new(ToGrid(neighbour).Select(seed => _seeds.GetValueOrDefault(seed, -1)));
        region.Edge = new(ToGrid(edge));
    }

    /// <summary>Null if the cell is not a seed or has no territory.</summary>
    public Vector2Int[]? GetArea(Vector2Int position) => Find(position)?.Cells is { } cells ? ToMap(cells) : null;

    public Vector2Int[]? GetNeighbour(Vector2Int position) =>
        Find(position)?.Neighbours is { } neighbours ? ToMap(SeedsOf(neighbours)) : null;

    /// <summary>Groups the seeds of adjacent territories.</summary>
    public List<Vector2Int[]> MergeGroup(IEnumerable<Vector2Int> positions)
    {
        List<int> pool = [.. ToGrid(positions).Select(seed => _seeds.GetValueOrDefault(seed, -1)).Where(i => i >= 0)];
        var groups = new List<Vector2Int[]>();
        while (pool.Count > 0)
        {
            var group = new List<int>();
            FindNeighbour(pool[0], pool, group);
            groups.Add([.. group.Select(i => _regions[i].Seed)]);
        }
        return groups;
    }

    /// <summary>Moves a seed and all seeds connected to it from the pool to the result.</summary>
    public void FindNeighbour(int current, List<int> all, List<int> result)
    {
        result.Add(current);
        all.Remove(current);
        if (all.Count == 0 || _regions[current].Neighbours is not { } neighbours)
            return;
        if (neighbours.Items.Count == 0)
        {
            // A map without stored neighbours counts as one group.
            result.AddRange(all);
            all.Clear();
            return;
        }
        foreach (var next in neighbours.Items)
        {
            if (all.Contains(next))
                FindNeighbour(next, all, result);
        }
    }

    private Region? Find(Vector2Int position) =>
        _seeds.TryGetValue(position - SG.start, out var i) ? _regions[i] : null;

    private IEnumerable<Vector2Int> SeedsOf(UniqueList<int>? regions) =>
        regions?.Items.Where(i => i >= 0).Select(i => _regions[i].Seed) ?? [];

    private Vector2Int[] ToMap(IEnumerable<Vector2Int> cells)
    {
        Vector2Int[] copy = [.. cells];
        SG.Restore(copy);
        return copy;
    }

    private Vector2Int[] ToGrid(IEnumerable<Vector2Int> cells)
    {
        Vector2Int[] copy = [.. cells];
        SG.Tailor(copy);
        return copy;
    }

    private bool IsAllowed(Vector2Int cell) => SG.InBounds(cell.X, cell.Y) && _can(cell + SG.start);

    private static Vector2Int Step(Vector2Int cell, int direction) =>
        cell + HexDirectionExtensions.EVENQ[cell.X & 1][direction];

    /// <summary>An insertion-ordered set.</summary>
    private sealed class UniqueList<T>()
    {
        private readonly HashSet<T> _known = [];

        public UniqueList(IEnumerable<T> items)
            : this()
        {
            foreach (var item in items)
                Add(item);
        }

        public List<T> Items { get; } = [];

        public void Add(T item)
        {
            if (_known.Add(item))
                Items.Add(item);
        }
    }
}
