namespace Hexmarch.Servers;

/// <summary>What the menus ask for besides accounts and maps: notices, gift codes and reports.</summary>
internal static class MenuEndpoints
{
    public static void Map(BackendRoutes api, DevelopmentServer server)
    {
        var settings = server.Options.Settings;
        MapNotices(api, "/announcement", "content", settings.Announcements);
        MapNotices(api, "/campaign", "description", settings.Campaigns);
        api.Player("GET /wxmini/config", (_, _) => Json.Object());
        api.Player(
            "POST /workshop/redemption_code/{code}/valid",
            (call, player) => Redeem(server, player, call.Text("code"))
        );

        // Reports and workshop events are accepted and not kept.
        api.Player("POST /analytics/{kind}", (_, _) => Json.Object());
        api.Player("POST /economy/report", (_, _) => Json.Object());
        api.Player("GET /workshop/event/{kind}/{key}", (_, _) => Json.List());
    }

    private static void MapNotices(
        BackendRoutes api,
        string root,
        string contentKey,
        IReadOnlyList<ServerSettings.Notice> notices
    )
    {
        var list = Json.List(
            notices.Select(
                (notice, index) =>
                    Json.Object().With("id", index + 1).With("title", notice.Title).With(contentKey, notice.Content)
            )
        );
        api.Open($"GET {root}/list", _ => list);
        api.Open(
            $"GET {root}/{{id}}",
            call => list.FirstOrDefault(notice => notice["id"].Text == call.Route("id")) ?? throw Refusal.NotFound()
        );
    }

    /// <summary>
    /// A code is used when the player's profile says that its rewards are there. Until then the same player gets the same
    /// answer, however many answers were lost.
    /// </summary>
    private static Json Redeem(DevelopmentServer server, Account player, string code)
    {
        var (known, rewards) = server.Options.Settings.GiftCodes.FirstOrDefault(gift => IsThis(gift.Key));
        if (known is null)
            throw Refusal.NotFound();
        if (server.Accounts.GetUserData(player)["giftCodes"].Any(used => IsThis(used.Text)))
            throw new Refusal("received");
        return Json.List(
            rewards.Select(reward =>
                Json.Object().With("type", reward.Type).With("key", reward.Key).With("value", reward.Value)
            )
        );

        bool IsThis(string other) => other.Equals(code, StringComparison.OrdinalIgnoreCase);
    }
}
