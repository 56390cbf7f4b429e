namespace Core.Utils;

using System.Numerics;
using Hexmarch;
using Kiv;

/// <summary>
/// Outlines of territories. A loop lists the cells along a border as (x, y, direction), where the direction is that of
/// the step into the cell.
/// </summary>
public sealed partial class Hotmap
{
    /// <summary>The outline of one territory and of its holes. Null if the cell is not a seed or has no edge.</summary>
    public List<Vector3Int[]>? GetEdge(Vector2Int position) =>
        Find(position) is { Edge: not null } region ? Outline(region) : null;

    /// <summary>
    /// The outlines of the union of several territories. The seeds come from <see cref="MergeGroup"/>.
    /// </summary>
    public List<Vector3Int[]> MergeEdge(IEnumerable<Vector2Int> positions)
    {
        var all = new HashSet<Vector2Int>();
        foreach (var position in positions)
        {
            if (_seeds.TryGetValue(position, out var i) && _regions[i].Cells is { } cells)
                all.UnionWith(cells);
        }

        return Outline(all);
    }

    /// <summary>The outlines of any set of grid cells. A cell that is named twice is an error.</summary>
    public List<Vector3Int[]> GenerateEdge(IEnumerable<Vector2Int> positions) =>
        Outline([.. positions.ToDictionary(cell => cell).Keys]);

    public Vector2Int[] FormatEdge(Vector3Int[] edges) => ToMap(edges.Select(cell => new Vector2Int(cell.X, cell.Y)));

    /// <summary>Reports the edge cells to <see cref="makeCb"/> if no outline can be traced.</summary>
    private List<Vector3Int[]> Outline(Region region)
    {
        var loops = Outline([.. region.Cells ?? [region.Seed]]);
        if (loops.Count == 0 && makeCb is not null)
        {
            foreach (var cell in ToMap(region.Edge?.Items ?? []))
                makeCb(cell);
        }

        return loops;
    }

    /// <summary>
    /// Traces every side between an inside and an outside cell: the outer loop first, then the holes. An isolated cell
    /// has no loop.
    /// </summary>
    private static List<Vector3Int[]> Outline(HashSet<Vector2Int> own)
    {
        var sides = new HashSet<(Vector2Int Cell, int Direction)>();
        foreach (var cell in own)
        {
            for (var d = 0; d < 6; d++)
            {
                if (!own.Contains(Step(cell, d)))
                    sides.Add((cell, d));
            }
        }

        var loops = new List<Vector3Int[]>();
        while (sides.Count > 0)
        {
            // Start at the highest cell, so that the first loop is the outer one.
            var first = sides.MinBy(side => (-side.Cell.Y, -side.Cell.X, side.Direction));
            var turn = loops.Count == 0 ? 5 : 1;
            var loop = new List<Vector3Int>();
            var (cell, side) = first;
            do
            {
                sides.Remove((cell, side));
                side = (side + turn) % 6;
                var next = Step(cell, side);
                if (!own.Contains(next))
                    continue;
                loop.Add(new(next.X, next.Y, side));
                cell = next;
                side = (side + 3 + turn) % 6;
            } while ((cell, side) != first);
            if (loop.Count > 0)
                loops.Add([loop[^1], .. loop[..^1]]);
            else
                LogTools.Error("排序完毕，无法链接顶点");
        }
        return loops;
    }

    /// <summary>
    /// The world points of a loop along its cells' corners, for drawing. <c>isOutline</c> selects the side of the cells
    /// that the line follows.
    /// </summary>
    public List<Vector3> EdgeToOutline(Vector3Int[] positions, bool isOutline, Vector3 offset)
    {
        ArgumentOutOfRangeException.ThrowIfZero(positions.Length);
        var corners = HexMetrics.Default.positionVERTEX;
        var points = new List<Vector3>();
        var turn = isOutline ? 5 : 1;
        for (var i = 0; i < positions.Length; i++)
        {
            var center =
                offset + HexCube.FromOffset(new Vector2Int(positions[i].X, positions[i].Y) + SG.start).ToPosition();
            var entered = (positions[i].Z + 3) % 6;
            var next = positions[(i + 1) % positions.Length].Z;
            var corner = (entered + turn) % 6;
            for (var passed = 1; corner != next; corner = (corner + turn) % 6, passed++)
            {
                if (passed == 6)
                    throw new ArgumentException($"点位错误：{corner}->{next}");
                points.Add(center + new Vector3(corners[corner].X, 0, corners[corner].Y));
            }
        }
        return points;
    }
}
