namespace Hexmarch.Servers;

/// <summary>
/// What whoever runs the servers can have them do, as in <c>./serve --remove 100004</c>. The servers do it themselves, since only one
/// program may use their data. Both steps answer with a sentence, or refuse.
/// </summary>
/// <param name="Ask">Says what it is about: somebody may have typed another number than the one that was meant.</param>
/// <param name="Act">Does it, and says what has happened.</param>
internal sealed record OperatorCommand(
    Func<DevelopmentServer, string, string> Ask,
    Func<DevelopmentServer, string, string> Act
)
{
    /// <summary>By the switch of the program.</summary>
    public static readonly IReadOnlyDictionary<string, OperatorCommand> All = new Dictionary<string, OperatorCommand>
    {
        ["--remove"] = new(Removal.Ask, Removal.Remove),
        ["--let-in"] = new(LetIn.Ask, LetIn.Act),
        ["--season"] = new(Season.Ask, Season.Begin),
    };
}
