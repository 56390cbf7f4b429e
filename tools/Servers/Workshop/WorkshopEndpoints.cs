/*
 * Turns the game's workshop requests into calls to the map, account and friendship stores. Map
 * registers three groups of routes: for authors changing their maps, for players using published
 * ones, and for authors and those who follow them. The handlers read their input through the
 * helpers at the end, which refuse or shorten what is too long. What adds a map, mark, report or
 * follow first takes its share of the address's disk allowance; edits and removals take none.
 */
namespace Hexmarch.Servers;

using System.Text;

/// <summary>Publishing, finding and rating maps, and following their authors.</summary>
internal static class WorkshopEndpoints
{
    private const string Root = "/workshop/map/custom";
    /// <summary>
    /// The handlers read the number with call.Route("no"), so the name in braces must stay the same
    /// as there.
    /// </summary>
    private const string OneMap = Root + "/{no}";

    private const int DefaultPageSize = 100;
    private const int LargestPage = 200;

    /// <summary>The game filters by two. Each is compared with those of every map.</summary>
    private const int MostTagsOfAFilter = 10;

    // A page of maps must stay small enough for every visitor. The data of our largest maps has 1 KB with 70 values.
    private const int LongestDescription = 2000;
    /// <summary>
    /// 8,192 characters of the data's JSON text, whereas LargestReport is compared with UTF-8
    /// bytes.
    /// </summary>
    private const int LongestData = 8 << 10;
    private const int MostValues = 1000;
    /// <summary>
    /// Characters of the whole list as JSON text, so quotes, commas and brackets count too.
    /// </summary>
    private const int LongestTags = 2000;

    /// <summary>
    /// The game knows twelve. Whoever looks for maps with a tag has those of all maps read, and everybody waits for the database
    /// meanwhile.
    /// </summary>
    private const int MostTags = 100;
    /// <summary>
    /// Characters. It bounds the type, the classes and the app version, and also the name of each
    /// side in CheckSides.
    /// </summary>
    private const int LongestKind = 100;

    /// <summary>The id of a local room names all addresses of its host.</summary>
    private const int LongestRoomId = 1000;

    /// <summary>Bytes. A map keeps 50 of them, and whoever looks at it gets all.</summary>
    private const int LargestReport = 16 << 10;
    private const int MostValuesOfAReport = 2000;

    /// <summary>What a map takes on the disk beside its files.</summary>
    private const int KilobytesOfAMap = 40;

    public static void Map(BackendRoutes api, DevelopmentServer server)
    {
        MapAuthoring(api, server);
        MapPlaying(api, server);
        MapAuthors(api, server);
    }

    /// <summary>
    /// A map is created unpublished, and confirm publishes it. The other routes change or delete it
    /// whether it is published or not.
    /// </summary>
    private static void MapAuthoring(BackendRoutes api, DevelopmentServer server)
    {
        var maps = server.Maps;
        api.Player(
            $"POST {Root}",
            (call, player) =>
            {
                // Besides counting, this deletes up to 20 of the author's unpublished maps that
                // are more than a day old, which can make the room. It comes first, so that an
                // author with too many maps is refused before the address is charged.
                maps.RequireRoomForAnother(player);
                Keep(call, server, KilobytesOfAMap);
                // A new map has no tags so far, so a body without a list of tags gives it an empty
                // one.
                var map = maps.Create(
                    player.Id,
                    ReadKind(call, "type"),
                    ReadKind(call, "classes"),
                    ReadVersion(call, Json.List())
                );
                return Json.Object().With("map_no", map.No);
            }
        );
        // Publish refuses with map_file_missing while no file is stored for the map's version, so
        // the file must be uploaded before this call.
        Edit($"POST {OneMap}/confirm", (_, map) => maps.Publish(map));
        // Begins a new version: an uploaded file that was waiting becomes the present one, and the
        // marks for the current version start again. The leaderboard is cleared only when the body
        // asks for it.
        Edit(
            $"POST {OneMap}",
            (call, map) => maps.Update(map, ReadVersion(call, map.Version.Tags), call.Body["resetLeaderboard"].Flag)
        );
        // The copy keeps the present tags, because Describe writes title, description and tags
        // together. Data, file and version stay as they are.
        Edit(
            $"POST {OneMap}/base",
            (call, map) =>
                maps.Describe(map, map.Version with { Title = TitleOf(call), Description = DescriptionOf(call) })
        );
        Edit($"DELETE {OneMap}", (_, map) => maps.Delete(map));
        api.Open(
            $"POST {OneMap}/super",
            call =>
            {
                // Open hands over no player, so the session cookie tells who it is. This route
                // does not go through Edit either and has to call OwnedBy itself.
                var player = api.PlayerOf(call.Http.Request.Cookies[AccountEndpoints.SessionCookie]);
                var map = maps.OwnedBy(player, call.Route("no"));
                maps.Describe(map, map.Version with { Tags = ReadTags(call, map.Version.Tags) });
                return true;
            }
        );

        // Registers a change for the map's owner alone. The map is read anew for each request, and
        // OwnedBy refuses an unknown number or another player's map before the edit reads the
        // body.
        void Edit(string route, Action<Call, WorkshopMap> edit) =>
            api.Change(route, (call, player) => edit(call, maps.OwnedBy(player, call.Route("no"))));
    }

    /// <summary>
    /// These routes find published maps only, so even an owner cannot list, mark or play an
    /// unpublished one through them.
    /// </summary>
    private static void MapPlaying(BackendRoutes api, DevelopmentServer server)
    {
        var maps = server.Maps;
        api.Browse($"GET {Root}/list", (call, player) => ListResult(maps.List(ReadQuery(call, player))));
        api.Change($"PUT {OneMap}/like", (call, player) => Toggle(call, player, MapMark.Like));
        api.Change($"PUT {OneMap}/collect", (call, player) => Toggle(call, player, MapMark.Collect));
        api.Change(
            $"POST {OneMap}/feedback",
            (call, player) =>
            {
                // The map is looked up before Keep, so a request for an unknown map or for the
                // player's own takes nothing from the allowance.
                var map = ForeignMap(call, player);
                Keep(call, server);
                // An answer without a star from 1 to 5 still marks the map as rated by this
                // player, but does not count in its average.
                maps.Rate(map, player, call.Body["answer"]);
            }
        );
        // Answers with the map's battle reports, not with its record from the list.
        api.Browse($"GET {OneMap}", (call, _) => ListResult(maps.Reports(MapOf(call))));
        api.Change(
            $"PUT {OneMap}/record",
            (call, player) =>
            {
                var map = MapOf(call);
                // Any other event passes through: nothing is stored and nothing refused.
                switch (call.Text("event"))
                {
                    case "open" or "start":
                        // Unlike Keep, this does not refuse. With the allowance used up, the start
                        // is not counted, but the request still succeeds.
                        if (server.Spent.Take(Limits.Disk, call.Address))
                            maps.CountStart(map, player);
                        break;
                    case "end":
                        var meta = call.Body["meta"].IsObject ? call.Body["meta"] : throw Refusal.Invalid("meta");
                        var text = meta.ToString();
                        var size = Encoding.UTF8.GetByteCount(text);
                        // The size is compared first, so values are counted only in texts of at
                        // most 16,384 bytes.
                        if (size > LargestReport || Json.CountValues(text) > MostValuesOfAReport)
                            throw Refusal.Invalid("meta");
                        CheckSides(meta, "meta");
                        // Whole kilobytes and one more: a report of 300 bytes takes 1, one of
                        // 5,000 takes 5 and the largest takes 17.
                        Keep(call, server, 1 + (size >> 10));
                        // A report with the same room and content as a kept one is not added
                        // again, so a repeated request does no harm to the list.
                        maps.AddReport(map, Limited(call.Text("room"), LongestRoomId, "room"), meta);
                        break;
                }
            }
        );

        WorkshopMap MapOf(Call call) => maps.Published(call.Route("no"));

        // Nobody can like or rate a map of their own. MapOf throws for an unknown map, so the
        // pattern only gives the result a name.
        WorkshopMap ForeignMap(Call call, Account player) =>
            MapOf(call) is { } map && map.Owner != player.Id ? map : throw new Refusal("own_map");

        // Owners may collect their own maps but not like them. Undoing checks no owner and takes
        // nothing from the allowance, and without a mark it changes nothing.
        void Toggle(Call call, Account player, MapMark mark)
        {
            if (IsDo(call))
            {
                var map = mark == MapMark.Like ? ForeignMap(call, player) : MapOf(call);
                Keep(call, server);
                maps.Mark(map, player, mark);
            }
            else
            {
                maps.Unmark(MapOf(call), player, mark);
            }
        }
    }

    private static void MapAuthors(BackendRoutes api, DevelopmentServer server)
    {
        var (maps, friendships) = (server.Maps, server.Friendships);
        api.Browse(
            "GET /workshop/user/{id}",
            (call, player) =>
            {
                // The text counts as an id first and as a name only when no account has that id.
                // The reply to a name has "players" in place of "list" and the author's sums.
                if (server.Accounts.Find(call.Route("id")) is not { } author)
                    return FindByName(call.Route("id"), player);
                // Without a size the query takes MapQuery's default, int.MaxValue, so the sums
                // below cover all the author's published maps and not just a page.
                var list = maps.List(new(player) { Owner = author.Id });
                return ListResult(list)
                    .With("user", friendships.Describe(player, author))
                    .With("collect", list.Sum(map => map["collect_number"].Int))
                    .With("like", list.Sum(map => map["like_number"].Int))
                    .With("follow", maps.Follows(player, author.Id));
            }
        );
        api.PlayerAlone(
            "GET /workshop/follow/list",
            (call, player) =>
            {
                // Page and size apply to the followed authors alone. Friends, applicants and those
                // asked are fetched without them for each page.
                var authors = maps.FollowedBy(player, PageOf(call), SizeOf(call));
                return ListResult(authors.Select(author => author.ToOtherUser()))
                    .With("friends", Json.List(friendships.DescribeFriends(player, friendships.FriendsOf(player.Id))))
                    .With(
                        "applications",
                        Json.List(friendships.Applicants(player.Id).Select(sender => sender.ToOtherUser()))
                    )
                    .With("asked", Json.List(friendships.AskedBy(player.Id).Select(asked => asked.ToOtherUser())))
                    .With("partyUnread", CountUnreadPartyLines(player));
            }
        );
        api.Change(
            "PUT /workshop/follow/{id}",
            (call, player) =>
            {
                if (IsDo(call))
                {
                    Keep(call, server);
                    maps.Follow(player, AuthorOf(call));
                }
                else
                {
                    maps.Unfollow(player, AuthorOf(call));
                }
            }
        );

        // Players look for one another by name too, and several may have the same.
        Json FindByName(string name, Account player)
        {
            var players = server.Accounts.FindByName(name, player.Id);
            return players.Count == 0
                ? throw Refusal.NotFound()
                : Json.Object()
                    .With("players", Json.List(players.Select(other => friendships.Describe(player, other))));
        }

        int CountUnreadPartyLines(Account player) =>
            server.Presence.PartyOf(player.Id) is { } party
                ? server.ChatLog.CountUnread(ChatLog.PartyTopic(party.Name), player.Id)
                : 0;

        Account AuthorOf(Call call) => server.Accounts.Find(call.Route("id")) ?? throw Refusal.NotFound();
    }

    /// <summary>Refuses what the player's address has no more room for on the disk.</summary>
    private static void Keep(Call call, DevelopmentServer server, int kilobytes = 1)
    {
        // Accounts behind one address share its allowance. Call this before storing anything,
        // since it leaves the handler by throwing.
        if (!server.Spent.Take(Limits.Disk, call.Address, kilobytes))
            throw Refusal.NoRoomLeft();
    }

    /// <summary>Nobody curates this workshop, so every named list holds all maps and only the order differs.</summary>
    private static MapQuery ReadQuery(Call call, Account player)
    {
        // A tag is given by repeating the parameter: ?tags=a&tags=b asks for maps that have both.
        List<string> tags = [.. call.Http.Request.Query["tags"].OfType<string>()];
        if (tags.Count > MostTagsOfAFilter)
            throw Refusal.Invalid("tags");
        // An empty text means no filter to WorkshopMaps.List, so "all" classes become one. A
        // list_type other than the three named here leaves the order to the "hot" flag.
        return new(player)
        {
            Classes = call.Query("classes") is "all" ? "" : call.Query("classes"),
            Type = call.Query("type"),
            Keyword = call.Query("keyword"),
            Owner = call.QueryFlag("my") ? player.Id : "",
            Tags = tags,
            OnlyCollected = call.QueryFlag("collect"),
            OnlyFollowed = call.QueryFlag("follow"),
            ByPopularity =
                call.QueryFlag("hot") || call.Query("list_type") is "popular" or "high_quality" or "featured",
            Page = PageOf(call),
            Size = SizeOf(call),
        };
    }

    /// <summary>
    /// Used for new maps and for updates. Unfit data, tags or app version refuse the whole request,
    /// while a long description is only cut.
    /// </summary>
    private static MapVersion ReadVersion(Call call, Json tagsSoFar)
    {
        var data = call.Body["data"];
        var text = data.ToString();
        if (!data.IsObject || text.Length > LongestData || Json.CountValues(text) > MostValues)
            throw Refusal.Invalid("data");
        CheckSides(data, "data");
        var tags = ReadTags(call, tagsSoFar);
        return new(TitleOf(call), DescriptionOf(call), data, tags, ReadKind(call, "app_version"));
    }

    /// <summary>The games of all who look at the document show something for each side.</summary>
    private static void CheckSides(Json document, string name)
    {
        // Too many sides, or one name that is too long, refuse the whole document. The parameter
        // is the body's field that the refusal names, not a side's name.
        var sides = document["playerList"];
        if (sides.Count > MapArchive.MaxSeats || sides.Any(side => side["user"]["name"].Text.Length > LongestKind))
            throw Refusal.Invalid(name);
    }

    /// <summary>A word that the game chooses, not the player.</summary>
    private static string ReadKind(Call call, string name) => Limited(call.Text(name), LongestKind, name);

    private static string Limited(string text, int longest, string name) =>
        text.Length <= longest ? text : throw Refusal.Invalid(name);

    private static string TitleOf(Call call) => ForeignText.Clean(call.Text("title"), ForeignText.LongestTitle);

    /// <summary>
    /// Cuts instead of refusing: of 2,500 characters the first 2,000 are kept.
    /// </summary>
    private static string DescriptionOf(Call call)
    {
        var text = call.Text("desc");
        return text.Length > LongestDescription ? text[..LongestDescription] : text;
    }

    /// <summary>
    /// Anything but a list leaves the tags as they were. An empty list is a list and removes them
    /// all.
    /// </summary>
    private static Json ReadTags(Call call, Json tagsSoFar)
    {
        var tags = call.Body["tags"];
        if (tags.Count > MostTags || tags.ToString().Length > LongestTags)
            throw Refusal.Invalid("tags");
        return tags.IsList ? tags : tagsSoFar;
    }

    /// <summary>
    /// A misspelt action is refused, so it can't pass for an undo and remove something.
    /// </summary>
    private static bool IsDo(Call call) =>
        call.Text("action") switch
        {
            "do" => true,
            "undo" => false,
            _ => throw Refusal.Invalid("action"),
        };

    /// <summary>
    /// Pages count from 1. The number may be as high as int.MaxValue because the queries work out
    /// their offset in long.
    /// </summary>
    private static int PageOf(Call call) => call.QueryNumber("page", fallback: 1, min: 1, max: int.MaxValue);

    private static int SizeOf(Call call) => call.QueryNumber("size", DefaultPageSize, min: 1, max: LargestPage);

    private static Json ListResult(IEnumerable<Json> list) => Json.Object().With("list", Json.List(list));
}
