namespace Hexmarch.Tests;

using Hexmarch.Servers;
using Kiv.Ashwyrm;
using Microsoft.Data.Sqlite;

/// <summary>
/// What becomes of a club's data in a year. "OlderFolders" has what released servers have left, as <c>sqlite3 servers.db .dump</c> writes it,
/// without the game's own maps: Ann has published a map there, and Bob has played it.
/// </summary>
public sealed class DataFolderTests : BackendTest
{
    private const string Ann = "100001",
        Bob = "100002",
        MapNo = "10203040";

    private static readonly byte[] MapFile = Archives.Of(("note", "Ford"));

    [Theory]
    [InlineData("1.0", MapNo)]
    [InlineData("1.3", $"{MapNo}-1798650693")]
    public void TheFolderOfAReleasedVersionComesOverWhole(string version, string mapFile)
    {
        StartOn(version, mapFile);
        for (var start = 1; start <= 2; start++)
        {
            Assert.Equal(Ann, LogIn("0123456789abcdef0123456789abcdef"));
            AssertJson("{'gold':{'1':500}}", Await(Auth.GetFullUserData)["result"]);
            var map = Server.Maps.Published(MapNo);
            Assert.Equal(MapFile, Server.Maps.ReadFile(map));
            Assert.Single(Server.Maps.Reports(map));
            var listed = Server.Maps.ToRecord(map, viewer: null);
            Assert.Equal(("Ford", 4, 1), (listed["title"].Text, listed["rating"].Int, listed["like_number"].Int));
            Assert.Equal([Bob], Server.Friendships.FriendsOf(Ann).Select(friend => friend.Id));
            Assert.Single(Server.ChatLog.Read($"friend:{Ann}_{Bob}"));
            Assert.Equal([Ann, Bob], Ranking(Leaderboards.TrophyTotal));
            Assert.Equal([Ann], Ranking("challenge-1"));
            Restart();
        }

        IEnumerable<string> Ranking(string board) =>
            Server.Leaderboards.Ranking(board, start: 0, limit: 10).Select(entry => entry.Player.Id);
    }

    /// <summary>Before there were totals, a feedback held all answers. Some were kept and not counted.</summary>
    [Fact]
    public void TheMarksOfAnOlderDataFolderStillCount()
    {
        string[] answers =
        [
            "[{'key':'创意','value':2},{'key':'喜欢','value':4}]",
            "[{'key':'喜欢','value':5}]",
            "[{'key':'喜欢','value':99}]",
            "['喜欢',7]",
            "'none'",
            "-",
        ];
        var marks = answers.Select(
            (answer, index) =>
                $"""
                    INSERT INTO accounts (id, platform, nick_name) VALUES ({200000 + index}, 'guest', 'player');
                    INSERT INTO map_marks VALUES ('{MapNo}', 'Feedback', {200000 + index}, '{answer.Replace(
                        '\'',
                        '"'
                    )}');
                    INSERT INTO map_marks VALUES ('{MapNo}', 'Like', {200000 + index}, '');
                    """
        );
        StartOn("1.0", MapNo, $"DELETE FROM map_marks; {string.Concat(marks)} DELETE FROM map_totals");

        var map = Server.Maps.ToRecord(Server.Maps.Published(MapNo), viewer: null);
        Assert.Equal((4.5, 6), (map["rating"].Number, map["like_number"].Int));
    }

    [Fact]
    public void EachDayHasACopyOfTheDatabaseThatWorksWhenItIsPutBack()
    {
        var ann = LogIn("ann");
        Server.Copies.Tick();
        var bob = LogIn("bob");
        Server.Copies.Tick();
        for (var day = 1; day < 7; day++)
            NextDay();
        var files = Copies();
        Assert.Equal(7, files.Length);

        Server.Dispose();
        File.Copy(files[0], Folder.At("servers/servers.db"), overwrite: true);
        Restart();
        Assert.Equal(ann, LogIn("ann"));
        Assert.Null(Server.Accounts.Find(bob));

        NextDay();
        Assert.Equal(files[1..], Copies()[..^1]);
        // Nor does a clock that was wrong cost the copies.
        Time.Shift -= TimeSpan.FromDays(100);
        Server.Copies.Tick();
        Assert.Equal(7, Copies().Length);
        Assert.True(string.CompareOrdinal(Copies()[0], files[0]) < 0);

        void NextDay()
        {
            Time.Shift += TimeSpan.FromDays(1);
            Server.Copies.Tick();
        }

        string[] Copies() => [.. Directory.GetFiles(Folder.At("servers/backup")).Order()];
    }

    [Fact]
    public void ACopyThatIsPutBackFindsTheFilesOfItsMaps()
    {
        StartOn("1.3", $"{MapNo}-1798650693");
        var copy = Assert.Single(Directory.GetFiles(Folder.At("servers/backup")));
        Server.Maps.Delete(Server.Maps.Find(MapNo)!);
        for (var day = 1; day < 7; day++)
            NextDay();

        Server.Dispose();
        var today = Folder.At("today.db");
        File.Move(Folder.At("servers/servers.db"), today);
        File.Copy(copy, Folder.At("servers/servers.db"));
        Restart();
        Assert.Equal(MapFile, Server.Maps.ReadFile(Server.Maps.Published(MapNo)));

        Server.Dispose();
        File.Move(today, Folder.At("servers/servers.db"), overwrite: true);
        Restart();
        for (var day = 0; day < 3; day++)
            NextDay();
        Assert.False(File.Exists(Folder.At($"servers/store/map/{MapNo}-1798650693")));

        void NextDay()
        {
            Time.Shift += TimeSpan.FromDays(1);
            Server.Copies.Tick();
            // Each upload deletes what is no longer needed.
            Server.Maps.Receive("101", [1]);
        }
    }

    /// <summary>Somebody may have moved a damaged one away, to let the others play until it is repaired.</summary>
    [Fact]
    public void AStartWithoutTheDatabaseCostsNobodyAMap()
    {
        StartOn("1.3", $"{MapNo}-1798650693");
        Server.Dispose();
        var database = Folder.At("servers/servers.db");
        File.Move(database, database + ".away");
        File.SetLastWriteTimeUtc(Folder.At($"servers/store/map/{MapNo}-1798650693"), new(2026, 1, 1));
        Restart();
        Server.Dispose();
        File.Move(database + ".away", database, overwrite: true);
        Restart();
        Assert.Equal(MapFile, Server.Maps.ReadFile(Server.Maps.Published(MapNo)));
    }

    private void StartOn(string version, string mapFile, string changes = "")
    {
        Server.Dispose();
        var folder = Folder.At("servers");
        Directory.Delete(folder, recursive: true);
        Directory.CreateDirectory(Path.Combine(folder, "store", "map"));
        File.WriteAllBytes(Path.Combine(folder, "store", "map", mapFile), MapFile);
        var dump = File.ReadAllText(Path.Combine(Places.Root, "tests", "Backend", "OlderFolders", $"{version}.sql"));
        using (var database = new SqliteConnection($"Data Source={folder}/servers.db;Pooling=False"))
        {
            database.Open();
            using var command = new SqliteCommand(dump + changes, database);
            command.ExecuteNonQuery();
        }
        Restart();
    }
}
