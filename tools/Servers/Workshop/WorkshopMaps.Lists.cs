namespace Hexmarch.Servers;

using System.Globalization;

// Maps as the client lists them.
public sealed partial class WorkshopMaps
{
    public List<Json> List(MapQuery query)
    {
        var viewer = query.Viewer.Id;
        var tags = Json.List(query.Tags.Select(tag => (Json)tag));
        var maps = database.Query(
            $"""
            SELECT * FROM maps
            WHERE published
              AND {query.Classes} IN ('', classes)
              AND {query.Type} IN ('', type)
              AND {query.Owner} IN ('', CAST(owner AS TEXT))
              AND ({query.Keyword} IN ('', no) OR instr(lower(title), lower({query.Keyword})))
              AND NOT EXISTS (SELECT value FROM json_each({tags}) EXCEPT SELECT CAST(value AS TEXT) FROM json_each(maps.tags))
              AND (NOT {query.OnlyCollected} OR no IN (SELECT map FROM map_marks WHERE account = {viewer} AND kind = {MapMark.Collect}))
              AND (NOT {query.OnlyFollowed} OR owner IN (SELECT author FROM follows WHERE account = {viewer}))
            ORDER BY
              {query.ByPopularity} * (SELECT TOTAL(marks) FROM map_totals
                                      WHERE map = no AND kind IN ({MapMark.Like}, {MapMark.Collect}, {MapMark.Played})) DESC,
              id DESC
            LIMIT {query.Size} OFFSET {(query.Page - 1L) * query.Size}
            """,
            WorkshopMap.Read
        );
        return maps.ConvertAll(map => ToRecord(map, query.Viewer));
    }

    /// <summary>The map record of the client, with what this viewer has done with the map.</summary>
    public Json ToRecord(WorkshopMap map, Account? viewer)
    {
        var totals = database.Query(
            $"SELECT kind, detail, marks FROM map_totals WHERE map = {map.No}",
            row => new MarkTotal(Enum.Parse<MapMark>(row.Text("kind")), row.Text("detail"), row.Number("marks"))
        );
        var own = database.Query(
            $"""
            SELECT kind FROM map_marks
            WHERE map = {map.No} AND kind IN ({MapMark.Like}, {MapMark.Collect}, {MapMark.Feedback}) AND account = {viewer?.Id}
            """,
            row => Enum.Parse<MapMark>(row.Text("kind"))
        );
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
            .With("user", accounts.Find(map.Owner)!.ToOtherUser())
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
            .With("score", leaderboards.ValueOf(map.Leaderboard, viewer))
            .With("like", own.Contains(MapMark.Like))
            .With("collect", own.Contains(MapMark.Collect))
            .With("feedback", own.Contains(MapMark.Feedback))
            .With("rating", RatingOf(totals))
            .With("follow", Follows(viewer, map.Owner));

        long Count(MapMark kind) => totals.Where(total => total.Kind == kind).Sum(total => total.Marks);
    }

    /// <summary>How players like the map on average, from 1 to 5 stars; 0 before anybody has said so.</summary>
    private static double RatingOf(List<MarkTotal> totals)
    {
        var given = totals.FindAll(total => total is { Kind: MapMark.Feedback, Detail.Length: > 0 });
        var votes = given.Sum(total => total.Marks);
        var stars = given.Sum(total => total.Marks * int.Parse(total.Detail, CultureInfo.InvariantCulture));
        return votes == 0 ? 0 : Math.Round((double)stars / votes, 1);
    }

    private readonly record struct MarkTotal(MapMark Kind, string Detail, long Marks);
}
