namespace Game.Spaces;

using Kiv;
using static Kiv.SystemValue;

/// <summary>What a replay tells its page, besides its start and its end.</summary>
public class RecordSystemMessage : SystemMessage
{
    /// <summary>The record's length in milliseconds.</summary>
    public static readonly SystemValue AllTime = Gain;
}
