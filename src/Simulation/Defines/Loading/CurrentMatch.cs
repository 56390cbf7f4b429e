namespace Game.Defines;

using global::Core.Defines;

/// <summary>
/// The settings of the match being prepared or played. A client has one process-wide instance. A room host plays
/// several matches: each core has its own instance and enters it around its updates and frames.
/// </summary>
public sealed class CurrentMatch
{
    private static readonly CurrentMatch Shared = new();

    /// <summary>Flows to threads started inside the scope, such as the frame thread.</summary>
    private static readonly AsyncLocal<CurrentMatch?> Entered = new();

    public MapType MapType;
    public AiMode AiMode;

    /// <summary>The id of the map being played.</summary>
    public int RealId;
    public string EndType = "";
    public int TimeOut;
    public int Difficulty;
    public MapConfig? MapConfig;

    /// <summary>Building rows created for this match, by key. They override the tables' rows.</summary>
    public readonly Dictionary<string, BuildDefine> CustomBuilds = [];

    /// <summary>The match entered on this thread, or else the process-wide one.</summary>
    public static CurrentMatch Now => Entered.Value ?? Shared;

    /// <summary><c>using (match.Enter()) core.Update(seconds);</c></summary>
    public Scope Enter()
    {
        var previous = Entered.Value;
        Entered.Value = this;
        return new(previous);
    }

    public readonly struct Scope(CurrentMatch? previous) : IDisposable
    {
        public void Dispose() => Entered.Value = previous;
    }
}
