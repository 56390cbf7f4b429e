/*
 * Exercises accounts end to end: how a player logs in and keeps an identity, how names are
 * searched and reserved, and how profile data, preferences, tokens, heartbeats and gift codes
 * behave. Tests act through client calls such as `Auth` and `Ashwyrm`, or directly on `Server`,
 * then compare the client's state with what the server answers or has stored. `Auth` holds one
 * current session that later calls use, so the order of logins decides who is asking. `Restart`
 * separates what was kept from what was merely remembered.
 */
namespace Hexmarch.Tests;

using System.Text;
using Hexmarch.Backend;
using Hexmarch.Servers;
using Kiv;
using Kiv.Ashwyrm;
using Kiv.Halvex.Logic;

/// <summary>
/// Three similar names differ in what they return: `LogIn` takes a guest's name and gives the
/// account id, `Login` wraps a callback-style call and gives the account with its error, and
/// `LogInAs` logs in with a platform's record and gives that record as the login left it.
/// </summary>
public sealed class AccountTests : BackendTest
{
    [Fact]
    public void AGuestKeepsTheAccountOfTheDeviceAndASavedTokenOutlivesARestart()
    {
        var ann = LogIn("ann");
        // Read before bob logs in, because his login puts another token into the same property.
        var token = Auth.SessionToken;
        Assert.Equal((ann, ann), (Auth.UserId, Auth.Id));
        Assert.NotEqual(ann, LogIn("bob"));

        Restart();
        // Without the logout, the session still held by the client could pass for the one that the
        // saved token has to bring back.
        Auth.Logout();
        Assert.False(Auth.IsLogin());
        var (account, _) = Login((success, fail) => Ashwyrm.Token(token, success, fail));
        Assert.Equal((ann, token), (Auth.UserId, Auth.SessionToken));
        Assert.All(["id", "playerId", "openId"], key => Assert.Equal(ann, account[key].Text));
        // The guest login must also find the old account after the restart, not just the token.
        Assert.Equal(ann, LogIn("ann"));
    }

    /// <summary>Everybody in a room of the local network knows the device's id: it is the host's id there.</summary>
    [Fact]
    public void WhoeverHasHeardADevicesIdIsNotItsGuest()
    {
        var ann = LogIn("ann");

        // A request without `PlayerCode.Key` is refused and names no user; one with a different
        // value there succeeds but lands in another account. So the device's id alone never
        // selects ann's account.
        var withIdOnly = PostGuest(Json.Object().With("device_id", Machine.DeviceId));
        var withOwnSecret = PostGuest(
            Json.Object().With("device_id", Machine.DeviceId).With(PlayerCode.Key, "a stranger's")
        );

        Assert.Equal(("ACCOUNT_EMPTY", ""), (Api.GetError(withIdOnly), withIdOnly["result"]["userId"].TextOrEmpty()));
        Assert.NotEqual(ann, withOwnSecret["result"]["userId"].Text);
    }

    /// <summary>On a local network, whoever opens a room tells others the device's id.</summary>
    [Fact]
    public void WhoeverKnowsADevicesIdGetsNoPartOfItsFirstAccount()
    {
        // The stranger has to come first: the account is created before ann's device has ever
        // logged in, and her first login must still not be led to it.
        var stranger = PostGuest(
            Json.Object().With("device_id", "a stranger's").With(PlayerCode.Key, "the device of ann")
        );
        Assert.NotEqual(stranger["result"]["userId"].Text, LogIn("ann"));
    }

    [Fact]
    public void ARefusedLoginLeavesTheEarlierOneInForce()
    {
        var ann = LogIn();
        Assert.Equal("AUTH_ERROR", Login((success, fail) => Ashwyrm.Token("stale", success, fail)).Error);
        // Gives a second kind of refusal: the token above is rejected as such, this request for
        // its signature. Neither may clear the session that `LogIn` set up.
        Ashwyrm.settings.AppSecret = "another secret";
        Assert.Equal("SIGN_ERROR", Login(Ashwyrm.Guest).Error);
        Assert.True(Auth.IsLogin());
        Assert.Equal(ann, Auth.UserId);
    }

    /// <summary>The title would say that it was refused, while the game holds its token.</summary>
    [Fact]
    public void ALoginIsAnsweredOnceWhateverAPageDoesWithIt()
    {
        var answers = new List<string>();
        // The success callback throws, and the failure callback writes to `answers`. The exception
        // must come out of the awaited task while the list stays empty; a catch around the
        // callback that reported failure would answer the same login twice.
        Task LogIn() => Ashwyrm.Guest(_ => throw new InvalidOperationException("the page's own fault"), answers.Add);
        Assert.Throws<InvalidOperationException>(() => Await(LogIn));
        Assert.Empty(answers);
    }

    /// <summary>
    /// Case is ignored, so "fox" finds "Fox" and "foxglove", and spaces around the search are
    /// dropped. "ox" occurs inside names but begins none, "%" must not act as a wildcard, and a
    /// blank search finds nobody instead of everybody.
    /// </summary>
    [Theory]
    [InlineData("fox", 2)]
    [InlineData(" Foxglove ", 1)]
    [InlineData("🦊", 1)]
    [InlineData("ox", 0)]
    [InlineData("%", 0)]
    [InlineData(" ", 0)]
    public void PlayersAreFoundByHowTheirNamesBegin(string search, int found)
    {
        foreach (var name in (string[])["Fox", "foxglove", "🦊🦊 hunter", "Searcher"])
            Server.Accounts.SetPreference(Server.Accounts.SignInGuest(name), "nickName", name);
        // Signing in with the same guest name again returns the account made in the loop, so the
        // searcher bears the name "Searcher" and the last assertion shows that nobody finds
        // themselves.
        var searcher = Server.Accounts.SignInGuest("Searcher");
        Assert.Equal(found, Server.Accounts.FindByName(search, searcher.Id).Count);
        Assert.Empty(Server.Accounts.FindByName("Searcher", searcher.Id));
    }

    /// <summary>
    /// These signs have a meaning in a URL, where an unescaped "/", "?", "#" or "%" would cut or
    /// change the name on its way to the server.
    /// </summary>
    [Theory]
    [InlineData("AC/DC")]
    [InlineData("a%b?c#d")]
    public void ANameWithSignsIsFoundToo(string name)
    {
        Server.Accounts.SetPreference(Server.Accounts.SignInGuest(name), "nickName", name);
        LogIn();
        var found = Assert.Single(Fetch(done => User.Detail(name, done))["players"]);
        Assert.Equal(name, found["nickName"].Text);
    }

    [Fact]
    public void APlayerIsFoundByNameHoweverManyTakeTheNameLater()
    {
        var accounts = Server.Accounts;
        var people = Enumerable.Range(0, 31).Select(number => accounts.SignInGuest($"guest {number}")).ToList();
        foreach (var account in people)
            accounts.SetPreference(account, "nickName", "Ben");
        // The 30 later namesakes are marked online and the first is not, so a list ordered by last
        // visit and then cut short could lose the first one. The search in lower case also has to
        // match "Ben".
        foreach (var later in people.Skip(1))
            accounts.MarkOnline(later);

        Assert.Contains(people[0].Id, accounts.FindByName("ben", searcher: "").Select(account => account.Id));
    }

    [Fact]
    public void TheExactNameIsFoundFirstAndThenWhoeverWasHereLast()
    {
        var accounts = Server.Accounts;
        foreach (var name in (string[])["Foxtail", "Fox", "Foxglove", "Foxhound"])
        {
            var account = accounts.SignInGuest(name);
            accounts.SetPreference(account, "nickName", name);
            accounts.MarkOnline(account);
            // Moves the clock so that visits lie a minute apart: Foxtail at 0, Fox at 1, Foxglove
            // at 2, Foxhound at 3. By time alone Fox would come third; the exact match lifts it to
            // the front, and the rest follow from latest to earliest.
            Time.Shift += TimeSpan.FromMinutes(1);
        }
        Assert.Equal(
            ["Fox", "Foxhound", "Foxglove", "Foxtail"],
            accounts.FindByName("fox", searcher: "").Select(account => account.NickName)
        );
    }

    [Fact]
    public void OnlyFriendsLearnWhenAPlayerWasHereLast()
    {
        var ann = LogIn("ann");
        // Ben logs in last, so both calls of `SeeAnn` ask as ben; between them nothing changes but
        // the friendship.
        var ben = LogIn("ben");
        Assert.False(SeeAnn()["lastTime"].Exists);
        Server.Friendships.Ask(ben, ann);
        Server.Friendships.Answer(ben, ann, accepts: true);
        Assert.True(SeeAnn()["lastTime"].Exists);

        Json SeeAnn() => Fetch(done => User.Detail(ann, done))["user"];
    }

    /// <summary>Lists of maps show the name of the author.</summary>
    [Theory]
    [InlineData("Hexmarch", false)]
    [InlineData("HEX-MARCH\u200B", false)]
    [InlineData("Hexmarch                 x", false)]
    [InlineData("Hexmarcher", true)]
    public void NobodyIsCalledLikeTheAuthorOfTheGamesOwnMaps(string name, bool isFree)
    {
        LogIn();
        // A refusal arrives as false, not as an exception. Case, a hyphen, an invisible zero-width
        // space or a long gap before a last letter do not make the reserved name free, while
        // "Hexmarcher" is a different word and is allowed.
        var (isSet, _) = Answer<bool, string>(done =>
            Auth.UpdateUserPreference(Json.Object().With("nickName", name), done)
        );
        Assert.Equal(isFree, isSet);
    }

    [Theory]
    [InlineData(AuthType._, "/api/auth/login", "{'username':'NAME','password':'secret'}")]
    [InlineData(AuthType.Oauth, "/api/auth/oauth", "{'code':'NAME','state':'s'}")]
    [InlineData(AuthType.AppOauth, "/api/auth/appOauth", "{'openId':'NAME','accessToken':'secret'}")]
    [InlineData(AuthType.AppOfflineOauth, "/api/auth/appOfflineOauth", "{'openId':'NAME','nickName':'Ann'}")]
    public void APlatformLoginFindsItsAccountAgain(AuthType type, string path, string record)
    {
        var ann = LogInAs(type, record.Replace("NAME", "ann"));
        // Looks at the latest request, so it has to stand before the next login.
        Assert.Equal(path, Seen[^1].Target);
        Assert.Equal(Auth.SessionToken, ann["token"].Text);

        Assert.NotEqual(ann["userId"].Text, LogInAs(type, record.Replace("NAME", "bob"))["userId"].Text);
        Assert.Equal(ann["userId"].Text, LogInAs(type, record.Replace("NAME", "ann"))["userId"].Text);
    }

    [Theory]
    [InlineData(AuthType._, "{'username':'ann','password':'guess'}", "AUTH_ERROR")]
    [InlineData(AuthType._, "{'username':'ann'}", "ACCOUNT_EMPTY")]
    [InlineData(AuthType.AppOauth, "{'openId':'ann','accessToken':'guess'}", "AUTH_ERROR")]
    [InlineData(AuthType.AppOfflineOauth, "{}", "ACCOUNT_EMPTY")]
    public void AWrongPlatformLoginFailsItsTask(AuthType type, string record, string reason)
    {
        // One record carries the fields of every type tested here, so the same line creates the
        // account in each case. This first login also fixes "secret" as the right credential,
        // which makes "guess" wrong later.
        LogInAs(type, "{'username':'ann','password':'secret','openId':'ann','accessToken':'secret'}");
        Auth.Logout();

        var failure = Assert.Throws<InvalidOperationException>(() => LogInAs(type, record));

        // The caller sees just this general message; the actual reason is looked for among the
        // reported errors.
        Assert.Equal("exception", failure.Message);
        Assert.False(Auth.IsLogin());
        Errors.Expect(reason);
    }

    [Fact]
    public void NoCredentialReachesTheLogOrTheDatabase()
    {
        // Capturing has to begin before the first login, or its lines would escape the search
        // below.
        using var log = PlatformLog.Capture();
        LogIn("the-guest-secret");
        var token = Auth.SessionToken;
        Login((success, fail) => Ashwyrm.Token(token, success, fail));
        var centreToken = Await(() => Auth.accessToken("quarn", ""))["result"].Text;
        LogInAs(AuthType._, "{'username':'ann','password':'the-password'}");
        LogInAs(AuthType.AppOfflineOauth, "{'openId':'ann','accessToken':'the-access-token'}");
        Restart();

        var logged = string.Join('\n', log.Texts);
        // Latin-1 turns each byte into exactly one character, so a binary file can be searched for
        // plain text without decoding errors.
        var stored = Encoding.Latin1.GetString(FileTools.LoadByteFile(Folder.At("servers/servers.db"))!);
        // Proves that requests were really logged; with an empty log the search for secrets would
        // pass without showing anything.
        Assert.Contains("[Api] Request POST /auth/login attempt=1/3", logged);
        Assert.Contains("[ TOKEN ] Data", logged);
        string[] secrets =
        [
            "the-guest-secret",
            token,
            centreToken,
            "the-password",
            "the-access-token",
            Ashwyrm.settings.AppSecret,
        ];
        Assert.All(secrets, secret => Assert.DoesNotContain(secret, logged + stored));
    }

    [Fact]
    public void UserDataIsWrittenAsFlatKeysAndReadBackAfterARestart()
    {
        LogIn("ann");
        AssertJson("{}", Fetch(Auth.GetFullUserData));
        Change(done =>
            Auth.UpdateUserData(J("{'gold':5,'name':'安','heroes':{'1':{'level':1},'2':3},'old':[1]}"), done)
        );
        // Null removes a key, and keys left out, such as `name`, stay as they were. A path is
        // split at its first dot only: `maps.1.0` becomes the key `1.0` within `maps`, not a `0`
        // within a `1`.
        Change(done =>
            Auth.UpdateUserData(J("{'gold':7,'heroes.2':null,'heroes.3':4,'maps.1.0':true,'old':null}"), done)
        );

        Restart();
        AssertJson(
            "{'gold':7,'name':'安','heroes':{'1':{'level':1},'3':4},'maps':{'1.0':true}}",
            Fetch(Auth.GetFullUserData)
        );
        LogIn("bob");
        AssertJson("{}", Fetch(Auth.GetFullUserData));
    }

    /// <summary>Its copy is older than what was won on the other one since.</summary>
    [Fact]
    public void ADeviceThatIsLeftOpenCannotUndoWhatAnotherHasWon()
    {
        LogIn("ann");
        // A second login token for the same account plays the other device; switching
        // `Auth.SessionToken` switches devices, and both tokens stay valid.
        var (computer, phone) = (Auth.SessionToken, Server.Tokens.Issue(TokenKind.Login, Auth.UserId));
        Fetch(Auth.GetFullUserData);
        Auth.SessionToken = phone;
        Fetch(Auth.GetFullUserData);
        Change(done => Auth.UpdateUserData(J("{'gold':500}"), done));

        Auth.SessionToken = computer;
        // The computer last read the profile before the phone wrote 500, so its write is refused.
        // The fetch that follows brings it up to date, after which the same token may write 501.
        Assert.Equal("profile_changed", Refused(done => Auth.UpdateUserData(J("{'gold':1}"), done)));

        AssertJson("{'gold':500}", Fetch(Auth.GetFullUserData));
        Change(done => Auth.UpdateUserData(J("{'gold':501}"), done));
    }

    [Fact]
    public void PreferencesComeBackWithTheNextLogin()
    {
        // Would end a quoted SQL text early if it were pasted into a statement; it comes back
        // unchanged when it is passed as a value.
        const string hostileName = "x'); DROP TABLE maps;--";
        LogIn();
        Change(done => Auth.UpdateUserPreference(J("{'country':'fr','title':3,'avatar':'adult_7'}"), done));
        Await(() => Auth.ChangeInfo(hostileName, ""));
        // The forbidden `id` makes the whole update fail, including the permitted `title`, which
        // is why 3 and not 9 is expected below.
        Assert.NotEqual("", Refused(done => Auth.UpdateUserPreference(J("{'title':9,'id':'100000'}"), done)));

        var (account, _) = Login((success, fail) => Ashwyrm.Code("ann", success, fail));
        Assert.Equal(
            [hostileName, "adult_7", "fr", "3"],
            ((string[])["nickName", "avatar", "country", "title"]).Select(key => account[key].Text)
        );
    }

    [Fact]
    public void ATokenIsGoodOnlyForWhatItWasIssuedFor()
    {
        var ann = LogIn();
        var centreToken = Await(() => Auth.accessToken("quarn", ""))["result"].Text;
        Assert.Equal(ann, Server.Accounts.FindByToken(TokenKind.Centre, centreToken)?.Id);
        Assert.Null(Server.Accounts.FindByToken(TokenKind.Centre, Auth.SessionToken));
        Assert.Null(Server.Tokens.FindHost(centreToken));
        Assert.Equal("AUTH_ERROR", Api.GetError(Await(() => Auth.ClientServerToken("quarn"))));

        // The cookie of the login is still sent with these.
        foreach (var token in (string[])[centreToken, ""])
        {
            // Replaces the session token by one of the wrong kind, then by none; a server that
            // fell back on the cookie would accept the change.
            Auth.SessionToken = token;
            Assert.Equal("AUTH_ERROR", Refused(done => Auth.UpdateUserData(J("{'gold':1}"), done)));
        }
    }

    [Fact]
    public void TheHeartbeatReportsTheTimeOfTheLastOneThatWasNotRefused()
    {
        LogIn();
        // The first beat meets this refusal, so the second still reports 0. The second is
        // accepted, and the third reports its time.
        Script(Reply("""{"status":400,"message":"busy"}"""));
        Assert.Equal([0, 0], [Beat(), Beat()]);

        var stamped = Beat();
        // The reported time is a multiple of 128 seconds, and rounding up can put it as much as
        // 127 seconds ahead of the clock, hence the upper bound.
        Assert.InRange(stamped, TimeTools.CurrentSecond() - 600, TimeTools.CurrentSecond() + 128);
        Assert.Equal(0, stamped % 128);

        Auth.Logout();
        Assert.Equal(0, Beat());

        long Beat()
        {
            Await(Auth.Online);
            // Reads what the client sent in its latest request, not what the server answered.
            return Json.Parse(Seen[^1].Body)["last_time"].Long;
        }
    }

    [Fact]
    public void TheSettingsFileGivesNoticesAndGiftCodesWhichPayOncePerAccount()
    {
        File.WriteAllText(
            Folder.At("servers/settings.json"),
            """
            {
              "Announcements": [{ "Title": "News", "Content": "Hello" }],
              "Campaigns": [{ "Title": "Spring", "Content": "Win three battles" }],
              "GiftCodes": { "春/节 A?": [{ "Type": "user", "Key": 2, "Value": 30 }] }
            }
            """
        );
        // The file must be written before this, since the settings are loaded from it here and
        // handed to the new server.
        Restart(ServerSettings.Load(Folder.At("servers")));

        AssertJson("[{'id':1,'title':'News','content':'Hello'}]", Fetch(done => Announcement.GetList(null, done)));
        Assert.Equal("Win three battles", Fetch(done => Announcement.GetCampaignDetail(1, done))["description"].Text);

        foreach (var device in (string[])["ann", "bob"])
        {
            LogIn(device);
            Fetch(Auth.GetFullUserData);
            // The code is spelled "A?" in the settings, so case must not matter, and its slash,
            // space and question mark must survive the request.
            AssertJson("[{'type':'user','key':2,'value':30}]", Fetch(done => RedemptionCode.Valid("春/节 a?", done)));
            // Once the account's own data lists the code, asking again gives "received", even in
            // the other spelling. Bob still gets the reward after ann, because the list belongs to
            // one account.
            Change(done => Auth.UpdateUserData(J("{'giftCodes':['春/节 a?']}"), done));
            Assert.Equal("received", Answer<Json, string>(done => RedemptionCode.Valid("春/节 A?", done)).Detail);
        }
        Assert.Equal("not_found", Answer<Json, string>(done => RedemptionCode.Valid("WELCOME", done)).Detail);
    }

    /// <summary>A guest's login as any program can send it.</summary>
    private Json PostGuest(Json body) => Await(() => Api.Post("/auth/guest", body, Api.BaseHeader()));

    /// <summary>
    /// The login writes its answer, including `token` and `userId`, into the player's `Instance`,
    /// which is why that is returned. A failed login throws out of the awaited task.
    /// </summary>
    private Json LogInAs(AuthType type, string record) =>
        Await(async () =>
        {
            var player = new GamePlayer(isLocal: true, "") { Instance = J(record) };
            await Ashwyrm.Login(type, "store", player);
            return player.Instance;
        });
}
