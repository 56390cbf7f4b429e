namespace Game.Spaces;

using Kiv;
using static Kiv.SystemValue;

/// <summary>What the editor's page asks of its scene.</summary>
public class CreateSystemEvent : DraftSystemEvent
{
    /// <summary>The id of the element to paint with, or to drag out of the palette.</summary>
    public static readonly SystemValue SelectElement = Gain,
        DragElement = Gain;

    /// <summary>An edited element record; the edited record of the map.</summary>
    public static readonly SystemValue SaveElement = Gain,
        SaveMap = Gain;

    public static new readonly SystemValue Check = Gain;

    /// <summary>Picking a cell or a path for the selected element begins and ends. A path may come with its number.</summary>
    public static readonly SystemValue SelectPosition = Gain,
        SelectPositions = Gain,
        CancelPosition = Gain,
        CancelPositions = Gain;

    /// <summary>Nothing is selected any more; the player has closed the details of the selected element.</summary>
    public static readonly SystemValue CancelElement = Gain,
        CloseDetails = Gain;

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
