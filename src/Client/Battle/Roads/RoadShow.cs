namespace Kiv;

using System.Numerics;
using global::Core.Defines;
using Hexmarch;

/// <summary>A road on the terrain: it rounds its turns and climbs from one height to another in a small arc.</summary>
public class RoadShow : PathLine
{
    private const float HeightTolerance = 0.001f;

    /// <summary>Heights that take the place of the terrain's, for a board that is being edited.</summary>
    public IReadOnlyDictionary<Vector2Int, float>? cellY { get; set; }

    /// <summary>What belongs to nobody is taken by force, like an enemy's.</summary>
    public void SetRelation(Relation relation) =>
        ChangeMaterial(
            MaterialTools.Get("DefaultRoad", (relation == Relation.None ? Relation.Enemy : relation).ToString())
        );

    public Vector3 P(Vector2Int cell) =>
        cellY is null ? Cells.OnGround(cell) : Cells.Centre(cell) with { Y = cellY.GetValueOrDefault(cell) };

    public Vector3 Edge(Vector2Int a, Vector2Int b) => Edge(P(a), P(b));

    protected override void MakeLine(Vector2Int[] cells)
    {
        AddTurn(P(cells[0]), P(cells[0]), P(cells[1]));
        for (var i = 1; i < cells.Length; i++)
            AddLine(cells[i - 1], cells[i], cells[Math.Min(i + 1, cells.Length - 1)]);
    }

    private static Vector3 Edge(Vector3 a, Vector3 b) => ((a + b) / 2) with { Y = Math.Max(a.Y, b.Y) };

    private void AddLine(Vector2Int previous, Vector2Int cell, Vector2Int next)
    {
        if (cell != next && MathTools.IsTurn(previous, cell, next))
            AddTurn(P(previous), P(cell), P(next));
        else
            AddStraight(Edge(cell, next));
        if (previous == next)
            list.Add(P(cell));
    }

    private void AddStraight(Vector3 end)
    {
        var last = list[^1];
        if (Math.Abs(last.Y - end.Y) <= HeightTolerance)
            list.Add(end);
        else
            list.AddCurve(last, (last + end) / 2 + Vector3.UnitY * TerrainHeight.SlopeArc, end);
    }

    private void AddTurn(Vector3 a, Vector3 b, Vector3 c)
    {
        var start = Edge(a, b);
        var end = Edge(b, c);
        var arc = Math.Abs(start.Y - end.Y) > HeightTolerance ? TerrainHeight.SlopeArc : 0;
        list.AddCurve(start, b with { Y = (start.Y + end.Y) / 2 + arc }, end);
    }
}
