namespace Kiv;

using static SystemValue;

/// <summary>What pages ask of the local network and of rooms with a password.</summary>
public static class OnlineEvent
{
    /// <summary>Opens the local network in place of the centre. The answers are those of the centre.</summary>
    public static readonly SystemValue LocalConnect = Gain;

    /// <summary>What the player has typed for the room that is joined next; empty for none.</summary>
    public static readonly SystemValue RoomPassword = Gain;
}
