namespace Kiv;

using static SystemValue;

/// <summary>What the page hears of broken lines and of the player's other devices.</summary>
public static class OnlineMessage
{
    /// <summary>A member's "id", and as "works" whether its line has come back or broken.</summary>
    public static readonly SystemValue RoomLine = Gain;

    /// <summary>The player has connected to the centre on another device.</summary>
    public static readonly SystemValue CenterReplaced = Gain;
}
