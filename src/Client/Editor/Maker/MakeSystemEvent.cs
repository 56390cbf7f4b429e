namespace Game.Spaces;

using Kiv;
using static Kiv.SystemValue;

/// <summary>What the map maker's page asks of its scene.</summary>
public static class MakeSystemEvent
{
    /// <summary>The tool: "move", "select", "link", "brush" or "clear".</summary>
    public static readonly SystemValue HandleEvent = Gain;

    /// <summary>The layer, by the name of its palette.</summary>
    public static readonly SystemValue TypeEvent = Gain;

    /// <summary>The id of the element to paint with or to place; then none.</summary>
    public static readonly SystemValue ElementEvent = Gain,
        ClearEvent = Gain;

    /// <summary>A drag out of the palette begins, ends, goes on.</summary>
    public static readonly SystemValue SelectElementDown = Gain,
        SelectElementUp = Gain,
        SelectElementDrag = Gain;

    public static readonly SystemValue Save = Gain;

    /// <summary>Saves the map and plays it.</summary>
    public static readonly SystemValue Test = Gain;
    public static readonly SystemValue BeautifyStart = Gain;

    /// <summary>Opens the map with the next or the previous number.</summary>
    public static readonly SystemValue Next = Gain,
        Prev = Gain;
}

/// <summary>What the map maker's scene tells its page.</summary>
public static class MakeSystemMessage
{
    /// <summary>A drag on the map begins and ends.</summary>
    public static readonly SystemValue DragEnter = Gain,
        DragExit = Gain;

    /// <summary>With a text for a toast.</summary>
    public static readonly SystemValue InfoMessage = Gain,
        ErrorMessage = Gain;

    public static readonly SystemValue BeautifyEnd = Gain;

    /// <summary>The profile has selected the map, so the battle may begin.</summary>
    public static readonly SystemValue Test = Gain;

    /// <summary>The number of the open map, and whether it has edits that no file holds.</summary>
    public static readonly SystemValue MapNumber = Gain,
        Unsaved = Gain;
}
