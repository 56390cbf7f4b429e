namespace Hexmarch.Servers;

/// <summary>One value per player on each named board: best times, best scores and trophies.</summary>
public sealed class Leaderboards(Database database, TimeProvider time)
{
    public const string TrophyTotal = "trophy_total";
    public const string TrophyMapPrefix = "trophy_map_";
    public const string TrophyCharacterPrefix = "trophy_char_";
    public const string CampaignPrefix = "challenge-";
    public const string LastSeasonPrefix = "last-season:";

    /// <summary>Keeps the value when it beats the player's earlier one.</summary>
    public void Submit(string board, Account player, long value, bool lowestFirst) =>
        database.Execute(
            $"""
            INSERT INTO scores VALUES ({board}, {player.Id}, {value}, {(
                lowestFirst ? value : -value
            )}, {time.GetUtcNow().UtcTicks})
            ON CONFLICT DO UPDATE SET value = excluded.value, sort_key = excluded.sort_key, ticks = excluded.ticks
            WHERE excluded.sort_key < sort_key
            """
        );

    /// <summary>Adds to a count, which never falls below 0. Among equals, whoever had it first leads.</summary>
    public void Add(string board, Account player, int delta)
    {
        var value = Math.Max(0, ValueOf(board, player) + delta);
        database.Execute(
            $"""
            INSERT INTO scores VALUES ({board}, {player.Id}, {value}, {-value}, {time.GetUtcNow().UtcTicks})
            ON CONFLICT DO UPDATE SET value = excluded.value, sort_key = excluded.sort_key, ticks = excluded.ticks
            WHERE excluded.value <> value
            """
        );
    }

    public void Clear(string board) => database.Execute($"DELETE FROM scores WHERE board = {board}");

    public bool HasBegun(string season) =>
        database.Number($"SELECT COUNT(*) FROM seasons WHERE name = {season} COLLATE NOCASE") > 0;

    /// <summary>
    /// The campaign's boards become last season's, and start empty. The season before is forgotten. A name that has begun a season
    /// changes nothing: whoever asks for it again has not seen the first answer.
    /// </summary>
    public void BeginSeason(string name) =>
        database.Transaction(() =>
        {
            if (HasBegun(name))
                return;
            database.Execute($"INSERT INTO seasons VALUES ({name})");
            database.Execute($"DELETE FROM scores WHERE board LIKE {LastSeasonPrefix + "%"}");
            database.Execute(
                $"UPDATE scores SET board = {LastSeasonPrefix} || board WHERE board LIKE {CampaignPrefix + "%"}"
            );
        });

    public long ValueOf(string board, Account? player) =>
        database.Number($"SELECT value FROM scores WHERE board = {board} AND account = {player?.Id}");

    /// <summary>The player's values on those boards where there is one.</summary>
    public Dictionary<string, long> ValuesOf(IEnumerable<string> boards, Account? player) =>
        database
            .Query(
                $"""
                SELECT board, value FROM scores
                WHERE account = {player?.Id} AND board IN (SELECT value FROM json_each({Json.List(
                    boards.Select(board => (Json)board)
                )}))
                """,
                row => (Board: row.Text("board"), Value: row.Number("value"))
            )
            .ToDictionary(score => score.Board, score => score.Value);

    /// <summary>A part of the board, the leader first. The whole one may have every player there is.</summary>
    public List<Entry> Ranking(string board, int start, int limit) =>
        database.Query(
            $"""
            SELECT {start} + ROW_NUMBER() OVER (ORDER BY sort_key, ticks) AS rank, value, players.*
            FROM (
              SELECT * FROM scores WHERE board = {board} ORDER BY sort_key, ticks LIMIT {limit} OFFSET {start}
            ) JOIN players ON id = account
            ORDER BY rank
            """,
            row => new Entry(row.Number("rank"), row.Number("value"), Account.Read(row))
        );

    /// <summary>Both are 0 for a player who is not on the board.</summary>
    public (long Rank, long Value) Standing(string board, Account player) =>
        database
            .Query(
                $"""
                SELECT value, (
                  SELECT COUNT(*) + 1 FROM scores
                  WHERE board = own.board AND (sort_key, ticks) < (own.sort_key, own.ticks)
                ) AS rank
                FROM scores AS own WHERE board = {board} AND account = {player.Id}
                """,
                row => (row.Number("rank"), row.Number("value"))
            )
            .FirstOrDefault();

    /// <summary>The player's values on the boards that are named the prefix and a number, by that number.</summary>
    public IEnumerable<(int Id, long Value)> Numbered(string prefix, Account player)
    {
        var scores = database.Query(
            $"SELECT board, value FROM scores WHERE account = {player.Id} ORDER BY board",
            row => (Board: row.Text("board"), Value: row.Number("value"))
        );
        foreach (var (board, value) in scores)
        {
            if (board.StartsWith(prefix, StringComparison.Ordinal) && int.TryParse(board[prefix.Length..], out var id))
                yield return (id, value);
        }
    }

    public sealed record Entry(long Rank, long Value, Account Player);
}
