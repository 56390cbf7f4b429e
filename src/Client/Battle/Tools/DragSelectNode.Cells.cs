/*
 * Draws the aim of a drag that began at selfElement when the target is a cell, a unit or a throw's
 * landing place. Each Select method goes through Begin, which shows the node and records status
 * and type, then picks a mark, then replaces the line. Ready must have set selfElement first,
 * since every line starts there.
 */
namespace Kiv;

using System.Numerics;
using Game.Elements;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>Aims that are not buildings: a cell, a unit, the landing place of a throw.</summary>
public partial class DragSelectNode
{
    public Ribbon moveLine = null!,
        disabledLine = null!,
        attackLine = null!,
        throwLine = null!;

    /// <summary>Stands on the aimed cell and holds the marks "go here" and "not allowed"; the head of a throw.</summary>
    public SceneObject end = null!,
        point = null!,
        cover = null!,
        arrow = null!;

    /// <summary>Added to the lines and the marks.</summary>
    public Vector3 offset;

    /// <summary>The sections of a throw's arc.</summary>
    public int throwTimes = 16;

    /// <summary>
    /// The cell last given to PutEnd. Ready resets it, so a new drag does not count as still aiming
    /// there.
    /// </summary>
    private Vector2Int? endHex;
    private UnitElement? targetUnitElement;

    private Vector3 Start => selfElement.GetPosition() + offset;

    public void SelectNode(HexCube hex)
    {
        Begin(Status.Node, Type.Node);
        ShowMarks(point);
        ShowLine(moveLine, Start, PutEnd(hex));
    }

    public void SelectDisabled(HexCube hex)
    {
        Begin(Status.Disabled, Type.Cover);
        ShowMarks(cover);
        ShowLine(disabledLine, Start, PutEnd(hex));
    }

    public void SelectUnit(UnitElement unit)
    {
        Begin(Status.Target, Type.Unit);
        targetUnitElement = unit;
        ShowMarks(null);
        ShowLine(unit.State.IsOnLocalSide ? moveLine : attackLine, Start, unit.GetRealPosition() + offset);
    }

    public void SelectThrow(HexCube hex, SkillDefine skill)
    {
        // An unchanged cell keeps its arc. Hide clears _show, so coming back to the cell draws it
        // again.
        if (_show && _status == Status.Throw && endHex == hex.ToOffset())
            return;
        Begin(Status.Throw, Type.Node);
        ShowMarks(point);
        var target = PutEnd(hex);
        // Speeds below 1 count as 1, which rules out division by zero: distance 8 at speed 4 takes
        // 2.
        var time = Vector3.Distance(Start, target) / Math.Max(1, skill.speed);
        // Start and target coincide, so there is no direction to throw in; only the mark stays.
        if (time == 0)
        {
            ShowLine(null);
            return;
        }

        var direction = (target - Start).Normalised();
        var launch = Ballistics.GetAngleAndForceWithTime(Start, target, time);
        // With 16 sections there are 17 points; point 4 lies at a quarter of the time, and the
        // last is set to the target itself.
        var points = new Vector3[throwTimes + 1];
        for (var i = 0; i < throwTimes; i++)
            points[i] = Ballistics.GetPositionAtTime(Start, direction, launch[1], launch[0], time * i / throwTimes);
        points[^1] = target;
        ShowLine(throwLine, points);
        // Must follow ShowMarks, which switches the arrow off.
        arrow.Active = true;
        arrow.Position = target;
        // Turned along the last section, so the head follows the descent.
        arrow.Rotation = Vectors.LookRotation(target - points[^2]);
    }

    private Vector3 PutEnd(HexCube hex)
    {
        endHex = hex.ToOffset();
        return end.Position = CellPos(endHex.Value) + offset;
    }

    private void ShowMarks(SceneObject? mark)
    {
        point.Active = mark == point;
        cover.Active = mark == cover;
        arrow.Active = false;
    }

    /// <summary>One line at a time, and no arrow beside it.</summary>
    private void ShowLine(Ribbon? line, params ReadOnlySpan<Vector3> points)
    {
        arrowRenderer.Hide();
        foreach (var other in (ReadOnlySpan<Ribbon>)[moveLine, disabledLine, attackLine, throwLine])
            other.Clear();
        line?.SetPoints(points);
    }
}
