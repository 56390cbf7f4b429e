namespace Hexmarch.Servers;

/// <summary>The latest lines of each chat topic, and how far each player has read.</summary>
public sealed class ChatLog(Database database)
{
    private const int KeptLines = 100;

    public static string FriendTopic(string player, string friend) =>
        $"friend:{Friendships.ConnectIdOf(player, friend)}";

    public static string PartyTopic(string partyName) => $"team:{partyName}";

    public void Add(string topic, string sender, string text) =>
        database.Transaction(() =>
        {
            database.Execute($"INSERT INTO chat_lines (topic, sender, text) VALUES ({topic}, {sender}, {text})");
            database.Execute(
                $"""
                DELETE FROM chat_lines WHERE topic = {topic} AND id <=
                    (SELECT id FROM chat_lines WHERE topic = {topic} ORDER BY id DESC LIMIT 1 OFFSET {KeptLines})
                """
            );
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

    public int CountUnread(string topic, string player) =>
        (int)
            database.Number(
                $"""
                SELECT COUNT(*) FROM chat_lines WHERE topic = {topic} AND sender <> {player} AND id >
                    COALESCE((SELECT line FROM chat_reads WHERE topic = {topic} AND account = {player}), 0)
                """
            );

    public void Forget(string topic) =>
        database.Transaction(() =>
        {
            database.Execute($"DELETE FROM chat_lines WHERE topic = {topic}");
            database.Execute($"DELETE FROM chat_reads WHERE topic = {topic}");
        });
}
