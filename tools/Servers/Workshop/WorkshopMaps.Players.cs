namespace Hexmarch.Servers;

// What players do with maps and their authors.
public sealed partial class WorkshopMaps
{
    private const int KeptReports = 50;

    /// <summary>Of the questions that the client asks about a map. The others are about its difficulty and ideas.</summary>
    private const string LikingQuestion = "喜欢";

    public void Mark(WorkshopMap map, Account player, MapMark mark, string detail = "")
    {
        // A mark that is only replaced would stay in the totals.
        Unmark(map, player, mark);
        database.Execute($"INSERT INTO map_marks VALUES ({map.No}, {mark}, {player.Id}, {detail})");
    }

    /// <summary>Keeps only how the player likes the map, from 1 to 5 stars.</summary>
    public void Rate(WorkshopMap map, Account player, Json answers)
    {
        var liking = answers.FirstOrDefault(answer => answer["key"].Text == LikingQuestion, Json.Missing);
        Mark(map, player, MapMark.Feedback, liking["value"].Int is >= 1 and <= 5 and var stars ? $"{stars}" : "");
    }

    public void Unmark(WorkshopMap map, Account player, MapMark mark) =>
        database.Execute($"DELETE FROM map_marks WHERE map = {map.No} AND kind = {mark} AND account = {player.Id}");

    public void CountStart(WorkshopMap map, Account player)
    {
        database.Execute($"UPDATE maps SET starts = starts + 1 WHERE no = {map.No}");
        MarkPlayed(map, player);
    }

    public void CountWin(WorkshopMap map, Account player)
    {
        // The report of the start may have been lost, and there must not be more winners than players.
        MarkPlayed(map, player);
        Mark(map, player, MapMark.Won);
        Mark(map, player, MapMark.WonCurrent);
    }

    public void AddReport(WorkshopMap map, string room, Json meta)
    {
        database.Execute(
            $"INSERT OR IGNORE INTO map_reports (map, room, meta, time) VALUES ({map.No}, {room}, {meta}, {time.Seconds()})"
        );
        database.Execute(
            $"""
            DELETE FROM map_reports WHERE map = {map.No} AND id <=
                (SELECT id FROM map_reports WHERE map = {map.No} ORDER BY id DESC LIMIT 1 OFFSET {KeptReports})
            """
        );
    }

    /// <summary>The latest battle reports, the newest first.</summary>
    public List<Json> Reports(WorkshopMap map) =>
        database.Query(
            $"SELECT * FROM map_reports WHERE map = {map.No} ORDER BY id DESC LIMIT {KeptReports}",
            row =>
            {
                var record = Json.Object().With("room", row.Text("room")).With("meta", row.Document("meta"));
                return Json.Object().With("record", record).With("create_time", DateText.Of(row.Number("time")));
            }
        );

    public void Follow(Account player, Account author) =>
        database.Execute($"INSERT OR IGNORE INTO follows VALUES ({player.Id}, {author.Id})");

    public void Unfollow(Account player, Account author) =>
        database.Execute($"DELETE FROM follows WHERE account = {player.Id} AND author = {author.Id}");

    public List<Account> FollowedBy(Account player) =>
        database.Query(
            $"SELECT players.* FROM follows JOIN players ON id = author WHERE account = {player.Id} ORDER BY follows.rowid DESC",
            Account.Read
        );

    public bool Follows(Account? player, string author) =>
        database.Number($"SELECT COUNT(*) FROM follows WHERE account = {player?.Id} AND author = {author}") > 0;

    private void MarkPlayed(WorkshopMap map, Account player)
    {
        Mark(map, player, MapMark.Played);
        Mark(map, player, MapMark.PlayedCurrent);
    }
}
