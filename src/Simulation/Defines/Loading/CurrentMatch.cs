namespace Game.Defines;

using global::Core.Defines;

/// <summary>
/// The settings of the match that is being prepared or played. A player has one match, and everybody reads the same
/// values. A room host plays several: each of its cores has values of its own and enters them around its updates and
/// frames.
/// </summary>
public sealed class CurrentMatch
{
    private static readonly CurrentMatch Shared = new();

    /// <summary>
    /// Goes along to threads that are started meanwhile, such as the one that plays the match's frames.
    /// </summary>
    private static readonly AsyncLocal<CurrentMatch?> Entered = new();

    public MapType MapType;
    public AiMode AiMode;

    /// <summary>The id of the map being played.</summary>
    public int RealId;
    public string EndType = "";
    public int TimeOut;
    public int Difficulty;
    public MapConfig? MapConfig;

    /// <summary>Building rows made for this match alone, by key. They take the place of the tables' rows.</summary>
    public readonly Dictionary<string, BuildDefine> CustomBuilds = [];

    /// <summary>The match of this thread; the one of the whole process where none was entered.</summary>
    public static CurrentMatch Now => Entered.Value ?? Shared;

    /// <summary><c>using (match.Enter()) core.Update(seconds);</c></summary>
    public Stay Enter()
    {
        var before = Entered.Value;
        Entered.Value = this;
        return new(before);
    }

    public readonly struct Stay(CurrentMatch? before) : IDisposable
    {
        public void Dispose() => Entered.Value = before;
    }
}
