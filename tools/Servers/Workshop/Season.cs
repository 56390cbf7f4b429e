namespace Hexmarch.Servers;

/// <summary>The campaign's boards start empty, and players can still look at the former ones (<c>./serve --season NAME</c>).</summary>
internal static class Season
{
    public static string Ask(DevelopmentServer server, string name)
    {
        if (server.Leaderboards.HasBegun(name))
            throw new Refusal($"the season {name} has begun before");
        return $"The campaign's boards become last season's and start empty. Last season's are lost. Begin the season {name}?";
    }

    public static string Begin(DevelopmentServer server, string name)
    {
        server.Leaderboards.BeginSeason(name);
        PlatformLog.Info($"[Servers] the season {name} begins");
        return $"The season {name} has begun.";
    }
}
