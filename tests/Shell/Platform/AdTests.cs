/*
 * Checks that a request to show an ad is answered exactly once, whether it is watched, skipped,
 * never loaded or cannot be shown. Show starts the routine and steps a few frames; the answer
 * arrives in _answers, possibly only later. Phone plays the device: it records the calls, returns
 * the prepared Results and lets a test send the plug-in's reports.
 */
namespace Hexmarch.Tests;

using Kiv;

public sealed class AdTests : PlatformTest
{
    private readonly List<bool> _answers = [];

    public AdTests()
    {
        AdManager.settings = new()
        {
            miAndroidGameId = "app",
            platforms = [new() { platform = AdPlatform.YomobChina }, new() { platform = AdPlatform.Mi, isTest = true }],
            units = [Unit(AdPlatform.Mi, "old"), Unit(AdPlatform.YomobChina, "y"), Unit(AdPlatform.Mi, "new")],
        };
        Phone.Results["isLoaded"] = true;
    }

    [Theory]
    [InlineData(true, "adShow adReward adComplete")]
    [InlineData(false, "adShow adSkip")]
    public void AShowIsAnsweredOnceHoweverOftenThePlugInReports(bool isWatched, string events)
    {
        AdManager.Init();
        Show();
        Phone.Answer("bindCallback", "OnAdClose", "scene", "name", isWatched);
        // Contradicts the first report when that said false. Neither this, the late failure nor
        // the passed time limit may add a second answer.
        Phone.Answer("bindCallback", "OnAdClose", "scene", "name", true);
        Phone.Answer("bindCallback", "OnAdShowFailed", "scene", "name", "late");
        Run(seconds: AdManager.LoadTimeoutSeconds, frames: 2);

        Assert.Equal([isWatched], _answers);
        Assert.Equal(events, string.Join(' ', Provider.Events));
        Assert.Equal(
            [
                "AdSDK.register(4, app, AdRegisterListener)",
                "AdSDK.setDebugMode(True)",
                "AdSDK.bindCallback(CallbackListener)",
                "AdSDK.preload(4, 2, new)",
                "AdSDK.isLoaded(4, 2, new)",
                "AdSDK.show(4, 2, new)",
            ],
            Phone.Calls
        );
    }

    [Fact]
    public void AShowThatNeverLoadsEndsWithTheNextOneOrItsTime()
    {
        Phone.Results["isLoaded"] = false;
        AdManager.Init();
        Show();
        Assert.Empty(_answers);
        // A new request ends the waiting one with false, and the second is then ended by the time
        // limit.
        Show();
        Assert.Equal([false], _answers);
        Run(seconds: AdManager.LoadTimeoutSeconds);
        Assert.Equal([false, false], _answers);

        Phone.Calls.Clear();
        Phone.Results["isLoaded"] = true;
        // The ad would load now, but both requests are over, so nothing may ask the plug-in any
        // more.
        Run(3);
        Assert.Empty(Phone.Calls);
    }

    [Theory]
    [InlineData("desktop", "gift", AdPlatform.Mi)]
    [InlineData("phone", "no such unit", AdPlatform.Mi)]
    [InlineData("phone", "gift", AdPlatform.YomobChina)]
    [InlineData("broken", "gift", AdPlatform.Mi)]
    public void WhatCannotBeShownIsAnsweredFalse(string device, string key, AdPlatform network)
    {
        // Allowed and not expected, because only the "broken" case gets as far as the show call
        // that throws. The others are turned down before it.
        Errors.Allow("no activity");
        Phone.Results["show"] = new InvalidOperationException("no activity");
        Plugins.Host = device == "desktop" ? null : Phone;
        AdManager.Init();
        Show(key, network);

        Assert.Equal([false], _answers);
        Assert.Equal(device == "broken", Phone.Calls.Contains("AdSDK.show(4, 2, new)"));
    }

    [Fact]
    public void YomobsAdapterPassesOnWhatALibraryWouldReport()
    {
        var heard = new List<string>();
        var yomob = new YomobAd();
        yomob.Bind(() => heard.Add("closed"), () => heard.Add("failed"), () => heard.Add("rewarded"));
        yomob.OnAdClose("scene", "name", award: true);
        yomob.OnAdClose("scene", "name", award: false);
        yomob.OnAdShowFailed("scene", "name", "error");
        // A close with an award gives two reports, the reward first, while one without it gives
        // only the close.
        Assert.Equal(["rewarded", "closed", "closed", "failed"], heard);
    }

    [Fact]
    public void TheChannelDecidesTheNetwork()
    {
        Assert.Equal(AdPlatform.YomobGoogle, AdManager.GetPlatform("yomob"));
        AdManager.IsChina = true;
        AdManager.allow = [AdPlatform.Mi, AdPlatform.YomobChina];
        Assert.Equal(AdPlatform.YomobChina, AdManager.GetPlatform("yomob"));
        // Google's network is not among the allowed ones, so the answer is Mi, the first of them.
        Assert.Equal(AdPlatform.Mi, AdManager.GetPlatform("google"));
    }

    private void Show(string key = "gift", AdPlatform network = AdPlatform.Mi)
    {
        GameCenter.single.StartRoutine(AdManager.ShowAd(key, network, AdType.Reward, _answers.Add));
        Run(3);
    }

    private static AdUnit Unit(AdPlatform network, string id) =>
        new()
        {
            key = "gift",
            type = AdType.Reward,
            platform = network,
            android = id,
        };
}
