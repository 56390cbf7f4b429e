/*
 * Stores chat in two tables that share a topic string: chat_lines has the text, and chat_reads has
 * the id of the last line that a player has read. Unread lines are those of other senders with a
 * higher id, so the count relies on ids that grow with each new line. Adding a line also trims its
 * topic.
 */
namespace Hexmarch.Servers;

/// <summary>The latest lines of each chat topic, and how far each player has read.</summary>
public sealed class ChatLog(Database database)
{
    private const int KeptLines = 100;

    /// <summary>
    /// The ids are put in ordinal order, so players 7 and 12 get "friend:12_7" whichever of them
    /// asks.
    /// </summary>
    public static string FriendTopic(string player, string friend) =>
        $"friend:{Friendships.ConnectIdOf(player, friend)}";

    public static string PartyTopic(string partyName) => $"team:{partyName}";

    public void Add(string topic, string sender, string text) =>
        database.Transaction(() =>
        {
            database.Execute($"INSERT INTO chat_lines (topic, sender, text) VALUES ({topic}, {sender}, {text})");
            // LIMIT -1 sets no limit and OFFSET skips the newest 100, so the 101st line pushes out
            // the oldest.
            database.Execute(
                $"""
                DELETE FROM chat_lines WHERE id IN
                    (SELECT id FROM chat_lines WHERE topic = {topic} ORDER BY id DESC LIMIT -1 OFFSET {KeptLines})
                """
            );
        });

    /// <summary>In the order in which they were written.</summary>
    public List<(string Sender, string Text)> Read(string topic) =>
        database.Query(
            $"SELECT sender, text FROM chat_lines WHERE topic = {topic} ORDER BY id",
            row => ($"{row.Number("sender")}", row.Text("text"))
        );

    /// <summary>
    /// An empty topic stores 0, as MAX still yields one row. The last WHERE spares a write when
    /// nothing new was read.
    /// </summary>
    public void MarkRead(string topic, string player) =>
        database.Execute(
            $"""
            INSERT INTO chat_reads
            SELECT {topic}, {player}, COALESCE(MAX(id), 0) FROM chat_lines WHERE topic = {topic}
            ON CONFLICT DO UPDATE SET line = excluded.line WHERE line <> excluded.line
            """
        );

    /// <summary>
    /// The query gives one row per topic, even without lines, so the first element exists.
    /// </summary>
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

    /// <summary>
    /// Lines and read marks go in one transaction, so neither stays behind without the other.
    /// </summary>
    public void Forget(params IEnumerable<string> topics) =>
        database.Transaction(() =>
        {
            var list = Json.List(topics.Select(topic => (Json)topic));
            database.Execute($"DELETE FROM chat_lines WHERE topic IN (SELECT value FROM json_each({list}))");
            database.Execute($"DELETE FROM chat_reads WHERE topic IN (SELECT value FROM json_each({list}))");
        });
}
