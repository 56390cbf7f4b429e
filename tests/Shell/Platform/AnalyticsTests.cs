namespace Hexmarch.Tests;

using Kiv;

public sealed class AnalyticsTests : PlatformTest
{
    [Fact]
    public void EventsArriveWithTheNextFrameAndTheDefaultsAndLeaveTheCallersTableAlone()
    {
        AnalyticsManager.RegisterDefault("Channel", "shop");
        var own = new Dictionary<string, object?> { ["Version"] = "mine", ["step"] = 3 };
        AnalyticsManager.Event("first");
        AnalyticsManager.Event("activity:lesson", own);
        Assert.Empty(Provider.Events);
        Run();

        Assert.Equal(["first", "lesson step 3 ''"], Provider.Events);
        Assert.Equal(("mine", "shop"), (Provider.Last!["Version"], Provider.Last["Channel"]));
        Assert.Equal(2, own.Count);
    }

    [Fact]
    public void AFailingProviderDoesNotKeepAnEventFromTheNext()
    {
        AnalyticsManager.map.Insert(0, AnalyticsProvider.TapDB, new FailingProvider());
        AnalyticsManager.Event("first");
        Run();

        Assert.Equal(["first"], Provider.Events);
        Errors.Expect("the analytics provider TapDB failed");
    }

    [Theory]
    [InlineData(false, true, "")]
    [InlineData(true, false, "Ashwyrm")]
    [InlineData(true, true, "TapDB Ashwyrm")]
    public void OnlyProvidersThatASettingNamesGetAnything(bool isOn, bool isAllowed, string expected)
    {
        AnalyticsManager.map.Clear();
        AnalyticsManager.settings = new()
        {
            engine = false,
            tapDB = isOn,
            ashWyrm = isOn,
        };
        AnalyticsManager.allow = isAllowed ? [AnalyticsProvider.TapDB, AnalyticsProvider.Ashwyrm] : [];
        AnalyticsManager.Init();

        Assert.Equal(expected, string.Join(' ', AnalyticsManager.map.Keys));
    }

    [Fact]
    public void TheBackendGetsLargeNumbersExactlyAndEnumValuesByName()
    {
        var param = new Dictionary<string, object?>
        {
            ["id"] = 9_007_199_254_740_993L,
            ["time"] = 1_798_296_000_123L,
            ["platform"] = SocialPlatform.Wechat,
            ["first"] = true,
            ["none"] = null,
        };
        Assert.Equal(
            """{"id":9007199254740993,"time":1798296000123,"platform":"Wechat","first":true,"none":""}""",
            AshwyrmAnalytics.ToMeta(param)!.Copy().ToString()
        );
    }

    private sealed class FailingProvider : AnalyticsAdapt
    {
        public void Event(string type, IReadOnlyDictionary<string, object?> param) => throw new IOException();
    }
}
