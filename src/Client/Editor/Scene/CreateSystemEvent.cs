namespace Game.Spaces;

using Kiv;
using static Kiv.SystemValue;

/// <summary>What the editor's page asks of its scene.</summary>
public class CreateSystemEvent : SystemEvent
{
    /// <summary>The tool: "move", "select", "link", "brush" or "clear".</summary>
    public static readonly SystemValue HandleEvent = Gain;

    /// <summary>The layer, by the name of its palette.</summary>
    public static readonly SystemValue TypeEvent = Gain;

    /// <summary>The id of the element to paint with, or to drag out of the palette; then none.</summary>
    public static readonly SystemValue SelectElement = Gain,
        DragElement = Gain,
        ClearEvent = Gain;

    /// <summary>A drag out of the palette begins, ends, goes on.</summary>
    public static readonly SystemValue SelectElementDown = Gain,
        SelectElementUp = Gain,
        SelectElementDrag = Gain;

    /// <summary>An edited element record; the edited record of the map.</summary>
    public static readonly SystemValue SaveElement = Gain,
        SaveMap = Gain;

    public static readonly SystemValue Save = Gain;
    public static new readonly SystemValue Check = Gain;
    public static readonly SystemValue Test = Gain;

    /// <summary>Picking a cell or a path for the selected element begins and ends. A path may come with its number.</summary>
    public static readonly SystemValue SelectPosition = Gain,
        SelectPositions = Gain,
        CancelPosition = Gain,
        CancelPositions = Gain;

    /// <summary>Nothing is selected any more.</summary>
    public static readonly SystemValue CancelElement = Gain;
    public static readonly SystemValue BeautifyStart = Gain;

    /// <summary>The scene does not answer these four.</summary>
    public static readonly SystemValue Update = Gain,
        Next = Gain,
        Prev = Gain,
        SaveImage = Gain;

    /// <summary>Writes the map among the game's own, unchecked.</summary>
    public static readonly SystemValue SaveOfficial = Gain,
        TestOfficial = Gain;

    /// <summary>Picking a building begins and ends.</summary>
    public static readonly SystemValue SelectTarget = Gain,
        CancelTarget = Gain;

    /// <summary>Each is answered with <see cref="CreateSystemMessage.EventList"/>.</summary>
    public static readonly SystemValue AddEvent = Gain,
        RemoveEvent = Gain,
        UpdateEvent = Gain,
        GetEvents = Gain;
}
