namespace Game.Spaces;

using System.Numerics;
using Game.Defines;
using Hexmarch;
using Kiv;
using Message = CreateSystemMessage;

// What the editor's pointer does beyond the shared tools: it selects pieces, picks buildings, and draws paths.
public partial class CreateUISpace
{
    /// <summary>The record of the selected element.</summary>
    private Json? _elementInfo;

    /// <summary>Where the view looked before it made room for the details, and where it looks since.</summary>
    private (Vector3 Before, Vector3 Now)? _madeRoom;

    /// <summary>The page waits for a building instead of a selection.</summary>
    private bool _selectTarget;

    private Vector2Int? SelectedCell => _elementInfo is null ? null : MapPaths.ParseCell(_elementInfo["offset"].Text);

    public override void ScreenClick(float x, float y)
    {
        if (_handle is not (Handle.Select or Handle.Move) || DragElement.IsShow())
            return;
        var cell = GetPoint(new Vector2(x, y));
        if (!_selectTarget)
            Select(cell);
        else if (Draft.ItemAt(cell)?.type == "Build")
            Page.Send(Message.SelectTarget, MathTools.ToString(cell));
    }

    public override bool ScreenCheckDrag(float x, float y)
    {
        if (Draft is null)
            return false;
        var cell = GetPoint(new Vector2(x, y));
        if (_handle == Handle.SelectPositions)
            return cell == SelectedCell;
        if (_elementInfo is not null && cell != SelectedCell)
            Page.Send(Message.CancelElement);
        return !_selectTarget && base.ScreenCheckDrag(x, y);
    }

    protected override void BeginTool()
    {
        if (_handle == Handle.SelectPositions)
            BeginPath();
        else
            base.BeginTool();
    }

    protected override void DragTool(Vector2 pixel, Vector2Int cell, Vector3 ground)
    {
        if (_handle == Handle.SelectPositions)
            DragPath(cell, ground);
        else
            base.DragTool(pixel, cell, ground);
    }

    protected override void EndTool()
    {
        if (_handle == Handle.SelectPositions)
            EndPath();
        else
            base.EndTool();
    }

    protected override CellHint? HintAt(Vector2Int cell) =>
        _handle switch
        {
            Handle.Select when _selectTarget => Draft.ItemAt(cell)?.type == "Build" ? new("EDITOR_DO_TARGET") : null,
            Handle.Move when Draft.Elements.GetElementInfo(cell) is not null => new("EDITOR_DO_SELECT"),
            Handle.SelectPositions when _isDragging => new("EDITOR_PATH_GO_ON"),
            Handle.SelectPositions => cell == SelectedCell ? new("EDITOR_PATH_BEGIN") : null,
            _ => base.HintAt(cell),
        };

    protected override void AddRecord(Vector2Int cell, DefineElement element)
    {
        Draft.Elements.AddElement(cell, MapElements.CreateElementInfo(element));
        if (!_isCastle)
            Draft.Elements.GiveToNextSide(cell);
    }

    protected override void OnSettled(Vector2Int cell, Vector2Int? from)
    {
        if (from is { } old)
            MoveGoals(MathTools.ToString(old), MathTools.ToString(cell));
        Select(cell);
    }

    /// <summary>The goal of the map and the keep of a castle are named by their cells.</summary>
    private void MoveGoals(string from, string to)
    {
        foreach (var key in (string[])["target", MapFile.Keep])
        {
            if (_map["data"][key].Text == from)
                _map["data"][key] = to;
        }
    }

    private void Select(Vector2Int cell)
    {
        if (Draft.Elements.GetElementInfo(cell) is not { } record)
            return;
        var definition = MapElements.DefinitionOf(record);
        _elementInfo = MapElements.RefreshElementInfo(definition, record);
        ShowRing(definition);
        SelectTag.ShowOk(FormatPosition(cell));
        Page.Send(Message.SelectElement, record);
        KeepClearOfDetails(cell);
    }

    /// <summary>The details open over the right quarter of the window. The view slides until the cell is beside them.</summary>
    private void KeepClearOfDetails(Vector2Int cell)
    {
        const float ClearShare = 0.7f;
        var place = FormatPosition(cell);
        var seen = freeCamera.Camera.ToScreen(place);
        var edge = freeCamera.Camera.PixelSize.X * ClearShare;
        if (seen.X <= edge || freeCamera.Camera.ToRay(new(edge, seen.Y)).MeetsGround(place.Y) is not { } beside)
            return;
        var point = freeCamera.GetPoint();
        var before = _madeRoom is { } room && room.Now == point ? room.Before : point;
        var now = point + place - beside;
        _madeRoom = (before, now);
        freeCamera.ToPosition(now, onlyMove: true);
    }

    /// <summary>A view that the player has moved since stays.</summary>
    private void TakeRoomBack()
    {
        if (_madeRoom is { } room && room.Now == freeCamera.GetPoint())
            freeCamera.ToPosition(room.Before, onlyMove: true);
        _madeRoom = null;
    }

    private void HideSelection()
    {
        _elementInfo = null;
        SelectTag.Hide();
        DragSelectPositions.Clear();
    }
}
