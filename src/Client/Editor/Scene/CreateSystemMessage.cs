namespace Game.Spaces;

using Kiv;
using static Kiv.SystemValue;

/// <summary>What the editor's scene tells its page.</summary>
public class CreateSystemMessage : DraftSystemMessage
{
    /// <summary>Chooses a layer as the page's tabs do.</summary>
    public static readonly SystemValue SelectType = Gain;

    /// <summary>The record of the element that the player has selected; then none.</summary>
    public static readonly SystemValue SelectElement = Gain,
        CancelElement = Gain;

    /// <summary>The record of the map that is being edited.</summary>
    public static readonly SystemValue MapInfo = Gain;

    /// <summary>
    /// "Local" or "OwnCastle" for an own map; for one of the game's "Single", "Challenge", "Endless", "Match" or "Castle".
    /// </summary>
    public static readonly SystemValue Kind = Gain;

    /// <summary>The content now has this map file, and no table names it yet.</summary>
    public static readonly SystemValue NewContent = Gain;

    /// <summary>The picked cell, or path, as text.</summary>
    public static readonly SystemValue SelectPosition = Gain,
        SelectPositions = Gain;

    /// <summary>Whether the map was saved, and whether it has passed.</summary>
    public static readonly SystemValue Save = Gain,
        Check = Gain;

    /// <summary>The map may be played; with the name of its <c>MapType</c>.</summary>
    public static readonly SystemValue Test = Gain;

    /// <summary>The cell of the picked building.</summary>
    public static readonly SystemValue SelectTarget = Gain;
    public static readonly SystemValue EventList = Gain;

    /// <summary>
    /// By its cell, every piece's name and whether events can change its kind or owner. It precedes each list of events.
    /// </summary>
    public static readonly SystemValue Pieces = Gain;

    /// <summary>What the last check has found; empty once the map is edited again.</summary>
    public static readonly SystemValue Problem = Gain;
}
