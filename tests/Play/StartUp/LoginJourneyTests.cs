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
            var token = Auth.SessionToken;
            Profile.SetUserAttr(Gold, 1234);
            var isSaved = false;
            Profile.SyncUserDataNow(success => isSaved = success);
            first.RunUntil(() => isSaved, "the upload");

            first.Restart();
            // The new run has switched the log off.
            first.LogEverything().Dispose();
            first.ExpectPart(Local("LOGIN_WELCOME", ""));
            first.Click("设置");
            first.Click("LOGIN_CODE");
            code = first.Find("login-code").Text;
            Assert.Equal(playerId, Auth.UserId);
            Assert.Contains(log.Texts, line => line.Contains("Save Token"));
            Assert.DoesNotContain(log.Texts, line => line.Contains(token));
            Assert.DoesNotContain(first.Folder.Files, file => File.ReadAllText(file).Contains(token));
        }

        using var second = Start(English, servers.Address);
        second.CloseNews();
        second.Click("登陆码登陆");
        second.Type(code);
        second.WaitForScene("Main");
        Assert.Equal((playerId, 1234), (Auth.UserId, Profile.GetUserAttr(Gold)));

        second.Page.Click("showSetting");
        second.Click("注销确认标题");
        second.Click("BTN_CONFIRM");
        second.WaitForScene("Login");
        Assert.Equal("", KnownServers.Token);
        second.Click("LOGIN_OFFLINE");
        second.WaitForScene("Main");
        Assert.Equal((Project.LocalPlayerId, 9999), (Auth.UserId, Profile.GetUserAttr(Gold)));
    }

    /// <summary>Both count their players from the same id on.</summary>
    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void AStrangersServerLearnsNothingAndAFriendsMayMove(string language)
    {
        using var friends = new TestServers();
        using var strangers = new TestServers();
        using var game = Start(language, friends.Address);
        game.PressPlay();
        game.Click("LOGIN_LEARN");
        game.WaitForScene("Single");
        var friendsPlayer = Auth.UserId;
        Profile.SetUserAttr(Gold, 1234);
        var isSaved = false;
        Profile.SyncUserDataNow(success => isSaved = success);
        game.RunUntil(() => isSaved, "the upload");
        var secret = GuestSecret.Get();

        game.Restart(strangers.Address);
        game.PressPlay();
        game.Expect(Local("LOGIN_SERVER_MOVED", friends.Address));
        game.Screenshot("new-server");
        game.Click("LOGIN_OTHER_SERVER");
        game.Click("LOGIN_LEARN");
        game.WaitForScene("Single");
        Assert.Equal((friendsPlayer, 9999), (Auth.UserId, Profile.GetUserAttr(Gold)));
        Assert.NotEqual(friendsPlayer, strangers.Server.Accounts.SignInGuest(secret).Id);

        game.Restart(friends.Address.Replace("127.0.0.1", "localhost"));
        game.PressPlay();
        game.Click("LOGIN_OTHER_SERVER");
        game.Click("LOGIN_SAME_SERVER");
        game.WaitForScene("Main");
        Assert.Equal((friendsPlayer, 1234), (Auth.UserId, Profile.GetUserAttr(Gold)));
    }

    /// <summary>The game had one secret and one token for all servers then.</summary>
    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void WhoeverPlayedAtTwoServersBeforeTheyWereToldApartKeepsBothAccounts(string language)
    {
        const string Secret = "the secret of old";
        using var home = new TestServers();
        using var club = new TestServers();
        using var strangers = new TestServers();
        club.Server.Accounts.SignInGuest("somebody else");
        var atHome = home.Server.Accounts.SignInGuest(Secret).Id;
        var atClub = club.Server.Accounts.SignInGuest(Secret).Id;
        using var game = new GameDriver(language, strangers.Address);
        SecretFile.Write(GuestSecret.Key, Secret);
        ProtectedStorage.Set("userToken", home.Server.Tokens.Issue(Servers.TokenKind.Login, atHome));

        game.Launch();
        game.PressPlay();
        game.Expect("LOGIN_PLAYED_BEFORE");
        game.Screenshot("server-of-old");
        game.Click("LOGIN_NEW_HERE");
        game.RunUntil(Auth.IsLogin, "the login as a new player");
        Assert.NotEqual(strangers.Server.Accounts.SignInGuest(Secret).Id, Auth.UserId);

        foreach (var (server, account) in ((TestServers, string)[])[(home, atHome), (club, atClub)])
        {
            game.Restart(server.Address);
            game.PressPlay();
            game.Click("LOGIN_KNOWN_HERE");
            game.RunUntil(Auth.IsLogin, "the login");
            Assert.Equal(account, Auth.UserId);
        }
    }

    [Fact]
    public void WhoeverHasSaidWronglyToBeNewIsAskedAgainAfterALogout()
    {
        const string Secret = "the secret of old";
        using var home = new TestServers();
        var former = home.Server.Accounts.SignInGuest(Secret).Id;
        using var game = new GameDriver(English, home.Address);
        SecretFile.Write(GuestSecret.Key, Secret);
        game.Launch();
        game.PressPlay();
        game.Click("LOGIN_NEW_HERE");
        game.RunUntil(Auth.IsLogin, "the login");
        var newcomer = Auth.UserId;

        foreach (
            var (answer, account) in ((string, string)[])[("LOGIN_KNOWN_HERE", former), ("LOGIN_NEW_HERE", newcomer)]
        )
        {
            game.Click("LOGIN_JOIN_FRIENDS");
            game.WaitForScene("Main");
            game.Page.Click("showSetting");
            game.Click("注销确认标题");
            game.Click("BTN_CONFIRM");
            game.WaitForScene("Login");
            game.PressPlay();
            game.Click(answer);
            game.RunUntil(Auth.IsLogin, "the login");
            Assert.Equal(account, Auth.UserId);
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
}
