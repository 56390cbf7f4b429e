namespace Hexmarch.Servers;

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
              {query.ByPopularity} * (SELECT COUNT(*) FROM map_marks
                                      WHERE map = no AND kind IN ({MapMark.Like}, {MapMark.Collect}, {MapMark.Played})) DESC,
              id DESC
            LIMIT {query.Size} OFFSET {(query.Page - 1L) * query.Size}
            """,
            WorkshopMap.Read
        );
        return maps.ConvertAll(map => ToRecord(map, query.Viewer));
    }

    /// <summary>Of the questions that the client asks about a map. The others are about its difficulty and ideas.</summary>
    private const string LikingQuestion = "喜欢";

    /// <summary>The map record of the client, with what this viewer has done with the map.</summary>
    public Json ToRecord(WorkshopMap map, Account? viewer)
    {
        var marks = database
            .Query(
                $"SELECT kind, account FROM map_marks WHERE map = {map.No}",
                row => (Kind: Enum.Parse<MapMark>(row.Text("kind")), Account: row.Text("account"))
            )
            .ToLookup(mark => mark.Kind, mark => mark.Account);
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
            .With("like_number", marks[MapMark.Like].Count())
            .With("collect_number", marks[MapMark.Collect].Count())
            .With("battle_number", marks[MapMark.Played].Count())
            .With("battle_success_number", marks[MapMark.Won].Count())
            .With("current_battle_number", marks[MapMark.PlayedCurrent].Count())
            .With("current_battle_success_number", marks[MapMark.WonCurrent].Count())
            .With("score", leaderboards.ValueOf(map.Leaderboard, viewer))
            .With("like", marks[MapMark.Like].Contains(viewer?.Id))
            .With("collect", marks[MapMark.Collect].Contains(viewer?.Id))
            .With("feedback", marks[MapMark.Feedback].Contains(viewer?.Id))
            .With("rating", RatingOf(map))
            .With("follow", Follows(viewer, map.Owner));
    }

    /// <summary>How players like the map on average, from 1 to 5 stars; 0 before anybody has said so.</summary>
    private double RatingOf(WorkshopMap map)
    {
        var stars = database
            .Query(
                $"SELECT detail FROM map_marks WHERE map = {map.No} AND kind = {MapMark.Feedback}",
                row => Json.TryParse(row.Text("detail"), out var answers) ? StarsIn(answers) : 0
            )
            .Where(given => given is >= 1 and <= 5)
            .ToList();
        return stars.Count == 0 ? 0 : Math.Round(stars.Average(), 1);

        static int StarsIn(Json answers) =>
            answers.FirstOrDefault(answer => answer["key"].Text == LikingQuestion, Json.Missing)["value"].Int;
    }
}
