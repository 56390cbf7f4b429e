namespace Kiv;

using System.Numerics;
using System.Runtime.InteropServices;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// The way that a unit still has before it: along the cells of its present road, then from place to place of its plan, to a
/// marker at the end. The line shrinks as the unit walks.
/// </summary>
public class MoveNode : Component, GridPathPart.PathNotice
{
    /// <summary>From a place of the plan to where the line begins to round it.</summary>
    private const float CornerRadius = 0.86f;
    private const float LoopRadius = 1;
    private const float SharpTurn = 45;

    public Ribbon line = null!;
    public SceneObject end = null!;
    public Vector3 offset;
    public Colour green,
        blue,
        red;

    private readonly List<Vector3> _points = [];
    private EngineObject _unit = null!;
    private GridPathPart? _gridPathPart;
    private Vector2Int[] _cells = [],
        planPositions = [];
    private int index,
        pIndex;
    private Vector3 _goal;

    /// <summary>A route is being shown.</summary>
    public bool isMove { get; private set; }

    public void Init(EngineObject unit, GridPathPart? part = null)
    {
        _unit = unit;
        _gridPathPart = part;
        part?.SetPathNotice(this);
    }

    public void SetRelation(Relation relation)
    {
        if (relation == Relation.Self)
            ChangeColor(green);
        else if (relation == Relation.Partner)
            ChangeColor(blue);
        else if (relation == Relation.Enemy)
            ChangeColor(red);
    }

    public void ChangeColor(Colour colour) => line.SetColour(colour);

    /// <summary>Shows one road without a plan.</summary>
    public void ShowPath(Vector2Int[] cells) => StartPath(cells, 0, [cells[0], cells[^1]], 0);

    /// <param name="pi">the leg of the plan that these cells are the road of</param>
    public void StartPath(Vector2Int[] cells, int i, Vector2Int[] plan, int pi)
    {
        _cells = cells;
        planPositions = plan;
        Change(i, pi);
        _goal = Cells.OnGround(plan[^1]);
        end.Active = isMove = true;
    }

    public void UpdatePath(Vector2Int[] cells, int i, Vector2Int[] plan, int pi) => StartPath(cells, i, plan, pi);

    public void RefreshPath(Vector2Int[] cells, int i, Vector2Int[] plan, int pi) => StartPath(cells, i, plan, pi);

    /// <summary>The road of a further leg joins the present one.</summary>
    public void AddPath(Vector2Int[] cells, int pi)
    {
        _cells = Cells.Join([_cells, cells]);
        pIndex = pi;
    }

    public void Change(int i, int pi)
    {
        index = i;
        pIndex = pi;
    }

    /// <summary>The unit goes straight to this cell and no farther.</summary>
    public void Stop(Vector2Int cell) => StartPath([cell], 0, [cell], 0);

    public void Arrive()
    {
        end.Active = isMove = false;
        line.Clear();
    }

    public void Clear() => Arrive();

    /// <summary>Empties the line. The end of a route that is being shown stays marked.</summary>
    public void Cancel()
    {
        line.Clear();
        if (isMove)
            end.Active = line.SceneObject.Active = true;
    }

    protected override void EachLateFrame()
    {
        if (!isMove)
            return;
        end.Position = _goal + offset;
        _points.Clear();
        _points.Add(_unit.GetPosition());
        AddRoad();
        AddPlan();
        _points.Add(_goal);
        for (var i = 0; i < _points.Count; i++)
            _points[i] += offset;
        line.SetPoints(CollectionsMarshal.AsSpan(_points));
    }

    private void AddRoad()
    {
        for (var i = index; i + 1 < _cells.Length; i++)
        {
            var first = _points.Count;
            if (i == 0)
                _points.Add((Cells.Centre(_cells[0]) + Cells.Centre(_cells[1])) / 2);
            else
                _points.AddFlatCell(_cells[i - 1], _cells[i], _cells[i + 1]);
            for (var k = first; k < _points.Count; k++)
                _points[k] += Vector3.UnitY * TerrainHeight.Y(_cells[i]);

            // The curve through the unit's own cell loses a point with each quarter that it has walked.
            var passed = i == index ? (int)((_gridPathPart?.GetProgress() ?? 0) * 4) : 0;
            _points.RemoveRange(first, Math.Min(passed, _points.Count - first - 1));
        }
    }

    /// <summary>Rounds the places of the plan that are still to come.</summary>
    private void AddPlan()
    {
        if (pIndex + 2 >= planPositions.Length)
            return;
        // The first bend begins before the edge of the road's last cell.
        if (_points.Count > 1)
            _points.RemoveAt(_points.Count - 1);
        var previous = index + 2 < _cells.Length ? Cells.OnGround(_cells[^2]) : _points[0];
        for (var i = pIndex + 1; i + 1 < planPositions.Length; i++)
        {
            var place = Cells.OnGround(planPositions[i]);
            var next = Cells.OnGround(planPositions[i + 1]);
            if (MathTools.GetAngle(previous, place, next) is > 0 and < SharpTurn)
                AddLoop(previous, place, next);
            else
                AddBend(Towards(place, previous, CornerRadius), place, Towards(place, next, CornerRadius), points: 3);
            previous = place;
        }
    }

    /// <summary>A route that turns sharply back swings out, or it would lie upon itself.</summary>
    private void AddLoop(Vector3 previous, Vector3 place, Vector3 next)
    {
        var aside = MathTools.GetPoint(place, MathTools.RotationPoint(place, previous, -90), CornerRadius);
        var top = MathTools.GetPoint(place, aside, CornerRadius / 2);
        AddBend(Towards(place, previous, LoopRadius), top, Towards(aside, next, LoopRadius), points: 4);
    }

    /// <summary>The inner points of a curve.</summary>
    private void AddBend(Vector3 start, Vector3 control, Vector3 end, int points)
    {
        for (var i = 1; i <= points; i++)
            _points.Add(MathTools.SBLP(start, control, end, i / (points + 1f)));
    }

    /// <summary>The point so far from one place towards another, but not beyond that.</summary>
    private static Vector3 Towards(Vector3 from, Vector3 to, float distance) =>
        MathTools.GetPoint(from, to, Math.Min(distance, Vector3.Distance(from, to)));
}
