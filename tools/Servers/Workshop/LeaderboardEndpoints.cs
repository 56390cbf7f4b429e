namespace Hexmarch.Servers;

using Game.Defines;

/// <summary>
/// Leaderboards and trophies. A reported win is the only way onto a map's board; only a room host awards trophies.
/// </summary>
internal static class LeaderboardEndpoints
{
    public const int MostRows = 100;

    public static void Map(BackendRoutes api, DevelopmentServer server)
    {
        var boards = server.Leaderboards;
        var campaign = ContentFiles.ReadTable<ChallengeMap>(server.Options.ContentFolder, "OnlineData", "mapChallenge");
        var endlessMaps = ContentFiles.ReadTable<EndlessMap>(server.Options.ContentFolder, "OnlineData", "mapEndless");

        api.Change(
            "PUT /workshop/map/{category}/{no}/event",
            (call, player) =>
            {
                switch (call.Route("category"))
                {
                    case "custom":
                        ReportWorkshopPlay(server, call, player);
                        break;
                    case "challenge" when campaign.Find(map => $"{map.Id}" == call.Route("no")) is { } map:
                        SubmitWin(boards, call, player, Leaderboards.CampaignPrefix + map.Id, lowestFirst: true);
                        break;
                    case "endless" when endlessMaps.Find(map => $"{map.Id}" == call.Route("no")) is { } map:
                        ReportEndlessPlay(boards, call, player, map);
                        break;
                    default:
                        throw Refusal.NotFound();
                }
            }
        );

        api.PlayerAlone(
            "GET /workshop/leaderboard/{key}/rank",
            (call, player) =>
            {
                var board = call.Route("key");
                var start = call.QueryNumber("start", fallback: 0, min: 0, max: int.MaxValue);
                var limit = call.QueryNumber("limit", MostRows, min: 1, max: MostRows);
                var rows = Json.List(boards.Ranking(board, start, limit).Select(ToRow));
                return Json.Object().With("list", rows).With("self", Standing(boards, board, player));
            }
        );

        api.Player(
            "GET /workshop/trophy/all",
            (_, player) =>
                Json.Object()
                    .With("total", Standing(boards, Leaderboards.TrophyTotal, player))
                    .With("maps", Trophies(boards.Numbered(Leaderboards.TrophyMapPrefix, player), "map_id"))
                    .With(
                        "characters",
                        Trophies(boards.Numbered(Leaderboards.TrophyCharacterPrefix, player), "character_id")
                    )
        );
    }

    private static void ReportWorkshopPlay(DevelopmentServer server, Call call, Account player)
    {
        var map = server.Maps.Published(call.Route("no"));
        // Nobody is told that a play is no longer counted.
        if (server.Spent.Take(Limits.Disk, call.Address))
        {
            if (call.Text("event") == "battle")
                server.Maps.CountStart(map, player);
            if (IsWin(call))
                server.Maps.CountWin(map, player);
        }
        // Whoever still plays a version from before the board was cleared has won another game than the others on it.
        var version = call.Body["meta"]["version"].Long;
        if (version == 0 || version >= map.RankedSince)
            SubmitWin(server.Leaderboards, call, player, map.Leaderboard, lowestFirst: map.Type != "defend");
    }

    private static void ReportEndlessPlay(Leaderboards boards, Call call, Account player, EndlessMap map)
    {
        var canBeWon = map.EndType != "score";
        SubmitWin(boards, call, player, $"endless-{map.Id}", lowestFirst: canBeWon);
        if (IsWin(call) && canBeWon)
        {
            var difficulty = call.Body["meta"]["difficulty"].Int;
            boards.Submit($"endless-{map.Id}-difficulty", player, difficulty, lowestFirst: false);
        }
    }

    /// <summary>A win without a value is left out: a time of 0 would lead its board for ever.</summary>
    private static void SubmitWin(Leaderboards boards, Call call, Account player, string board, bool lowestFirst)
    {
        if (IsWin(call) && call.Body["meta"]["value"].Int is > 0 and var value)
            boards.Submit(board, player, value, lowestFirst);
    }

    private static bool IsWin(Call call) => call.Text("event") == "battle_success";

    private static Json ToRow(Leaderboards.Entry entry)
    {
        var player = entry.Player;
        var user = Json.Object()
            .With("id", player.Id)
            .With("nick_name", player.NickName)
            .With("title", player.Title)
            .With("country", player.Country)
            .With("avatar", player.Avatar);
        return Json.Object().With("value", entry.Value).With("rank", entry.Rank).With("user", user);
    }

    private static Json Standing(Leaderboards boards, string board, Account player)
    {
        var (rank, value) = boards.Standing(board, player);
        return Json.Object().With("rank", rank).With("value", value);
    }

    private static Json Trophies(IEnumerable<(int Id, long Value)> counts, string idKey) =>
        Json.List(counts.Select(count => Json.Object().With(idKey, count.Id).With("value", count.Value)));
}
