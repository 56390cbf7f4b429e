namespace Game.Spaces;

using System.Numerics;
using Hexmarch;
using Kiv;
using Message = DraftSystemMessage;

// The pointer's gestures, passed to the tool. Brushes, the eraser and strokes are here.
public abstract partial class DraftUISpace
{
    protected bool _isDragging;

    /// <summary>Where the drag began, and the last cell that a brush has touched.</summary>
    protected Vector2Int _dragStart;
    private Vector2Int _lastCell;

    /// <summary>Why a release here would build nothing; empty when it would.</summary>
    private string _dragError = "";

    private Vector2Int PointerCell => GetPoint(PointerPosition);
    private int HeightStep => Brushes.HeightStepOf(_element);

    public override bool ScreenCheckDrag(float x, float y)
    {
        if (Draft is null)
            return false;
        var cell = GetPoint(new Vector2(x, y));
        return _handle switch
        {
            Handle.Select => CanBeMoved(cell),
            Handle.Link => _element is not null && _strokes.StartError(_element.Key, cell).Length == 0,
            Handle.Brush or Handle.Clear => true,
            _ => false,
        };
    }

    public override void ScreenDragEnter()
    {
        _isDragging = true;
        _dragStart = _lastCell = PointerCell;
        _dragError = "";
        BeginTool();
        if (GameCenter.IsMobile())
            SmallCamera?.Show();
        Page.Send(Message.DragEnter);
    }

    public override void ScreenDrag(float x, float y)
    {
        if (!_isDragging)
            return;
        var ground = GetRealPoint(new(x, y));
        SmallCamera?.Set(ground);
        DragTool(new(x, y), GetPoint(ground), ground);
    }

    public override void ScreenDragExit()
    {
        if (!_isDragging)
            return;
        _isDragging = false;
        // The reason under the pointer goes with the release, and a quick hand has not read it.
        if (_dragError is not ("" or PutBack) && (DragElement.IsShow() || DragRoad.IsShow()))
            EditTip(_dragError, warn: true);
        EndTool();
        SmallCamera?.Hide();
        Page.Send(Message.DragExit);
    }

    protected virtual void BeginTool()
    {
        if (_handle == Handle.Link)
        {
            DragRoad.Hide();
            DragRoad.Show();
            DragRoad.SetStart(_dragStart, Draft.CellY(_dragStart));
        }
        else if (_handle is Handle.Brush or Handle.Clear)
        {
            BeginBrush();
            Touch(_dragStart);
            GameCenter.single.PlayEFF(SoundType.Page);
        }
    }

    protected virtual void DragTool(Vector2 pixel, Vector2Int cell, Vector3 ground)
    {
        if (_handle == Handle.Select)
            DragPiece(cell, ground);
        else if (_handle == Handle.Link)
            DragStroke(cell);
        else if (_handle is Handle.Brush or Handle.Clear)
            DragBrush(pixel);
    }

    protected virtual void EndTool()
    {
        if (DragElement.IsShow())
            DropPiece();
        if (DragRoad.IsShow())
            EndStroke();
    }

    private void DragBrush(Vector2 pixel)
    {
        if (BrushCell(pixel) is not { } cell || cell == _lastCell)
            return;
        _strokes.Between(_lastCell, cell).ForEach(Touch);
        GameCenter.single.PlayEFF(SoundType.Page);
        _lastCell = cell;
    }

    private void Touch(Vector2Int cell)
    {
        if (_handle == Handle.Clear)
        {
            Draft.Erase(_type.ToString(), cell);
            return;
        }
        if (_element is null)
            return;
        switch (_type)
        {
            case Type.Landforms when Brushes.TemplateOf(_element) is { } ground:
                Draft.PaintLand(ground, cell);
                break;
            case Type.Terrains:
                ChangeHeight(cell);
                break;
            case Type.Decorations when _element.Key != MapWalls.WallKey:
                Draft.Scatter(_element, cell);
                break;
        }
    }

    /// <summary>A stroke says each refusal once.</summary>
    private void ChangeHeight(Vector2Int cell)
    {
        var error = Draft.HeightError(cell, HeightStep);
        if (error.Length == 0)
        {
            Draft.ChangeHeight(cell, HeightStep);
        }
        else if (error != _dragError && error is not (Sites.NeedsLand or Sites.NeedsInland))
        {
            _dragError = error;
            EditTip(error, warn: true);
        }
    }

    private void DragStroke(Vector2Int cell)
    {
        if (_element is null || !DragRoad.IsChangeEnd(cell))
            return;
        DragRoad.SetEnd(cell, Draft.CellY(cell));
        (var path, _dragError) = cell == _dragStart ? ([], "") : _strokes.Plan(_element.Key, _dragStart, cell);
        DragRoad.ShowRoads(path, _strokes.PathHeights(path));
        if (_dragError.Length == 0)
            DragRoad.ShowOk();
        else
            DragRoad.ShowError();
    }

    private void EndStroke()
    {
        if (_element is not null && DragRoad.IsOk())
        {
            var path = DragRoad.GetPositionList();
            var crossings = _strokes.Crossings(_element.Key, path);
            _strokes.Build(_element, path);
            if (!crossings.TrueForAll(_strokes.HasBridge))
                EditTip("EDITOR_NO_BRIDGE", warn: true);
        }
        DragRoad.Hide();
    }
}
