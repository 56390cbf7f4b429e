namespace Hexmarch.Tests.Profile;

using Game.Managers;
using project.core.request;
using project.game.request;

/// <summary>What the facades send to the backend, and what they make of its refusals.</summary>
public sealed class BackendRequestTests : ProfileTest
{
    private const string ListPath = "/custom/list";

    private readonly ScriptedBackend _backend;

    public BackendRequestTests() => _backend = new();

    private static ICoreApi Account => CoreRequest.CoreApi;

    public override void Dispose()
    {
        _backend.Dispose();
        base.Dispose();
    }

    [Fact]
    public void OnlyWhatWasPaidForIsReported()
    {
        var price = Prices.Trick(id: 21);
        GameRequest.BuyHero(1, _ => { });
        GameRequest.UnLockHeroItem(1, "active", 22, free: true, _ => { });
        GameRequest.UnLockHeroItem(1, "active", 21, free: false, _ => { });

        AssertJson(
            $"{{'action': 'unlockHeroItem', 'params': ['1', 'active', '21'], 'changes': {{'attr': {{'1': [{-price}, {StartGold - price}]}}}}}}",
            OnlyReport()
        );
    }

    [Fact]
    public void ARedeemedCodePaysAndIsReported()
    {
        _backend.Refuse("/USED/valid", "received");
        _backend.Refuse("/WRONG/valid", "not_found");
        _backend.Answer(
            "/GIFT/valid",
            Tree("[{'type': 'user', 'key': 1, 'value': 1}, {'type': 'item', 'key': 3, 'value': 2}]")
        );

        Assert.Equal(
            [false, false, true],
            new[] { "USED", "WRONG", "GIFT" }
                .Select(code => Succeeds(done => CoreRequest.ValidRedemptionCode(code, done)))
                .ToList()
        );

        Assert.Equal(["兑换码已领取", "兑换码错误"], Shown);
        AssertJson(
            "{'action': 'redeemCode', 'params': ['GIFT'], 'changes': {'attr': {'1': [1, 10000]}, 'item': {'3': [2, 2]}}}",
            OnlyReport()
        );
    }

    [Fact]
    public void RefusalsAreNotAnsweredAsSuccess()
    {
        _backend.Refuse("/trigger/closed", "no");
        _backend.Refuse("/auth/preference", "no");
        _backend.Refuse("/custom/M1", "no");

        Assert.True(Succeeds(done => Account.AddEvent("open", "1", Json.Object(), done)));
        Assert.False(Succeeds(done => Account.AddEvent("closed", "1", Json.Object(), done)));
        Assert.False(Succeeds(done => Account.SaveUserTitle(7, done)));
        AssertJson("{}", Read(done => Account.GetCustomRecord("M1", done)));

        Errors.Expect("GetCustomRecord error: no");
        AssertJson("['title', 7]", _backend.RequestsTo("/auth/preference").Single().Body["value"]);
        Assert.Equal(7, Profile.GetUserTitle());
    }

    [Fact]
    public void TheReportOfABattleHasNoMoreSidesThanABattle()
    {
        var sides = Json.List(Enumerable.Range(1, 1000).Select(side => Json.Object().With("identity", side)));
        sides.Insert(0, "no side");
        var battle = Json.Object().With("meta", Json.Object().With("playerList", sides));
        _backend.Answer("/custom/M1", Json.Object().With("list", Json.List([Json.Object().With("record", battle)])));

        var shown = Read(done => Account.GetCustomRecord("M1", done))["list"][0]["record"]["meta"]["playerList"];

        Assert.Equal(Enumerable.Range(1, 8), shown.Select(side => side["identity"].Int));
    }

    [Theory]
    [InlineData("new", "news", "100")]
    [InlineData("hot", "hot", "100")]
    [InlineData("recommended", "recommend", "100")]
    [InlineData("collected", "collect", "100")]
    [InlineData("followed", "follow", "100")]
    [InlineData("own", "my", "150")]
    public void EachListAsksForItsFilterAndCompletesTheMaps(string list, string filter, string size)
    {
        _backend.Answer(ListPath, Tree("{'list': [{'map_no': 'M1'}]}"));
        Action<Action<Json>> request = list switch
        {
            "new" => done => MapRequest.GetCustomListByNew("stage", "", null, done),
            "hot" => done => MapRequest.GetCustomListByHot("stage", "", null, done),
            "recommended" => done => MapRequest.GetCustomListByRecommend("stage", "", null, done),
            "collected" => done => MapRequest.GetCollectList("stage", "", done),
            "followed" => done => MapRequest.GetFollowList("stage", "", done),
            _ => done => MapRequest.GetMyList("stage", "", done),
        };

        Assert.Equal("custom-M1", Assert.Single(Read(request))["rankKey"].Text);

        var query = _backend.RequestsTo(ListPath).Single().Query;
        Assert.Equal(
            [filter],
            query.AllKeys.Where(key => query[key]!.Equals("true", StringComparison.OrdinalIgnoreCase))
        );
        Assert.Equal(size, query["size"]);
    }

    [Fact]
    public void EveryWorkshopRequestIsAnsweredWhenTheBackendRefuses()
    {
        _backend.Refuse("", "closed");

        AssertJson("[]", Read(done => MapRequest.SearchCustomList("ford", "stage", "", done)));
        AssertJson("[]", Read(MapRequest.FollowAuthorList));
        Assert.True(MapRequest.HasListFailed);
        AssertJson("[]", Read(MapRequest.GetHallList));
        AssertJson("{}", Read(done => MapRequest.AuthorDetail("bob", done)));
        Assert.False(Succeeds(done => MapRequest.LikeMap("M1", like: false, done)));
        Assert.True(Succeeds(done => MapRequest.StartPlayMap("custom", "M1", done)));

        Assert.Equal(Enumerable.Repeat("closed", 4), Shown);
        Assert.Equal("undo", _backend.RequestsTo("/like").Single().Body["action"].Text);
    }

    [Theory]
    [InlineData("/map/custom", true, false, "closed")]
    [InlineData("", false, false, "地图上传失败")]
    [InlineData("/M1/confirm", true, false, "closed")]
    [InlineData("/custom/M1", true, true, "closed")]
    public void AMapThatCannotBePublishedStaysInTheLocalList(
        string refusedPath,
        bool hasFile,
        bool isUpdate,
        string message
    )
    {
        var map = Profile.CreateLocalMap().With("no", isUpdate ? "M1" : "");
        Profile.SaveLocalMap(map);
        if (hasFile)
            WriteArchive(MapFile(map));
        _backend.Answer("/map/custom", Tree("{'map_no': 'M1'}"));
        if (refusedPath.Length > 0)
            _backend.Refuse(refusedPath, message);
        var before = Profile.GetLocalMaps().ToString();

        Assert.False(
            Succeeds(
                isUpdate
                    ? done => MapRequest.UpdateMyMap(map, reStart: false, done)
                    : done => MapRequest.UploadMyMap(map, done)
            )
        );

        Assert.Equal([message], Shown);
        Assert.Equal(before, Profile.GetLocalMaps().ToString());
    }

    /// <summary>The player may close the game before the last step, and a server that hangs never answers.</summary>
    [Theory]
    [InlineData("/M1/confirm", false)]
    [InlineData("/custom/M1", true)]
    public void AMapCountsAsPublishedOnceTheLastStepIsAnswered(string lastStep, bool isUpdate)
    {
        var map = Profile.CreateLocalMap().With("no", isUpdate ? "M1" : "");
        Profile.SaveLocalMap(map);
        WriteArchive(MapFile(map));
        _backend.Answer("/map/custom", Tree("{'map_no': 'M1'}"));
        _backend.Hold(lastStep);
        var answers = new List<bool>();

        if (isUpdate)
            MapRequest.UpdateMyMap(map, reStart: false, answers.Add);
        else
            MapRequest.UploadMyMap(map, answers.Add);
        Frames.Until(() => _backend.RequestsTo(lastStep).Count > 0);
        Assert.False(Assert.Single(Profile.GetLocalMaps())[GameSingleManager.Published].Flag);

        _backend.Release();
        Frames.Until(() => answers.Count > 0);
        Assert.Equal([true], answers);
        var copy = Assert.Single(Profile.GetLocalMaps());
        Assert.Equal(("M1", true), (copy["no"].Text, copy[GameSingleManager.Published].Flag));
    }

    private Json OnlyReport()
    {
        Frames.Until(() => _backend.RequestsTo("/economy/report").Count > 0);

        // One more round trip, so that a report too many has arrived as well.
        Read(done => MapRequest.GetMyList("", "", done));
        return Assert.Single(_backend.RequestsTo("/economy/report")).Body;
    }
}
