namespace Hexmarch.Servers;

/// <summary>The latest lines of each chat topic, and how far each player has read.</summary>
public sealed class ChatLog(Database database)
{
    private const int KeptLines = 100;

    public static string FriendTopic(string player, string friend) =>
        $"friend:{Friendships.ConnectIdOf(player, friend)}";

    public static string PartyTopic(string partyName) => $"team:{partyName}";

    /// <summary>
    /// When there are too many, the address with the most loses its oldest, so that nobody can push out what others have written to
    /// everybody.
    /// </summary>
    /// <param name="address">From where the line comes. Null between friends and in a party, where the oldest line goes.</param>
    public void Add(string topic, string sender, string text, string? address = null) =>
        database.Transaction(() =>
        {
            database.Execute($"INSERT INTO chat_lines (topic, sender, text) VALUES ({topic}, {sender}, {text})");
            if (address is not null)
                database.Execute($"INSERT INTO chat_line_addresses VALUES (last_insert_rowid(), {address})");
            var lines = database.Query(
                $"""
                SELECT id, COALESCE(address, '') AS address
                FROM chat_lines LEFT JOIN chat_line_addresses ON line = id
                WHERE topic = {topic} ORDER BY id
                """,
                row => (Id: row.Number("id"), Address: row.Text("address"))
            );
            if (lines.Count <= KeptLines)
                return;
            var loser = lines.LargestOfTheLargestUser(line => line.Address, _ => 1).Id;
            database.Execute($"DELETE FROM chat_lines WHERE id = {loser}");
        });

    /// <summary>In the order in which they were written.</summary>
    public List<(string Sender, string Text)> Read(string topic) =>
        database.Query(
            $"SELECT sender, text FROM chat_lines WHERE topic = {topic} ORDER BY id",
            row => ($"{row.Number("sender")}", row.Text("text"))
        );

    public void MarkRead(string topic, string player) =>
        database.Execute(
            $"""
            INSERT INTO chat_reads
            SELECT {topic}, {player}, COALESCE(MAX(id), 0) FROM chat_lines WHERE topic = {topic}
            ON CONFLICT DO UPDATE SET line = excluded.line WHERE line <> excluded.line
            """
        );

    public int CountUnread(string topic, string player) => CountUnread([topic], player)[0];

    /// <summary>For each topic, in their order. The menu asks for those of all friends.</summary>
    public List<int> CountUnread(IEnumerable<string> topics, string player) =>
        database.Query(
            $"""
            SELECT (
              SELECT COUNT(*) FROM chat_lines WHERE topic = value AND sender <> {player} AND id >
                  COALESCE((SELECT line FROM chat_reads WHERE topic = value AND account = {player}), 0)
            ) FROM json_each({Json.List(topics.Select(topic => (Json)topic))}) ORDER BY key
            """,
            row => (int)row.Number()
        );

    public void Forget(params IEnumerable<string> topics) =>
        database.Transaction(() =>
        {
            var list = Json.List(topics.Select(topic => (Json)topic));
            database.Execute($"DELETE FROM chat_lines WHERE topic IN (SELECT value FROM json_each({list}))");
            database.Execute($"DELETE FROM chat_reads WHERE topic IN (SELECT value FROM json_each({list}))");
        });
}
