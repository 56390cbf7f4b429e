namespace Game.Spaces;

using Game.Defines;
using Hexmarch;
using Kiv;

// Moving a building, and placing a new one out of the palette.
public partial class CastleGameSpace
{
    /// <summary>The preview of the building that is held.</summary>
    public DragElement dragElement = null!;

    private DefineElement? _held;

    /// <summary>Where the held building stood; null for one from the palette.</summary>
    private Vector2Int? _pickFrom;

    /// <summary>The cell under the held building; null over the interface.</summary>
    private Vector2Int? _heldOver;

    public bool IsPlacingNew => _held is not null && _pickFrom is null;

    public void PickBuilding(int elementId)
    {
        if (_phase == Phase.Edit && _held is null && Hold(elementId))
            Tip("拖到地图空格,松开放下");
    }

    public void MoveHeld(Vector2Int? cell)
    {
        if (_held is null || cell == _heldOver)
            return;
        _heldOver = cell;
        dragElement.SceneObject.Active = cell is not null;
        if (cell is not { } over)
            return;
        var position = Cells.Centre(over) with { Y = Layout.Draft.CellY(over) };
        if (Layout.PlacementError(over) == "")
            dragElement.MoveOk(position);
        else
            dragElement.MoveError(position);
    }

    public void EndPlace()
    {
        if (!IsPlacingNew)
            return;
        if (_heldOver is { } cell && Layout.PlacementError(cell) == "")
        {
            Layout.AddBuilding(_held!, cell);
            ShowOwner(OwnSide);
            Tip(ModeTips[(int)_editMode]);
        }
        else
        {
            Tip("取消放置");
        }

        ReleaseHeld();
    }

    /// <summary>The hidden ones are the gates, which only a road through a wall makes.</summary>
    private static List<int> BuildPaletteOptions() =>
        [
            .. GameCoreManager
                .single.GetElementList()
                .Where(element => element is { Type: "Builds", Show: true })
                .Select(element => element.Id),
        ];

    private void BeginPick(Vector2Int cell)
    {
        if (Layout.BuildingAt(cell) is not { } building || !Hold(building.elementId))
            return;
        _pickFrom = cell;
        Layout.Draft.TakeUp(cell);
        MoveHeld(cell);
        Tip("拖动到目标空格,松开放下");
    }

    /// <summary>On a cell that is taken the building goes back to where it stood.</summary>
    private void DropBuild(Vector2Int cell)
    {
        if (_held is null || _pickFrom is not { } from)
            return;
        var refusal = cell == from ? "" : Layout.PlacementError(cell);
        Layout.MoveBuilding(_held, from, refusal == "" ? cell : from);
        ReleaseHeld();
        if (refusal == "")
            Tip(ModeTips[(int)_editMode]);
        else
            Warn(refusal);
    }

    /// <summary>Removes the building that is held. Without its keep a castle cannot be taken.</summary>
    public void TakeBack()
    {
        if (_held is null || _pickFrom is not { } from)
            return;
        if (Layout.IsKeep(from))
        {
            DropBuild(from);
            Warn("CASTLE_KEEP_STAYS");
            return;
        }
        Layout.RemoveBuilding(from);
        ReleaseHeld();
        Tip("CASTLE_TAKEN_BACK");
    }

    private bool Hold(int elementId)
    {
        var building = GameCoreManager.single.GetElement(elementId);
        if (Brushes.TemplateOf(building) is not { } template)
            return false;
        _held = building;
        dragElement.Show(template, resetPoint: true);
        Paint(dragElement.element!, OwnSide);
        dragElement.SceneObject.Active = false;
        return true;
    }

    private void ReleaseHeld()
    {
        _held = null;
        _pickFrom = _heldOver = null;
        dragElement.Hide();
    }
}
