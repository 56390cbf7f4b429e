namespace Game.Spaces;

using Kiv;
using static Kiv.SystemValue;

/// <summary>How the battle page ends a match.</summary>
public class SingleSystemEvent : SystemMessage
{
    /// <summary>Settles it at once.</summary>
    public static readonly SystemValue FastEnd = Gain;

    /// <summary>Stops it, with the reason.</summary>
    public static new readonly SystemValue Error = Gain;

    /// <summary>The player on whose device a room's battle runs leaves it, and loses.</summary>
    public static readonly SystemValue Forfeit = Gain;

    /// <summary>This player leaves it without a result.</summary>
    public static readonly SystemValue LocalStop = Gain;
}
