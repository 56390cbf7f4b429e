namespace Game.Spaces;

using Kiv;
using static Kiv.SystemValue;

/// <summary>What the pages of the map editor and the map maker both ask of their scenes.</summary>
public class DraftSystemEvent : SystemEvent
{
    /// <summary>The tool: "move", "select", "link", "brush" or "clear".</summary>
    public static readonly SystemValue HandleEvent = Gain;

    /// <summary>The layer, by the name of its palette.</summary>
    public static readonly SystemValue TypeEvent = Gain;

    /// <summary>No element is chosen any more.</summary>
    public static readonly SystemValue ClearEvent = Gain;

    /// <summary>A drag out of the palette begins, ends, goes on.</summary>
    public static readonly SystemValue SelectElementDown = Gain,
        SelectElementUp = Gain,
        SelectElementDrag = Gain;

    public static readonly SystemValue Save = Gain;

    /// <summary>Saves the map and plays it.</summary>
    public static readonly SystemValue Test = Gain;
    public static readonly SystemValue BeautifyStart = Gain;
}

/// <summary>What both scenes tell their pages.</summary>
public class DraftSystemMessage : SystemMessage
{
    /// <summary>A drag on the map begins and ends.</summary>
    public static readonly SystemValue DragEnter = Gain,
        DragExit = Gain;

    /// <summary>With a text for a toast.</summary>
    public static readonly SystemValue InfoMessage = Gain,
        ErrorMessage = Gain;

    public static readonly SystemValue BeautifyEnd = Gain;

    /// <summary>Whether there are edits that are not saved.</summary>
    public static readonly SystemValue Unsaved = Gain;
}
