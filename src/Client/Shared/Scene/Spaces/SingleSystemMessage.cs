namespace Game.Spaces;

using Kiv;
using static Kiv.SystemValue;

/// <summary>What a live match tells the battle page.</summary>
public partial class SingleSystemMessage : SystemMessage
{
    /// <summary>The map cannot be played, with the reason.</summary>
    public static readonly SystemValue MapError = Gain;

    // With the map's switches, and with the room's record.
    public static readonly SystemValue InitMap = Gain;
    public static readonly SystemValue InitRoom = Gain;

    public static new readonly SystemValue Start = Gain;

    /// <summary>The local player's match is over, with the profile's result as an object.</summary>
    public static new readonly SystemValue End = Gain;

    // The local player is out; all people are out.
    public static readonly SystemValue Die = Gain;
    public static readonly SystemValue AllDie = Gain;

    /// <summary>With the results of all sides.</summary>
    public static readonly SystemValue Settlement = Gain;

    public static readonly SystemValue ShowMain = Gain;
    public static readonly SystemValue HideMain = Gain;
    public static readonly SystemValue MasterSwitch = Gain;

    /// <summary>The match was stopped, with the reason.</summary>
    public static readonly SystemValue SyncError = Gain;

    /// <summary>With the text of a map event.</summary>
    public static readonly SystemValue EventNotify = Gain;

    /// <summary>With [tag, player's name, identity].</summary>
    public static readonly SystemValue TagAchievement = Gain;

    /// <summary>Escape was pressed while the HUD is shown.</summary>
    public static readonly SystemValue Escape = Gain;

    // Catching up after a reconnect: with the frame count; with [progress, frames done, frame count]; done.
    public static readonly SystemValue ReplayStart = Gain;
    public static readonly SystemValue ReplayProgress = Gain;
    public static readonly SystemValue ReplayEnd = Gain;

    public static readonly SystemValue ProductionStage = Gain;
    public static readonly SystemValue DoubleGold = Gain;
}
