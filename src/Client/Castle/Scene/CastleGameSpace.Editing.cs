namespace Game.Spaces;

using Game.Managers;
using Hexmarch;
using Kiv;

// The edit phase: the five tools under the pointer, and saving.
public partial class CastleGameSpace
{
    public enum EditMode
    {
        Drag,
        Road,
        Clear,
        Wall,
        ClearWall,
    }

    private const string WallAdded = "城墙已添加";

    /// <summary>One for each <see cref="EditMode"/>.</summary>
    private static readonly string[] ModeTips =
    [
        "拖动建筑移动位置,底部选建筑拖到场上",
        "按住在地面拖动画路线",
        "按住在路线上拖动清除道路",
        "按住拖出一条线,松手沿线摆城墙",
        "按住在城墙上拖动清除城墙",
    ];

    public DragRoad dragRoad = null!;

    private EditMode _editMode;
    private Vector2Int _dragStartCell,
        _lastCell;

    /// <summary>Why a release here would build nothing; empty when it would.</summary>
    private string _strokeError = "";

    public void SetEditMode(int mode)
    {
        if (_phase != Phase.Edit)
            return;
        _editMode = (EditMode)Math.Clamp(mode, (int)EditMode.Drag, (int)EditMode.ClearWall);
        Tip(ModeTips[(int)_editMode]);
    }

    /// <summary>Whether the tool takes a press on the cell; otherwise that press pans the view.</summary>
    public bool TakesPress(Vector2Int cell)
    {
        if (_phase != Phase.Edit || _held is not null)
            return false;
        return _editMode == EditMode.Drag
            ? Layout.BuildingAt(cell) is not null
            : Layout.Draft.BlockAt(cell) is not null;
    }

    public void Press(Vector2Int cell)
    {
        visuals.MarkUnreachable([]);
        _dragStartCell = _lastCell = cell;
        if (_editMode == EditMode.Drag)
            BeginPick(cell);
        else if (_editMode is EditMode.Road or EditMode.Wall)
            BeginRoadDrag(cell);
        else
            Erase(cell);
    }

    public void Drag(Vector2Int cell)
    {
        if (cell == _lastCell)
            return;
        if (_editMode == EditMode.Drag)
            MoveHeld(cell);
        else if (_editMode is EditMode.Road or EditMode.Wall)
            UpdateRoadDrag(cell);
        else
            Layout.Between(_lastCell, cell).ForEach(Erase);
        _lastCell = cell;
    }

    /// <summary>A building that is dropped over the interface returns to its old cell.</summary>
    public void Release(bool isOverUi)
    {
        DropBuild(isOverUi ? _dragStartCell : _lastCell);
        if (dragRoad.IsShow())
            EndStroke();
        ShowOwner(OwnSide);
    }

    public void WallMapBorder() => ReportWalls(Layout.WallMapBorder());

    public void AddWallArea(IEnumerable<Vector2Int> cells) => ReportWalls(Layout.AddWallArea(cells));

    /// <summary>Saves and goes home, if a road leads to every building.</summary>
    public void TrySaveEdit()
    {
        if (_held is not null)
        {
            Warn("请先放下手上的建筑");
            return;
        }
        var unreachable = Layout.FindUnreachable(gates);
        visuals.MarkUnreachable(unreachable);
        if (unreachable.Count > 0)
            Warn(Texts.Translate("有 {0} 个建筑未连通入口,请补路线", unreachable.Count));
        else if (SaveEdit(MyCastleId))
            EnterHome();
    }

    private bool SaveEdit(string id)
    {
        var entries = Layout.Write();
        try
        {
            Manager.SaveToZip(GameSingleManager.single.CastleFile(id), entries);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            PlatformLog.Error(error, "the castle could not be saved");
            Warn("CASTLE_NOT_SAVED");
            return false;
        }
        LogTools.Process($"[Castle] saved castle edit {id}: 覆盖层={entries.Count}");
        return true;
    }

    private void CancelEditing()
    {
        ReleaseHeld();
        dragRoad.Hide();
    }

    private void BeginRoadDrag(Vector2Int cell)
    {
        _strokeError = "";
        dragRoad.Hide();
        dragRoad.Show();
        dragRoad.SetStart(cell, Layout.Draft.CellY(cell));
    }

    private void UpdateRoadDrag(Vector2Int cell)
    {
        if (cell == _dragStartCell)
        {
            BeginRoadDrag(cell);
            return;
        }
        (var path, _strokeError) =
            _editMode == EditMode.Road ? Layout.PlanRoad(_dragStartCell, cell) : Layout.PlanWall(_dragStartCell, cell);
        dragRoad.SetEnd(cell, Layout.Draft.CellY(cell));
        dragRoad.ShowRoads(path, path.ToDictionary(step => step, Layout.Draft.CellY));
        if (_strokeError.Length == 0)
            dragRoad.ShowOk();
        else
            dragRoad.ShowError();
    }

    private void EndStroke()
    {
        if (_strokeError.Length > 0)
        {
            Warn(_strokeError);
        }
        else if (dragRoad.IsOk() && _editMode == EditMode.Road)
        {
            Layout.BuildRoad(dragRoad.GetPositionList());
            Tip("路线已添加");
        }
        else if (dragRoad.IsOk())
        {
            Layout.PlaceWallCells(dragRoad.GetPositionList());
            Tip(WallAdded);
        }
        dragRoad.Hide();
    }

    private void Erase(Vector2Int cell)
    {
        var erasesRoads = _editMode == EditMode.Clear;
        var isErased = erasesRoads ? Layout.ClearRoadAt(cell) : Layout.ClearWallAt(cell);
        if (!isErased)
            return;
        ShowOwner(OwnSide);
        Tip(erasesRoads ? "已清除道路" : "已清除城墙");
    }

    private void ReportWalls(bool areBuilt)
    {
        if (!areBuilt)
            return;
        ShowOwner(OwnSide);
        Tip(WallAdded);
    }
}
