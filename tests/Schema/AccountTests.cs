/*
 * Feeds raw account answers through the request layer and compares the records that come out.
 * FakeAccount stands in for the account service, so a test sets its user or error, or raises its
 * events, and reads the result in a callback. The numbers of the signed-in player are published as
 * shared relation data, and costs and conditions look them up there when they are parsed. That is
 * why a test gives the gold first and parses afterwards.
 */
namespace Hexmarch.Tests;

using Kiv;
using project.core.define;
using project.core.request;

/// <summary>The signed-in player, their numbers, and the costs and rewards that read them.</summary>
public class AccountTests : RecordTest
{
    private readonly FakeAccount _account = new();

    /// <summary>
    /// The API is static, so each test installs its own fake before it asks for anything.
    /// </summary>
    public AccountTests() => CoreRequest.CoreApi = _account;

    [Fact]
    public void TheSignedInPlayerPublishesTheNumbersThatCostsRead()
    {
        LoadContent();
        _account.User = User(gold: 30, singleNo: 4);

        var user = Json.Missing;
        CoreRequest.Self(record => user = record);

        Assert.Same(user, Define.GetRelationData(RelationData.INFO));
        // A singleNo of 4 counts as finished; the next test shows that 3 does not.
        Assert.True(user["finishNew"].Flag);
        Assert.Equal("veteran", user["titleRef"]["key"].Text);
        Assert.Equal(100, user["xpInfo"]["value"][0].Int);
        // A cost is met at equality: 30 gold pay for 30 but not for 31. The content holds the
        // name, the amount owned and the amount needed.
        AssertHas("{'value': 30, 'ok': true, 'content': 'gold,30,30'}", Parse(DataRelationReachInfo.fields, Cost(30)));
        Assert.False(Parse(DataRelationReachInfo.fields, Cost(31))["ok"].Flag);
    }

    [Fact]
    public void ChangesAndRewardsArriveAsRecords()
    {
        LoadContent();
        var user = Json.Missing;
        var rewards = Json.Missing;
        // Both callbacks are registered before the fake raises its events, since the handlers
        // called below exist only once someone has subscribed.
        CoreRequest.OnUserChange(record => user = record);
        CoreRequest.OnGetReward(list => rewards = list);

        _account.UserChanged!(User(gold: 5, singleNo: 3));
        // The second entry has a word for its number and is dropped, so five entries give four
        // rewards, and index 1 is already the title. Title 99 has no row and yet stays, with an
        // empty name and quality 0.
        _account.Rewarded!(
            (object?[])
                Raw("[['user', 1, 50], ['user', 1, 'many'], ['title', 1, 1], ['title', 99, 1], ['equip', 1, 1]]")!
        );

        Assert.False(user["finishNew"].Flag);
        Assert.Equal(5, Define.GetRelationData(RelationData.USER, Gold).Int);
        Assert.Equal(Define.GetRefererData("relationGroup", Gold)["name"].Text, rewards[0]["title"].Text);
        Assert.Equal(Define.GetRefererData("title", "1")["desc"].Text, rewards[1]["content"].Text);
        AssertHas("{'title': '', 'quality': 0}", rewards[2]);
        AssertJson(
            "{'type': 'equip', 'id': '1', 'number': 1, 'equip': null, 'receive': false, 'title': null, 'content': null, 'quality': null}",
            rewards[3]
        );
        // Damaged records are counted from 1 in the message.
        Errors.Expect("rewards: record 2 is damaged");
    }

    [Fact]
    public void AnotherPlayersNumbersAreNotPublished()
    {
        GiveGold(5);

        // The same 900 gold in the signed-in player's record would replace the published 5; in
        // another player's it must not.
        Parse(OtherUser.fields, (OtherUser.Extend, $"['', '', {{'{Gold}': 900}}]"));

        Assert.Equal(5, Define.GetRelationData(RelationData.USER, Gold).Int);
    }

    [Fact]
    public void TheConfigurationIsOneRecordThatKnowsWhatThePlayerCanPay()
    {
        // The key game_xp comes twice and the later row wins, and a key without a known meaning is
        // left out. The player owns exactly the 800 that strengthening costs, so powerAllow is
        // true, while mapAllow is false without any map row.
        UseTable(
            "config",
            $"[['game_xp', [1]], ['strengthen_consume', [{Cost(800)}]], ['unknown', 5], ['game_xp', [40, 105]]]"
        );
        GiveGold(800);

        var config = Json.Missing;
        CoreRequest.Config(record => config = record);

        AssertHas(
            "{'game_xp': {'key': 'game_xp', 'value': [40, 105]}, 'powerAllow': true, 'mapConsume': {}, 'mapAllow': false}",
            config
        );
        Assert.False(config.Has("unknown"));
        Assert.False(config["powerConsume"].Has("data"), "the rows keep the account layer's cost entries");

        // One gold less and the same row, now asked for by its key, is no longer affordable. The
        // cost is judged again at each request.
        GiveGold(799);
        CoreRequest.Config("strengthen_consume", ConfigItemInfo.ConsumeFields, row => config = row);

        Assert.False(config["value"][0]["ok"].Flag);
    }

    [Fact]
    public void ADamagedRowOfTheConfigurationIsLeftOut()
    {
        // The 'x' among the numbers spoils its whole row, but not the row after it.
        UseTable("config", "[['account_xp', [10, 'x']], ['game_xp', [40, 105]]]");

        var config = Json.Missing;
        CoreRequest.Config(record => config = record);

        Errors.Expect("record 1 is damaged");
        AssertHas("{'game_xp': {'key': 'game_xp', 'value': [40, 105]}}", config);
    }

    /// <summary>
    /// An empty error means success and logs nothing. Null is a failure without a text and is
    /// logged as "Empty".
    /// </summary>
    [Theory]
    [InlineData("", null)]
    [InlineData("兑换码错误", "DATA Error<-0 兑换码错误")]
    [InlineData(null, "DATA Error<-0 Empty")]
    public void AFailedRequestIsReportedAndStillAnswered(string? error, string? logged)
    {
        var page = new PageLog();
        CoreRequest.Instance.Page = page;
        _account.Error = error;
        var answers = new List<string>();

        CoreRequest.ValidRedemptionCode("code", success => answers.Add($"{success}"));
        CoreRequest.GetLoginCode(code => answers.Add(code.Text));
        // The instance is shared, so the page is removed before the assertions, which could end
        // the test early.
        CoreRequest.Instance.Page = null;

        // The redemption answers with false when it fails, whereas the login code still arrives as
        // "1234". Both requests log, hence two equal lines.
        Assert.Equal([$"{error == ""}", "1234"], answers);
        Assert.Equal(logged is null ? [] : [logged, logged], page.Lines);
    }

    /// <summary>
    /// The bound is 5, tried with 4, 5 and 6 gold. Mode 0 wants equality, 1 more, 2 less, 3 at
    /// least, 4 at most, and 7 accepts all three.
    /// </summary>
    [Theory]
    [InlineData(0, false, true, false)]
    [InlineData(1, false, false, true)]
    [InlineData(2, true, false, false)]
    [InlineData(3, false, true, true)]
    [InlineData(4, true, true, false)]
    [InlineData(7, true, true, true)]
    public void AConditionComparesByItsMode(int mode, bool withLess, bool withEqual, bool withMore)
    {
        Assert.Equal([withLess, withEqual, withMore], [Holds(gold: 4), Holds(gold: 5), Holds(gold: 6)]);

        bool Holds(int gold)
        {
            // Gold is set before each parse because the comparison is made while parsing.
            GiveGold(gold);
            return Parse(CompareDataRelationTextInfo.fields, $"['user', '{Gold}', 5, {mode}]")["ok"].Flag;
        }
    }

    /// <summary>
    /// With 5 gold "a" is met while "b" and "c" are not, so the error is "b", the first in list
    /// order. An empty list counts as met, and a null list has no error.
    /// </summary>
    [Fact]
    public void AListOfCostsNamesTheFirstThatIsNotMet()
    {
        GiveGold(5);

        var costs = Define.ParseList(
            DataRelationReachInfo.fields,
            Raw($"[{Cost(5, "a")}, {Cost(6, "b")}, {Cost(7, "c")}]"),
            "costs"
        );

        Assert.False(DataRelationInfo.CompareResult(costs));
        Assert.Equal("b", DataRelationReachInfo.GetError(costs));
        Assert.True(DataRelationInfo.CompareResult(Json.List()));
        Assert.Null(DataRelationReachInfo.GetError(Json.Null));
    }

    /// <summary>
    /// The flags are online, in a room and in a team. Offline beats the other two, and a team beats
    /// a room: all three set give 2, not 3.
    /// </summary>
    [Theory]
    [InlineData("[false, true, true]", 0, "离线")]
    [InlineData("[true, false, false]", 1, "在线")]
    [InlineData("[true, true, true]", 2, "组队中")]
    [InlineData("[true, true, false]", 3, "游戏中")]
    public void AnotherPlayerShowsWhatTheyAreDoing(string onlineRoomTeam, int type, string text) =>
        AssertHas($"{{'statusType': {type}, 'statusText': '{text}'}}", Parse(OtherStatus.fields, onlineRoomTeam));

    /// <summary>
    /// With a page size of 2, the full page ['a', 'b'] leaves the end open, and the single 'c'
    /// closes it. New entries are appended to those already there.
    /// </summary>
    [Fact]
    public void APagedListEndsWithItsFirstShortPage()
    {
        var list = ListInfo.Add(ListInfo.Make(2), Tree("['a', 'b']"));
        AssertHas("{'page': 1, 'total': 2, 'end': false}", list);

        Assert.Equal("b", ListInfo.Last(list).Text);
        Assert.True(list["loading"].Flag);

        AssertHas(
            "{'page': 2, 'data': ['a', 'b', 'c'], 'end': true, 'loading': false}",
            ListInfo.Add(list, Tree("['c']"))
        );
    }

    /// <summary>
    /// Builds the account row with only two values left open: the gold, in a map under its relation
    /// id, and singleNo, the last number of the nested list.
    /// </summary>
    private static object?[] User(int gold, int singleNo) =>
        (object?[])
            Raw($"['u', '7', 1, 'Ann', 'b_06', '', 1, [{{}}, {{'{Gold}': {gold}}}, {{}}, {{}}, {{}}, {singleNo}]]")!;
}
