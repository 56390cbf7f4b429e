namespace Kiv;

using System.Numerics;
using System.Runtime.InteropServices;
using Game.Elements;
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
    private const float SharpTurn = 45;

    public Ribbon line = null!;
    public SceneObject end = null!;
    public Vector3 offset;
    public Colour green,
        blue,
        red;

    private readonly List<Vector3> _points = [];
    private UnitElement _unitElement = null!;
    private GridPathPart? _gridPathPart;
    private Vector2Int[] _cells = [],
        planPositions = [];
    private int index,
        pIndex;
    private Vector3 _goal;

    /// <summary>A route is being shown.</summary>
    public bool isMove { get; private set; }

    public void Init(UnitElement unit, GridPathPart? part = null)
    {
        _unitElement = unit;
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

    protected override void EachLateFrame()
    {
        if (!isMove)
            return;
        end.Position = _goal + offset;
        _points.Clear();
        _points.Add(_unitElement.GetPosition());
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

    private void AddPlan()
    {
        var previous = _points[^1];
        for (var i = pIndex + 1; i + 1 < planPositions.Length; i++)
        {
            var place = Cells.OnGround(planPositions[i]);
            var next = Cells.OnGround(planPositions[i + 1]);
            // A route that turns sharply back swings out, or it would lie upon itself.
            var isSharp = MathTools.GetAngle(previous, place, next) is > 0 and < SharpTurn;
            var control = isSharp
                ? MathTools.GetPoint(place, MathTools.RotationPoint(place, previous, -90), CornerRadius / 2)
                : place;
            _points.AddCurve(
                MathTools.GetPoint(place, previous, CornerRadius),
                control,
                MathTools.GetPoint(place, next, CornerRadius)
            );
            previous = place;
        }
    }
}
