namespace Core.Utils;

using Hexmarch;
using Kiv;

/// <summary>
/// Divides a map into territories: seeds grow over the allowed cells at the same pace, and a cell belongs to whoever reaches
/// it first. Each territory knows its cells, its neighbours and its edge; from edges come closed outlines.
/// Callers speak of map cells. Inside, and in <see cref="MergeGroup"/>, <see cref="MergeEdge"/> and all loops, cells are
/// counted from the grid's corner, whose column is even so that both ways of counting agree about odd columns. The grid's
/// first column and row belong to nobody.
/// </summary>
public sealed partial class Hotmap
{
    private readonly Vector2Int _size, _start;
    private readonly List<Region> _regions = [];
    private readonly Dictionary<Vector2Int, int> _seeds = [];
    /// <summary>Who holds a cell: 1 and up, 0 for nobody. A column takes memory when its first cell is claimed.</summary>
    private readonly int[]?[] _navigable;
    private Func<Vector2Int, bool> _can = static _ => true;

    /// <summary>Called with every edge cell of a territory whose edge cannot be followed.</summary>
    public Action<Vector2Int>? makeCb;

    /// <summary>The grid lies around (0, 0), whatever the centre.</summary>
    public Hotmap(Vector2Int center, Vector2Int size)
    {
        _size = size;
        _start = new(-(size.X / 2) & ~1, -(size.Y / 2));
        _navigable = new int[]?[size.X];
    }

    private sealed class Region(Vector2Int seed)
    {
        public readonly Vector2Int Seed = seed;
        /// <summary>What was never found is missing, not empty: queries tell the two apart.</summary>
        public List<Vector2Int>? Cells;
        public UniqueList<Vector2Int>? Edge;
        public UniqueList<int>? Neighbours;
        public List<Vector2Int>? Frontier;
    }

    /// <summary>Says which map cells a territory may claim.</summary>
    public void BindCan(Func<Vector2Int, bool> can) => _can = can;

    public void Append(Vector2Int position)
    {
        var seed = position - _start;
        if (_seeds.TryAdd(seed, _regions.Count)) _regions.Add(new(seed));
    }

    /// <summary>Lets all seeds grow, ring by ring. Within a ring the earlier seed comes first.</summary>
    public void Run()
    {
        foreach (var region in _regions) region.Frontier = [region.Seed];
        for (var grows = true; grows;)
        {
            grows = false;
            for (var i = 0; i < _regions.Count; i++)
            {
                if (_regions[i].Frontier is not { } frontier) continue;
                grows = true;
                var claimed = new List<Vector2Int>();
                foreach (var cell in frontier)
                    for (var d = 0; d < 6; d++)
                        if (Claim(i, cell, Step(cell, d))) claimed.Add(Step(cell, d));
                _regions[i].Frontier = claimed.Count > 0 ? claimed : null;
            }
        }
    }

    /// <summary>Offers a cell to a region that reached it from one of its own.</summary>
    private bool Claim(int i, Vector2Int from, Vector2Int to)
    {
        var region = _regions[i];
        if (!IsAllowed(to))
        {
            (region.Edge ??= new()).Add(from);
            return false;
        }
        ref var holder = ref (_navigable[to.X] ??= new int[_size.Y])[to.Y];
        if (holder == 0)
        {
            holder = i + 1;
            (region.Cells ??= []).Add(to);
            return true;
        }
        if (holder == i + 1) return false;
        var other = _regions[holder - 1];
        (region.Neighbours ??= new()).Add(holder - 1);
        (region.Edge ??= new()).Add(from);
        (other.Neighbours ??= new()).Add(i);
        (other.Edge ??= new()).Add(to);
        return false;
    }

    /// <summary>For each seed in order: its territory with the seed first, the seeds next to it, and its edge.</summary>
    public void DownloadData(out List<Vector2Int[]> result, out List<Vector2Int[]> neighbour, out List<Vector2Int[]> edge)
    {
        (result, neighbour, edge) = ([], [], []);
        foreach (var region in _regions)
        {
            if (region.Cells is { } cells)
            {
                // Another seed may have taken the seed's own cell: it still counts as the first here.
                cells.Remove(region.Seed);
                cells.Insert(0, region.Seed);
            }
            result.Add(ToMap(region.Cells ?? [region.Seed]));
            neighbour.Add(ToMap(SeedsOf(region.Neighbours)));
            edge.Add(ToMap(region.Edge?.Items ?? []));
            if (region.Edge is { } found && SortEdge(found.Items).Count == 0) Mark(found.Items);
        }
    }

    /// <summary>Takes a stored territory instead of growing it. Its seed was appended before.</summary>
    public void AddAndData(Vector2Int position, Vector2Int[] block, Vector2Int[] neighbour, Vector2Int[] edge)
    {
        if (Find(position) is not { } region) return;
        if (region.Cells is not null) throw new ArgumentException($"the territory of {position} is there already");
        region.Cells = [.. block.Select(cell => cell - _start)];
        region.Neighbours = new(neighbour.Select(seed => _seeds.GetValueOrDefault(seed - _start, -1)));
        region.Edge = new(edge.Select(cell => cell - _start));
    }

    /// <summary>None for a cell that is no seed or has no territory.</summary>
    public Vector2Int[]? GetArea(Vector2Int position) => Find(position)?.Cells is { } cells ? ToMap(cells) : null;
    public Vector2Int[]? GetNeighbour(Vector2Int position) => Find(position)?.Neighbours is { } neighbours ? ToMap(SeedsOf(neighbours)) : null;

    /// <summary>The seeds in groups of territories that touch.</summary>
    public List<Vector2Int[]> MergeGroup(IEnumerable<Vector2Int> positions)
    {
        List<int> pool = [.. positions.Select(position => _seeds.GetValueOrDefault(position - _start, -1)).Where(i => i >= 0)];
        var groups = new List<Vector2Int[]>();
        while (pool.Count > 0)
        {
            var group = new List<int>();
            FindNeighbour(pool[0], pool, group);
            groups.Add([.. group.Select(i => _regions[i].Seed)]);
        }
        return groups;
    }

    private void FindNeighbour(int current, List<int> all, List<int> result)
    {
        result.Add(current);
        all.Remove(current);
        if (all.Count == 0 || _regions[current].Neighbours is not { } neighbours) return;
        if (neighbours.Items.Count == 0)
        {
            // Maps without stored neighbours: everything counts as one.
            result.AddRange(all);
            all.Clear();
            return;
        }
        foreach (var next in neighbours.Items)
            if (all.Contains(next)) FindNeighbour(next, all, result);
    }

    private Region? Find(Vector2Int position) => _seeds.TryGetValue(position - _start, out var i) ? _regions[i] : null;
    private IEnumerable<Vector2Int> SeedsOf(UniqueList<int>? regions) => regions?.Items.Where(i => i >= 0).Select(i => _regions[i].Seed) ?? [];
    private Vector2Int[] ToMap(IEnumerable<Vector2Int> cells) => [.. cells.Select(cell => cell + _start)];

    /// <summary>Inside the grid, without its first column and row, and allowed by the caller.</summary>
    private bool IsAllowed(Vector2Int cell) => cell.X > 0 && cell.X < _size.X && cell.Y > 0 && cell.Y < _size.Y && _can(cell + _start);

    private static Vector2Int Step(Vector2Int cell, int direction) => cell + HexDirectionExtensions.EVENQ[cell.X & 1][direction];

    private void Mark(IEnumerable<Vector2Int> cells)
    {
        if (makeCb is null) return;
        foreach (var cell in cells) makeCb(cell + _start);
    }

    /// <summary>Keeps the order of first arrival and takes nothing twice.</summary>
    private sealed class UniqueList<T>()
    {
        private readonly HashSet<T> _known = [];

        public UniqueList(IEnumerable<T> items) : this()
        {
            foreach (var item in items) Add(item);
        }

        public List<T> Items { get; } = [];

        public void Add(T item)
        {
            if (_known.Add(item)) Items.Add(item);
        }
    }
}
