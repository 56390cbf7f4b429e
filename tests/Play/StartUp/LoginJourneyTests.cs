namespace Hexmarch.Tests;

using Game.Managers;
using Hexmarch.Backend;
using Hexmarch.Servers;
using Kiv;
using Kiv.Ashwyrm;
using static GameDriver;

/// <summary>Through the title into the game, and back.</summary>
public sealed class LoginJourneyTests
{
    private const int Gold = 1;

    private static GameSingleManager Profile => GameSingleManager.single;

    [Fact]
    public void OfflinePlayReachesTheMenuAndTwoIdleMinutesBringNoMessage()
    {
        using var game = Start();
        game.PressPlay();
        game.WaitForScene("Main");
        Assert.Equal((9999, false), (Profile.GetUserAttr(Gold), Auth.IsLogin()));
        for (var second = 0; second < 120; second += 2)
        {
            game.Run(2);
            Assert.Empty(game.Toasts);
        }
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void ANewAccountReadsWhereTheProgressOfOfflineBattlesIs(string language)
    {
        using var servers = new TestServers();
        using var game = Start(language);
        game.PressPlay();
        game.WaitForScene("Main");

        game.Restart(servers.Address);
        game.PressPlay();
        game.Expect("LOGIN_PLAYED_ALONE");
        game.Settle();
        game.Screenshot("welcome-after-offline");
    }

    [Fact]
    public void AnAccountFollowsItsPlayerOverARestartAndToASecondDevice()
    {
        using var servers = new TestServers();
        string playerId;
        string code;
        using (var first = Start(English, servers.Address))
        {
            using var log = first.LogEverything();
            first.PressPlay();
            first.Click("LOGIN_LEARN");
            first.WaitForScene("Single");
            playerId = Auth.UserId;
            code = KnownPlayers.Current!.Code;
            var token = Auth.SessionToken;
            Profile.SetUserAttr(Gold, 1234);
            Upload(first);

            first.Restart();
            // The new run has switched the log off.
            first.LogEverything().Dispose();
            first.ExpectPart(Local("LOGIN_PLAY_AS", ""));
            first.Click("设置");
            first.Click("LOGIN_CODE");
            Assert.Equal(code, first.Find("login-code").Text);
            Assert.Equal(playerId, Auth.UserId);
            Assert.Contains(log.Texts, line => line.Contains("[ GUEST ] Data"));
            foreach (var secret in (string[])[token, code])
            {
                Assert.DoesNotContain(log.Texts, line => line.Contains(secret));
                Assert.DoesNotContain(first.Folder.Files, file => File.ReadAllText(file).Contains(secret));
            }
        }

        using var second = Start(English, servers.Address);
        second.CloseNews();
        second.Click("登陆码登陆");
        second.Type(code.ToLowerInvariant());
        second.WaitForScene("Main");
        Assert.Equal((playerId, 1234), (Auth.UserId, Profile.GetUserAttr(Gold)));

        LogOut(second, "LOGOUT_KEEP");
        second.PressPlay();
        second.WaitForScene("Main");
        Assert.Equal((playerId, 1234), (Auth.UserId, Profile.GetUserAttr(Gold)));

        LogOut(second, "LOGOUT_TAKE_OFF");
        second.Find("LOGIN_GUEST");
        Assert.DoesNotContain(second.Folder.Files, file => file.EndsWith(".secret"));
        second.Click("LOGIN_OFFLINE");
        second.WaitForScene("Main");
        Assert.Equal((Project.LocalPlayerId, 9999), (Auth.UserId, Profile.GetUserAttr(Gold)));
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void TwoPlayersOfOneComputerNeverMeetEachOthersThings(string language)
    {
        using var servers = new TestServers();
        using var game = new GameDriver(language, servers.Address);
        servers.OpenMenuWithAccount(game, "Ada");
        var ada = Auth.UserId;
        Profile.SaveUserAvatar("adult_3", callback: null);
        Profile.CreateLocalMap();
        Profile.SaveRecord(Json.Object().With("id", 7));
        game.Common.SetSetting("deployShow", false);
        var castle = Profile.CastleFile("1");
        Profile.SetUserAttr(Gold, 1234);
        Upload(game);

        LogOut(game, "LOGOUT_KEEP");
        game.Click("LOGIN_SOMEBODY_ELSE");
        game.Screenshot("who-plays");
        game.Click("LOGIN_GUEST");
        game.Click("LOGIN_JOIN_FRIENDS");
        game.WaitForScene("Main");
        Profile.SaveUserName("Ben", callback: null);
        Assert.NotEqual(ada, Auth.UserId);
        Assert.Equal(9999, Profile.GetUserAttr(Gold));
        Assert.Empty(Profile.GetLocalMaps());
        Assert.Empty(Profile.GetRecords());
        Assert.NotEqual(castle, Profile.CastleFile("1"));
        game.Common.InitBattleSettings();
        Assert.True(game.Common.GetSetting("deployShow").Flag);

        LogOut(game, "LOGOUT_KEEP");
        game.Expect(Local("LOGIN_PLAY_AS", "Ben"));
        game.Click("LOGIN_SOMEBODY_ELSE");
        game.Screenshot("two-players");
        game.Click("Ada");
        game.WaitForScene("Main");
        Assert.Equal((ada, 1234), (Auth.UserId, Profile.GetUserAttr(Gold)));
        Assert.Single(Profile.GetLocalMaps());
        Assert.Single(Profile.GetRecords());
        Assert.Equal(castle, Profile.CastleFile("1"));
        game.Common.InitBattleSettings();
        Assert.False(game.Common.GetSetting("deployShow").Flag);
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void AStrangersServerLearnsNothingAndAFriendsMayMove(string language)
    {
        using var friends = new TestServers();
        using var strangers = new TestServers();
        using var game = new GameDriver(language, friends.Address);
        friends.OpenMenuWithAccount(game, "Ada");
        var ada = Auth.UserId;
        var code = KnownPlayers.Current!.Code;
        Profile.SetUserAttr(Gold, 1234);
        Upload(game);

        game.Restart(strangers.Address);
        game.PressPlay();
        game.Expect(Local("LOGIN_SERVER_MOVED", friends.Address));
        game.Screenshot("new-server");
        game.Click("LOGIN_OTHER_SERVER");
        game.Click("LOGIN_GUEST");
        game.Click("LOGIN_LEARN");
        game.WaitForScene("Single");
        Assert.NotEqual(ada, Auth.UserId);
        Assert.Equal(9999, Profile.GetUserAttr(Gold));
        Assert.Null(strangers.Server.Accounts.FindByCode(code));

        game.Restart(friends.Address.Replace("127.0.0.1", "localhost"));
        game.CloseNews();
        game.Click("LOGIN_SOMEBODY_ELSE");
        game.Click("Ada");
        game.Click("LOGIN_SAME_SERVER");
        game.WaitForScene("Main");
        Assert.Equal((ada, 1234), (Auth.UserId, Profile.GetUserAttr(Gold)));
    }

    /// <summary>Without an account the menu would load for ever.</summary>
    [Fact]
    public void WhoeverLogsOutBeforeTheFirstQuestionIsAnsweredStaysAtTheTitle()
    {
        using var servers = new TestServers();
        using var game = Start(English, servers.Address);
        game.PressPlay();
        game.Expect("LOGIN_LEARN");
        game.Page.Trigger(SystemEvent.Logout);
        game.Click("LOGIN_LEARN");
        game.Settle();
        Assert.False(game.Shows("LOGIN_LEARN"));
        game.PressPlay();
        game.Click("LOGIN_LEARN");
        game.WaitForScene("Single");
    }

    /// <summary>Its data is of yesterday, or it has been begun afresh.</summary>
    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void WhoeverTheServerHasForgottenGoesOnWithWhatThisComputerHas(string language)
    {
        using var servers = new TestServers();
        using var game = new GameDriver(language, servers.Address);
        servers.OpenMenuWithAccount(game, "Ada");
        var former = Auth.UserId;
        var code = KnownPlayers.Current!.Code;
        Profile.SaveUserName("Ada", callback: null);
        Profile.CreateLocalMap();
        Profile.HandleResult([Profile.GetResult(ProfileAttr.Gold, 500)]);
        var gold = Profile.GetUserAttr(Gold);
        Upload(game);
        servers.Server.Database.Execute($"DELETE FROM tokens");
        servers.Server.Database.Execute($"DELETE FROM credentials");

        game.Restart();
        game.PressPlay();
        game.Expect("LOGIN_CODE_REFUSED");
        game.Settle();
        game.Screenshot("code-refused");
        game.Click("LOGIN_GO_ON_HERE");
        game.WaitForScene("Main");
        Assert.NotEqual(former, Auth.UserId);
        Assert.Equal((gold, "Ada"), (Profile.GetUserAttr(Gold), Profile.GetUserName()));
        Assert.Single(Profile.GetLocalMaps());
        Upload(game);
        var copy = servers.Server.Accounts.GetUserData(servers.Server.Accounts.Find(Auth.UserId)!);
        Assert.Equal(gold, copy["userAttr"][$"{Gold}"].Int);

        // Its own data is back.
        servers.Server.Database.Execute($"DELETE FROM credentials");
        servers.Server.Accounts.AddCode(servers.Server.Accounts.Find(former)!, code);
        game.Restart();
        game.PressPlay();
        game.WaitForScene("Main");
        Assert.Equal((former, gold), (Auth.UserId, Profile.GetUserAttr(Gold)));

        LogOut(game, "LOGOUT_KEEP");
        game.Click("LOGIN_SOMEBODY_ELSE");
        game.Screenshot("namesakes");
        game.Click(former);
        game.RunUntil(() => Auth.UserId == former, "her login");
    }

    [Theory]
    [InlineData("linux", true)]
    [InlineData("windows", true)]
    [InlineData("windows", false)]
    public void AFolderOfAFormerVersionComesOverWholeWithoutAQuestion(string system, bool isLoggedIn)
    {
        using var servers = new TestServers();
        servers.Server.Database.Execute(FormerFolder.Accounts);
        using var game = new GameDriver(English, servers.Address);
        var ada = FormerFolder.Use(system, servers.Address, isLoggedIn);

        game.Launch();
        game.WaitForScene("Login");
        game.CloseNews();
        game.Expect(Local("LOGIN_PLAY_AS", "Ada"));
        game.Screenshot($"after-update-{system}");
        game.Click("play");
        game.WaitForScene("Main");
        ExpectThingsOf(ada, game);
        Assert.Equal(ada, servers.Server.Accounts.FindByCode(game.Common.GetState()["playerCode"].Text)?.Id);
    }

    /// <summary>The servers have started with the wrong data, after the update or because of it.</summary>
    [Theory]
    [InlineData("linux", true)]
    [InlineData("windows", false)]
    public void AFormerPlayerWhoMeetsTheWrongServerLosesNothing(string system, bool isLoggedIn)
    {
        using var servers = new TestServers();
        using var game = new GameDriver(English, servers.Address);
        var ada = FormerFolder.Use(system, servers.Address, isLoggedIn);
        game.Launch();
        game.WaitForScene("Login");
        game.PressPlay();
        game.Expect("LOGIN_CODE_REFUSED");
        game.Click("LOGIN_GO_ON_HERE");
        game.WaitForScene("Main");
        Assert.NotEqual(ada, Auth.UserId);
        ExpectThingsOf(Auth.UserId, game);

        servers.Server.Database.Execute($"DELETE FROM tokens");
        servers.Server.Database.Execute($"DELETE FROM credentials");
        servers.Server.Database.Execute(FormerFolder.Accounts);
        game.Restart();
        game.PressPlay();
        game.WaitForScene("Main");
        ExpectThingsOf(ada, game);
    }

    /// <summary>The game had one secret and one token for all servers then.</summary>
    [Fact]
    public void WhoeverPlayedBeforeServersWereToldApartKeepsTheAccountsAtAllOfThem()
    {
        using var home = new TestServers();
        using var club = new TestServers();
        foreach (var servers in (TestServers[])[home, club])
            servers.Server.Database.Execute(FormerFolder.Accounts);
        using var game = new GameDriver(English, home.Address);
        var ada = FormerFolder.Use("linux", home.Address, isLoggedIn: false);
        FormerFolder.Age();
        CacheTools.SetVal("knownServers", """{"of old":""}""", player: false);

        foreach (var address in (string[])[home.Address, club.Address])
        {
            game.Restart(address);
            game.CloseNews();
            game.Click("LOGIN_SOMEBODY_ELSE");
            game.Click("LOGIN_BEFORE_UPDATE");
            game.Expect("LOGIN_PLAYED_BEFORE");
            game.Click("LOGIN_KNOWN_HERE");
            game.RunUntil(Auth.IsLogin, "the login");
            Assert.Equal(ada, Auth.UserId);
        }
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void ANewPlayerAmongTooManyReadsWhenToTryAgain(string language)
    {
        using var servers = new TestServers();
        for (var guest = 0; guest < Limits.Logins.AtOnce; guest++)
            servers.Server.Accounts.SignInGuest($"guest {guest}", "127.0.0.1");
        using var game = Start(language, servers.Address);
        game.PressPlay();
        game.Expect("LOGIN_TOO_MANY");
        game.Screenshot("too-many-new-players");
    }

    [Fact]
    public void WithTheServerDownThePlayerReadsWhyAndPlaysOffline()
    {
        Errors.Allow("[Api] POST /auth/guest failed");
        using var game = Start(English, server: "127.0.0.1:9");
        game.PressPlay();
        game.Expect("LOGIN_NO_ANSWER");
        game.Click("LOGIN_OFFLINE");
        game.WaitForScene("Main");
        Assert.True(Profile.IsLogin());
    }

    /// <param name="answer">The button that says what becomes of the player on this computer.</param>
    private static void LogOut(GameDriver game, string answer)
    {
        game.Page.Click("showSetting");
        game.Click("注销确认标题");
        game.Click(answer);
        game.WaitForScene("Login");
        game.CloseNews();
    }

    /// <summary>What she had when her folder was written.</summary>
    private static void ExpectThingsOf(string ada, GameDriver game)
    {
        Assert.Equal((ada, FormerFolder.Gold), (Auth.UserId, Profile.GetUserAttr(Gold)));
        Assert.Equal(("Ada", "adult_3"), (Profile.GetUserName(), Profile.GetUserAvatar()));
        Assert.Equal("Ada's map", Assert.Single(Profile.GetLocalMaps())["name"].Text);
        Assert.Single(Profile.GetRecords());
        Assert.Equal(global::Game.Global.CastleEditWithId("1"), Profile.CastleFile("1"));
        game.Common.InitBattleSettings();
        Assert.False(game.Common.GetSetting("deployShow").Flag);
    }

    private static void Upload(GameDriver game)
    {
        var isSaved = false;
        Profile.SyncUserDataNow(success => isSaved = success);
        game.RunUntil(() => isSaved, "the upload");
    }
}
