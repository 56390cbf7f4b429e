namespace Game.Spaces;

using System.Numerics;
using Game.Defines;
using Hexmarch;
using Kiv;
using Handle = CreateUISpace.Handle;
using Layer = CreateUISpace.Type;
using Message = MakeSystemMessage;

// The pointer's gestures, passed to the tool. What may be built where is decided as in the editor.
public partial class MakeUISpace
{
    /// <summary>Where the drag began, and the last cell that a brush has touched.</summary>
    private Vector2Int _dragStart,
        _lastCell;

    /// <summary>What the preview shows, and whether it stood on the map before.</summary>
    private DefineElement? _dragged;
    private bool _select;
    private float _pickedAngle;

    public override bool ScreenCheckDrag(float x, float y) =>
        _handle switch
        {
            Handle.Select => Draft.ItemAt(GetPoint(new Vector2(x, y))) is not (null or BuildWall),
            Handle.Link or Handle.Brush or Handle.Clear => true,
            _ => false,
        };

    public override void ScreenDragEnter()
    {
        _dragStart = _lastCell = GetPoint(PointerPosition);
        if (_handle == Handle.Link)
        {
            DragRoad.Show();
            DragRoad.SetStart(_dragStart, Draft.CellY(_dragStart));
        }
        else if (_handle is Handle.Brush or Handle.Clear)
        {
            BeginBrush();
            Touch(_dragStart);
        }
        if (GameCenter.IsMobile())
            SmallCamera?.Show();
        Page.Send(Message.DragEnter);
    }

    public override void ScreenDrag(float x, float y)
    {
        var ground = GetRealPoint(new(x, y));
        var cell = GetPoint(ground);
        SmallCamera?.Set(ground);
        if (Project.Debug)
            cursor.Show(FormatPosition(cell), new("MAKER_CELL") { Cell = cell });
        if (_handle == Handle.Select)
        {
            DragPiece(cell, ground);
        }
        else if (_handle == Handle.Link)
        {
            DragStroke(cell);
        }
        else if (_handle is Handle.Brush or Handle.Clear && BrushCell(new(x, y)) is { } next && next != _lastCell)
        {
            _strokes.Between(_lastCell, next).ForEach(Touch);
            _lastCell = next;
        }
    }

    public override void ScreenDragExit()
    {
        if (DragElement.IsShow())
            DropPiece();
        if (DragRoad.IsShow() && DragRoad.IsOk() && _element is not null)
            _strokes.Build(_element, DragRoad.GetPositionList());
        DragRoad.Hide();
        SmallCamera?.Hide();
        cursor.Hide();
        Page.Send(Message.DragExit);
    }

    private void Touch(Vector2Int cell)
    {
        if (_handle == Handle.Clear)
            Draft.Erase(_type.ToString(), cell);
        else if (_type == Layer.Landforms && Brushes.TemplateOf(_element) is { } ground)
            Draft.PaintLand(ground, cell);
        else if (_type == Layer.Terrains && _element is not null)
            Draft.ChangeHeight(cell, Brushes.HeightStepOf(_element));
    }

    private void DragStroke(Vector2Int cell)
    {
        if (_element is null || !DragRoad.IsChangeEnd(cell))
            return;
        var (path, error) = cell == _dragStart ? ([], "") : _strokes.Plan(_element.Key, _dragStart, cell);
        DragRoad.SetEnd(cell, Draft.CellY(cell));
        DragRoad.ShowRoads(path, _strokes.PathHeights(path));
        if (error.Length == 0)
            DragRoad.ShowOk();
        else
            DragRoad.ShowError();
    }

    private void BeginPaletteDrag()
    {
        if (_element is null || !ShowPreview(Brushes.Draw(_element)))
            return;
        OtherDragStart();
        ScreenDragEnter();
    }

    private void EndPaletteDrag()
    {
        OtherDragEnd();
        ScreenDragExit();
    }

    private bool ShowPreview(DefineElement? element)
    {
        if (element is null || Brushes.TemplateOf(element) is not { } template)
            return false;
        _dragged = element;
        DragElement.Show(template, resetPoint: true);
        DragElement.MoveError(GetRealPoint(PointerPosition));
        SelectTag.SetSize(Sites.IsNode(element) ? 2 : 1);
        ShowBerths(TipElement, Draft, element);
        return true;
    }

    /// <summary>Only a piece's own cell is a handle, not the others that it covers.</summary>
    private void PickUp()
    {
        if (Draft.ItemAt(_dragStart) is not { } item || item.centerOffset != MathTools.ToVector3(_dragStart))
            return;
        _pickedAngle = item.GetAngle();
        _select = ShowPreview(GameCoreManager.single.GetElement(item.elementId));
        if (_select)
            Draft.TakeUp(_dragStart);
    }

    private void DragPiece(Vector2Int cell, Vector3 ground)
    {
        if (!DragElement.IsShow() && !otherTouch && cell != _dragStart)
            PickUp();
        if (!DragElement.IsShow() || _dragged is null)
            return;
        SelectTag.Show();
        if (IsOverCanvas(PointerPosition) || Draft.PlacementError(_dragged, cell).Length > 0)
        {
            DragElement.MoveError(ground);
            SelectTag.ShowError(ground);
            return;
        }
        DragElement.MoveOk(FormatPosition(cell));
        DragElement.Set(cell);
        SelectTag.ShowOk(FormatPosition(cell));
        if (Sites.FacesWater(_dragged))
            DragElement.Set(Draft.BlockAt(cell)!.GetDirection());
    }

    /// <summary>A moved piece that is dropped on an invalid cell returns to its old cell.</summary>
    private void DropPiece()
    {
        var goesBack = _select && !DragElement.IsOk();
        var cell = goesBack ? _dragStart : DragElement.point;
        if ((goesBack || DragElement.IsOk()) && Draft.AddItem(Brushes.TemplateOf(_dragged)!, cell) is { } item)
        {
            item.SetAngle(goesBack ? _pickedAngle : DragElement.Get());
            Terrain.RefreshBlock(MathTools.ToVector3(cell));
            KeepRecord(cell);
            if (!goesBack)
                Draft.MarkChanged();
        }
        _select = false;
        DragElement.Hide();
        SelectTag.Hide();
        TipElement.Clear();
    }

    /// <summary>A piece that was moved keeps its settings; a new one has none.</summary>
    private void KeepRecord(Vector2Int cell)
    {
        if (_select)
            Draft.Elements.ChangeElement(_dragStart, cell);
        if (_dragged!.Type != nameof(Layer.Decorations))
            Draft.Elements.AddElement(cell, Json.Object().With("id", _dragged.Id).With("detail", Json.Object()));
    }
}
