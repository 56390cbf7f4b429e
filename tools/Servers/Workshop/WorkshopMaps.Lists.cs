/*
 * Selects published maps and builds the JSON records that the client shows. List filters, orders
 * and pages in SQL, then hands the rows to ToRecords. That gathers totals, the viewer's own marks,
 * authors, follows and scores for all the maps at once, and the private ToRecord puts each record
 * together from them. The maps keep their order throughout, so the order of the SQL reaches the
 * client.
 */
namespace Hexmarch.Servers;

using System.Globalization;

// Maps as the client lists them.
public sealed partial class WorkshopMaps
{
    public List<Json> List(MapQuery query)
    {
        var viewer = query.Viewer.Id;
        // The tag filter takes the wanted tags and removes those that the map has; a map passes
        // when none is left. With a and b wanted, a map with a and c leaves b and is dropped.
        var tags = Json.List(query.Tags.Select(tag => (Json)tag));
        // The inner query finds just the ids of the page, and the join then fetches whole rows for
        // these alone. A join promises no order, so the outer query sorts again. Unless the order
        // is by popularity, that column is NULL for all maps and the higher id, the newer map,
        // comes first. Page 3 with size 100 skips 200; 1L makes the product a long, which a high
        // page number would overflow as an int.
        var maps = database.Query(
            $"""
            SELECT maps.* FROM (
              SELECT
                id AS found,
                CASE WHEN {query.ByPopularity} THEN (
                  SELECT TOTAL(marks) FROM map_totals
                  WHERE map = no AND kind IN ({MapMark.Like}, {MapMark.Collect}, {MapMark.Played})
                ) END AS popularity
              FROM maps
              WHERE published
                AND {query.Classes} IN ('', classes)
                AND {query.Type} IN ('', type)
                AND {query.Owner} IN ('', CAST(owner AS TEXT))
                AND ({query.Keyword} IN ('', no) OR instr(lower(title), lower({query.Keyword})))
                AND ({query.Tags.Count} = 0 OR NOT EXISTS (
                  SELECT value FROM json_each({tags}) EXCEPT SELECT CAST(value AS TEXT) FROM json_each(maps.tags)
                ))
                AND (NOT {query.OnlyCollected} OR no IN (SELECT map FROM map_marks WHERE account = {viewer} AND kind = {MapMark.Collect}))
                AND (NOT {query.OnlyFollowed} OR owner IN (SELECT author FROM follows WHERE account = {viewer}))
              ORDER BY popularity DESC, found DESC
              LIMIT {query.Size} OFFSET {(query.Page - 1L) * query.Size}
            ) JOIN maps ON id = found
            ORDER BY popularity DESC, id DESC
            """,
            WorkshopMap.Read
        );
        return ToRecords(maps, query.Viewer);
    }

    /// <summary>
    /// Without a viewer no mark or follow matches, so the record says that nothing was liked,
    /// collected, rated or followed.
    /// </summary>
    public Json ToRecord(WorkshopMap map, Account? viewer) => ToRecords([map], viewer).Single();

    /// <summary>
    /// The map records of the client, with what this viewer has done with the maps. Each question is asked for the whole page: for
    /// every map alone, all others would wait ten times as long.
    /// </summary>
    private List<Json> ToRecords(List<WorkshopMap> maps, Account? viewer)
    {
        var numbers = Json.List(maps.Select(map => (Json)map.No));
        // A map can have several rows of one kind, one for each detail. A lookup gives an empty
        // sequence for a map without rows, so its counts become 0.
        var totals = database
            .Query(
                $"SELECT * FROM map_totals WHERE map IN (SELECT value FROM json_each({numbers}))",
                row =>
                    (
                        Map: row.Text("map"),
                        Mark: new MarkTotal(
                            Enum.Parse<MapMark>(row.Text("kind")),
                            row.Text("detail"),
                            row.Number("marks")
                        )
                    )
            )
            .ToLookup(total => total.Map, total => total.Mark);
        // Holds only the three kinds that a record tells of the viewer. Another one passed to
        // hasOwn would be false until it is added to this query.
        var own = database
            .Query(
                $"""
                SELECT map, kind FROM map_marks
                WHERE map IN (SELECT value FROM json_each({numbers})) AND account = {viewer?.Id}
                  AND kind IN ({MapMark.Like}, {MapMark.Collect}, {MapMark.Feedback})
                """,
                row => (row.Text("map"), Enum.Parse<MapMark>(row.Text("kind")))
            )
            .ToHashSet();
        var authors = accounts.FindAll(maps.Select(map => map.Owner));
        var followed = database
            .Query(
                $"""
                SELECT author FROM follows
                WHERE account = {viewer?.Id} AND author IN (SELECT owner FROM maps WHERE no IN (SELECT value FROM json_each({numbers})))
                """,
                row => row.Text()
            )
            .ToHashSet();
        // A map on whose board the viewer has no value gets the score 0 below.
        var scores = leaderboards.ValuesOf(maps.Select(map => map.Leaderboard), viewer);
        return maps.ConvertAll(map =>
            ToRecord(
                    map,
                    authors[map.Owner],
                    [.. totals[map.No]],
                    kind => own.Contains((map.No, kind)),
                    scores.GetValueOrDefault(map.Leaderboard)
                )
                .With("follow", followed.Contains(map.Owner))
        );
    }

    private static Json ToRecord(
        WorkshopMap map,
        Account author,
        List<MarkTotal> totals,
        Predicate<MapMark> hasOwn,
        long score
    )
    {
        // start_number rises with each counted start, whereas battle_number counts each player
        // once, however often they play. The two "current" numbers begin again when the author
        // updates the map.
        return Json.Object()
            .With("id", map.Id)
            .With("map_no", map.No)
            .With("name", map.Version.Title)
            .With("title", map.Version.Title)
            .With("desc", map.Version.Description)
            .With("type", map.Type)
            .With("classes", map.Classes)
            .With("data", map.Version.Data)
            .With("tags", map.Version.Tags)
            .With("app_version", map.Version.AppVersion)
            .With("user", author.ToOtherUser())
            .With("create_time", DateText.Of(map.CreateTime))
            .With("update_time", DateText.Of(map.UpdateTime))
            .With("version_time", DateText.Of(map.VersionTime))
            .With("start_number", map.Starts)
            .With("like_number", Count(MapMark.Like))
            .With("collect_number", Count(MapMark.Collect))
            .With("battle_number", Count(MapMark.Played))
            .With("battle_success_number", Count(MapMark.Won))
            .With("current_battle_number", Count(MapMark.PlayedCurrent))
            .With("current_battle_success_number", Count(MapMark.WonCurrent))
            .With("score", score)
            .With("like", hasOwn(MapMark.Like))
            .With("collect", hasOwn(MapMark.Collect))
            .With("feedback", hasOwn(MapMark.Feedback))
            .With("rating", RatingOf(totals));

        long Count(MapMark kind) => totals.Where(total => total.Kind == kind).Sum(total => total.Marks);
    }

    /// <summary>How players like the map on average, from 1 to 5 stars; 0 before anybody has said so.</summary>
    private static double RatingOf(List<MarkTotal> totals)
    {
        // Feedback without a star has another detail and is left out here, so it neither lowers
        // the average nor counts as a vote.
        var given = totals.FindAll(total => total is { Kind: MapMark.Feedback, Detail: [>= '1' and <= '5'] });
        var votes = given.Sum(total => total.Marks);
        var stars = given.Sum(total => total.Marks * int.Parse(total.Detail, CultureInfo.InvariantCulture));
        // Three votes of 5 stars and one of 2 make 17 / 4 = 4.25. The cast keeps the fraction, and
        // Math.Round takes a half to the even digit, which gives 4.2. Without votes the division
        // is not reached.
        return votes == 0 ? 0 : Math.Round((double)stars / votes, 1);
    }

    /// <summary>
    /// A row of map_totals: how many marks of this kind have this detail. For feedback the detail
    /// is the star as a digit, or empty; other kinds have it empty.
    /// </summary>
    private readonly record struct MarkTotal(MapMark Kind, string Detail, long Marks);
}
