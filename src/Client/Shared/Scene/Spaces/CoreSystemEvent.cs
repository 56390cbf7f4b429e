namespace Game.Spaces;

using Kiv;
using static Kiv.SystemValue;

/// <summary>What a page asks of its map scene.</summary>
public partial class CoreSystemEvent : SystemEvent
{
    public static readonly SystemValue ChangeLanguage = Gain;

    // The camera and a cell "x,y": put it there, move it there, aim its move there anew.
    public static readonly SystemValue SetCenter = Gain;
    public static readonly SystemValue ToCenter = Gain;
    public static readonly SystemValue RefreshCenter = Gain;

    /// <summary>Opens the menu of the building at the cell "x,y", as a click on it does.</summary>
    public static readonly SystemValue OpenBuild = Gain;

    /// <summary>Moves the camera to the unit with this id.</summary>
    public static readonly SystemValue ToUnitCenter = Gain;

    /// <summary>The opening zoom.</summary>
    public static readonly SystemValue GameReady = Gain;

    // Drags that begin on the HUD: with a skill id, item id or command key to begin, without a value to move.
    public static readonly SystemValue SelectTarget = Gain;
    public static readonly SystemValue SelectItemTarget = Gain;
    public static readonly SystemValue SelectArea = Gain;
    public static readonly SystemValue SelectBuild = Gain;

    // The pointer is released: each ends its drag on whatever it aims at.
    public static readonly SystemValue CancelTarget = Gain;
    public static readonly SystemValue CancelItemTarget = Gain;
    public static readonly SystemValue CancelArea = Gain;
    public static readonly SystemValue CancelBuild = Gain;

    // Switches, each with a flag: many sources, drawn paths, a drag finds no target.
    public static readonly SystemValue Multiple = Gain;
    public static readonly SystemValue Continuous = Gain;
    public static readonly SystemValue DragCancel = Gain;

    // Each with a text: the view mode, "relation" or "player" colours, "direct" or groups in the table view.
    public static readonly SystemValue ChangeMode = Gain;
    public static readonly SystemValue ChangeShowType = Gain;
    public static readonly SystemValue ChangeTableMode = Gain;

    /// <summary>Without fog and hidden numbers from now on.</summary>
    public static readonly SystemValue ShowWholeMap = Gain;

    /// <summary>With a float.</summary>
    public static readonly SystemValue ChangeMiniMapScale = Gain;

    // With the key of a formation.
    public static readonly SystemValue InitFormation = Gain;
    public static readonly SystemValue SwitchFormation = Gain;

    // All map input, and drags alone.
    public static readonly SystemValue Stop = Gain;
    public static readonly SystemValue Resume = Gain;
    public static readonly SystemValue CloseDrag = Gain;
    public static readonly SystemValue OpenDrag = Gain;

    // Arrows from a list of cells to the present target.
    public static readonly SystemValue ShowCustomNode = Gain;
    public static readonly SystemValue HideCustomNode = Gain;

    // Without a value it opens the selection, cell bytes mark its target, a list of cells marks its machines.
    public static readonly SystemValue OpenSelectMachineBuild = Gain;
    public static readonly SystemValue CloseSelectMachineBuild = Gain;
}
