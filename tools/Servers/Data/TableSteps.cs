namespace Hexmarch.Servers;

/// <summary>
/// How the tables came to be what they are. The database knows how many of these steps it has taken (<c>PRAGMA user_version</c>), and takes
/// the others when it is opened. So a step that was released is never edited or taken away, also not <c>schema.sql</c>:
/// a change of the tables is one more step at the end.
/// </summary>
internal static class TableSteps
{
    public static readonly string[] All =
    [
        FirstTables(),
        // Ids are random since then, so they no longer tell who came first. Which device may change a profile is kept in memory.
        """
            ALTER TABLE accounts ADD COLUMN number INTEGER NOT NULL DEFAULT 0;
            UPDATE accounts SET number = id;
            CREATE INDEX accounts_by_age ON accounts (number);
            DROP TABLE profile_devices;
            DELETE FROM tokens WHERE kind = 'LoginCode';
            ALTER TABLE tokens DROP COLUMN expires;
            """,
        // The version with which a map's leaderboard was last cleared.
        "ALTER TABLE maps ADD COLUMN ranked_since INTEGER NOT NULL DEFAULT 0",
        // An index kept each report a second time, and was most of a year's file.
        """
            CREATE TABLE reports (
                id INTEGER PRIMARY KEY,
                map TEXT NOT NULL REFERENCES maps (no) ON DELETE CASCADE,
                room TEXT NOT NULL,
                meta TEXT NOT NULL,
                time INTEGER NOT NULL
            );
            INSERT INTO reports SELECT * FROM map_reports;
            DROP TABLE map_reports;
            ALTER TABLE reports RENAME TO map_reports;
            CREATE INDEX map_reports_of_room ON map_reports (map, room);
            """,
    ];

    private static string FirstTables()
    {
        using var schema = new StreamReader(typeof(TableSteps).Assembly.GetManifestResourceStream("schema.sql")!);
        return schema.ReadToEnd();
    }
}
