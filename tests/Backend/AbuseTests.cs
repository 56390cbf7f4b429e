namespace Hexmarch.Tests;

using System.Net;
using System.Net.Sockets;
using Hexmarch.Servers;
using Kiv;
using Kiv.Ashwyrm;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Http;

/// <summary>What a program that knows the requests can do to other players, and what a full disk does to all.</summary>
public sealed class AbuseTests : BackendTest
{
    private const int Megabyte = 1 << 20;

    /// <summary>A program can do so thousands of times a second, and nothing else would be left in the log.</summary>
    [Fact]
    public async Task AClientThatLeavesInTheMiddleOfItsRequestIsNoErrorInTheLog()
    {
        using var log = PlatformLog.Capture();
        // The exception comes from the server's own hook, so the client is in truth still
        // connected and can read the 500. The same failure must leave no line of severity Error.
        using var server = DevelopmentServer.Start(
            new(Folder.At("others")) { Intercept = static (_, _) => throw new ConnectionResetException("it has left") }
        );
        using var client = new HttpClient();
        using var answer = await client.GetAsync(new Uri($"http://{server.EndPoint}/"));
        Assert.Equal(HttpStatusCode.InternalServerError, answer.StatusCode);
        Assert.DoesNotContain(log.Lines, line => line.Level == Severity.Error);
    }

    /// <summary>It stays in the account, and every search for a player reads it.</summary>
    [Fact]
    public void NoAccountKeepsALongNameOfItsPlatform()
    {
        // A platform of ordinary length is taken first, so the refusal below cannot come from
        // sign-ins that fail altogether.
        Server.Accounts.SignInOauth("google_game_play", "ann");
        Assert.Throws<Refusal>(() => Server.Accounts.SignInOauth(new string('x', 100_000), "ann"));
    }

    [Fact]
    public void AnAddressMakesOnlySoManyNewAccounts()
    {
        var ann = LogIn("ann");
        // These guests count for the address from which the test's own client logs in, so they use
        // up its allowance too. Ann's account exists already: her login makes no new one and still
        // passes. An hour later new guests are welcome again.
        for (var guest = 0; guest < 250; guest++)
            Server.Accounts.SignInGuest($"guest {guest}", "127.0.0.1");

        Assert.Equal("TOO_MANY_LOGINS", Login(Ashwyrm.Guest).Error);
        Assert.Equal(ann, LogIn("ann"));

        Time.Shift = TimeSpan.FromHours(1);
        Assert.Equal("", Login(Ashwyrm.Guest).Error);
    }

    /// <summary>What is answered on all threads at once makes every match stutter, however cheap it is.</summary>
    [Fact]
    public async Task EveryRequestWaitsForTheTurnOfItsAddress()
    {
        string[] paths =
        [
            "/nothing",
            "/vorlan.socket",
            "/store/zone/_merged/none.txt",
            "/last-season/1.1/leaderboard/leaderboards/user/challenge_101/ranks",
        ];
        using var http = new HttpClient();
        Task<HttpResponseMessage>[] replies = [];

        // The test holds the turn of the loopback address while it sends the requests.
        // Task.WaitAny gives -1 when none has ended after 500 ms; a path that is answered without
        // a turn would give its index from 0 to 3 instead.
        var first = await Server.Turns.Take(
            $"{IPAddress.Loopback}",
            () =>
            {
                replies = [.. paths.Select(path => http.GetAsync($"http://{Server.Address}{path}"))];
                return Task.WaitAny(replies, TimeSpan.FromMilliseconds(500));
            }
        );

        Assert.Equal(-1, first);
        // Once the turn is given back all replies have to arrive, which shows that they were
        // waiting and not lost.
        await Task.WhenAll(replies);
    }

    /// <summary>Each part may have to come from the disk. Hundreds of downloads at once would leave no thread for the matches.</summary>
    [Fact]
    public async Task EveryPartOfAStoredFileWaitsForTheTurnOfItsAddress()
    {
        var file = new byte[Megabyte];
        // Random content makes a part that is missing, repeated or out of place show up in the
        // comparison at the end.
        Random.Shared.NextBytes(file);
        Server.Storage.Write(ObjectStore.Thumbnails, "1.png", file);
        using var http = new HttpClient();
        Task<byte[]>? download = null;

        // The download starts while its address's file turn is taken, so Wait runs into its 500 ms
        // and gives false. It can finish only after this call has returned.
        var isReadAtOnce = await Server.FileTurns.Take(
            $"{IPAddress.Loopback}",
            () =>
            {
                download = http.GetByteArrayAsync($"http://{Server.Address}/store/thumb/1.png");
                return download.Wait(TimeSpan.FromMilliseconds(500));
            }
        );

        Assert.False(isReadAtOnce);
        Assert.Equal(file, await download!);
    }

    /// <summary>
    /// Everybody's list of maps holds these texts, and a client takes only so much in one answer. A thousand tags are short, but whoever
    /// looks for one has them all compared.
    /// </summary>
    [Theory]
    [InlineData("type")]
    [InlineData("classes")]
    [InlineData("app_version")]
    [InlineData("data")]
    [InlineData("tags")]
    public void AMapBringsNoHugeTextIntoEverybodysList(string member)
    {
        LogIn("mallory");
        var map = J("{'title':'Ford','type':'battle','classes':'stage','desc':'','app_version':'1','data':{}}");
        var text = new string('x', 10_000);
        // One member at a time gets a value that is too large but of the right type, and the error
        // has to name that member. The 900 tags are all the number 1, so it is their count that is
        // refused and not the length of one text.
        map[member] = member switch
        {
            "data" => Json.Object().With("name", text),
            "tags" => Json.List(Enumerable.Repeat((Json)1, 900)),
            _ => text,
        };

        var reply = Await(() => Api.Post("/workshop/map/custom", map, Auth.TokenHeader()));

        Assert.Equal($"invalid_{member}", Api.GetError(reply));
    }

    [Fact]
    public void NobodyFillsTheDiskWithHugePictures()
    {
        LogIn("mallory");
        var map = Server.Maps.Create(Auth.UserId, "battle", "stage", new("Ford", "", J("{}"), J("[]"), "1"));
        // Half a megabyte passes and a whole one does not, so the limit lies between the two. The
        // client sees the refusal as HTTP 400.
        Assert.True(Upload(Megabyte / 2));
        Assert.False(Upload(Megabyte));
        Errors.Expect("HTTP 400");

        bool Upload(int size) =>
            Answer<bool, string>(done => Manager.UploadMapThumb(new byte[size], map.No, done)).Value;
    }

    [Fact]
    public void AnAddressUploadsOnlySoMuch()
    {
        var player = LogIn();
        // Leaves 100 << 10 = 102,400 of the allowance. Counted in kilobytes that is 100 MB, or 25
        // uploads of 4 MB, in the middle of the range expected below. Should no limit hold, the
        // loop ends at 50 and the range fails.
        Server.Spent.Take(Limits.Disk, "127.0.0.1", Limits.Disk.AtOnce - (100 << 10));
        var uploads = 0;
        while (uploads < 50 && Upload(4 * Megabyte))
            uploads++;
        Assert.InRange(uploads, 20, 30);
        Errors.Expect("HTTP 429");

        bool Upload(int size) =>
            Answer<bool, string>(done =>
                Aliyun.UploadOSS(player, "", Aliyun.settings.RecordDir, new byte[size], "text/plain", done)
            ).Value;
    }

    /// <summary>They stay there for good, also those that are never published.</summary>
    [Fact]
    public void NewMapsUseUpWhatTheyTakeOfTheDisk()
    {
        // In kilobytes. One map below brings 2000 + 8000 + 1900 letters of three UTF-8 bytes each,
        // about 35 KB, so some eleven fit. Counting letters instead of bytes would let in about
        // three times as much.
        const int Left = 400;
        LogIn("mallory");
        Server.Spent.Take(Limits.Disk, "127.0.0.1", Limits.Disk.AtOnce - Left);
        var before = KilobytesOfDatabase();
        var data = Json.Object().With("text", Wide(8000));
        var tags = Json.List().Add(Wide(1900));
        var maps = 0;
        while (maps < 50 && Create() == "")
            maps++;
        Assert.InRange(maps, 1, 49);
        // Measures the database itself and not only what was booked: it may grow by what was left
        // and 50 KB more, as it grows in whole pages.
        Assert.InRange(KilobytesOfDatabase() - before, 0, Left + 50);

        string Create() =>
            Answer<Json, string>(done =>
                Map.CustomCreate("Ford", Wide(2000), "battle", "stage", data, tags, "1", done)
            ).Detail;

        static string Wide(int letters) => new('字', letters);

        // The product is taken before the shift: 1000 pages of 4096 bytes give 4000 KB.
        long KilobytesOfDatabase() =>
            Server.Database.Number($"SELECT page_count * page_size >> 10 FROM pragma_page_count, pragma_page_size");
    }

    /// <summary>Everybody waits for the database meanwhile. Whoever reads much himself can push it out of the computer's memory.</summary>
    [Fact]
    public void WhatListsAndBoardsLookAtIsReadFromOnePlace()
    {
        ExpectOneIndex(
            $"EXPLAIN QUERY PLAN SELECT id, no, owner, type, classes, title, tags FROM maps WHERE published"
        );
        ExpectOneIndex($"EXPLAIN QUERY PLAN SELECT * FROM scores WHERE board = 'b' ORDER BY sort_key, ticks");

        // SQLite says COVERING INDEX when the index holds all the columns asked for, so that the
        // table is not visited. Assert.Single also turns down a second step in the plan, such as a
        // separate sort for ORDER BY.
        void ExpectOneIndex(FormattableString question) =>
            Assert.Contains(
                "COVERING INDEX",
                Assert.Single(Server.Database.Query(question, row => row.Text("detail")))
            );
    }

    /// <summary>Each stays in the database, and the players of one address could follow all others.</summary>
    [Fact]
    public void AnAddressFollowsOnlySoManyAuthors()
    {
        var ann = LogIn("ann");
        LogIn("mallory");
        Assert.Equal("", FollowAnn("do"));
        Assert.Equal("", FollowAnn("undo"));
        // Takes twice the full allowance, so nothing is left for the next entry. The two calls
        // before have shown that following works while there is room.
        Server.Spent.Take(Limits.Disk, "127.0.0.1", 2 * Limits.Disk.AtOnce);
        Assert.Equal("no_room_left", FollowAnn("do"));

        string FollowAnn(string action) => Answer<bool, string>(done => Follow.Do(ann, action, done)).Detail;
    }

    [Fact]
    public void AnAuthorHasNoEndlessNumberOfMapsAndWhatWasNeverPublishedIsForgotten()
    {
        LogIn("mallory");
        // The maps are made straight at the server, for the same account that then asks through
        // the client. They are never published, yet they count until they are forgotten, which has
        // happened after 25 hours.
        for (var map = 0; map < 200; map++)
            Server.Maps.Create(Auth.UserId, "battle", "stage", new("Ford", "", J("{}"), J("[]"), "1"));
        Assert.Equal("too_many_maps", Publish());

        // None of them was ever confirmed.
        Time.Shift = TimeSpan.FromHours(25);
        Assert.Equal("", Publish());

        // Only asks for a new map; nothing is published here. The result is the error's name, or
        // empty on success.
        string Publish() =>
            Answer<Json, string>(done =>
                Map.CustomCreate("Ford", "", "battle", "stage", J("{}"), null, "1", done)
            ).Detail;
    }

    /// <summary>
    /// Both cases are about as large in UTF-8: 70,000 letters of one byte, or 24,000 of three
    /// bytes, which is 72,000. One such part fits into a profile, two do not.
    /// </summary>
    [Theory]
    [InlineData('x', 70_000)]
    [InlineData('安', 24_000)]
    public void AProfileStopsGrowingButKeepsWhatItHas(char letter, int letters)
    {
        LogIn();
        var part = new string(letter, letters);
        Change(done => Auth.UpdateUserData(Json.Object().With("gold", 5).With("first", part), done));

        Assert.Equal(
            "profile_too_large",
            Refused(done => Auth.UpdateUserData(Json.Object().With("second", part), done))
        );
        // More bytes count, also in fewer letters.
        Assert.Equal(
            "profile_too_large",
            Refused(done => Auth.UpdateUserData(Json.Object().With("first", new string('安', 50_000)), done))
        );

        // Null removes a member, so a profile near its limit can still shrink. That exactly gold
        // remains shows that neither refused change left anything behind.
        Change(done => Auth.UpdateUserData(J("{'first':null,'gold':6}"), done));
        AssertJson("{'gold':6}", Fetch(Auth.GetFullUserData));
    }

    /// <summary>All others would wait until hundreds of thousands are read. A complete profile has some hundreds.</summary>
    [Theory]
    [InlineData(3000, "")]
    [InlineData(20_000, "invalid_body")]
    public void ARequestBringsOnlySoManyValues(int values, string error)
    {
        LogIn();
        var maps = Json.Object();
        // Each entry is one small number. The error expected for 20,000 of them speaks of the body
        // and not of the profile's size.
        for (var map = 0; map < values; map++)
            maps[$"{map}"] = 1;

        var reply = Await(() => Auth.UpdateUserData(Json.Object().With("maps", maps)));

        Assert.Equal(error, Api.GetError(reply));
    }

    /// <summary>
    /// Each is read again and again. Many small values take little room, but make so much garbage that everybody waits for the collector.
    /// </summary>
    [Fact]
    public void AStoredDocumentHoldsOnlySoManyValues()
    {
        LogIn("mallory");
        // 6000 zeros are only some 12,000 characters, far less than the texts a profile takes in
        // the test above. So it is the number of values that refuses the second list.
        Change(done => Auth.UpdateUserData(Json.Object().With("gold", 5).With("first", Zeros(6000)), done));
        Assert.Equal(
            "profile_too_large",
            Refused(done => Auth.UpdateUserData(Json.Object().With("second", Zeros(6000)), done))
        );
        Change(done => Auth.UpdateUserData(J("{'gold':6}"), done));

        // 4000 values, fewer than a profile has just taken, are already too many for the data of a
        // map and for a battle report.
        var document = Json.Object().With("a", Zeros(4000));
        var map = Answer<Json, string>(done =>
            Map.CustomCreate("Ford", "", "battle", "battle", document, J("[]"), "1.0", done)
        );
        Assert.Equal("invalid_data", map.Detail);
        Assert.Equal("invalid_meta", Refused(done => Map.SaveCustomRecord("101", "room", "end", document, done)));

        static Json Zeros(int count) => Json.List(Enumerable.Repeat<Json>(0, count));
    }

    [Theory]
    [InlineData(2, "")]
    [InlineData(800, "invalid_tags")]
    public void AListOfMapsIsFilteredByFewTags(int tags, string error)
    {
        LogIn();
        // The tags run from 1 upwards and all differ, so leaving out repeated ones could not bring
        // 800 below the limit.
        var filter = Json.List(Enumerable.Range(1, tags).Select(tag => (Json)tag));

        var (_, answer) = Answer<Json, string>(done =>
            Map.CustomList("stage", "", true, false, false, false, false, false, filter, 1, 100, done)
        );

        Assert.Equal(error, answer);
    }

    /// <summary>Each change writes the whole account, with its profile.</summary>
    [Fact]
    public void APreferenceThatComesAThousandTimesIsWrittenOnce()
    {
        LogIn();
        // A flat list in which names and values take turns: title, 0, title, 1 and so on up to
        // 999. The last value has to win.
        var pairs = Json.List();
        for (var number = 0; number < 1000; number++)
            pairs.Add("title").Add(number);
        // SQLite's total_changes counts changed rows since the connection was opened. Reading it
        // after the login leaves only the request's own writes in the difference.
        var before = Changes();

        Await(() => Api.Post("/auth/preference", Json.Object().With("value", pairs), Auth.TokenHeader()));

        Assert.InRange(Changes() - before, 1, 10);
        Assert.Equal(999, Server.Accounts.Find(Auth.UserId)!.Title);

        long Changes() => Server.Database.Number($"SELECT total_changes()");
    }

    /// <summary>A page of large maps takes 100 ms.</summary>
    [Fact]
    public void WhoeverReadsMuchKeepsNobodyFromTheDatabase()
    {
        var answers = Server.Database.Query(
            $"SELECT 1",
            _ =>
            {
                // Runs while the first query is still handing out its row. If reading a row kept
                // the database locked, the second thread could not finish and Join would give
                // false after ten seconds.
                var other = new Thread(() => Server.Database.Number($"SELECT 2"));
                other.Start();
                return other.Join(TimeSpan.FromSeconds(10));
            }
        );
        Assert.Equal([true], answers);
    }

    /// <summary>Hundreds of answers with megabytes, each of which is read for hours, would fill the memory.</summary>
    [Fact]
    public async Task AnAddressThatDoesNotReadItsAnswersGetsNoMore()
    {
        // Makes the answer about 20 MB long, too much to disappear into the buffers of the
        // connection while the client does not read.
        Server.Database.Execute($"UPDATE maps SET description = {new string('x', 20 << 20)} WHERE no = {"101"}");
        using var http = new HttpClient();
        var map = $"http://{Server.Address}/system/db/user_map";
        // Returns as soon as the headers are there and leaves the body unread, so the server still
        // holds the rest for this address.
        using var unread = await http.GetAsync($"{map}/101", HttpCompletionOption.ResponseHeadersRead);
        var next = http.GetAsync($"{map}/102");
        // The delay has to win: the second request gets no answer within 500 ms. Reading the first
        // body to its end then sets it free.
        Assert.NotEqual(next, await Task.WhenAny(next, Task.Delay(500)));
        await unread.Content.ReadAsByteArrayAsync();
        Assert.True((await next).IsSuccessStatusCode);
    }

    /// <summary>One computer can have all addresses of its network, and each may hold some megabytes.</summary>
    [Fact]
    public void ManyAddressesTogetherHoldNoMoreThanAServerHas()
    {
        var held = new HeldBytes();
        long megabytes = 0;
        // Nothing is given back, so the sum is what all addresses hold at the same time. A fixed
        // share of 3 MB each would come to 750 and fail; at least 250 means that they get 1 MB
        // each on average.
        for (var address = 0; address < 250; address++)
        {
            for (var stranger = held.Begin($"{address}"); !stranger.IsAddressFull; megabytes++)
                stranger.Add(Megabyte);
        }
        Assert.InRange(megabytes, 250, 600);

        // Somebody who comes after all of them still has room for half a megabyte.
        var ann = held.Begin("ann");
        ann.Add(Megabyte / 2);
        Assert.False(ann.IsAddressFull);
    }

    [Fact]
    public async Task SlowWorkLeavesTheTurnInWhichItWasAskedFor()
    {
        using var turns = new Turns();
        using var slowTurns = new Turns();
        using var isAskedFor = new ManualResetEventSlim();
        // The outer turn gives back the task of the slow work without waiting for it. The event is
        // set only after the inner Take has returned, so work done on the spot would block that
        // call for ten seconds and end with false. The first await ends the outer turn, the second
        // gets the result.
        var work = await turns.Take(
            "ann",
            () =>
            {
                var slowWork = slowTurns.Take("ann", () => isAskedFor.Wait(TimeSpan.FromSeconds(10)));
                isAskedFor.Set();
                return slowWork;
            }
        );
        Assert.True(await work);
    }

    /// <summary>Else the players of a school would wait for such a turn before each of their frames, and fall behind.</summary>
    [Theory]
    [InlineData(20, 20)]
    // The computer slept.
    [InlineData(16_000, 100)]
    public async Task WhoeverHasHadALongTurnLeavesTheOthersManyShortOnes(int turn, int rest)
    {
        var clock = new StandingTime();
        using var turns = new Turns(atOnce: 1, restTime: clock);
        // The clock moves only inside the turn, so the turn seems to last 20 or 16,000 ms. The
        // rest that follows is as long as the turn, but at most 100 ms.
        await turns.Take("mallory", () => clock.Now += turn);
        var next = turns.Take("mallory", () => { });
        // Only one turn runs at once, and mallory asked first. Still, another address gets a
        // hundred turns while mallory rests.
        for (var frame = 0; frame < 100; frame++)
            await turns.Take("a school", () => { });

        Assert.False(next.IsCompleted);
        Assert.Equal(TimeSpan.FromMilliseconds(rest), clock.Awaited);
        // Runs the callback of the rest's timer by hand; no real time ends the rest.
        clock.Ring!();
        await next;
    }

    /// <summary>Two cores would else have time for nobody else: requests and slow work have turns of their own.</summary>
    [Fact]
    public async Task AnAddressRestsAfterItsRequests()
    {
        var clock = new StandingTime();
        using var server = DevelopmentServer.Start(new(Folder.At("resting")) { Time = clock });

        // Each kind of turn is checked right after its own work, as the clock remembers only the
        // latest timer. Ordinary and slow turns cost a rest of their own length, while 40 ms of an
        // upload turn cost three times as much, 120 ms.
        await server.Turns.Take("mallory", () => clock.Now += 20);
        Assert.Equal(TimeSpan.FromMilliseconds(20), clock.Awaited);
        await server.SlowTurns.Take("mallory", () => clock.Now += 30);
        Assert.Equal(TimeSpan.FromMilliseconds(30), clock.Awaited);
        // A map can take much longer to check than to send.
        await server.UploadTurns.Take("mallory", () => clock.Now += 40);
        Assert.Equal(TimeSpan.FromMilliseconds(120), clock.Awaited);
    }

    [Fact]
    public void OnTwoCoresMatchesHaveThreadsWhileEightTurnsWait()
    {
        ThreadPool.GetMinThreads(out _, out var others);
        // By default the pool's minimum of worker threads is the number of cores, so 2 imitates
        // such a machine. The restarted server has to raise it to at least 2 + 8 = 10. The minimum
        // for completion ports is passed back as it was.
        ThreadPool.SetMinThreads(2, others);
        Restart();
        ThreadPool.GetMinThreads(out var threads, out _);
        Assert.InRange(threads, 2 + 8, int.MaxValue);
    }

    /// <summary>A list of the maps that strangers have filled has 2 MB.</summary>
    [Fact]
    public async Task WhoeverReadsLongListsOfMapsKeepsOnlyOtherReadersWaiting()
    {
        LogIn("ann");
        var isListed = false;
        // Somebody else's slow turn is held, yet it keeps the list of reports waiting. Ben's login
        // and the saving of his record are answered meanwhile, so they need no slow turn.
        await Server.SlowTurns.Take(
            "a stranger",
            () =>
            {
                Map.GetCustomRecord("101", (_, _) => isListed = true);
                var ben = LogIn("ben");
                Assert.True(Answer<bool, string>(done => Aliyun.SaveRecord(J("{}"), ben, done)).Value);
                Assert.False(isListed);
            }
        );
        // With the turn over, the list that was asked for inside it must still arrive.
        Host.Run(() => { }, () => isListed);
    }

    [Fact]
    public void BattleReportsAreSmallAndOldOnesMakeRoom()
    {
        LogIn("mallory");
        // Both texts are too large in bytes: 20,000 of one byte, and 6000 of three bytes, which
        // make 18,000.
        foreach (var text in (string[])[new('x', 20_000), new('字', 6000)])
        {
            var huge = Json.Object().With("text", text);
            Assert.Equal("invalid_meta", Refused(done => Map.SaveCustomRecord("101", "room", "end", huge, done)));
        }

        var map = Server.Maps.Published("101");
        // Of 60 reports the newest 50 stay, the latest first: room 59 down to room 10, while rooms
        // 0 to 9 are dropped.
        for (var report = 0; report < 60; report++)
            Server.Maps.AddReport(map, $"room {report}", J("{}"));
        var rooms = Server.Maps.Reports(map).ConvertAll(one => one["record"]["room"].Text);
        Assert.Equal((50, "room 59", "room 10"), (rooms.Count, rooms[0], rooms[^1]));
    }

    /// <summary>One address can fill these pages for days, and everybody waits for each player who opens one.</summary>
    [Fact]
    public void WhatMapsAndReportsHoldIsPassedOnWithoutBeingRead()
    {
        var maps = Server.Maps;
        var mallory = Server.Accounts.SignInGuest("mallory");
        // A thousand tiny objects: little text, but many allocations for whoever builds them all
        // from it.
        var document = Json.Object().With("values", Json.List(Enumerable.Repeat(Json.Object().With("n", 1), 1000)));
        for (var report = 0; report < 50; report++)
            maps.AddReport(maps.Published("101"), $"{report}", document);
        for (var number = 0; number < 20; number++)
        {
            var map = maps.Create(mallory.Id, "battle", "battle", new("Ford", "", document, J("[]"), "1"));
            maps.Receive(map.No, [1]);
            maps.Publish(map);
        }
        Open(() => maps.Reports(maps.Published("101")), report => report["record"]["meta"]);
        Open(() => maps.List(new(mallory) { Owner = mallory.Id }), map => map["data"]);

        void Open(Func<List<Json>> read, Func<Json, Json> documentOf)
        {
            // Counts only what this thread allocates for reading and writing the page, and allows
            // 20 bytes for each character. Parsing the page allocates too, so it comes after the
            // measurement; it proves that the documents arrived unchanged.
            var before = GC.GetAllocatedBytesForCurrentThread();
            var page = Json.List(read()).ToString();
            Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 20 * page.Length);
            Assert.All(Json.Parse(page), entry => Assert.True(document.SameAs(documentOf(entry))));
        }
    }

    /// <summary>Whoever looks at a map or its reports sees something for each side, and no game plays a map with more.</summary>
    [Theory]
    [InlineData(9, 3, false)]
    [InlineData(1, 5000, false)]
    [InlineData(8, 24, true)]
    public void ADocumentForEverybodyHasNoMoreSidesThanAGameAndShortNames(int sides, int letters, bool isTaken)
    {
        LogIn("mallory");
        // The cases break one rule at a time: nine sides with short names, then one side with a
        // name of 5000 letters. Eight sides with 24 letters pass. The same document goes into a
        // report and a map, which must agree.
        var side = Json.Object().With("user", Json.Object().With("name", new string('x', letters)));
        var document = Json.Object().With("playerList", Json.List(Enumerable.Repeat(side, sides)));
        var report = Answer<bool, string>(done => Map.SaveCustomRecord("101", "room", "end", document, done));
        var map = Answer<Json, string>(done =>
            Map.CustomCreate("Ford", "", "battle", "battle", document, J("[]"), "1.0", done)
        );
        Assert.Equal(isTaken ? ("", "") : ("invalid_meta", "invalid_data"), (report.Detail, map.Detail));
    }

    /// <summary>
    /// IPv6 addresses count by their first 56 bits: the fourth group 0103 keeps only its upper byte
    /// and becomes 0100, and 0002 becomes 0. An IPv4 address wrapped in IPv6 counts as the plain
    /// one, and the link-local fe80::7 stays whole.
    /// </summary>
    [Theory]
    [InlineData("2001:db8:1:2:3:4:5:6", "2001:db8:1::")]
    [InlineData("2001:db8:1:103:3:4:5:6", "2001:db8:1:100::")]
    [InlineData("::ffff:192.0.2.7", "192.0.2.7")]
    [InlineData("192.0.2.7", "192.0.2.7")]
    [InlineData("fe80::7", "fe80::7")]
    public void AHomeCountsAsOneAddress(string address, string counted) =>
        Assert.Equal(counted, $"{ClientAddress.Of(IPAddress.Parse(address))}");

    /// <summary>Only its room hosts may use the default token.</summary>
    [Theory]
    [InlineData("2001:db8:1:2::5", "2001:db8:1:2::5", true)]
    [InlineData("2001:db8:1:2::6", "2001:db8:1:2::5", false)]
    [InlineData("::ffff:192.0.2.7", "::ffff:192.0.2.7", true)]
    [InlineData("::1", "::1", true)]
    public void TheServersKnowTheirOwnComputer(string client, string server, bool isOwn) =>
        Assert.Equal(isOwn, IPAddress.IsLoopback(ClientAddress.Of(IPAddress.Parse(client), IPAddress.Parse(server))));

    [Theory]
    [InlineData("[::1]", "127.0.0.1")]
    [InlineData("127.0.0.1", "127.0.0.1")]
    public async Task AServerOnIPv6CountsHomes(string address, string counted)
    {
        Assert.SkipUnless(Socket.OSSupportsIPv6, "this machine has no IPv6");
        // The hook answers with the remote address as the server sees it by then, so the test
        // reads the counted address and not the one on the wire. Port 0 lets the system choose a
        // free one.
        using var server = DevelopmentServer.Start(
            new(Folder.At("ipv6"))
            {
                Listen = new(IPAddress.IPv6Any, 0),
                Intercept = static (http, _) => http.Response.WriteAsync($"{http.Connection.RemoteIpAddress}"),
            }
        );
        using var client = new HttpClient();
        Assert.Equal(counted, await client.GetStringAsync($"http://{address}:{server.EndPoint.Port}/"));
        // That of a game or a room host on this computer.
        Assert.Equal("127.0.0.1", await client.GetStringAsync($"http://{server.Address}/"));
    }

    /// <summary>Hundreds of guests are soon made, and all of them can ask the same player.</summary>
    [Fact]
    public void OnlySoManyFriendRequestsWaitForOnePlayer()
    {
        var ann = LogIn("ann");
        // Ben's account is made before those of the guests, but he asks only when the list is
        // full.
        var ben = Server.Accounts.SignInGuest("ben").Id;
        for (var guest = 0; guest < Friendships.MostOpenRequests; guest++)
            Assert.True(Server.Friendships.Ask(Server.Accounts.SignInGuest($"guest {guest}").Id, ann));

        var late = Server.Accounts.SignInGuest("one more").Id;
        Assert.Equal("too_many_requests", Assert.Throws<Refusal>(() => Server.Friendships.Ask(late, ann)).Message);

        // His request is taken although the list is full, and the count stays the same, so one of
        // the waiting requests has made room. The account made after all guests was refused in the
        // same position.
        Assert.True(Server.Friendships.Ask(ben, ann));
        Assert.Equal(Friendships.MostOpenRequests, Server.Friendships.Applicants(ann).Count);

        // An answer frees a place, and now the late one gets in.
        Server.Friendships.Answer(Server.Friendships.Applicants(ann)[0].Id, ann, accepts: false);
        Assert.True(Server.Friendships.Ask(late, ann));
    }

    /// <summary>Each request shows the sender's name on the player's screen.</summary>
    [Theory]
    [InlineData("refused", 30 * 24 * 60)]
    [InlineData("taken back", 5)]
    public void AFriendRequestThatIsRefusedOrTakenBackCannotSoonBeSentAgain(string fate, int minutes)
    {
        var ann = LogIn("ann");
        var friendships = Server.Friendships;
        var stranger = Server.Accounts.SignInGuest("stranger").Id;
        AskInVain();
        // One minute before the end of the wait the request is still refused, and two minutes
        // later, one past the end, it is taken. The wait is 30 days after a refusal, but 5 minutes
        // after the sender took the request back.
        Time.Shift += TimeSpan.FromMinutes(minutes - 1);
        var refusal = Assert.Throws<Refusal>(() => friendships.Ask(stranger, ann));
        Assert.Equal("asked_before", refusal.Message);
        Assert.Empty(friendships.Applicants(ann));

        Time.Shift += TimeSpan.FromMinutes(2);
        AskInVain();
        // The second request in vain has started the wait anew. It does not hold once the other
        // side asks: the stranger's request then makes them friends at once.
        Assert.True(friendships.Ask(ann, stranger));
        friendships.Ask(stranger, ann);
        Assert.True(friendships.AreFriends(ann, stranger));

        void AskInVain()
        {
            Assert.True(friendships.Ask(stranger, ann));
            var isGone =
                fate == "refused"
                    ? friendships.Answer(stranger, ann, accepts: false)
                    : friendships.Withdraw(stranger, ann);
            Assert.True(isGone);
        }
    }

    [Fact]
    public void WithAFullDiskThePlayersWhoHaveAnAccountLogInAndPlay()
    {
        var ann = LogIn("ann");
        var token = Auth.SessionToken;
        using var log = PlatformLog.Capture();
        // SQLite now refuses every write on this connection, as a full disk would, while reading
        // goes on. Logins with an existing account, the profile and new tokens must work without a
        // write; a changed profile and a new guest get SERVER_FULL.
        Server.Database.Execute($"PRAGMA query_only = 1");

        Assert.Equal(ann, Login((success, fail) => Ashwyrm.Token(token, success, fail)).Account["userId"].Text);
        Assert.Equal(ann, LogIn("ann"));
        AssertJson("{}", Fetch(Auth.GetFullUserData));
        var centreToken = Await(() => Auth.accessToken("quarn", ""))["result"].Text;
        Assert.Equal(ann, Server.Accounts.FindByToken(TokenKind.Centre, centreToken)?.Id);
        Assert.Equal("SERVER_FULL", Refused(done => Auth.UpdateUserData(J("{'gold':1}"), done)));
        // These tokens are kept in memory, and a program can ask for new ones all day.
        for (var other = 0; other < 100; other++)
            Server.Tokens.Issue(TokenKind.Centre, ann);
        // A hundred newer tokens have pushed out the first, so their number in memory is bounded.
        Assert.Null(Server.Accounts.FindByToken(TokenKind.Centre, centreToken));
        Assert.Equal("SERVER_FULL", Login(Ashwyrm.Guest).Error);
        Assert.DoesNotContain("SqliteException", string.Concat(log.Texts));

        Server.Database.Execute($"PRAGMA query_only = 0");
        // Once writing is possible again, changes pass without a restart.
        Change(done => Auth.UpdateUserData(J("{'gold':1}"), done));
    }

    /// <summary>Everybody waits for the disk meanwhile, and one program can change a thousand pages, each in another place.</summary>
    [Fact]
    public void FewChangedPagesAreWrittenIntoTheDatabaseTogether()
    {
        for (var guest = 0; guest < 200; guest++)
            Server.Accounts.SignInGuest($"guest {guest}");

        // The write-ahead log collects changed pages until they are copied into the database.
        // SQLite then writes it from the start again without shortening it, so its length shows
        // the most it has held: more than nothing, at most 1 MB.
        var changes = new FileInfo(Path.Combine(Server.Options.DataFolder, "servers.db-wal"));
        Assert.InRange(changes.Length, 1, 1 << 20);
    }

    /// <summary>In milliseconds. Its only timer goes off when the test says so.</summary>
    private sealed class StandingTime : TimeProvider
    {
        public long Now { get; set; }
        public TimeSpan Awaited { get; private set; }
        public Action? Ring { get; private set; }
        /// <summary>
        /// A thousand ticks a second make one step of Now a millisecond.
        /// </summary>
        public override long TimestampFrequency => 1000;

        public override long GetTimestamp() => Now;

        /// <summary>
        /// Notes the wait and the callback, then hands out a real timer that never goes off by
        /// itself. Only the latest timer is remembered, and a later Change on it is not noticed
        /// here.
        /// </summary>
        public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period)
        {
            (Awaited, Ring) = (dueTime, () => callback(state));
            return base.CreateTimer(callback, state, Timeout.InfiniteTimeSpan, period);
        }
    }
}
