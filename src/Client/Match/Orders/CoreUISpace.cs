namespace Game.Spaces;

using Game.Elements;
using Hexmarch;
using Kiv;

/// <summary>
/// The battle map under the player's pointer. It finds what a click or a drag means and tells the page, whose HUD
/// turns that into commands.
/// </summary>
public partial class CoreUISpace : MapUISpace
{
    /// <summary>Canvas units: in this band along the window's edge a dragged order scrolls the map.</summary>
    private const float EdgeBand = 24;

    public CoreGameSpace gameSpace = null!;

    private DragStatus _dragStatus;
    private bool _stopDrag;

    /// <summary>The match is paused: the player can look around, but gives no orders.</summary>
    private bool _stop;

    /// <summary>What the present drag aims at.</summary>
    private BuildElement? _targetElement;

    /// <summary>The building that was last clicked, or hit by a skill.</summary>
    private BuildElement? _chosenElement;

    /// <summary>The HUD's nodes that stand over the chosen building.</summary>
    private List<BindHelper> _followers = [];

    public enum DragStatus
    {
        None,
        Start,

        /// <summary>A skill or an item is aimed.</summary>
        Select = 5,

        /// <summary>A command from the HUD is aimed at a territory, or at a building.</summary>
        SelectArea,
        SelectBuild,

        /// <summary>An order is drawn from a building.</summary>
        Build,
    }

    protected override CoreGameSpace World => gameSpace;

    private static BigGameService Map => BigGameService.single;
    private bool MayDrag => !_stop && !_stopDrag;

    public override bool ScreenCheckDrag(float x, float y)
    {
        var takesDrags = MayDrag && (_showMode != ShowMode.Table || _tableMode == TableMode.Direct);
        var pressed = takesDrags ? GetElement(GetBuildingPoint(x, y)) : null;
        // From one that has just fallen, the drag says so; it must not move the map instead.
        _selfElement = pressed is not null && (IsOwnSide(pressed) || pressed.IsJustLost) ? pressed : null;
        return _selfElement is not null;
    }

    public override void ScreenDragEnter()
    {
        if (!MayDrag)
            return;
        _dragStatus = DragStatus.Start;
        Page.Send(CoreSystemMessage.DragStart);
        ShowMagnifier(true);
    }

    public override void ScreenDrag(float x, float y)
    {
        if (!MayDrag)
            return;
        var point = AimsAtGround ? GetAimedPoint(x, y) : GetBuildingPoint(x, y);
        View.SmallCamera.Set(point);
        if (_dragStatus == DragStatus.Start)
            StartOrder();
        switch (_dragStatus)
        {
            case DragStatus.Build:
                DrawSkippedPart(new(x, y));
                DrawOrder(point);
                break;
            case DragStatus.Select:
                AimSkill(point);
                break;
            case DragStatus.SelectArea:
                AimCommand(IsInMap(point) ? Map.FindOwner(InfoAt(point)!.offset) : null);
                break;
            case DragStatus.SelectBuild:
                AimCommand(IsInMap(point) ? GetElement(point) : null);
                break;
        }
    }

    public override void ScreenDragExit()
    {
        try
        {
            // A drag that the pause or the end of the match has interrupted gives no command.
            if (!MayDrag)
                DropTarget();
            if (_dragStatus == DragStatus.Build)
                EndOrder();
            else if (_dragStatus == DragStatus.Select)
                DropSkill();
            else if (_dragStatus is DragStatus.SelectArea or DragStatus.SelectBuild)
                DropCommand();
        }
        catch (Exception error)
        {
            PlatformLog.Error(error, "the end of a drag on the map failed");
        }
        _dragStatus = DragStatus.None;
        _selfElement = _targetElement = null;
        _selectInfo = null;
        ShowMagnifier(false);
        Page.Send(CoreSystemMessage.DragEnd);
    }

    public override void ScreenClick(float x, float y)
    {
        if (_stop)
            return;
        Page.Send(CoreSystemMessage.Click);
        var point = GetBuildingPoint(x, y);
        if (!IsInMap(point) || GetElement(point) is not { } build)
            return;
        if (_showMode == ShowMode.Machine)
            Page.Send(CoreSystemMessage.SelectMachineBuild, CellText(build));
        else if (_showMode == ShowMode.Table && _tableMode == TableMode.Group)
            ToggleInFormation(build);
        else
            OpenMenu(build);
    }

    protected override void OnPage()
    {
        base.OnPage();
        _followers = Node?.SceneObject.FindAll<BindHelper>() ?? [];
        Node?.SceneObject.Get<CanvasSize>()?.Set(new(EdgeBand));
        Page.On(CoreSystemEvent.Stop, () => _stop = true);
        Page.On(CoreSystemEvent.Resume, () => _stop = false);
        Page.On(CoreSystemEvent.CloseDrag, () => _stopDrag = true);
        Page.On(CoreSystemEvent.OpenDrag, () => _stopDrag = false);
        Page.On(CoreSystemEvent.OpenBuild, (string cell) => OpenMenu(cell));
        Page.On(CoreSystemEvent.ChangeLanguage, ShowNamesAnew);
        BindOrders();
        BindAiming();
        BindCamera();
        BindFormations();
        BindMachines();
    }

    private static void ShowNamesAnew()
    {
        PlayerService.single.GameLogicModule?.TranslateComputerNames();
        BigGameService.single.RefreshElement();
    }

    private void OpenMenu(BuildElement build)
    {
        _chosenElement = build;
        Follow(build);
        Page.Send(CoreSystemMessage.ClickBuild, GetBuildInfo(build));
    }

    /// <summary>The camera moves only to a building that is not in sight.</summary>
    private void OpenMenu(string cell)
    {
        var place = Cells.Centre(MathTools.ToVector2(cell));
        if (_stop || GetElement(place) is not { } build)
            return;
        if (!View.IsClearOfHud(place))
            freeCamera.ToPosition(place, onlyMove: true);
        OpenMenu(build);
    }

    private void Follow(BuildElement build) => _followers.ForEach(follower => follower.SetObj(build.SceneObject));

    private void DropTarget()
    {
        if (_dragStatus is DragStatus.SelectArea or DragStatus.SelectBuild)
            AimCommand(null);
        _targetElement = null;
        _selectInfo = null;
    }

    /// <summary>On a phone the finger covers what it aims at.</summary>
    private void ShowMagnifier(bool isShown)
    {
        if (!GameCenter.IsMobile() || _showMode != ShowMode.Default)
            return;
        View.MiniMap.SceneObject.Active = !isShown;
        if (isShown)
            View.SmallCamera.Show();
        else
            View.SmallCamera.Hide();
    }
}
