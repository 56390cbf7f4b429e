namespace Game.Spaces;

using Kiv;
using static Kiv.SystemValue;

/// <summary>What the replay page asks of its scene.</summary>
public class RecordSystemEvent : SystemEvent
{
    /// <summary>Watches from the side of the user with this id.</summary>
    public static readonly SystemValue ChangePlayer = Gain;

    public static readonly SystemValue Restart = Gain;

    /// <summary>Seeks to a time in milliseconds.</summary>
    public static readonly SystemValue PlayTime = Gain;
}
