namespace Hexmarch.Tests;

using System.Diagnostics;
using System.Net;
using Hexmarch.Servers;
using Kiv;
using Kiv.Ashwyrm;

public sealed class ManagerTests : BackendTest
{
    public ManagerTests() => Manager.settings.authToken = Server.ManagerToken;

    [Fact]
    public void WhoeverStartsTheServersTwiceReadsWhichAddressIsTaken()
    {
        var taken = Server.EndPoint;
        var others = new ServerOptions(Folder.At("others"));
        AssertNamesTaken(others with { Listen = taken });
        AssertNamesTaken(others with { Sockets = new() { TcpPort = taken.Port } });

        void AssertNamesTaken(ServerOptions options)
        {
            var error = Assert.Throws<IOException>(() => DevelopmentServer.Start(options));
            Assert.Contains($"{taken}", error.Message);
        }
    }

    [Fact]
    public void AStartAtATakenAddressLeavesTheLogOfTheServersThatRun()
    {
        File.WriteAllText(Folder.At("log.txt"), "of those that run");
        Assert.Contains($"{Server.EndPoint}", WhyNoStart(Folder.Path, Server.EndPoint));
        Assert.Equal("of those that run", File.ReadAllText(Folder.At("log.txt")));
    }

    /// <summary>On another port a second start would take the log from the first, and their players would not see each other.</summary>
    [Fact]
    public void OnlyOneProgramServesTheSameData()
    {
        using var first = new FileStream(Folder.At("lock"), FileMode.Create, FileAccess.ReadWrite, FileShare.None);
        Assert.Contains("other servers use the data in", WhyNoStart(Folder.Path, new(IPAddress.Loopback, 0)));
    }

    /// <summary>They may be those of the administrator, who has started the servers once.</summary>
    [Fact]
    public void WhoeverStartsTheServersWithFilesThatTheyCannotUseReadsWhereTheyAre()
    {
        var (log, database) = (Folder.At("log"), Folder.At("database"));
        Directory.CreateDirectory(Path.Combine(log, "log.txt"));
        Directory.CreateDirectory(database);
        File.WriteAllText(Path.Combine(database, "servers.db"), new('x', 1000));
        foreach (var folder in (string[])[log, database])
        {
            var reason = WhyNoStart(folder, new(IPAddress.Loopback, 0));
            Assert.StartsWith($"The servers cannot use the data in {folder}: ", reason);
        }
    }

    /// <summary>They would start, and refuse each login with a reason that only their log knows.</summary>
    [Theory]
    [InlineData("newer", "Newer servers have changed it. Start those")]
    [InlineData("damaged", "put a copy back")]
    public void TheServersRefuseADatabaseWithWhichNobodyCouldLogIn(string what, string advice)
    {
        LogIn();
        Server.Database.Execute($"PRAGMA user_version = 1000");
        Server.Dispose();
        var file = Folder.At("servers/servers.db");
        if (what == "damaged")
        {
            using var pages = File.OpenWrite(file);
            pages.Position = 4096;
            pages.Write(new byte[20 * 4096]);
        }
        var before = File.ReadAllBytes(file);

        Assert.Contains(advice, WhyNoStart(Folder.At("servers"), new(IPAddress.Loopback, 0)));
        Assert.Equal(before, File.ReadAllBytes(file));
    }

    [Fact]
    public void ARoomHostGetsATokenThatTheCentreCanCheckAndNoLogShows()
    {
        using var log = PlatformLog.Capture();
        Manager.settings.csVersion = 4;

        var token = Result<string?>(Manager.ClientServerToken)!;

        Assert.Equal(new HostGrant("quarn", 4), Server.Tokens.FindHost(token));
        Assert.DoesNotContain(log.Texts, line => line.Contains(token) || line.Contains(Manager.settings.authToken));
    }

    [Fact]
    public void APlayersBuildCanNeitherHostNorAwardTrophies()
    {
        var ann = LogIn();
        foreach (var token in (string[])["", "testmanager", Auth.SessionToken])
        {
            Manager.settings.authToken = token;
            Assert.Null(Result<string?>(Manager.ClientServerToken));
            Assert.False(Result<bool>(done => Manager.TrophyEnd("r", 1, "101", [new(ann, 1, 10)], done)));
        }
        AssertJson("[{'rank':0,'value':0},[],[]]", Trophies());
    }

    [Theory]
    [InlineData(502, "<html>Bad Gateway</html>")]
    [InlineData(200, "")]
    [InlineData(200, """{"status":500,"result":"token"}""")]
    public void ABadAnswerIsAFailure(int status, string body)
    {
        Script([.. Enumerable.Repeat(Reply(body, status), 4)]);

        Assert.Null(Result<string?>(Manager.ClientServerToken));
        Assert.False(Result<bool>(done => Manager.TrophyBegin("r", 1, "", [], done)));
        Host.RunToEnd(Manager.GetRoom("u", _ => Assert.Fail("called back")));
        Host.RunToEnd(Manager.DBGet("user_map", "1", _ => Assert.Fail("called back")));

        Assert.Equal(4, Seen.Length);
        Errors.Allow("[HttpTools] Request failed");
        Errors.Expect(body.Contains("500") ? body : "user_map/1 fail");
    }

    [Fact]
    public void TrophiesAreAwardedOncePerMatchByMapAndCharacterAndNeverFallBelowZero()
    {
        var bob = LogIn("bob");
        var ann = LogIn("ann");
        Assert.True(Result<bool>(done => Manager.TrophyBegin("r1", 1, "101", [new(ann, 2), new(bob, 3)], done)));
        AssertJson(
            $"{{'room_id':'r1','map_id':1,'zip_id':'101','players':[{{'open_id':'{ann}','character_id':2}},{{'open_id':'{bob}','character_id':3}}]}}",
            Json.Parse(Seen[^1].Body)
        );
        End("r1", mapId: 1, new(ann, 1, 10), new(bob, 2, 5), new("bot-1", 3, 1));
        End("r1", mapId: 1, new(ann, 1, 10), new(bob, 2, 5));
        End("r2", mapId: 3, new(ann, 3, -4), new(bob, 1, 10));
        Restart();

        AssertJson(
            "[{'rank':2,'value':6},[{'map_id':1,'value':10},{'map_id':3,'value':0}],[{'character_id':2,'value':10}]]",
            Trophies()
        );
        Assert.Equal([bob, ann], Board("trophy_total"));
        Assert.Equal([ann, bob], Board("trophy_map_1"));
        Assert.Equal([bob], Board("trophy_map_1_char_3"));

        // Ann had ten first, and a defeat that costs nothing leaves her there.
        End("r3", mapId: 4, new(ann, 1, 10), new(bob, 2, 0));
        End("r4", mapId: 4, new(bob, 1, 10), new(ann, 2, 0));
        Assert.Equal([ann, bob], Board("trophy_map_4"));

        void End(string room, int mapId, params TrophyResult[] results) =>
            Assert.True(Result<bool>(done => Manager.TrophyEnd(room, mapId, "", results, done)));

        IEnumerable<string> Board(string key) =>
            Answer<Json, Json>(done => Leaderboard.List(key, 100, done)).Value.Select(row => row["userId"].Text);
    }

    /// <summary>Any program on their computer could else have a player's account. Room hosts elsewhere keep the token.</summary>
    [Fact]
    public void OnlyTheServersUserCanReadTheirManagersToken()
    {
        var token = Server.ManagerToken;
        Restart();
        Assert.Equal(token, Server.ManagerToken);
        var file = new FileInfo(DevelopmentServer.ManagerTokenIn(Folder.At("servers")));
        Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, file.UnixFileMode);
    }

    /// <summary>The operator may write an own one with an editor, and a full disk leaves an empty file.</summary>
    [Theory]
    [InlineData("my own token\n", "my own token")]
    [InlineData("\n", null)]
    [InlineData("", null)]
    public void AnEmptyManagersTokenOpensNothing(string file, string? token)
    {
        File.WriteAllText(DevelopmentServer.ManagerTokenIn(Folder.At("servers")), file);
        Restart();
        foreach (var presented in (string[])["", token ?? Server.ManagerToken])
        {
            Manager.settings.authToken = presented;
            Assert.Equal(presented != "", Result<bool>(done => Manager.TrophyEnd("room", 1, "", [], done)));
        }
        Errors.Allow("AUTH_ERROR");
    }

    /// <summary>The room host reports again and again, also while the servers' disk is full.</summary>
    [Fact]
    public void ReportsThatCannotBeWrittenDownCostTheWinnerNothing()
    {
        var ann = LogIn("ann");
        // The database notices only after the first of them that its last page is full.
        var losers = Enumerable.Range(0, 200).Select(loser => Server.Accounts.SignInGuest($"loser {loser}").Id);
        TrophyResult[] results = [new(ann, 1, 10), .. losers.Select(loser => new TrophyResult(loser, 2, 0))];
        Server.Database.Execute($"PRAGMA max_page_count = 1");
        for (var attempt = 0; attempt < 30; attempt++)
            Assert.False(End());

        Server.Database.Execute($"PRAGMA max_page_count = 1000000");
        Assert.True(End());
        Assert.Equal(10, Trophies()[0]["value"].Int);
        Errors.Allow("SERVER_FULL");

        bool End() => Result<bool>(done => Manager.TrophyEnd("r", 1, "", results, done));
    }

    [Fact]
    public void TheMatchmakerHearsWhoHasQuit()
    {
        var (ann, bob) = (LogIn("ann"), LogIn("bob"));
        var now = Time.GetUtcNow();
        Assert.True(Result<bool>(done => Manager.TrophyEnd("r", 1, "", [new(ann, 1, 10), new(bob, 2, 0, true)], done)));
        Assert.Equal((false, true), (Server.Presence.HasQuit(ann, now), Server.Presence.HasQuit(bob, now)));
    }

    /// <summary>The others' players had left at once, and so the winner's commander got no trophies.</summary>
    [Fact]
    public void AMatchOutlivesThousandsThatEndAtOnce()
    {
        var ann = LogIn("ann");
        Begin("long", new TrophyPlayer(ann, 2));
        AddMatches(16_000);
        Begin("latest");
        Assert.True(Result<bool>(done => Manager.TrophyEnd("long", 1, "101", [new(ann, 1, 10)], done)));
        AssertJson("[{'character_id':2,'value':10}]", Trophies()[2]);
    }

    [Fact]
    public void AnOldMatchMakesRoomForANewOne()
    {
        AddMatches(100_000);
        Begin("new");
        Assert.Equal(100_000, Server.Database.Number($"SELECT COUNT(*) FROM matches"));
    }

    [Fact]
    public void ADataPackageIsFetchedUntilItArrivesAndThenOnlyWhenItsVersionRises()
    {
        Manager.settings.dataVersionUrl = "/version";
        Manager.settings.dataUrl = "/data";
        var version = Reply("""{"status":200,"result":3}""");
        var package = Archives.Of(("tables/unit", "rows"));
        Script(version, Drop, version, http => http.Response.Body.WriteAsync(package).AsTask(), version);
        var files = new List<string>();

        for (var run = 0; run < 3; run++)
            Host.RunToEnd(Manager.DownloadData((name, _) => files.Add(name), () => files.Add("finished")));

        Assert.Equal(["finished", "unit", "finished", "finished"], files);
        Assert.Equal(5, Seen.Length);
        Errors.Expect("[HttpTools] Request failed");
    }

    [Fact]
    public void AGetCarriesTheManagerHeadersAFormEncodedQueryAndEarlierCookies()
    {
        Manager.settings.userUrl = "/users";
        const string users = """{"status":200,"result":[1]}""";
        Script(
            Reply(users, 200, "sid=old"),
            Reply(users, 200, "sid=abc; Path=/x; HttpOnly", "padded=YQ==b"),
            Reply(users, 500, "sid=failed"),
            Reply(users)
        );

        for (var i = 0; i < 4; i++)
            Host.RunToEnd(Manager.SearchUser("a b&c", 5, 1, found => AssertJson("[1]", found)));

        var request = Seen[^1];
        Assert.Equal("/users?keyword=a+b%26c&number=5&page=1", request.Target);
        Assert.Equal(
            ("application/json", Server.ManagerToken, "sid=abc"),
            (request.Header("Content-Type"), request.Header("token"), request.Header("Cookie"))
        );
        Errors.Expect("/users");
    }

    [Theory]
    [InlineData("""{"status":200,"result":{"a":1}}""", true, """{"a":1}""", "success")]
    [InlineData("""{"status":500,"message":"busy","result":{"a":1}}""", false, null, "busy")]
    [InlineData("<html>", false, null, "empty response")]
    public void AWrappedPostSendsAFormAndUnwrapsTheEnvelope(string reply, bool succeeds, string? result, string message)
    {
        Script(Reply(reply));
        var fields = new Dictionary<string, string> { ["name"] = "a b", ["n"] = "1" };

        var answer = Result<(bool, string?, string)>(done =>
            HttpTools.WrapPost(
                $"http://{Server.Address}/form",
                fields,
                (ok, node, text) => done((ok, node?.ToString(), text))
            )
        );

        Assert.Equal((succeeds, result, message), answer);
        Assert.Equal((WebForm.ContentType, "name=a+b&n=1"), (Seen[0].Header("Content-Type"), Seen[0].Body));
    }

    private void Begin(string room, params TrophyPlayer[] players) =>
        Assert.True(Result<bool>(done => Manager.TrophyBegin(room, 1, "101", players, done)));

    private void AddMatches(int count) =>
        Server.Database.Execute(
            $"""
            WITH RECURSIVE others (number) AS (SELECT 1 UNION ALL SELECT number + 1 FROM others WHERE number < {count})
            INSERT INTO matches SELECT 'other ' || number, '', 1 FROM others
            """
        );

    private Json Trophies() =>
        Answer<Json>(done => Trophy.All((total, maps, characters) => done(Json.List([total, maps, characters]))));

    private static string WhyNoStart(string dataFolder, IPEndPoint address)
    {
        var start = new ProcessStartInfo(Path.Combine(AppContext.BaseDirectory, "Hexmarch.Servers"))
        {
            ArgumentList = { "--listen", $"{address}", "--data", dataFolder },
            RedirectStandardError = true,
        };
        using var servers = Process.Start(start)!;
        var error = servers.StandardError.ReadToEnd();
        servers.WaitForExit();
        Assert.Equal(1, servers.ExitCode);
        return error;
    }
}
