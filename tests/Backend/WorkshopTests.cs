/*
 * Follows maps made by players from the client's calls down to the stored files and database rows,
 * along with their lists, marks and leaderboards. A map gets its number from CustomCreate, then a
 * file from Upload, and goes public with CustomConfirm; Publish does the three in that order. A
 * later upload waits beside the public file until the owner calls CustomUpdate. Calls act for
 * whoever logged in last, so a LogIn in the middle of a test changes who owns, sees or may do
 * things. Time.Shift moves the clock by which former files expire, and some tests reach past the
 * client to Server.Maps or Server.Storage.
 */
namespace Hexmarch.Tests;

using Hexmarch.Servers;
using Kiv;
using Kiv.Ashwyrm;

public sealed class WorkshopTests : BackendTest
{
    /// <summary>
    /// Seed 7 tells this data from the seed 8 that an update brings.
    /// </summary>
    private static readonly Json Data = J("{'seed':7,'playerList':[{'identity':1}]}");

    [Fact]
    public void AMapIsCreatedUploadedConfirmedListedDownloadedUpdatedAndDeleted()
    {
        var (first, second) = (Archives.MatchMap("101"), Archives.MatchMap("102"));
        var ann = LogIn("ann");
        var no = Fetch(done => Map.CustomCreate("Ford", "Wet", "battle", "stage", Data, J("[3]"), "1.0", done))[
            "map_no"
        ].Text;
        // A map without a file cannot be confirmed.
        Assert.Equal("map_file_missing", Refused(done => Map.CustomConfirm(no, done)));
        Assert.True(Upload(no, first));
        Assert.True(Answer<bool, string>(done => Manager.UploadMapThumb([1, 2, 3], no, done)).Value);
        // The file is there, but the map stays out of the lists until it is confirmed.
        Assert.Empty(List());
        Change(done => Map.CustomConfirm(no, done));

        // What follows must come from storage, and is seen by a player who does not own the map.
        Restart();
        LogIn("bob");
        var listed = Assert.Single(List());
        Assert.Equal(
            (no, "Ford", "Wet", ann),
            (listed["map_no"].Text, listed["name"].Text, listed["desc"].Text, listed["user"]["userId"].Text)
        );
        Assert.True(Data.SameAs(listed["data"]));
        Assert.Equal(first, Download(no));
        Assert.Equal(
            [1, 2, 3],
            Answer<bool, byte[]>(done => Manager.DownloadPNG(no, Aliyun.settings.MapThumbDir, done)).Detail
        );

        LogIn("ann");
        Assert.True(Upload(no, second));
        // The tags are null here, which keeps the stored "[3]", while title, data and app version
        // are replaced.
        Change(done => Map.CustomUpdate(no, "Ford II", "Dry", J("{'seed':8}"), null, "1.1", false, done));
        var updated = Assert.Single(List());
        Assert.Equal(
            ("Ford II", "1.1", 8, "[3]"),
            (
                updated["title"].Text,
                updated["app_version"].Text,
                updated["data"]["seed"].Int,
                updated["tags"].ToString()
            )
        );
        // The version time has to grow, because a download names the version it wants by it.
        Assert.True(VersionTime(updated) > VersionTime(listed));
        Assert.Equal(second, Download(no));
        // A room that was made before plays on the map that its host has.
        Assert.Equal(first, Download(no, listed));

        // Neither call makes a new version: title and tags change, but the version time stays that
        // of the update.
        Change(done => Map.CustomSave(no, "Ford III", "", done));
        Change(done => Map.UpdateMap(no, J("[4]"), done));
        var stored = Result<Json>(done => Manager.DBGet("user_map", no, done));
        Assert.Equal(
            ("Ford III", "[4]", VersionTime(updated)),
            (stored["title"].Text, stored["tags"].ToString(), VersionTime(stored))
        );

        Change(done => Map.CustomDelete(no, done));
        Assert.Empty(List());
        Assert.Null(Download(no));
        Errors.Expect("HTTP 404");
        // Deletion ends downloads of the latest file, but a version asked for by its time is still
        // served.
        Assert.Equal(second, Download(no, updated));
    }

    /// <summary>The game would store the newest file as the old version, and play old replays on it.</summary>
    [Fact]
    public void AVersionThatIsNoLongerKeptIsNotReplacedByAnotherOne()
    {
        LogIn("ann");
        var no = Publish("Ford");
        var first = List()[0];
        Assert.True(Upload(no, Archives.Of(("note", "second"))));
        Change(done => Map.CustomUpdate(no, "Ford", "", Data, null, "", false, done));
        // The former version stays available next to the new one for a day.
        Assert.NotNull(Download(no, first));

        Time.Shift = TimeSpan.FromHours(25);
        var third = Archives.Of(("note", "third"));
        // Receiving a file is also what clears out expired ones. After 25 hours the first version
        // goes, and asking for it must fail instead of giving the current file.
        Server.Maps.Receive(no, third);
        Assert.Null(Download(no, first));
        Errors.Expect("HTTP 404");
        Assert.NotNull(Download(no, List()[0]));

        // A version that waits for its author's update is kept as long as it takes.
        Time.Shift = TimeSpan.FromHours(50);
        // The third file was received at hour 25 and has now waited another 25 hours. An upload to
        // a different map starts the clearing, which must spare it.
        Server.Maps.Receive("101", third);
        Change(done => Map.CustomUpdate(no, "Ford", "", Data, null, "", false, done));
        Assert.Equal(third, Download(no));
    }

    [Fact]
    public void EveryMapOfTheGameHasATitle()
    {
        // Asks the server directly, as the signed-in player, for the battle maps. A title equal to
        // the map's number is taken to mean that no title was found.
        var viewer = Server.Accounts.Find(LogIn("ann"))!;
        var maps = Server.Maps.List(new(viewer) { Classes = "battle" });
        Assert.NotEmpty(maps);
        Assert.DoesNotContain(maps, map => map["title"].Text == map["map_no"].Text);
    }

    [Fact]
    public void FilesThatNoMapNeedsGoAfterADay()
    {
        LogIn("ann");
        var (kept, deleted) = (Publish("Ford"), Publish("Lake"));
        // Both maps go through the same steps, so the deletion alone explains the different counts
        // at the end.
        foreach (var no in (string[])[kept, deleted])
        {
            for (var upload = 0; upload < 3; upload++)
            {
                Assert.True(Upload(no, Archives.Of(("note", $"{upload}"))));
                Time.Shift += TimeSpan.FromSeconds(2);
            }
            Change(done => Map.CustomUpdate(no, "Ford", "", Data, null, "", false, done));
            Assert.True(Upload(no, Archives.Of(("note", "next"))));
        }
        Change(done => Map.CustomDelete(deleted, done));
        // Five each: one from Publish, three uploads, and the one still waiting. Within the day
        // nothing is removed, not even for the deleted map.
        Assert.Equal((5, 5), (FilesOf(kept).Count(), FilesOf(deleted).Count()));

        Time.Shift += TimeSpan.FromHours(25);
        // Each deletes only some, and the game's own maps have former files too.
        Server.Maps.Receive("101", Archives.Of(("note", "")));
        Server.Maps.Receive("101", Archives.Of(("note", "")));
        // The kept map needs two files, its public one and the waiting one. The deleted map needs
        // none.
        Assert.Equal((2, 0), (FilesOf(kept).Count(), FilesOf(deleted).Count()));
    }

    /// <summary>One address can leave ten thousand, and everybody's pages of the workshop would wait while all of them are deleted.</summary>
    [Fact]
    public void AnUploadDeletesOnlySomeOfTheFilesThatNoMapNeeds()
    {
        LogIn("ann");
        var no = Publish("Ford");
        for (var upload = 0; upload < 50; upload++)
        {
            Time.Shift += TimeSpan.FromSeconds(1);
            // Goes straight to the map store, where a single byte will do as a file.
            Server.Maps.Receive(no, [(byte)upload]);
        }

        Time.Shift += TimeSpan.FromHours(25);
        Server.Maps.Receive("101", [1]);
        // There were 51 files: the published one and fifty more. One upload must remove at least
        // one and at most 26.
        Assert.InRange(FilesOf(no).Count(), 25, 50);
        for (var upload = 2; upload < 5; upload++)
            Server.Maps.Receive("101", [(byte)upload]);
        // Three more uploads finish the work. The published file and the last one received, which
        // still waits, are left.
        Assert.Equal(2, FilesOf(no).Count());
    }

    /// <summary>Games keep a version for good, and whoever has another file than the others cannot play with them.</summary>
    [Fact]
    public void NobodyGetsAFileThatItsAuthorCanStillReplace()
    {
        LogIn("ann");
        var no = Fetch(done => Map.CustomCreate("Ford", "", "battle", "stage", Data, J("[]"), "1.0", done))[
            "map_no"
        ].Text;
        Assert.True(Upload(no, Archives.Of(("note", "draft"))));
        // Asks for the draft by its exact version, and gets nothing, since its author can still
        // replace it.
        Assert.Null(DownloadLatestFile());
        Assert.True(Upload(no, Archives.Of(("note", "first"))));
        Change(done => Map.CustomConfirm(no, done));
        Assert.Equal(Archives.Of(("note", "first")), DownloadLatestFile());

        Assert.True(Upload(no, Archives.Of(("note", "second"))));
        // The same holds for a public map: the new file stays hidden until the update, though its
        // version is known.
        Assert.Null(DownloadLatestFile());
        Errors.Expect("HTTP 404");
        Change(done => Map.CustomUpdate(no, "Ford", "", Data, null, "", false, done));
        Assert.Equal(Archives.Of(("note", "second")), DownloadLatestFile());

        byte[]? DownloadLatestFile()
        {
            // Stored names have the form number-version, such as "7-1000" for map 7, so the part
            // after the hyphen finds the newest file. This relies on a map number without a
            // hyphen.
            var version = FilesOf(no).Max(name => int.Parse(name.Split('-')[1]));
            return Download(no, Json.Object().With("version_time", $"{DateTools.GetDate(version):s}"));
        }
    }

    [Fact]
    public void AnUpdateThatIsCutOffLeavesTheOldMapAndCanBeRepeated()
    {
        LogIn("ann");
        var no = Publish("Ford");
        // The servers were killed while they wrote this one.
        Server.Storage.Write(ObjectStore.Maps, $"{no}-1000{SafeFile.Unfinished}", [1]);
        var (first, second) = (Download(no), Archives.Of(("note", "second")));
        Assert.True(Upload(no, second));
        // The exception leaves the transaction after the update was written, so the database has
        // to take it back.
        Assert.Throws<TimeoutException>(() =>
            Server.Database.Transaction(() =>
            {
                var map = Server.Maps.Published(no);
                Server.Maps.Update(map, map.Version, resetLeaderboard: false);
                throw new TimeoutException("the servers are killed");
            })
        );

        Assert.Equal(first, Download(no));
        // No new upload is made: the waiting file must have survived the failed update.
        Change(done => Map.CustomUpdate(no, "Ford", "", Data, null, "", false, done));
        Assert.Equal(second, Download(no));
    }

    /// <summary>Its file, and one that waits for the owner's update in a folder of its own.</summary>
    [Fact]
    public void TheFilesOfAnOlderDataFolderAreStillFound()
    {
        LogIn("ann");
        var no = Publish("Ford");
        var (file, map) = (Download(no)!, List()[0]);
        var pending = Archives.Of(("note", "pending"));
        // A freshly published map has one file, named with its version. The next lines rebuild the
        // older layout, with the public file under the bare number and the waiting one in
        // "pending".
        var name = Assert.Single(FilesOf(no));
        Server.Storage.Delete(ObjectStore.Maps, name);
        Server.Storage.Write(ObjectStore.Maps, no, file);
        Server.Storage.Write("pending", no, pending);
        // Belongs to no map, to see what becomes of such a file.
        Server.Storage.Write("pending", "deleted", pending);

        // The files are taken over when the servers start. The login outlasts the restart too,
        // since the owner's update below needs no new one.
        Restart();
        Assert.Equal(file, Download(no));
        // The version is found by its time as well, although the old name did not carry it.
        Assert.Equal(file, Download(no, map));
        // The file of the known map has left the folder, and the one without a map stays where it
        // is.
        Assert.Equal(["deleted"], Server.Storage.Names("pending"));
        Change(done => Map.CustomUpdate(no, "Ford", "", Data, null, "", false, done));
        Assert.Equal(pending, Download(no));
    }

    [Fact]
    public void OnlyItsOwnerChangesAMap()
    {
        LogIn("ann");
        var no = Publish("Ford");
        // Owners cannot like or rate their own map.
        Assert.Equal("own_map", Refused(done => Map.CustomLike(no, "do", done)));
        Assert.Equal("own_map", Refused(done => Map.Feedback(no, J("[]"), done)));
        var file = Download(no);
        LogIn("mallory");

        // File transfers report a refusal as false and log the HTTP status, while the calls below
        // give an error text.
        Assert.False(Upload(no, Archives.Of(("note", "defaced"))));
        Assert.False(Answer<bool, string>(done => Manager.UploadMapThumb([1], no, done)).Value);
        Errors.Expect("HTTP 403");
        // Each entry takes just the callback, so one assertion can run them all for the stranger.
        Action<Action<bool, string>>[] changes =
        [
            done => Map.CustomUpdate(no, "Mine", "", Data, null, "", true, done),
            done => Map.CustomSave(no, "Mine", "", done),
            done => Map.UpdateMap(no, J("[9]"), done),
            done => Map.CustomConfirm(no, done),
            done => Map.CustomDelete(no, done),
        ];

        Assert.All(changes, change => Assert.Equal("not_owner", Refused(change)));
        Assert.Equal(["Ford"], Titles(List()));

        // The owner's next version must not bring the stranger's file with it.
        LogIn("ann");
        // An update publishes a waiting file if there is one and otherwise keeps the current one.
        // Getting the same file back shows that nothing of the stranger's was waiting.
        Change(done => Map.CustomUpdate(no, "Ford", "", Data, null, "", false, done));
        Assert.Equal(file, Download(no));
    }

    [Theory]
    [InlineData("cut")]
    [InlineData("html")]
    [InlineData("bomb")]
    [InlineData("short entry")]
    [InlineData("climbing")]
    [InlineData("swollen")]
    [InlineData("many")]
    public void AnUnsoundUploadIsRefusedAndTheOldFileStays(string kind)
    {
        LogIn();
        var no = Publish("Ford");
        var file = Download(no);

        Assert.False(Upload(no, Archives.Unsound(kind)));
        // The update would publish the refused file if the server had kept it.
        Change(done => Map.CustomUpdate(no, "Ford", "", Data, null, "", false, done));

        Assert.Equal(file, Download(no));
        Errors.Expect("HTTP 400");
    }

    /// <summary>Every visitor downloads the lists, and shows their titles.</summary>
    [Fact]
    public void AMapWithTooMuchTextIsCutOrRefused()
    {
        LogIn();
        var title = "a\nb" + new string('c', 100);
        var map = Fetch(done => Map.CustomCreate(title, "", "battle", "stage", J("{}"), null, "1.0", done));
        // The title has 103 characters. The line break is removed, and the rest is cut to 60: "ab"
        // and 58 of the letters.
        Assert.Equal("ab" + new string('c', 58), Server.Maps.Find(map["map_no"].Text)!.Version.Title);

        // Two limits apply: 100,000 letters are too much for a map's data, and two million already
        // for the request body.
        foreach (var (length, error) in new[] { (100_000, "invalid_data"), (2_000_000, "invalid_body") })
        {
            var data = Json.Object().With("text", new string('x', length));
            var answer = Answer<Json, string>(done =>
                Map.CustomCreate("Ford", "", "battle", "stage", data, null, "1.0", done)
            );
            Assert.Equal(error, answer.Detail);
        }
    }

    [Fact]
    public void ListsSelectAndOrderMaps()
    {
        var ann = LogIn("ann");
        var ford = Publish("Ford", tags: "[1,10]");
        var hill = Publish("100% Hill", type: "defend", tags: "[1]");
        LogIn("bob");
        Publish("Marsh");
        Change(done => Map.CustomLike(ford, "do", done));
        // The second like must not count again; the author's page below shows one.
        Change(done => Map.CustomLike(ford, "do", done));
        Change(done => Map.CustomCollect(ford, "do", done));
        Change(done => Map.CustomCollect(hill, "do", done));
        // Takes back the first collection, so that just the hill is left for bob.
        Change(done => Map.CustomCollect(ford, "undo", done));
        Change(done => Map.Feedback(ford, J("[{'key':'k','value':5}]"), done));
        Change(done => Map.Event("custom", ford, "battle", Json.Object(), done));
        Change(done => Follow.Do(ann, "do", done));

        // News has the newest first, while hot puts the liked and played map before the collected
        // one, and the untouched one last.
        Assert.Equal(["Marsh", "100% Hill", "Ford"], Titles(List("news")));
        Assert.Equal(["Ford", "100% Hill", "Marsh"], Titles(List("hot")));
        Assert.Equal(["Marsh"], Titles(List("my")));
        Assert.Equal(["100% Hill"], Titles(List("collect")));
        Assert.Equal(["100% Hill", "Ford"], Titles(List("follow")));
        // A map needs all the wanted tags: the hill has just 1 and is left out.
        Assert.Equal(["Ford"], Titles(List(tags: J("[1,10]"))));
        Assert.Equal(
            ["100% Hill"],
            Titles(Fetch(done => Map.CustomListByType("daily", "stage", "defend", 1, 9, done))["list"])
        );
        // Three maps at two a page leave the oldest one for page 2.
        Assert.Equal(
            ["Ford"],
            Titles(Fetch(done => Map.CustomListByType("fresh", "stage", "", page: 2, size: 2, done))["list"])
        );
        // Four searches give three hits. Case does not matter, "%" is an ordinary character and
        // not a wildcard, a map's number finds it, and the SQL text finds nothing.
        Assert.Equal(
            ["Ford", "100% Hill", "100% Hill"],
            ((string[])["fOR", "%", hill, "' OR 1=1 --"]).SelectMany(Search)
        );

        var page = Fetch(done => User.Detail(ann, done));
        Assert.Equal((2, 1, 1, true), (page["list"].Count, page["like"].Int, page["collect"].Int, page["follow"].Flag));
        // The newest comes first, so index 1 is Ford. Bob's collection of it was undone, hence the
        // single false.
        var seenByBob = page["list"][1];
        Assert.Equal(
            [true, false, true, true],
            ((string[])["like", "collect", "feedback", "follow"]).Select(key => seenByBob[key].Flag)
        );
        Assert.Equal(ann, Assert.Single(Fetch(done => Follow.List(1, 9, done))["list"])["userId"].Text);

        Change(done => Follow.Do(ann, "undo", done));
        Assert.Empty(List("follow"));
        LogIn("ann");
        // Such flags belong to the viewer: ann sees her map without bob's like.
        Assert.False(List("hot")[0]["like"].Flag);

        IEnumerable<string> Search(string keyword) =>
            Titles(Fetch(done => Map.CustomSearch(keyword, "", "", 1, 9, done))["list"]);
    }

    [Fact]
    public void TheMatchMapsAreReadyForRoomsAndFollowTheGamesContent()
    {
        LogIn();
        var seeded = List("recommend", "battle");
        // One recommended map for each file in the content's match folder.
        Assert.Equal(Directory.GetFiles(Path.Combine(Machine.ContentFolder, "match")).Length, seeded.Count);
        Assert.All(seeded, map => Assert.Equal(Archives.MatchMap(map["map_no"].Text), Download(map["map_no"].Text)));
        Assert.Equal(("101", 2), (seeded[0]["map_no"].Text, seeded[0]["data"]["playerList"].Count));

        var content = Folder.At("content");
        FileTools.CopyFile(Path.Combine(Machine.ContentFolder, "Namespace"), Path.Combine(content, "Namespace"));
        // Gives map 101 the file of 301 and leaves 102 as it was, so one map changes and the other
        // does not.
        SafeFile.Write(Path.Combine(content, "match", "101"), Archives.MatchMap("301"));
        SafeFile.Write(Path.Combine(content, "match", "102"), Archives.MatchMap("102"));
        Restart(contentFolder: content);

        var again = List("recommend", "battle");
        // The new folder has just two match files, yet the list is as long as before: maps do not
        // vanish with their content file.
        Assert.Equal((seeded.Count, 3), (again.Count, again[0]["data"]["playerList"].Count));
        Assert.True(VersionTime(again[0]) > VersionTime(seeded[0]));
        // An unchanged file must not get a new version at each start.
        Assert.Equal(VersionTime(seeded[1]), VersionTime(again[1]));
        Assert.Equal(Archives.MatchMap("301"), Download("101"));
    }

    [Fact]
    public void FinishedBattlesAreListedUnderTheirMapOnceEach()
    {
        LogIn();
        (string Event, string Meta)[] records =
        [
            ("start", "{'seed':1}"),
            ("end", "{'winner':1}"),
            ("end", "{'winner':1}"),
            ("end", "{'winner':2}"),
        ];
        foreach (var (name, meta) in records)
            Change(done => Map.SaveCustomRecord("101", "room", name, J(meta), done));

        var battles = Fetch(done => Map.GetCustomRecord("101", done))["list"];
        // The start is not listed, the repeated end counts once, and the latest battle comes
        // first.
        Assert.Equal([2, 1], battles.Select(battle => battle["record"]["meta"]["winner"].Int));
    }

    /// <summary>
    /// On the first board ann's best is 40, as less is better there, and bob leads with 30. On
    /// endless-2 more is better, and her 90 wins. The difficulty board ranks the highest difficulty
    /// won: bob's 3 before ann's 2.
    /// </summary>
    [Theory]
    [InlineData("challenge", "1", "challenge-1", "bob 30, ann 40")]
    [InlineData("endless", "1", "endless-1", "bob 30, ann 40")]
    [InlineData("endless", "2", "endless-2", "ann 90, bob 30")]
    [InlineData("endless", "1", "endless-1-difficulty", "bob 3, ann 2")]
    [InlineData("custom", "battle", "custom-", "bob 30, ann 40")]
    [InlineData("custom", "defend", "custom-", "ann 90, bob 30")]
    public void ABoardKeepsEachPlayersBestWin(string category, string map, string board, string expected)
    {
        LogInWithName("ann");
        if (category == "custom")
        {
            // For custom boards the parameter is the map's type. The number of the new map then
            // takes its place and completes the board's name.
            map = Publish("Ford", type: map);
            board += map;
        }
        Win(category, map, value: 50, difficulty: 2);
        Win(category, map, value: 40, difficulty: 1);
        Win(category, map, value: 90, difficulty: 1);
        // A value of zero must not count, or ann would lead the boards where less is better.
        Win(category, map, value: 0, difficulty: 1);
        LogInWithName("bob");
        Win(category, map, value: 30, difficulty: 3);

        var (rows, own) = Answer<Json, Json>(done => Leaderboard.List(board, 100, done));

        Assert.Equal(expected, string.Join(", ", rows.Select(row => $"{row["nickName"].Text} {row["score"].Int}")));
        Assert.Equal([1, 2], rows.Select(row => row["rank"].Int));
        // Ranks start at 1, so the player's own rank less one is the index of their row.
        Assert.Equal(Auth.UserId, rows[own["rank"].Int - 1]["userId"].Text);
    }

    /// <summary>The database would keep a board for each number that somebody makes up.</summary>
    [Theory]
    [InlineData("challenge", "13")]
    [InlineData("challenge", "-1")]
    [InlineData("endless", "99")]
    public void OnlyMapsOfTheGameHaveABoard(string category, string map)
    {
        LogIn();
        Assert.NotEqual("", Refused(done => Map.Event(category, map, "battle_success", J("{'value':1}"), done)));
        // Refusing is not enough: no row may be left behind.
        Assert.Equal(0, Server.Database.Number($"SELECT COUNT(*) FROM scores"));
    }

    /// <summary>After a crash they often start with the same options.</summary>
    [Fact]
    public void ServersThatStartAgainInASeasonKeepItAndTheOneBefore()
    {
        var ann = Server.Accounts.SignInGuest("ann");
        // The second "summer" is a restart. If it began a new season, the 77 from spring would be
        // lost and 60 would move to last season. The 90 does not replace the better 60.
        foreach (var (season, time) in new[] { ("spring", 77), ("summer", 60), ("summer", 90) })
        {
            Server.Leaderboards.BeginSeason(season);
            Server.Leaderboards.Submit("challenge-1", ann, time, lowestFirst: true);
        }
        Assert.Equal([60, 77], new[] { "challenge-1", "last-season:challenge-1" }.Select(Best));

        long Best(string board) => Server.Leaderboards.ValueOf(board, ann);
    }

    [Fact]
    public void ANewVersionCountsItsPlayersAfreshAndMayClearTheBoard()
    {
        LogIn();
        var no = Publish("Ford");
        Win("custom", no, value: 50);

        Change(done => Map.CustomUpdate(no, "Ford", "", Data, null, "", resetLeaderboard: false, done));
        var map = List()[0];
        // The total keeps the win, the count for the current version starts at zero, and the board
        // still has its 50.
        Assert.Equal(
            (1, 0, 50),
            (map["battle_success_number"].Int, map["current_battle_success_number"].Int, map["score"].Int)
        );

        Change(done => Map.CustomUpdate(no, "Ford", "", Data, null, "", resetLeaderboard: true, done));
        Assert.Empty(Ranks());

        // Somebody was still playing the former version. It would count if the board had been kept.
        var cleared = Server.Maps.Published(no);
        // This win belongs to a version from before the board was cleared, so it must not return
        // to it.
        WinOn(cleared.VersionTime - 1, value: 20);
        Assert.Empty(Ranks());
        // Hands in the same file again, which gives the next update a new version without changing
        // the map.
        Server.Maps.Receive(no, Server.Maps.ReadFile(cleared)!);
        Change(done => Map.CustomUpdate(no, "Ford", "", Data, null, "", resetLeaderboard: false, done));
        Assert.True(Server.Maps.Published(no).VersionTime > cleared.VersionTime);
        // That version is a former one by now, but the board was not cleared after it, so the win
        // counts.
        WinOn(cleared.VersionTime, value: 30);
        Assert.Equal(30, Assert.Single(Ranks())["score"].Int);

        void WinOn(long version, int value) =>
            Change(done =>
                Map.Event("custom", no, "battle_success", J($"{{'value':{value},'version':{version}}}"), done)
            );

        Json Ranks() => Answer<Json, Json>(done => Leaderboard.List($"custom-{no}", 100, done)).Value;
    }

    /// <summary>Lists show these numbers to everybody, so they must not grow dearer with each player who has a say.</summary>
    [Fact]
    public void EachPlayerCountsOnceInTheNumbersOfAMap()
    {
        LogIn("ann");
        var no = Publish("Ford");
        // Bob rates twice, and 99 lies outside the scale.
        foreach (var (player, stars) in new[] { ("bob", 1), ("cat", 4), ("bob", 5), ("dan", 99) })
        {
            LogIn(player);
            var answers = J($"[{{'key':'创意','value':2}},{{'key':'喜欢','value':{stars}}}]");
            answers[0]["text"] = new string('x', 1000);
            Change(done => Map.Feedback(no, answers, done));
            Change(done => Map.CustomLike(no, "do", done));
        }
        // The undo comes from dan, who logged in last. Repeating it must not take away a second
        // like.
        Change(done => Map.CustomLike(no, "undo", done));
        Change(done => Map.CustomLike(no, "undo", done));

        var map = List()[0];
        // The rating is the mean of bob's latest 5 and cat's 4. Dan's 99 and the answers to the
        // other question do not enter it. Three likes less dan's make two, and the flag shows that
        // dan has given feedback.
        Assert.Equal((4.5, 2, true), (map["rating"].Number, map["like_number"].Int, map["feedback"].Flag));
        // The texts of a thousand letters must not be stored with the marks.
        Assert.InRange(Server.Database.Number($"SELECT SUM(length(detail)) FROM map_marks"), 0, 10);
    }

    /// <summary>
    /// Boards show the nickname, which is set separately from the login.
    /// </summary>
    private void LogInWithName(string name)
    {
        LogIn(name);
        Await(() => Auth.ChangeInfo(name, ""));
    }

    private void Win(string category, string no, int value, int difficulty = 0) =>
        Change(done =>
            Map.Event(
                category,
                no,
                "battle_success",
                Json.Object().With("value", value).With("difficulty", difficulty),
                done
            )
        );

    /// <summary>
    /// Leaves a confirmed map owned by whoever is logged in. Its file holds the title, so maps with
    /// different titles have different files.
    /// </summary>
    private string Publish(string title, string type = "battle", string tags = "[]")
    {
        var no = Fetch(done => Map.CustomCreate(title, "", type, "stage", Data, J(tags), "1.0", done))["map_no"].Text;
        Assert.True(Upload(no, Archives.Of(("note", title))));
        Change(done => Map.CustomConfirm(no, done));
        return no;
    }

    /// <summary>
    /// Returns false when the server refuses the file, so that tests can check refusals too. The
    /// same local path is overwritten each time.
    /// </summary>
    private bool Upload(string no, byte[] file)
    {
        File.WriteAllBytes(Folder.At("upload"), file);
        return Answer<bool, string>(done => Manager.UploadMap(Folder.At("upload"), no, done)).Value;
    }

    /// <param name="map">the record of the wanted version; the latest when null</param>
    private byte[]? Download(string no, Json? map = null)
    {
        // Version 0 asks for the latest file; otherwise the record's time is turned back into the
        // version number.
        var version = map is null ? 0 : DateTools.GetTime(VersionTime(map));
        // A new path for each download, so a file from an earlier one cannot pass for this one.
        var path = Folder.At($"custom/{Guid.NewGuid()}");
        var succeeded = Result<bool>(done => Manager.DownloadMap(no, path, (ok, _) => done(ok), version));
        // The reported success and the file on disk must agree: a refused download leaves nothing
        // behind.
        Assert.Equal(succeeded, File.Exists(path));
        return FileTools.LoadByteFile(path);
    }

    /// <summary>
    /// The kind turns on one of the six flags, and the first page of 100 is enough for these tests.
    /// </summary>
    private Json List(string kind = "news", string category = "stage", Json? tags = null) =>
        Fetch(done =>
            Map.CustomList(
                category,
                "",
                kind == "news",
                kind == "hot",
                kind == "my",
                kind == "collect",
                kind == "recommend",
                kind == "follow",
                tags,
                1,
                100,
                done
            )
        )["list"];

    private static IEnumerable<string> Titles(Json maps) => maps.Select(map => map["title"].Text);

    /// <summary>
    /// Covers the public file as well as former and waiting ones, which is what the tests of
    /// clearing count.
    /// </summary>
    private IEnumerable<string> FilesOf(string no) =>
        Server.Storage.Names(ObjectStore.Maps).Where(name => name.StartsWith(no));

    private static DateTime VersionTime(Json map) => DateTime.Parse(map["version_time"].Text);
}
