namespace Kiv;

using System.Numerics;
using Game;
using Hexmarch;

public enum SegType
{
    None,
    Start,
    Line,
    Turn,
    Slope,
    End,
}

/// <summary>
/// Walks over hex cells like <see cref="GridPathPart"/>, but never looks at a leg's progress: its owner calls
/// <see cref="OnGridArrive"/> for every cell, and ends the walk.
/// </summary>
public class GridMovePart : GridPart
{
    /// <summary>The notices of a path walk; this part never raises OnReach.</summary>
    public interface Notice : GridPathPart.Notice;

    private Notice? _notice;
    private IReadOnlyList<Vector2Int> _gridPath = [];

    /// <summary>The kind of the current leg.</summary>
    public SegType segType { get; private set; }

    public void SetNotice(Notice? notice) => _notice = notice;

    /// <summary>Sets off from the centre of the cell at the snap index, wherever the element stands.</summary>
    public void StartMove(IReadOnlyList<Vector2Int>? gridPath, int snapIndex)
    {
        if (gridPath is not { Count: > 0 })
            return;
        _gridPath = gridPath;
        var index = Math.Clamp(snapIndex, 0, gridPath.Count - 1);
        _notice?.OnStartUp();
        if (index == gridPath.Count - 1)
        {
            Arrive();
            return;
        }
        var cell = gridPath[index];
        BeginLeg(SegType.Start, cell, Cell(cell), null, Mid(cell, gridPath[index + 1]));
    }

    /// <summary>The walker has reached this cell of the path: begins the leg through it.</summary>
    public void OnGridArrive(int idx)
    {
        if (idx < 0 || idx >= _gridPath.Count)
            return;
        if (_gridPath.Count == 1)
        {
            Arrive();
            return;
        }

        var before = _gridPath[Math.Max(idx - 1, 0)];
        var cell = _gridPath[idx];
        var start = Mid(before, cell);
        if (idx == _gridPath.Count - 1)
        {
            BeginLeg(SegType.End, cell, start, null, Cell(cell));
            return;
        }

        var after = _gridPath[idx + 1];
        var end = Mid(cell, after);
        if (IsSlope(start.Y, end.Y))
            BeginLeg(SegType.Slope, cell, start, Cell(cell) with { Y = ArchHeight(start, end) }, end);
        else if (MathTools.IsTurn(before, cell, after))
            BeginLeg(SegType.Turn, cell, start, Cell(cell), end);
        else
            BeginLeg(SegType.Line, cell, start, null, end);
    }

    public override void End()
    {
        segType = SegType.None;
        base.End();
    }

    public void Clear()
    {
        if (IsMoving())
            End();
        _gridPath = [];
        segType = SegType.None;
    }

    private void BeginLeg(SegType type, Vector2Int cell, Vector3 start, Vector3? middle, Vector3 end)
    {
        if (!IsMoving())
            Self.OnMoveStart();
        segType = type;
        var share = type is SegType.Start or SegType.End ? 0.5f : 1;
        WriteLeg(start, middle, end, Global.gameTime, Self.GetMoveSpeedTime() * share, Self.GetMoveSpeed());
        _notice?.OnJoin(cell);
        _notice?.OnDestination(end);
    }

    private void Arrive()
    {
        End();
        _notice?.OnStay();
    }
}
