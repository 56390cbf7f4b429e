namespace Kiv.Pathfinding;

using Hexmarch;

/// <summary>A cell's precomputed jump distances in the eight directions.</summary>
public sealed class JPSPlusNode
{
    public const int Unset = int.MinValue;

    /// <summary>
    /// Positive: the steps to the nearest jump point. Otherwise: minus the number of free cells before a wall.
    /// </summary>
    public readonly int[] Dist = [Unset, Unset, Unset, Unset, Unset, Unset, Unset, Unset];
    public bool IsJumpPoint;
}

/// <summary>A square grid with precomputed jump points and jump distances. Cells of kind 1 are open.</summary>
public sealed class JPSPlusGrid : JPSGrid
{
    public static readonly Vector2Int[] Directions =
    [
        new(0, 1),
        new(1, 0),
        new(0, -1),
        new(-1, 0),
        new(1, 1),
        new(1, -1),
        new(-1, -1),
        new(-1, 1),
    ];
    public static readonly int[] OppositeDirIdx = [2, 3, 0, 1, 6, 7, 4, 5];

    private readonly JPSPlusNode[,] _grid;

    public JPSPlusGrid(int[,] navigable)
        : base(navigable)
    {
        _grid = new JPSPlusNode[BoundsMaxX + 1, BoundsMaxY + 1];
        foreach (var cell in Cells(border: 0))
            _grid[cell.X, cell.Y] = new();
        FindJumpPoints();
        MeasureWalls();
    }

    public JPSPlusNode this[int x, int y] => _grid[x, y];
    public JPSPlusNode this[Vector2Int location] => _grid[location.X, location.Y];

    /// <summary>The cells at which jumps end: all that are not open.</summary>
    public List<Vector2Int> GetJumpPoints() => [.. Cells(border: 0).Where(cell => !IsOpen(cell))];

    private void FindJumpPoints()
    {
        var corners = Cells(border: 0).Where(IsCorner).ToList();
        foreach (var corner in corners)
            this[corner].IsJumpPoint = true;
        // A cell with a straight path to a corner is a possible jump point.
        foreach (var corner in corners)
        {
            for (var d = 0; d < 4; d++)
            {
                foreach (var cell in MeasureSteps(corner, d))
                    this[cell].IsJumpPoint = true;
            }
        }

        foreach (var point in Cells(border: 0).Where(cell => this[cell].IsJumpPoint))
        {
            for (var d = 4; d < 8; d++)
                MeasureSteps(point, d);
        }
    }

    /// <summary>An open cell that has an obstacle on a diagonal, with both cells beside that diagonal open.</summary>
    private bool IsCorner(Vector2Int cell) =>
        IsOpen(cell)
        && Directions[4..]
            .Any(diagonal =>
                IsOpen(cell + new Vector2Int(diagonal.X, 0))
                && IsOpen(cell + new Vector2Int(0, diagonal.Y))
                && !IsOpen(cell + diagonal)
            );

    private List<Vector2Int> MeasureSteps(Vector2Int point, int direction)
    {
        var passed = new List<Vector2Int>();
        for (var cell = point + Directions[direction]; IsOpen(cell); cell += Directions[direction])
        {
            passed.Add(cell);
            ref var steps = ref this[cell].Dist[OppositeDirIdx[direction]];
            if (steps == JPSPlusNode.Unset || passed.Count < steps)
                steps = passed.Count;
        }
        return passed;
    }

    private void MeasureWalls()
    {
        foreach (var wall in Cells(border: 1).Where(cell => !IsOpen(cell)))
        {
            for (var d = 0; d < Directions.Length; d++)
            {
                var free = 0;
                for (var cell = wall + Directions[d]; IsOpen(cell); cell += Directions[d], free--)
                {
                    ref var steps = ref this[cell].Dist[OppositeDirIdx[d]];
                    if (steps < free)
                        steps = free;
                }
            }
        }
    }

    private bool IsOpen(Vector2Int cell) => _N(cell.X, cell.Y, 1);

    private IEnumerable<Vector2Int> Cells(int border)
    {
        for (var x = -border; x <= BoundsMaxX + border; x++)
        {
            for (var y = -border; y <= BoundsMaxY + border; y++)
                yield return new(x, y);
        }
    }
}

/// <summary>The Floyd-Warshall algorithm on an example graph of six nodes.</summary>
public sealed class Floyd(int[][] dist)
{
    private const int NodeCount = 6;

    public readonly int[][] dist = dist;

    /// <summary>The value for "no path" must be small enough that the sum of two does not overflow.</summary>
    public void Update()
    {
        for (var k = 0; k < NodeCount; k++)
        {
            for (var i = 0; i < NodeCount; i++)
            {
                for (var j = 0; j < NodeCount; j++)
                    dist[i][j] = Math.Min(dist[i][j], dist[i][k] + dist[k][j]);
            }
        }
    }
}
