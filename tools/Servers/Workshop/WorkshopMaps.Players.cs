namespace Hexmarch.Servers;

// What players do with maps and their authors.
public sealed partial class WorkshopMaps
{
    private const int KeptReports = 50;

    /// <summary>Of the questions that the client asks about a map. The others are about its difficulty and ideas.</summary>
    private const string LikingQuestion = "喜欢";

    public void Mark(WorkshopMap map, Account player, params MapMark[] marks)
    {
        foreach (var mark in marks)
            Mark(map, player, mark, detail: "");
    }

    /// <summary>Keeps only how the player likes the map, from 1 to 5 stars.</summary>
    public void Rate(WorkshopMap map, Account player, Json answers)
    {
        var liking = answers.FirstOrDefault(answer => answer["key"].Text == LikingQuestion, Json.Missing);
        var stars = liking["value"].Int is >= 1 and <= 5 and var given ? $"{given}" : "";
        Mark(map, player, MapMark.Feedback, stars);
    }

    public void Unmark(WorkshopMap map, Account player, MapMark mark) =>
        database.Execute($"DELETE FROM map_marks WHERE map = {map.No} AND kind = {mark} AND account = {player.Id}");

    public void CountStart(WorkshopMap map, Account player)
    {
        database.Execute($"UPDATE maps SET starts = starts + 1 WHERE no = {map.No}");
        Mark(map, player, MapMark.Played, MapMark.PlayedCurrent);
    }

    /// <summary>The report of the start may have been lost, and there must not be more winners than players.</summary>
    public void CountWin(WorkshopMap map, Account player) =>
        Mark(map, player, MapMark.Played, MapMark.PlayedCurrent, MapMark.Won, MapMark.WonCurrent);

    /// <summary>Keeps the latest of a map.</summary>
    public void AddReport(WorkshopMap map, string room, Json meta)
    {
        database.Execute(
            $"""
            INSERT INTO map_reports (map, room, meta, time)
            SELECT {map.No}, {room}, {meta}, {time.Seconds()}
            WHERE NOT EXISTS (SELECT * FROM map_reports WHERE map = {map.No} AND room = {room} AND meta = {meta})
            """
        );
        database.Execute(
            $"""
            DELETE FROM map_reports WHERE id IN
                (SELECT id FROM map_reports WHERE map = {map.No} ORDER BY id DESC LIMIT -1 OFFSET {KeptReports})
            """
        );
    }

    /// <summary>The latest battle reports, the newest first.</summary>
    public List<Json> Reports(WorkshopMap map) =>
        database.Query(
            $"SELECT * FROM map_reports WHERE map = {map.No} ORDER BY id DESC",
            row =>
            {
                // A map can have 50 large ones.
                var record = Json.Object().With("room", row.Text("room")).With("meta", Json.Unread(row.Text("meta")));
                return Json.Object().With("record", record).With("create_time", DateText.Of(row.Number("time")));
            }
        );

    public void Follow(Account player, Account author) =>
        database.Execute($"INSERT OR IGNORE INTO follows VALUES ({player.Id}, {author.Id})");

    public void Unfollow(Account player, Account author) =>
        database.Execute($"DELETE FROM follows WHERE account = {player.Id} AND author = {author.Id}");

    /// <summary>A page of them, the latest first. One program could follow all players there are.</summary>
    public List<Account> FollowedBy(Account player, int page, int size) =>
        database.Query(
            $"""
            SELECT players.* FROM (
              SELECT author, rowid AS place FROM follows WHERE account = {player.Id}
              ORDER BY place DESC LIMIT {size} OFFSET {(page - 1L) * size}
            ) JOIN players ON id = author
            ORDER BY place DESC
            """,
            Account.Read
        );

    public bool Follows(Account? player, string author) =>
        database.Number($"SELECT COUNT(*) FROM follows WHERE account = {player?.Id} AND author = {author}") > 0;

    private void Mark(WorkshopMap map, Account player, MapMark mark, string detail)
    {
        // A mark that is only replaced would stay in the totals.
        Unmark(map, player, mark);
        database.Execute($"INSERT INTO map_marks VALUES ({map.No}, {mark}, {player.Id}, {detail})");
    }
}
