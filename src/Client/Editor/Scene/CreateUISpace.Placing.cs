namespace Game.Spaces;

using System.Numerics;
using Game.Defines;
using Game.Modules;
using Hexmarch;
using Kiv;
using Message = CreateSystemMessage;

// The select tool: selecting what stands on the map, moving it, and placing new pieces out of the palette.
public partial class CreateUISpace
{
    private const string PutBack = "取消放置";

    /// <summary>The record of the selected element.</summary>
    private Json? _elementInfo;

    /// <summary>What the preview shows.</summary>
    private DefineElement? _dragged;

    /// <summary>The drag moves a piece that stood on the map, at this angle.</summary>
    private bool _select;
    private float _pickedAngle;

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

    private bool CanBeMoved(Vector2Int cell) =>
        Draft.ItemAt(cell) is { } item and not BuildWall && item.centerOffset == MathTools.ToVector3(cell);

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
        if (seen.X > edge && freeCamera.Camera.ToRay(new(edge, seen.Y)).MeetsGround(place.Y) is { } beside)
            freeCamera.ToPosition(freeCamera.GetPoint() + place - beside, onlyMove: true);
    }

    private void HideSelection()
    {
        _elementInfo = null;
        SelectTag.Hide();
        DragSelectPositions.Clear();
    }

    /// <summary>Around a node it takes in the land that the node needs.</summary>
    private void ShowRing(DefineElement? element)
    {
        SelectTag.SetSize(element is not null && Sites.IsNode(element) ? 2 : 1);
        SelectTag.Show();
    }

    private void BeginPaletteDrag()
    {
        // Walls are drawn, not placed.
        if (_element is not { Key: not MapWalls.WallKey } chosen || !ShowPreview(Brushes.Draw(chosen)))
            return;
        ShowBerths(TipElement, Draft, _dragged!);
        OtherDragStart();
        ScreenDragEnter();
        ScreenDrag(PointerPosition.X, PointerPosition.Y);
    }

    private void EndPaletteDrag()
    {
        ScreenDrag(PointerPosition.X, PointerPosition.Y);
        ScreenDragExit();
        OtherDragEnd();
    }

    private bool ShowPreview(DefineElement? element)
    {
        if (Brushes.TemplateOf(element) is not { } template)
            return false;
        _dragged = element;
        DragElement.Show(template, resetPoint: true);
        DragElement.MoveError(GetRealPoint(PointerPosition));
        ShowRing(element);
        return true;
    }

    /// <summary>Only when the pointer leaves the cell: a click selects and changes nothing.</summary>
    private void PickUp()
    {
        var item = Draft.ItemAt(_dragStart);
        if (item is null || !ShowPreview(GameCoreManager.single.GetElement(item.elementId)))
            return;
        _select = true;
        _pickedAngle = item.GetAngle();
        DragElement.SetAngle(_pickedAngle);
        if (Draft.Elements.GetElementInfo(_dragStart) is { } record)
            ElementViews.RefreshElement(DragElement.element!, record);
        Draft.TakeUp(_dragStart);
        ShowBerths(TipElement, Draft, _dragged!);
    }

    private void DragPiece(Vector2Int cell, Vector3 ground)
    {
        if (!DragElement.IsShow() && cell != _dragStart)
            PickUp();
        if (!DragElement.IsShow() || _dragged is null)
            return;

        var isBackOnPalette = otherTouch && IsOverCanvas(PointerPosition);
        var isBackHome = _select && cell == _dragStart;
        _dragError =
            isBackOnPalette ? PutBack
            : isBackHome ? ""
            : Draft.PlacementError(_dragged, cell);
        if (_dragError.Length > 0)
        {
            DragElement.MoveError(ground);
            SelectTag.ShowError(ground);
        }
        else if (DragElement.IsChange(cell))
        {
            DragElement.MoveOk(FormatPosition(cell));
            DragElement.Set(cell);
            if (Sites.FacesWater(_dragged))
                DragElement.Set(Draft.BlockAt(cell)!.GetDirection());
            SelectTag.ShowOk(FormatPosition(cell));
        }
    }

    /// <summary>A piece of the map that is let go where it cannot stand goes back to its place.</summary>
    private void DropPiece()
    {
        var template = Brushes.TemplateOf(_dragged)!;
        var hasRecord = _dragged!.Type != nameof(Type.Decorations);
        SelectTag.Hide();
        if (DragElement.IsOk() && Draft.AddItem(template, DragElement.point) is not null)
            Settle(DragElement.point, hasRecord);
        else if (_select && Draft.AddItem(template, _dragStart) is not null)
            Settle(_dragStart, hasRecord);
        _select = false;
        DragElement.Hide();
        TipElement.Clear();
    }

    private void Settle(Vector2Int cell, bool hasRecord)
    {
        var isBackHome = _select && cell == _dragStart;
        Draft.ItemAt(cell)!.SetAngle(isBackHome ? _pickedAngle : DragElement.Get());
        Terrain.RefreshBlock(MathTools.ToVector3(cell));
        if (_select)
        {
            MoveRecord(_dragStart, cell);
        }
        else if (hasRecord)
        {
            Draft.Elements.AddElement(cell, MapElements.CreateElementInfo(_dragged!));
            if (!_isCastle)
                Draft.Elements.GiveToNextSide(cell);
        }
        if (!isBackHome)
            Draft.MarkChanged(needsCheck: hasRecord);
        Select(cell);
    }

    /// <summary>The goal of the map and the keep of a castle are named by their cells too.</summary>
    private void MoveRecord(Vector2Int from, Vector2Int to)
    {
        Draft.Elements.ChangeElement(from, to);
        Draft.Elements.SetElement(to);
        foreach (var key in (string[])["target", CastleMapParser.KeyBuild])
        {
            if (_map["data"][key].Text == MathTools.ToString(from))
                _map["data"][key] = MathTools.ToString(to);
        }
    }
}
