/*
 * Drives SocialManager against the recorded phone of PlatformTest. A test makes requests, lets
 * Phone.Answer play the plug-in's callback, steps frames with Run, and then compares Phone.Calls
 * and the texts gathered in _heard. Answers to requests wait for a frame, so looking at _heard
 * before Run finds nothing new. Tests that need a working platform call RegisterWechat first,
 * which also empties the recorded calls.
 */
namespace Hexmarch.Tests;

using Kiv;
using static Kiv.SocialPlatform;

public sealed class SocialTests : PlatformTest
{
    private readonly List<string> _heard = [];

    /// <summary>
    /// The settings are static, so each test gets fresh ones here; the first test changes them
    /// afterwards.
    /// </summary>
    public SocialTests() => SocialManager.settings = new() { WechatAppKey = "wx", GoogleAppId = "g" };

    [Fact]
    public void StartUpWaitsForTheAllowedPlatformsAndEndsOnce()
    {
        // Facebook has a key but is not allowed, and Token is allowed but has no key. Neither
        // leads to a register call, and "ready" does not wait for Token.
        SocialManager.settings.FacebookAppKey = "not allowed";
        SocialManager.allow = [Wechat, GooglePlay, Token];
        SocialManager.Init(() => _heard.Add("ready"), force: false);
        Assert.Equal(
            ["SocialSDK.register(2, wx, SocialRegisterListener)", "SocialSDK.register(4, g, SocialRegisterListener)"],
            Phone.Calls
        );

        Report(Wechat);
        // The repeated answer must not stand in for GooglePlay. If answers were merely counted,
        // two would already end the wait for two platforms.
        Report(Wechat);
        Assert.Empty(_heard);
        Report(GooglePlay);
        // An answer after the end must not call the ready callback a second time.
        Report(GooglePlay);
        Assert.Equal(["ready"], _heard);
        Assert.Equal([true, false, false], new[] { Wechat, Facebook, Token }.Select(SocialManager.CanAuth));
        // A second Init is refused unless it is forced, which is why RegisterWechat passes force:
        // true.
        Assert.Throws<InvalidOperationException>(() => SocialManager.Init(() => { }, force: false));
    }

    /// <summary>
    /// Keys and values arrive as two comma lists that are matched by position. "abc," splits into
    /// "abc" and an empty text, so avatar is empty and nickName, having no value, is left out.
    /// </summary>
    [Theory]
    [InlineData(200, "openId,nickName", "abc,Sam", "200 [openId, abc][nickName, Sam]")]
    [InlineData(200, "openId,avatar,nickName", "abc,", "200 [openId, abc][avatar, ]")]
    [InlineData(403, null, null, "403 ")]
    public void ALoginBringsTheUsersDataToTheMainThread(int status, string? keys, string? values, string expected)
    {
        RegisterWechat();
        SocialManager.Authorize(Wechat, (_, code, user) => _heard.Add($"{code} {string.Concat(user)}"));
        Phone.Answer("authorize", "onAuth", 2, status, keys, values);
        // The plug-in has answered, but the listener must not run before the next frame.
        Assert.Empty(_heard);
        Run();

        Assert.Equal([expected], _heard);
        Assert.Equal(Wechat, SocialManager.localPlayer!.Platform);
        Assert.Equal(["authorize", "authorizeResult"], Provider.Events);
    }

    [Fact]
    public void ASilentLoginAndBothKindsOfLogoutAreHeard()
    {
        RegisterWechat();
        SocialManager.Bind(platform => _heard.Add($"{platform} logged out"));
        // Status 401 takes the second callback and 200 the first. Both answers are given before
        // Run, so the expected list also fixes their order.
        foreach (var status in new[] { 401, 200 })
        {
            SocialManager.SilenceLogin(Wechat, user => _heard.Add(user["code"]), () => _heard.Add("unknown"));
            Phone.Answer("isAuthorized", "onAuth", 2, status, "code", "42");
        }
        SocialManager.Logout(Wechat, _ => _heard.Add("done"));
        Phone.Answer("logout", "onLogout", 2);
        // This answers the listener given to Bind, not the one of the Logout request above, so
        // each kind of logout is heard by its own callback.
        Phone.Answer("bindCallback", "OnLogout", 2);
        Run();

        Assert.Equal(["unknown", "42", "done", "Wechat logged out"], _heard);
    }

    [Fact]
    public void OnlyWhatAPlatformCanDoReachesThePlugIn()
    {
        RegisterWechat();
        // Facebook was never registered and gives "no install"; Wechat is registered without
        // achievements and gives "no support". Both end with status 0 and leave no entry in
        // Phone.Calls.
        SocialManager.AddAchievement("first", 1, Facebook, Hear);
        SocialManager.AddAchievement("first", 1, Wechat, Hear);
        SocialManager.SubmitLeaderboard("time", 7, Wechat, Hear);
        SocialManager.DirectShare(Wechat, "t", "i", "d", "u", "v", Hear);
        // Keys and values travel as comma lists, so the comma in "a,b" becomes a space and a null
        // value becomes the text null. Otherwise the two lists would differ in length.
        SocialManager.UpdateData(new Dictionary<string, string?> { ["name"] = "a,b", ["clan"] = null }, Wechat);
        Phone.Answer("submitLeaderboard", "onLeaderboard", 2, 200, null);
        Phone.Answer("directShare", "onShare", 2, 499, "cancelled");
        Run();

        Assert.Equal(["0 no install", "0 no support", "200 ", "499 cancelled"], _heard);
        Assert.Equal(
            [
                "SocialSDK.submitLeaderboard(2, time, 7, LeaderboardListener)",
                "SocialSDK.directShare(2, t, i, d, u, v, ShareListener)",
                "SocialSDK.updateData(2, name,clan, a b,null)",
            ],
            Phone.Calls
        );
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void WithoutAWorkingPlugInEveryRequestFailsOnce(bool isDesktop)
    {
        // Allowed rather than expected, because without a host the throwing register call is not
        // reached.
        Errors.Allow("class not found");
        Phone.Results["register"] = new InvalidOperationException("class not found");
        Plugins.Host = isDesktop ? null : Phone;
        SocialManager.Init(() => _heard.Add("ready"), force: true);
        Run();
        SocialManager.Authorize(Wechat, (_, code, _) => _heard.Add($"{code}"));
        SocialManager.SilenceLogin(TapCn, null, () => _heard.Add("unknown"));
        Run();

        Assert.Equal(["ready", "0", "unknown"], _heard);
    }

    private void Hear(SocialPlatform platform, int status, string error) => _heard.Add($"{status} {error}");

    private void RegisterWechat()
    {
        SocialManager.allow = [Wechat];
        SocialManager.Init(() => { }, force: true);
        Report(Wechat);
        // Drops the register call, so that a test compares its own requests alone.
        Phone.Calls.Clear();
    }

    /// <summary>Installed, with sharing and leaderboards.</summary>
    private void Report(SocialPlatform platform)
    {
        Phone.Answer("register", "onRegister", (int)platform, true, true, true, false, false);
        Run();
    }
}
