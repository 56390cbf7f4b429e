/*
 * Runs the choice of machines, from the page's open event to its close event. Opening switches to
 * the machine map, then marks the target and the chosen buildings both in the world and with
 * markers on that map. A click there only reports the building's cell to the page, which answers
 * with cells of its own. Closing takes the marks back and returns to the view shown before. The
 * target kept here also serves the arrows that ShowCustomNode asks for.
 */
namespace Game.Spaces;

using System.Numerics;
using Game.Elements;
using Hexmarch;
using Kiv;

// The choice of the machines that go against a target, on a large map of their own.
public partial class CoreUISpace
{
    private readonly List<BuildElement> _machineSelectBuilds = [];

    /// <summary>Closed markers are used again by the next choice.</summary>
    private readonly List<MiniMapItem> _machineMiniMapItems = [];
    private BuildElement? _machineTargetBuild;
    private MiniMapItem? _targetMiniMapItem;
    /// <summary>
    /// Whether the small map was on when the machine map opened; closing restores that state.
    /// </summary>
    private bool _showedMiniMap;

    /// <summary>A click on the machine map, with the place in the world as x and z.</summary>
    public override void Click(Vector2 position)
    {
        var point = MathTools.ToVector3(position);
        if (!_stop && _showMode == ShowMode.Machine && IsInMap(point) && GetElement(point) is { } build)
            Page.Send(CoreSystemMessage.SelectMachineBuild, CellText(build));
    }

    private void BindMachines()
    {
        var clicks = View.MachineMap.SceneObject.GetOrAdd<MiniMapClick>();
        clicks.Map = View.MachineMap;
        clicks.Clicked += Click;
        Page.On(CoreSystemEvent.OpenSelectMachineBuild, () => ChangeMode(ShowMode.Machine));
        Page.On(CoreSystemEvent.OpenSelectMachineBuild, (object? cell) => MarkMachineTarget(cell as byte[]));
        Page.On(CoreSystemEvent.OpenSelectMachineBuild, (Json cells) => MarkMachines(cells));
        Page.On(CoreSystemEvent.CloseSelectMachineBuild, CloseMachineSelection);
        Page.On(CoreSystemEvent.ShowCustomNode, (Json cells) => ShowArrowsFrom(cells));
        Page.On(CoreSystemEvent.HideCustomNode, Arrows.Hide);
    }

    /// <summary>
    /// Cells without a building are left out, so the result can be shorter than the input.
    /// </summary>
    private static IEnumerable<BuildElement> BuildingsAt(Json cells) =>
        cells.Select(cell => Map.FindBuild(cell.Text)).OfType<BuildElement>();

    private void ShowMachineMap(bool isShown)
    {
        // Read before the next line turns the small map off. ChangeMode ignores a repeated
        // opening, which would otherwise store false here.
        if (isShown)
            _showedMiniMap = View.MiniMap.SceneObject.Active;
        View.MiniMap.SceneObject.Active = _showedMiniMap && !isShown;
        View.MachineMap.SceneObject.Active = isShown;
    }

    private void MarkMachineTarget(byte[]? cell)
    {
        if (cell is null || Map.FindBuild(MathTools.ToVector2(cell)) is not { } target)
            return;
        // The former target loses its highlight unless it belongs to the current formation.
        ShowMark(_machineTargetBuild);
        _machineTargetBuild = target;
        target.Select();
        MiniMapService.single.OpenMiniMapItem("Target", View.MachineMap, ref _targetMiniMapItem, target);
    }

    private void MarkMachines(Json cells)
    {
        UnmarkMachines();
        _machineSelectBuilds.AddRange(BuildingsAt(cells));
        foreach (var (index, build) in _machineSelectBuilds.Index())
        {
            build.Select();
            // After a choice of two, a choice of three takes markers 0 and 1 again, gets null for
            // index 2, and adds the newly opened one to the list below.
            var marker = _machineMiniMapItems.ElementAtOrDefault(index);
            MiniMapService.single.OpenMiniMapItem("Machine", View.MachineMap, ref marker, build);
            marker?.Set(build.GetKey());
            if (marker is not null && index >= _machineMiniMapItems.Count)
                _machineMiniMapItems.Add(marker);
        }
    }

    private void UnmarkMachines()
    {
        _machineSelectBuilds.ForEach(ShowMark);
        _machineSelectBuilds.Clear();
        // The markers are closed but stay in the list, which is what lets MarkMachines find them
        // by index.
        _machineMiniMapItems.ForEach(MiniMapService.single.CloseMiniMapItem);
    }

    private void CloseMachineSelection()
    {
        if (_showMode != ShowMode.Machine)
            return;
        ShowMark(_machineTargetBuild);
        _machineTargetBuild = null;
        MiniMapService.single.CloseMiniMapItem(_targetMiniMapItem);
        UnmarkMachines();
        // IsTable still describes the earlier view, because ChangeMode does not call ShowTable on
        // the way into the machine view.
        ChangeMode(View.IsTable ? ShowMode.Table : ShowMode.Default);
    }

    private void ShowArrowsFrom(Json cells)
    {
        // Without a machine target, the building on which a skill was last dropped is used.
        if ((_machineTargetBuild ?? _chosenElement) is not { } target)
            return;
        Arrows.SetNode(Cells.Centre(target.Offset));
        // The target goes last, after its sources, as in the list of a drag.
        Arrows.SelectElementList([.. BuildingsAt(cells), target], target);
    }
}
