namespace Game.Spaces;

using System.Numerics;
using Game.Elements;
using global::Core.Defines;
using Hexmarch;
using Kiv;
using project.core.view;

// The drag from one of the player's buildings, which ends in an order to march.
public partial class CoreUISpace
{
    /// <summary>Tells at the pointer how many troops would go.</summary>
    public OrderCount? orderCount;

    /// <summary>Every building that the drag has joined, in order: the sources, and last the target.</summary>
    private readonly List<BuildElement> _selectElementList = [];

    /// <summary>The cells of the buildings that a drawn path leads through, from the source's on.</summary>
    private readonly List<Vector2Int> _selectPathList = [];

    /// <summary>Where the drag began.</summary>
    private BuildElement? _selfElement;

    /// <summary>A drag collects the own buildings that it sweeps over; it draws the way that the troops take.</summary>
    private bool _multiple,
        _continuous;

    /// <summary>
    /// This drag draws a path. That is decided when it begins, and only in the near view: a switch on the way would leave a gap in the
    /// path.
    /// </summary>
    private bool _drawsPath;

    /// <summary>The pointer is over a building to which the drawn way does not lead.</summary>
    private bool _leavesPath;

    /// <summary>Where the pointer was in the frame before.</summary>
    private Vector2 _drawnTo;

    /// <summary>The pointer is over the HUD's place for taking an order back.</summary>
    private bool _dragCancel;

    private DragSelectNode Arrows => View.dragSelectNode;

    /// <summary>Empty when the source has fallen during the drag.</summary>
    private List<BuildElement> Senders =>
        _multiple ? _selectElementList.FindAll(build => build != _targetElement && IsOwnSide(build))
        : IsOwnSide(_selfElement!) ? [_selfElement!]
        : [];

    private void BindOrders()
    {
        Page.On(CoreSystemEvent.Multiple, (bool isOn) => _multiple = isOn);
        Page.On(CoreSystemEvent.Continuous, (bool isOn) => _continuous = isOn);
        Page.On(CoreSystemEvent.DragCancel, (bool isOn) => _dragCancel = isOn);
    }

    /// <summary>Starts at the pressed building; in a fast drag the pointer has already left it.</summary>
    private void StartOrder()
    {
        if (_selfElement is not { } source)
        {
            _dragStatus = DragStatus.None;
            return;
        }
        _dragStatus = DragStatus.Build;
        _drawnTo = startInfo;
        _drawsPath = _continuous && _showMode == ShowMode.Default;
        _targetElement = null;
        _selectElementList.Clear();
        _selectElementList.Add(source);
        _leavesPath = false;
        _selectPathList.Clear();
        _selectPathList.Add(source.Offset);
        Arrows.Ready(HexCube.FromOffset(source.Offset), source);
        Follow(source);
        Page.Send(CoreSystemMessage.StartSelectBuild, GetBuildInfo(source));
    }

    /// <summary>At few frames a second the pointer leaps over buildings that it should collect.</summary>
    private void DrawSkippedPart(Vector2 pointer)
    {
        const float PixelsApart = 20;
        var parts = _multiple || _drawsPath ? (int)(Vector2.Distance(_drawnTo, pointer) / PixelsApart) : 0;
        for (var i = 1; i < parts; i++)
        {
            var between = Vector2.Lerp(_drawnTo, pointer, (float)i / parts);
            var place = GetBuildingPoint(between.X, between.Y);
            if (IsInMap(place) && GetElement(place) is not null)
                DrawOrder(place);
        }
        _drawnTo = pointer;
    }

    private void DrawOrder(Vector3 point)
    {
        Arrows.SetNode(point);
        var candidate = IsInMap(point) && !_dragCancel ? GetElement(point) : null;
        _leavesPath = false;
        var hasJoinedOthers =
            _multiple && _selectElementList.Skip(1).Any(HasOwnTroops) || _drawsPath && _selectPathList.Count > 1;
        if (candidate == _selfElement && !hasJoinedOthers)
        {
            // Resting on the source is no lost target: the HUD may be timing a hold on it.
            if (_targetElement is not null)
                LoseTarget();
            Arrows.Hide();
            orderCount?.Hide();
            return;
        }

        _leavesPath = candidate is not null && _drawsPath && !ContinuesPath(candidate);
        if (candidate is null || _leavesPath)
            AimAtGround(point);
        else
            AddElement(candidate);
        if (_leavesPath)
            orderCount?.Refuse(Texts.Translate("BATTLE_ROUTE_GAP"));
        else if (Senders is { Count: > 0 } senders)
            orderCount?.Show(senders, _targetElement, Arrows.Roads, Page.state["handle"]);
        else
            orderCount?.Refuse(Texts.Translate("BATTLE_SOURCE_LOST"));
    }

    private bool ContinuesPath(BuildElement build) =>
        build.Offset == _selectPathList[^1] || RoadService.single.HasRoad(_selectPathList[^1], build.Offset);

    private void LoseTarget()
    {
        Page.Send(CoreSystemMessage.CancelSelectBuild);
        _targetElement = null;
        DropForeignTarget();
    }

    /// <summary>A partner's building is a source only while troops of the player are in it.</summary>
    private static bool HasOwnTroops(BuildElement build) =>
        build.State.Relation == Relation.Self || build.State.Relation == Relation.Partner && build.State.OwnTroops > 0;

    /// <summary>A building without troops of the player can be the target, but never one of the sources.</summary>
    private void DropForeignTarget()
    {
        if (_selectElementList.Count > 1 && !HasOwnTroops(_selectElementList[^1]))
            _selectElementList.RemoveAt(_selectElementList.Count - 1);
    }

    private void AimAtGround(Vector3 point)
    {
        LoseTarget();
        if (_multiple)
            Arrows.SelectNoneAndElementList(point, _selectElementList);
        else if (_drawsPath)
            Arrows.SelectNoneAndPath([.. _selectPathList]);
        else
            Arrows.SelectNone();
    }

    private void AddElement(BuildElement e)
    {
        if (e == _targetElement)
            return;
        _targetElement = e;
        Join(e);
        ShowArrowsTo(e);
        Page.Send(CoreSystemMessage.SelectSelectBuild, $"{e.State.Relation}");
        Follow(e);
        Page.Send(CoreSystemMessage.SelectSelectBuild, GetBuildInfo(e));
    }

    private void Join(BuildElement e)
    {
        DropForeignTarget();
        _selectElementList.Remove(e);
        _selectElementList.Add(e);
        if (_drawsPath && _selectPathList[^1] != e.Offset)
            _selectPathList.Add(e.Offset);
    }

    private void ShowArrowsTo(BuildElement target)
    {
        if (_drawsPath)
            Arrows.SelectElementAndPath(target, [.. _selectPathList]);
        else if (_multiple)
            Arrows.SelectElementList(_selectElementList, target);
        else
            Arrows.SelectElement(target);
    }

    private void EndOrder()
    {
        Arrows.Cancel();
        // In a fast drag, nobody has read the arrow's label.
        if (_leavesPath)
            Toast.Warn("HUD_PATH_NOTE");
        orderCount?.Hide();
        Page.Send(CoreSystemMessage.EndSelectBuild);
        if (_targetElement is { } target && Senders is { Count: > 0 } senders)
        {
            var isGroup = _multiple || _showMode == ShowMode.Table;
            Vector2Int[] path = _drawsPath ? [.. _selectPathList] : [];
            SendOrder(isGroup, senders, target, path);
        }
    }

    private void SendOrder(bool isGroup, List<BuildElement> senders, BuildElement target, Vector2Int[] path)
    {
        Vector2Int[] from = [.. senders.Select(build => build.Offset)];
        Page.Send(CoreSystemMessage.GoTo, (object)new MarchOrder(isGroup, from, target.Offset, path));
    }
}
