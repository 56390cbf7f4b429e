/*
 * Runs the game's title against development servers and checks login, account panels, feedback and
 * the version check from both ends. Each test starts a GameDriver with the servers' address, works
 * the page by its text keys, and then compares the game's state with what the server holds. To
 * provoke a failure, a test replaces, holds or breaks off the answer to a path before the game
 * asks for it. The test framework makes a new instance for each test, so the servers are not
 * shared, while the login state and Machine.Version are static.
 */
namespace Hexmarch.Tests;

using Game.Managers;
using Hexmarch.Backend;
using Hexmarch.Engine;
using Hexmarch.Servers;
using Kiv;
using Kiv.Ashwyrm;
using Kiv.Halvex.Logic;
using Microsoft.AspNetCore.Http;
using static GameDriver;

/// <summary>The title against the development servers, for a device that has logged in before.</summary>
public sealed class AccountTests : IDisposable
{
    private const int Gold = 1;

    private readonly TestServers _servers = new();
    /// <summary>
    /// Taken before a test runs, because the version test may overwrite the static Machine.Version.
    /// Dispose puts it back, also after a failed test, so that later tests don't see the lowered
    /// number.
    /// </summary>
    private readonly string _version = Machine.Version;

    /// <summary>
    /// Looks up the current manager on each use, so no test holds on to an old one across a
    /// restart.
    /// </summary>
    private static GameSingleManager Profile => GameSingleManager.single;

    public void Dispose()
    {
        _servers.Dispose();
        Machine.Version = _version;
    }

    /// <summary>
    /// Both messages are sent while the client is still unconnected, which the assertion before
    /// them makes sure of. They have to be kept until the connection stands, and then arrive once
    /// each and in order.
    /// </summary>
    [Fact]
    public void EveryFeedbackThatWaitedForTheConnectionArrives()
    {
        using var game = new GameDriver(English, _servers.Address);
        _servers.StartWithAccount(game, "Ada");
        var file = _servers.Server.FeedbackFile;
        Assert.False(Kiv.Halvex.Client.Connected);

        game.Page.Trigger(SystemEvent.Feedback, "More islands");
        game.Page.Trigger(SystemEvent.Feedback, "Fewer rebels");

        // File.Exists comes first because reading a missing file throws, and the file may not be
        // there until the first message is written.
        game.RunUntil(() => File.Exists(file) && File.ReadAllLines(file).Length == 2, "both messages", seconds: 0);
        Assert.Equal(["More islands", "Fewer rebels"], File.ReadAllLines(file));
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void RefusedFeedbackStaysInItsForm(string language)
    {
        using var game = new GameDriver(language, _servers.Address);
        _servers.StartWithAccount(game, "Ada");
        // Like a full disk, a folder in the file's place takes no line.
        Directory.CreateDirectory(_servers.Server.FeedbackFile);

        game.Click("设置");
        game.Click("FEEDBACK");
        game.TypeInto("feedback-content", "More islands");
        game.TypeInto("feedback-email", "ada@example.org");
        game.Click("FEEDBACK_SEND");

        game.ExpectToast("FEEDBACK_SERVER_FULL");
        game.Settle();
        game.Screenshot("feedback-refused");
        // A refusal must not cost the player the message: the text is still in the page's state,
        // and the button for another try is still there.
        Assert.Equal("More islands", game.Page.state["common"]["feedbackContent"].Text);
        game.Find("FEEDBACK_SEND");
    }

    /// <summary>
    /// One long visit: profile, gift code, login code, feedback and logout follow each other in a
    /// single session. Later steps rest on earlier ones, as the gold from the gift code is what the
    /// last upload is checked for.
    /// </summary>
    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void TheSavedTokenLogsInSilentlyAndTheAccountsPanelsWork(string language)
    {
        using var game = new GameDriver(language, _servers.Address);
        var account = _servers.StartWithAccount(game, "Ada");
        game.Expect(Local("LOGIN_PLAY_AS", "Ada"));
        game.Screenshot("title-online");
        game.Click("设置");
        game.Screenshot("settings-online");

        game.Click("PROFILE_TITLE");
        game.Click("PROFILE_COPY");
        Assert.Equal(account.Id, Clipboard.Text);
        game.Click("close");

        // The reward is measured against this amount, so the test does not depend on what a new
        // account starts with.
        var goldBefore = Profile.GetUserAttr(Gold);
        game.Click("GIFT_CODE");
        game.TypeInto("gift-code", "NOTHING");
        game.Click("GIFT_CODE_REDEEM");
        game.ExpectToast("兑换码错误");
        game.Run(3);
        game.Click("GIFT_CODE");
        game.TypeInto("gift-code", "WELCOME");
        game.Screenshot("gift-code");
        game.Click("GIFT_CODE_REDEEM");
        game.Expect("DIALOG_REWARD");
        Assert.Equal(goldBefore + 1000, Profile.GetUserAttr(Gold));
        game.Run(1);
        game.Click("BTN_CONFIRM");

        game.Click("LOGIN_CODE");
        // The hold is released from the start, so it delays nothing. Its task serves to tell that
        // the game has sent the request while the code panel is open.
        var online = _servers.Hold("/auth/online", until: Task.CompletedTask);
        game.RunUntil(() => online.IsCompleted, "the report that the player is still there", seconds: 6);
        _servers.AnswerNormally();
        var first = game.Find("login-code").Text;
        Assert.Equal(account.Id, _servers.Server.Accounts.FindByCode(first)!.Id);
        game.Click("LOGIN_CODE_NEW");
        game.Click("BTN_CONFIRM");
        // Waits until the old code has left the page. Otherwise the lookup below could read the
        // old text again and ask the server about the wrong code.
        game.ExpectGone(first);
        game.Screenshot("player-code");
        Assert.Equal(account.Id, _servers.Server.Accounts.FindByCode(game.Find("login-code").Text)!.Id);
        // A new code ends the old one, so a code that was passed on earlier no longer opens the
        // account.
        Assert.Null(_servers.Server.Accounts.FindByCode(first));
        game.Click("BTN_DONE");

        game.Click("FEEDBACK");
        game.TypeInto("feedback-content", "More islands");
        game.Screenshot("feedback");
        game.Click("FEEDBACK_SEND");
        // Without an address the form refuses to send but stays open with its text, so only the
        // address has to be added before the second try.
        game.ExpectToast("请输入邮箱");
        game.TypeInto("feedback-email", "ada@example.org");
        game.Click("FEEDBACK_SEND");
        game.ExpectToast("FEEDBACK_ON_ITS_WAY");
        game.RunUntil(() => Kiv.Halvex.Client.Connected, "the game server, which takes the feedback");

        game.Click("注销确认标题");
        game.Screenshot("log-out");
        game.Click("LOGOUT_KEEP");
        Assert.False(Auth.IsLogin() || Profile.IsLogin());
        // The game counts as logged out at once, while the last upload may still be on its way, so
        // the server's copy needs waiting for. It must hold the 1000 gold from the gift code.
        game.RunUntil(
            () => _servers.Server.Accounts.GetUserData(account)["userAttr"][$"{Gold}"].Int == goldBefore + 1000,
            "the last upload"
        );
        Assert.Null(KnownPlayers.LoggedIn);
    }

    [Fact]
    public void AnAccountThatTheServerNoLongerKnowsIsLoggedOutWithItsReason()
    {
        using var game = new GameDriver(English, _servers.Address);
        var account = _servers.StartWithAccount(game, "Ada");
        // The tokens end on the server alone. The game still takes itself for logged in until the
        // sync below is refused, and then all three login states have to fall together.
        _servers.Server.Tokens.EndOthers(account.Id, token: "");
        game.Page.Trigger(SystemEvent.SyncInfo);
        game.ExpectToast("授权失败请重新登陆");
        Assert.False(Auth.IsLogin() || AuthConnect.IsLogin || Profile.IsLogin());
    }

    /// <summary>The server breaks the login, or the download of the profile that follows it.</summary>
    [Theory]
    [InlineData(English, "/auth/guest", "drop", "LOGIN_NO_ANSWER")]
    [InlineData(Chinese, "/auth/guest", "html", "LOGIN_BAD_ANSWER")]
    [InlineData(English, "/auth/getUserData", "drop", "数据加载失败，请重试")]
    public void AFailedLoginSaysWhyAndCanBeTriedAgain(string language, string path, string fault, string reason)
    {
        // Only the "drop" cases break off a response, so this error is allowed and not demanded:
        // the "html" case sends a complete answer that merely isn't JSON.
        Errors.Allow("The response ended prematurely");
        _servers.Answer(
            path,
            fault == "drop" ? BreakOff : http => http.Response.WriteAsync("<html>Bad gateway</html>")
        );
        using var game = Start(language, _servers.Address);
        game.PressPlay();
        game.Expect(reason);
        game.Run(3);
        game.Screenshot("login-" + fault);
        Assert.False(Profile.IsLogin());
        game.Find("LOGIN_OFFLINE");

        // The next try gets a well-formed refusal instead. It is made without a restart, which
        // shows that the failed login left the page usable, and the server's ACCOUNT_EMPTY has to
        // appear as the game's own text.
        _servers.Answer("/auth/", http => http.Response.WriteAsync("""{"status":400,"message":"ACCOUNT_EMPTY"}"""));
        game.Click("play");
        game.Expect("账号为空");
    }

    /// <summary>
    /// Both buttons lead to the same saved profile, one for each language. The first part of the
    /// test creates that profile and enters it once in the ordinary way, so that the later refusal
    /// can only come from the locked file.
    /// </summary>
    [Theory]
    [InlineData(English, "LOGIN_OFFLINE")]
    [InlineData(Chinese, "play")]
    public void WhoseProfileAnotherProgramKeepsForItselfReadsItAndLosesNothing(string language, string button)
    {
        using var game = Start(language, _servers.Address);
        game.PressPlay();
        game.Click("LOGIN_JOIN_FRIENDS");
        game.WaitForScene("Main");
        game.Restart();
        game.Click(button);
        game.WaitForScene("Main");
        Profile.SetUserAttr(Gold, 1234);
        var profile = game.Folder.At($"data/{PlayerCache.FileName}");
        game.Restart();
        // FileShare.None keeps others from opening the file until the block ends. FileMode.Open
        // throws if there is no file, so the profile must have been written by now.
        using (File.Open(profile, FileMode.Open, FileAccess.ReadWrite, FileShare.None))
        {
            game.Click(button);
            game.Expect(string.Format(Local("LOGIN_FILE_IN_USE"), Path.GetFileName(profile)));
            game.Screenshot("login-file-in-use");
            Errors.Expect(profile);
        }
        // With the file free again, the same button works without a restart. Finding 1234 proves
        // that the failed attempt did not replace the profile with an empty one.
        game.Click(button);
        game.WaitForScene("Main");
        Assert.Equal(1234, Profile.GetUserAttr(Gold));
    }

    [Fact]
    public void AWrongCodeIsRefused()
    {
        using var game = Start(English, _servers.Address);
        game.CloseNews();
        game.Click("登陆码登陆");
        game.Type("K7QM-2XWD-9TFA");
        game.Expect("登陆码错误");
        // The message belongs on the page beside the input, and must not come as a toast as well.
        Assert.DoesNotContain(Local("登陆码错误"), game.Toasts);
        game.Find("LOGIN_GUEST");
        // A wrong code must not turn into a guest login either, so the server may hold no guest
        // account.
        Assert.Equal(0, _servers.Server.Database.Number($"SELECT COUNT(*) FROM accounts WHERE platform = 'guest'"));
    }

    /// <summary>
    /// The request is held on the server until the player has chosen to play offline. Then the real
    /// answer goes out, and the game has to drop it: user, scene and known players stay as they
    /// were.
    /// </summary>
    [Fact]
    public void ALoginThatAnswersAfterThePlayerWentOfflineChangesNothing()
    {
        var release = new TaskCompletionSource();
        var answered = new TaskCompletionSource();
        _servers.Intercept(
            "/auth/guest",
            async (http, next) =>
            {
                await release.Task;
                await next(http);
                answered.SetResult();
            }
        );
        using var game = Start(English, _servers.Address);
        game.PressPlay();
        game.Expect("LOGIN_CONNECTING");
        game.Find("LOGIN_OFFLINE");
        game.LogInLocally();

        release.SetResult();
        game.RunUntil(() => answered.Task.IsCompleted, "the late answer");
        // The task only tells that the server has finished. The answer still needs real time to
        // reach the client, and then frames in which the game could wrongly act on it.
        Thread.Sleep(200);
        game.Run(1);
        Assert.Equal((false, Project.LocalPlayerId, "Login"), (Auth.IsLogin(), Auth.UserId, game.Scene));
        Assert.Null(KnownPlayers.LoggedIn);
    }

    /// <summary>The offline profile is kept under the device's id, which a login tells every server.</summary>
    [Fact]
    public void AServerThatNamesTheLocalPlayerAsTheAccountDoesNotGetTheOfflineProfile()
    {
        const int Saved = 1234;
        using var game = LoggedIn();
        Profile.SetUserAttr(Gold, Saved);
        var id = Project.LocalPlayerId;
        // The token belongs to Ada's real account, while the record below carries the device's own
        // id. The forged id is thus the one thing out of order in the answer.
        var token = _servers.Server.Tokens.Issue(TokenKind.Login, _servers.AccountOf("Ada").Id);
        var answer = new Account(id, "guest", "Ada", "adult_1", "", Title: 0, LastTime: 0)
            .ToLoginRecord(token)
            .With("userAttr", Json.Object().With($"{Gold}", 1));
        _servers.Answer(
            "/auth/",
            http => http.Response.WriteAsync(Json.Object().With("status", 200).With("result", answer).ToString())
        );

        game.Restart(_servers.Address);
        game.PressPlay();
        game.RunUntil(Profile.IsLogin, "the login");
        Assert.Equal(id, Auth.UserId);
        // Both profiles now go by the same id. The online one must show the server's gold, which
        // is 1 in the record, and not the 1234 saved offline.
        Assert.NotEqual(Saved, Profile.GetUserAttr(Gold));
        game.Restart(server: "");
        game.LogInLocally();
        // The other direction: the online session must not have written over the offline profile.
        Assert.Equal(Saved, Profile.GetUserAttr(Gold));
    }

    /// <summary>
    /// A manifest with 1.0 is older than the game and brings no notice. 99.0 with forceUpgrade
    /// false asks, and without that field the upgrade counts as forced, so confirming quits. With
    /// null the servers' own manifest is used.
    /// </summary>
    [Theory]
    [InlineData(null, "asks")]
    [InlineData("""{"version":"1.0"}""", "nothing")]
    [InlineData("""{"version":"99.0","forceUpgrade":false}""", "asks")]
    [InlineData("""{"version":"99.0"}""", "quits")]
    public void ANewerVersionIsAnnounced(string? manifest, string outcome)
    {
        var asked = false;
        _servers.Intercept(
            "/hexmarch-version/Desktop_manifest.json",
            async (http, servers) =>
            {
                await (manifest is null ? servers(http) : http.Response.WriteAsync(manifest));
                asked = true;
            }
        );
        using var game = new GameDriver(English, _servers.Address);
        CacheTools.SetVal("changelog_viewed_version", GameCenter.GetVersion(), player: false);
        // The servers themselves answer with their own version.
        if (manifest is null)
            Machine.Version = "1.0.0";
        game.Launch();
        game.RunUntil(() => asked, "the version check");
        if (outcome == "nothing")
        {
            // A notice that never comes can't be waited for, so the test leaves the answer time to
            // arrive and the game frames to show it before it looks.
            Thread.Sleep(200);
            game.Run(1);
            Assert.False(game.Shows("upgrade_desc_desktop"));
            return;
        }
        game.Expect("upgrade_desc_desktop");
        game.Settle();
        game.Screenshot("upgrade-" + outcome);
        game.Click("BTN_CONFIRM");
        Assert.Equal(outcome == "quits", App.ExitCode is not null);
    }

    private static Task BreakOff(HttpContext http)
    {
        // Announces 100 bytes but writes 14, so the client waits for a rest that doesn't come and
        // sees the response end too early.
        http.Response.ContentLength = 100;
        return http.Response.WriteAsync("""{"status":200,""");
    }
}
