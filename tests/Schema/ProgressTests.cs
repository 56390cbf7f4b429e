/*
 * Checks the members that are computed for tasks, sign-in days, supplies, messages, cards and
 * match results. Most tests parse a positional row and read the derived members straight away.
 * Progress also depends on the player's gold, which has to be stored before parsing, and cards
 * need a separate refresh after it.
 */
namespace Hexmarch.Tests;

using global::Game.Defines;
using project.game.define;

/// <summary>Tasks, rewards and results.</summary>
public class ProgressTests : RecordTest
{
    /// <summary>
    /// One reward as its kind, id and number, inside the list that the records expect.
    /// </summary>
    private const string Reward = "[['user', 1, 10]]";

    /// <summary>
    /// With 7 gold the first condition (5) is met and the second (99) is not, yet the reward can be
    /// received: only the first counts. The number is not capped at the total. A task that is not
    /// shown reports zeros whatever the player owns.
    /// </summary>
    [Theory]
    [InlineData("true", 7, "{'total': 5, 'number': 7, 'receive': true}")]
    [InlineData("true", 4, "{'total': 5, 'number': 4, 'receive': false}")]
    [InlineData("false", 7, "{'total': 0, 'number': 0, 'receive': false}")]
    public void TasksAndAchievementsShowTheProgressOfTheirFirstCondition(string show, int gold, string expected)
    {
        GiveGold(gold);
        var conditions = $"[{TextCondition(5)}, {TextCondition(99)}]";

        AssertHas(expected, Parse(TaskInfo.fields, (TaskInfo.Require, conditions), (TaskInfo.Show, show)));
        AssertHas(
            expected,
            Parse(AchievementInfo.fields, (AchievementInfo.Require, conditions), (AchievementInfo.Show, show))
        );
    }

    [Fact]
    public void ASignInSequenceShowsItsLastCompletedDay()
    {
        // The third element says that the day is completed, the fourth that its reward was taken.
        // The statuses below mean "signed in", "can be claimed" and "day 3".
        var days = $"[['a', 1, true, true, {Reward}], ['b', 2, true, false, {Reward}], ['c', 3, false, false, null]]";

        var sequence = Parse(SignTaskWrap.fields, $"['s', {days}, 2]");

        Assert.Equal(["已签到", "可领取", "第3天"], sequence["list"].Select(day => day["status"].Text));
        Assert.Equal([true, false], sequence["list"].Take(2).Select(day => day["reward"][0]["receive"].Flag));
        // Day 'b' is the last completed one. When no day is completed, as in the next row, the
        // first day is the current one.
        Assert.Same(sequence["list"][1], sequence["current"]);
        Assert.Equal(
            "x",
            Parse(SignTaskWrap.fields, "['s', [['x', 1, false], ['y', 2, false]]]")["current"]["id"].Text
        );
    }

    [Fact]
    public void AnAccountLevelPicksOutItsSupplies()
    {
        var level = Parse(AccountLevel.fields, "[1, 1, [['other', '', '3'], ['language:goldSupplyHourly', '', '10']]]");

        // The 'language:' entry gets its content rewritten from '10' to 'gold,10', and the level
        // points to that same list entry. A supply without an entry stays null.
        Assert.Equal(["3", "gold,10"], level["effect"].Select(effect => effect["content"].Text));
        Assert.Same(level["effect"][1], level["goldSupplyHourly"]);
        Assert.True(level["crystalSupplyDaily"].IsNull);
    }

    [Fact]
    public void ActivitiesSuppliesAndMessagesSumUpTheirRewards()
    {
        // The rewards come in groups, which are joined in order, and the empty group adds nothing.
        // The activity costs 1 gold and the player has been given none, so it is not satisfied.
        var activity = Parse(ActivityInfo.fields, $"[1, 'k', 0, [{Cost(1)}], [[['a'], ['b']], [], [['c']]], true]");
        var supply = Parse(UserSupplyInfo.fields, (UserSupplyInfo.Receive, "[['user', 1, 3], ['user', 2, 4]]"));
        var message = Parse(UserMessage.fields, (UserMessage.Receive, Reward), (UserMessage.ReceiveStatus, "true"));

        Assert.Equal(["a", "b", "c"], activity["receive"].Select(reward => reward["type"].Text));
        Assert.False(activity["satisfy"].Flag);
        Assert.Equal(7, supply["receiveValue"].Int);
        Assert.True(message["receive"][0]["receive"].Flag);
    }

    [Fact]
    public void NoRankIsShownAsADash()
    {
        // Rank 0 means unranked and becomes a dash; the score beside it is kept.
        var ranks = Parse(RankSelf.fields, "[[0, 50], [1, 70]]");

        AssertHas("{'rank': '-', 'score': 50}", ranks["user"]);
        AssertHas("{'rank': 1}", ranks["legion"]);
    }

    [Fact]
    public void ACardMarksTheLevelsThatItHasReached()
    {
        var card = Parse(
            CardInfo.fields,
            (CardInfo.Icon, "'axe'"),
            (CardInfo.Type, "'war'"),
            (CardInfo.Levels, "[[0], [1], [2]]"),
            (CardInfo.Level, "1")
        );

        // Sets the marks on the levels from the card's level, here 1: level 0 gets neither mark,
        // level 1 both, and level 2 only 'show'.
        CardInfo.RefreshLevel(card);

        AssertHas("{'typeIcon': 'war-axe', 'maxLevel': 3}", card);
        Assert.Equal([false, true, true], card["levels"].Select(level => level["show"].Flag));
        Assert.Equal([false, true, false], card["levels"].Select(level => level["ok"].Flag));
    }

    /// <summary>
    /// The columns are the old best, the new value and whether higher is better. A best of -1 gives
    /// no new best even for 5000. A best of 0 counts as none yet where lower is better, so 5000 is
    /// new there. A tie, 10 against 10, is not.
    /// </summary>
    [Theory]
    [InlineData(-1, 5000, 0, false)]
    [InlineData(0, 5000, 0, true)]
    [InlineData(0, 0, 1, false)]
    [InlineData(10, 12, 1, true)]
    [InlineData(10, 10, 1, false)]
    [InlineData(10, 8, 0, true)]
    [InlineData(10, 12, 0, false)]
    public void AResultKnowsWhetherItIsANewBest(int best, int value, int higherIsBetter, bool isNew) =>
        Assert.Equal(isNew, Parse(MapEndInfo.fields, $"[1, [], {best}, {value}, {higherIsBetter}]")["new"].Flag);

    [Fact]
    public void TrophiesAreTakenOutOfTheRewardsOfAnOnlineMatch()
    {
        var trophy = GameCoreManager.single.GetRelationGroupId("user", "trophy");

        // The first reward has the trophy's id but another kind, so it must stay in the results.
        // Only 'user' with that id is taken out, and the rest keep their order.
        var result = Parse(
            PVPMapEndInfo.fields,
            $"[true, [['item', {trophy}, 1], ['user', {trophy}, 25], ['user', {Gold}, 3]]]"
        );

        Assert.Equal(25, result["trophy"].Int);
        Assert.Equal([1, 3], result["results"].Select(reward => reward["number"].Int));
    }
}
