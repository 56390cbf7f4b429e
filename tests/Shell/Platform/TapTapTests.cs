/*
 * Runs the TapTap side of SocialManager against a recording kit, whose Calls show what reached it.
 * The constructor puts the kit on the phone and sets the client ids before SocialManager.Init.
 * Compliance results and real-name data go through the static AuthConnect.realInfo, which the
 * tests change and Dispose puts back. Kit reports reach their listeners in a later frame, hence
 * the Run calls before the checks.
 */
namespace Hexmarch.Tests;

using Kiv;
using Kiv.Halvex.Logic;
using Kiv.TapTap;
using static Kiv.SocialPlatform;

public sealed class TapTapTests : PlatformTest
{
    /// <summary>
    /// Taken before the test changes the static value, so that Dispose can restore it.
    /// </summary>
    private readonly RealInfo _realInfo = AuthConnect.realInfo;
    private readonly RecordingTapTap _kit = new();
    private readonly List<string> _heard = [];

    public TapTapTests()
    {
        Phone.TapTap = _kit;
        TapTap.settings = new() { ClientId = "cn", IoClientId = "io" };
        SocialManager.Init(() => { }, force: true);
    }

    public override void Dispose()
    {
        base.Dispose();
        AuthConnect.realInfo = _realInfo;
    }

    /// <summary>
    /// The expected calls are the start lines of the row and one "late" event. "compliance" is
    /// started for China alone, and the "early" event, sent before Init, is dropped.
    /// </summary>
    [Theory]
    [InlineData(true, "start cn", "compliance")]
    [InlineData(false, "start io")]
    public void TheKitStartsOnceForItsRegionAndTakesEventsFromThenOn(bool isChina, params string[] start)
    {
        var param = new Dictionary<string, object?> { ["code"] = 200 };
        TapTap.Event("early", param);
        TapTap.Init(new() { isChina = isChina });
        // The opposite region would add a second start line if a repeated Init were not ignored.
        TapTap.Init(new() { isChina = !isChina });
        TapTap.Event("late", param);

        // The number 200 reaches the kit as the JSON text "200".
        Assert.Equal([.. start, """late {"code":"200"}"""], _kit.Calls);
    }

    [Fact]
    public void ALoginGivesTheProfileAndACancelledOrFailedOneNothing()
    {
        using var log = PlatformLog.Capture();
        SocialManager.IsAuthorized(TapIo, Hear);
        // The null entry is the login that succeeds. Together with the query before the loop, this
        // gives three answers of "0 " and then the first profile.
        foreach (var failure in new Exception?[] { new OperationCanceledException(), new IOException("no net"), null })
        {
            _kit.LoginFailure = failure;
            SocialManager.Authorize(TapIo, Hear);
        }
        SocialManager.IsAuthorized(TapIo, Hear);
        SocialManager.SubmitLeaderboard("time", 1, TapIo, (_, _, error) => _heard.Add(error));

        Assert.Equal(["0 ", "0 ", "0 ", "200 Sam,,secret,o,u", "200 Sam,,secret,o,u", "no support"], _heard);
        // The user is passed to the kit once, although the profile is read by both the login and
        // the later query.
        Assert.Equal(["user tap:u"], _kit.Calls);
        // The listener gets the secret among the profile values, but no log line may hold it.
        Assert.DoesNotContain(log.Texts, line => line.Contains("secret"));
        Errors.Expect("no net");

        void Hear(SocialPlatform _, int code, Dictionary<string, string> user) =>
            _heard.Add($"{code} {string.Join(',', user.Values)}");
    }

    /// <summary>
    /// Code 500 depends on the age: 16 is not under age, 8 is. Codes 1030 and 1100 mark the player
    /// under age even at 18, 1050 sets time up instead, and 9002 gives status 0 with the real-name
    /// check still needed.
    /// </summary>
    [Theory]
    [InlineData(500, 16, "200 need False, under age False, time up False, 90")]
    [InlineData(500, 8, "200 need False, under age True, time up False, 90")]
    [InlineData(1030, 18, "200 need False, under age True, time up False, 90")]
    [InlineData(1100, 18, "200 need False, under age True, time up False, 90")]
    [InlineData(1050, 18, "200 need False, under age False, time up True, 90")]
    [InlineData(9002, 18, "0 need True, under age False, time up False, 0")]
    public void EveryComplianceResultIsHeardUntilTheLogout(int code, int age, string expected)
    {
        _kit.Age = age;
        TapTap.Init(new() { isChina = true });
        SocialManager.Authorize(TapCn, (_, _, _) => { });
        SocialManager.Real(TapCn, HearStatus);
        // The check starts in these frames; the kit has to be asked about "u" before it can
        // sensibly report.
        Run(2, seconds: 1);
        Assert.Contains("check u", _kit.Calls);
        // Two reports show that the listener is not used up by the first. The third, after the
        // logout, must add nothing, so exactly two texts are expected.
        for (var i = 0; i < 2; i++)
            _kit.Report(code);
        Run();
        SocialManager.Logout(TapCn, null);
        _kit.Report(code);
        Run();

        Assert.Equal([expected, expected], _heard);
    }

    [Fact]
    public void WithoutAnAccountNobodyIsVerified()
    {
        AuthConnect.realInfo = default;
        SocialManager.Real(TapCn, HearStatus);
        // There is no Run before this: without an account the refusal comes within the call
        // itself.
        Assert.Equal(["0 need True, under age False, time up False, 0"], _heard);
    }

    /// <summary>
    /// The second row has both an app id and a package name, and the package name decides the link.
    /// The web address serves when both are empty, and with nothing known no page opens and
    /// Update.Success is false.
    /// </summary>
    [Theory]
    [InlineData(true, "7", "", "", "open taptap://cn.test/app?app_id=7")]
    [InlineData(false, "7", "our.game", "", "open tap-tapio://io.test/app?identifier=our.game")]
    [InlineData(true, "", "", "https://shop.test/", "open https://shop.test/")]
    [InlineData(true, "", "", "", null)]
    public void TheStorePageOpensByTheBestLinkThatIsKnown(
        bool isChina,
        string appId,
        string package,
        string web,
        string? link
    )
    {
        TapTap.settings = new()
        {
            AppId = appId,
            WebUrl = web,
            StoreHost = "cn.test",
            IoStoreHost = "io.test",
        };
        Phone.PackageName = package;
        TapTap.Init(new() { isChina = isChina });
        Update.NeedUpdate();

        // SingleOrDefault also fails when more than one page was opened.
        Assert.Equal(link, Phone.Calls.SingleOrDefault());
        Assert.Equal(link is not null, Update.Success);
    }

    private void HearStatus(SocialPlatform platform, int code, string error)
    {
        // Reads the shared state at the moment of the callback, so realInfo must be up to date
        // before the listener is called.
        var info = AuthConnect.realInfo;
        _heard.Add(
            $"{code} need {info.NeedReal}, under age {info.IsUnderAge}, time up {info.IsMoreTime}, {info.Duration}"
        );
    }
}
