namespace Game.Spaces;

using Kiv;
using static Kiv.SystemValue;

/// <summary>What the castle's scene tells its page.</summary>
public class CastleSystemMessage : SystemMessage
{
    /// <summary>"home", "edit", "scout" or "attack".</summary>
    public static readonly SystemValue Phase = Gain;

    /// <summary>The troops that can still be put down.</summary>
    public static readonly SystemValue Army = Gain;

    /// <summary>{"stars", "pct"}, once for a raid.</summary>
    public static readonly SystemValue Result = Gain;

    /// <summary>{"tip", "warn"}.</summary>
    public static readonly SystemValue EditTip = Gain;

    /// <summary>The element ids of the buildings that can be placed.</summary>
    public static readonly SystemValue Palette = Gain;

    /// <summary>The seconds that are left of the raid.</summary>
    public static readonly SystemValue Time = Gain;

    /// <summary>The percentage of the buildings that have fallen so far.</summary>
    public static readonly SystemValue Destruction = Gain;

    /// <summary>The pixel over the interface at which a drag on the board ended.</summary>
    public static readonly SystemValue Dropped = Gain;

    /// <summary>Whether there are edits that are not saved.</summary>
    public static readonly SystemValue Unsaved = Gain;
}
