namespace Hexmarch.Servers;

// What players do with maps and their authors.
public sealed partial class WorkshopMaps
{
    private const int KeptReports = 50;

    /// <summary>Of the questions that the client asks about a map. The others are about its difficulty and ideas.</summary>
    private const string LikingQuestion = "喜欢";

    /// <summary>The detail of a mark that only its player sees.</summary>
    private const string Uncounted = "-";

    /// <summary>
    /// One program can make many guests, and the numbers of a map are for good. So only three new players of an address count for
    /// a map on one day.
    /// </summary>
    private readonly AddressCounts _voices = new(time, seconds: 24 * 3600, most: 3);

    public void Mark(WorkshopMap map, Account player, string address, params MapMark[] marks) =>
        Mark(map, player, address, marks, detail: "");

    /// <summary>Keeps only how the player likes the map, from 1 to 5 stars.</summary>
    public void Rate(WorkshopMap map, Account player, string address, Json answers)
    {
        var liking = answers.FirstOrDefault(answer => answer["key"].Text == LikingQuestion, Json.Missing);
        var stars = liking["value"].Int is >= 1 and <= 5 and var given ? $"{given}" : "";
        Mark(map, player, address, [MapMark.Feedback], stars);
    }

    /// <summary>A player without any other mark gives the voice back, and gets it again with the next one.</summary>
    public void Unmark(WorkshopMap map, Account player, string address, MapMark mark)
    {
        var hadVoice = HasVoice(map, player);
        Remove(map, player, mark);
        if (hadVoice && !HasVoice(map, player))
            _voices.TakeBack($"{address} {map.No}");
    }

    public void CountStart(WorkshopMap map, Account player, string address)
    {
        database.Execute($"UPDATE maps SET starts = starts + 1 WHERE no = {map.No}");
        Mark(map, player, address, MapMark.Played, MapMark.PlayedCurrent);
    }

    /// <summary>The report of the start may have been lost, and there must not be more winners than players.</summary>
    public void CountWin(WorkshopMap map, Account player, string address) =>
        Mark(map, player, address, MapMark.Played, MapMark.PlayedCurrent, MapMark.Won, MapMark.WonCurrent);

    /// <summary>
    /// When there are too many, the address with the most loses its oldest, so that nobody can push out the others' reports.
    /// </summary>
    public void AddReport(WorkshopMap map, string room, Json meta, string address)
    {
        var added = database.Execute(
            $"INSERT OR IGNORE INTO map_reports (map, room, meta, time) VALUES ({map.No}, {room}, {meta}, {time.Seconds()})"
        );
        if (added == 0)
            return;
        database.Execute($"INSERT INTO map_report_addresses VALUES (last_insert_rowid(), {address})");
        var reports = database.Query(
            $"""
            SELECT id, COALESCE(address, '') AS address
            FROM map_reports LEFT JOIN map_report_addresses ON report = id
            WHERE map = {map.No} ORDER BY id
            """,
            row => (Id: row.Number("id"), Address: row.Text("address"))
        );
        if (reports.Count <= KeptReports)
            return;
        var loser = reports.LargestOfTheLargestUser(report => report.Address, _ => 1).Id;
        database.Execute($"DELETE FROM map_reports WHERE id = {loser}");
    }

    /// <summary>The latest battle reports, the newest first; see <see cref="LargestUser.ShownTogether"/>.</summary>
    public List<Json> Reports(WorkshopMap map) =>
        database.Query(
            $"""
            SELECT map_reports.* FROM map_reports LEFT JOIN map_report_addresses ON report = id WHERE map = {map.No}
            ORDER BY
                (ROW_NUMBER() OVER (PARTITION BY COALESCE(address, id) ORDER BY id DESC) - 1) / {LargestUser.ShownTogether},
                id DESC
            LIMIT {KeptReports}
            """,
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

    private void Mark(WorkshopMap map, Account player, string address, MapMark[] marks, string detail)
    {
        var counts = HasVoice(map, player) || _voices.TryCount($"{address} {map.No}");
        foreach (var mark in marks)
        {
            // A mark that is only replaced would stay in the totals.
            Remove(map, player, mark);
            database.Execute(
                $"INSERT INTO map_marks VALUES ({map.No}, {mark}, {player.Id}, {(counts ? detail : Uncounted)})"
            );
        }
    }

    private void Remove(WorkshopMap map, Account player, MapMark mark) =>
        database.Execute($"DELETE FROM map_marks WHERE map = {map.No} AND kind = {mark} AND account = {player.Id}");

    private bool HasVoice(WorkshopMap map, Account player) =>
        database.Number(
            $"SELECT COUNT(*) FROM map_marks WHERE map = {map.No} AND account = {player.Id} AND detail <> {Uncounted}"
        ) > 0;
}
