namespace Hexmarch.Servers;

/// <summary>
/// A new player code for somebody who has lost the former one and every computer that knew it (<c>./serve --let-in NAME</c>).
/// </summary>
internal static class LetIn
{
    public static string Ask(DevelopmentServer server, string name) =>
        $"{Describe(Find(server, name))} gets a new player code. The former one ends when the new one is used. Let in?";

    public static string Act(DevelopmentServer server, string name)
    {
        var player = Find(server, name);
        PlatformLog.Info($"[Servers] {player} gets a new player code");
        return $"{player.NickName} logs in with {server.Accounts.IssueCode(player)}";
    }

    private static Account Find(DevelopmentServer server, string name)
    {
        var named = server.Accounts.FindByName(name, searcher: Accounts.SystemId);
        var players = server.Accounts.Find(name) is { Id: not Accounts.SystemId } known
            ? [known]
            : named.FindAll(player => player.NickName.Equals(name.Trim(), StringComparison.OrdinalIgnoreCase));
        return players switch
        {
            [var player] => player,
            [] => throw new Refusal($"there is no player called {name}"),
            var several => throw new Refusal(
                $"several players are called {name}. Give the number of the right one:\n{string.Join('\n', several.Select(Describe))}"
            ),
        };
    }

    private static string Describe(Account player) =>
        $"{player.NickName} (number {player.Id}, last here {DateText.Of(player.LastTime)})";
}
