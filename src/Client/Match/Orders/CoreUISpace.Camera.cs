/*
 * Places the camera at the player's home and keeps track of which view is shown. OnConnect sets
 * the camera there at once, and the GameReady event later starts a glide to the opening point.
 * View changes meet in ChangeMode, which zoom levels reach through ChangeLevel and the machine
 * choice calls directly; it switches the maps, stores the mode and tells the page.
 */
namespace Game.Spaces;

using Hexmarch;
using Kiv;

// The camera, and the three views: near, from above as a table, and the choice of machines.
public partial class CoreUISpace
{
    private const float OpeningZoom = 1.5f;
    private const float OpeningSeconds = 1.5f;

    private ShowMode _showMode;
    private TableMode _tableMode;

    public enum ShowMode
    {
        Default,
        Table,
        Machine,
    }

    /// <summary>In the table view clicks make formations, or clicks and drags work as from near.</summary>
    public enum TableMode
    {
        Group,
        Direct,
    }

    /// <summary>
    /// Null while there is no current player or the player has no base building; both opening moves
    /// then leave the camera where it is.
    /// </summary>
    private static Vector2Int? HomeCell => PlayerService.single.GetCurrentPlayer()?.baseBuild?.GetPosition();

    public override void OnConnect()
    {
        base.OnConnect();
        InitCameraPosition();
    }

    public override void OnUpdate()
    {
        // The base update is skipped while machines are chosen.
        if (_showMode != ShowMode.Machine)
            base.OnUpdate();
    }

    /// <summary>
    /// Moves the camera only during a drag that began at a building, so that its target may lie
    /// beyond the screen's edge.
    /// </summary>
    public override void ScreenBoundary(float x, float y)
    {
        if (!_stop && _dragStatus == DragStatus.Build)
            freeCamera.Step(x, y);
    }

    public override void ScreenBack() => Page.Send(CoreSystemMessage.GameBack);

    public void SetTableMode(TableMode mode) => _tableMode = mode;

    protected override void ChangeLevel(int l)
    {
        // Level 0 is the near view, 1 and 2 are the table; from 3 on the mode stays as it is.
        if (l <= 2)
            ChangeMode(l == 0 ? ShowMode.Default : ShowMode.Table);
    }

    private void BindCamera()
    {
        Page.On(
            CoreSystemEvent.ChangeTableMode,
            (string mode) => SetTableMode(mode == "direct" ? TableMode.Direct : TableMode.Group)
        );
        Page.On(CoreSystemEvent.GameReady, ToCenterOnFirstPlayer);
        Page.On(CoreSystemEvent.ToUnitCenter, (string id) => ToUnitCenter(id));
    }

    private void InitCameraPosition()
    {
        if (HomeCell is not { } home)
            return;
        freeCamera.SetProcess(OpeningZoom);
        freeCamera.SetPosition(Cells.Centre(home));
    }

    private void ToCenterOnFirstPlayer()
    {
        if (HomeCell is { } home)
            freeCamera.ToPosition(View.OpeningPoint(Cells.Centre(home)), freeCamera.normal, OpeningSeconds);
    }

    private void ToUnitCenter(string id)
    {
        LogTools.Info("ToUnitCenter: {0}", [id]);
        if (Map.FindUnit(id) is { } unit)
            freeCamera.ToPosition(unit.GetPosition(), onlyMove: true);
    }

    private void ChangeMode(ShowMode mode)
    {
        if (mode == _showMode)
            return;
        // Must run before _showMode changes, since leaving the machine view is recognised by the
        // old value.
        if (mode == ShowMode.Machine || _showMode == ShowMode.Machine)
            ShowMachineMap(mode == ShowMode.Machine);
        // Machines are chosen over whichever view was shown.
        if (mode != ShowMode.Machine)
            View.ShowTable(mode == ShowMode.Table);
        _showMode = mode;
        Page.Send(CoreSystemMessage.ChangeMode, $"{mode}".ToLowerInvariant());
    }
}
