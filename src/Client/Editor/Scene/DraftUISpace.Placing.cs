namespace Game.Spaces;

using System.Numerics;
using Game.Defines;
using Hexmarch;
using Kiv;

// The select tool: placing new pieces out of the palette, and moving those that stand on the map.
public abstract partial class DraftUISpace
{
    private const string PutBack = "取消放置";

    /// <summary>What the preview shows.</summary>
    private DefineElement? _dragged;

    /// <summary>The drag moves a piece that stood on the map, at this angle.</summary>
    private bool _select;
    private float _pickedAngle;

    /// <summary>Walls are drawn, not moved, and only a piece's own cell is a handle, not the others that it covers.</summary>
    protected bool CanBeMoved(Vector2Int cell) =>
        Draft.ItemAt(cell) is { } item and not BuildWall && item.centerOffset == MathTools.ToVector3(cell);

    /// <summary>Around a node it takes in the land that the node needs.</summary>
    protected void ShowRing(DefineElement? element)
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

    /// <summary>Writes down a new building or element.</summary>
    protected abstract void AddRecord(Vector2Int cell, DefineElement element);

    /// <summary>A piece has been placed, moved or put back.</summary>
    /// <param name="from">where it stood; null for a new one</param>
    protected virtual void OnSettled(Vector2Int cell, Vector2Int? from) { }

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

        cell = NearestBerth(cell);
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
                DragElement.Set(Draft.DirectionAt(_dragged, cell));
            SelectTag.ShowOk(FormatPosition(cell));
        }
    }

    /// <summary>Places by the water are few, so a piece that needs one takes the next within two cells.</summary>
    private Vector2Int NearestBerth(Vector2Int cell)
    {
        if (!Sites.FacesWater(_dragged!))
            return cell;
        var berths = HexCube.DistanceRange(cell, 2).Where(near => Draft.PlacementError(_dragged!, near).Length == 0);
        return berths.OrderBy(near => HexCube.Distance(near, cell)).FirstOrDefault(cell);
    }

    /// <summary>A piece of the map that is let go where it cannot stand goes back to its place.</summary>
    private void DropPiece()
    {
        var template = Brushes.TemplateOf(_dragged)!;
        SelectTag.Hide();
        if (DragElement.IsOk())
            Draft.OpenHarbour(_dragged!, DragElement.point);
        if (DragElement.IsOk() && Draft.AddItem(template, DragElement.point) is not null)
            Settle(DragElement.point);
        else if (_select && Draft.AddItem(template, _dragStart) is not null)
            Settle(_dragStart);
        _select = false;
        DragElement.Hide();
        TipElement.Clear();
    }

    private void Settle(Vector2Int cell)
    {
        var hasRecord = _dragged!.Type != nameof(Type.Decorations);
        var isBackHome = _select && cell == _dragStart;
        Draft.ItemAt(cell)!.SetAngle(isBackHome ? _pickedAngle : DragElement.Get());
        Terrain.RefreshBlock(MathTools.ToVector3(cell));
        if (_select)
        {
            Draft.Elements.ChangeElement(_dragStart, cell);
            Draft.Elements.SetElement(cell);
        }
        else if (hasRecord)
        {
            AddRecord(cell, _dragged);
        }
        if (!isBackHome)
            Draft.MarkChanged();
        OnSettled(cell, _select ? _dragStart : null);
    }
}
