namespace Game.Spaces;

using Kiv;
using static Kiv.SystemValue;

/// <summary>What the map maker's page asks of its scene.</summary>
public class MakeSystemEvent : DraftSystemEvent
{
    /// <summary>The id of the element to paint with or to place.</summary>
    public static readonly SystemValue ElementEvent = Gain;

    /// <summary>Opens the map with the next or the previous number.</summary>
    public static readonly SystemValue Next = Gain,
        Prev = Gain;
}

/// <summary>What the map maker's scene tells its page.</summary>
public class MakeSystemMessage : DraftSystemMessage
{
    /// <summary>The profile has selected the map, so the battle may begin.</summary>
    public static readonly SystemValue Test = Gain;

    /// <summary>The number of the open map.</summary>
    public static readonly SystemValue MapNumber = Gain;
}
