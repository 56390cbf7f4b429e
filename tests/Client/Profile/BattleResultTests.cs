namespace Hexmarch.Tests.Profile;

using Game;
using Game.Defines;
using Game.Managers;
using global::Core.Defines;
using Kiv;
using project.game.request;

public sealed class BattleResultTests : ProfileTest
{
    private static readonly RoomMap Room = new() { Result = 7 };
    private static readonly CustomMap Workshop = new() { Result = 7 };

    private static readonly Dictionary<string, Func<object?[]>> Endings = new()
    {
        ["lesson finished"] = () => Profile.EndSingle(),
        ["lesson lost"] = () => Profile.Lose(new SingleMap()),
        ["campaign lost"] = () => Profile.Lose(CampaignMap(1)),
        ["workshop won"] = () => Profile.Success(Workshop, 1.5f),
        ["workshop lost"] = () => Profile.Fail(Workshop),
        ["workshop scored"] = () => Profile.End(Workshop, 40),
        ["room won"] = () => Profile.Success(Room, 1.5f),
        ["room won alone"] = () => Profile.Success(new RoomMap { Single = true }, 1.5f),
        ["room lost"] = () => Profile.Fail(Room),
        ["room scored"] = () => Profile.End(Room, 40),
        ["room battle won"] = () => Profile.Battle(Room, result: SideResult.Won),
        ["room battle lost"] = () => Profile.Battle(Room, result: SideResult.Lost),
        ["match won first"] = () => Profile.Battle(new MatchMap(), result: SideResult.Won, rank: 0),
        ["match won second"] = () => Profile.Battle(new MatchMap(), result: SideResult.Won, rank: 1),
        ["deleted map won"] = () => Profile.Success(new LocalMap { Id = 9 }, 1.5f),
    };

    [Theory]
    [InlineData("lesson finished", "[3,[],0,0,1]", "")]
    [InlineData("lesson lost", "[0,[],0,0,0]", "")]
    [InlineData("campaign lost", "[0,[],0,0,0]", "")]
    [InlineData("workshop won", "[1,[],7,1500,0]", "dailyWin mapPlay")]
    [InlineData("workshop lost", "[0,[],7,0,0]", "")]
    [InlineData("workshop scored", "[2,[],7,40,1]", "")]
    [InlineData("room won", "[1,[],7,1500,0]", "onlinePlay onlineWin")]
    [InlineData("room won alone", "[1,[],0,1500,0]", "")]
    [InlineData("room lost", "[0,[],7,0,0]", "onlinePlay")]
    [InlineData("room scored", "[2,[],7,40,1]", "onlinePlay")]
    [InlineData("room battle won", "[5,[],1,0,0]", "onlinePlay onlineWin")]
    [InlineData("room battle lost", "[5,[],2,0,0]", "onlinePlay")]
    [InlineData("match won first", "[5,[],1,0,0]", "matchPlay championAll")]
    [InlineData("match won second", "[5,[],1,0,0]", "matchPlay")]
    [InlineData("deleted map won", "[4,[],0,1500,0]", "")]
    public void EachEndingHasItsResultAndCounts(string ending, string result, string counted)
    {
        var before = Counts();

        Assert.Equal(result, Text(Endings[ending]()));

        Assert.Equal(counted, string.Join(' ', Counts().Except(before).Select(count => count.Key)));

        static List<(string Key, int Value)> Counts() =>
            [
                .. UserCustomTools.GetAll().Select(counter => (counter.key, Profile.GetUserCustom(counter.value))),
                (ProfileAttr.Championships, Profile.GetUserAttr(ProfileAttr.Championships)),
            ];
    }

    [Fact]
    public void ACampaignMapPaysOnceAndKeepsABestTimeForEachDifficulty()
    {
        Assert.Equal(
            $$"""[1,[["user",1,{{Prices.Victory(mapId: 1)}}],["user",3,50]],0,95500,0]""",
            Text(Profile.Win(CampaignMap(1, AiMode.Hard), 95.5f))
        );
        Assert.Equal("[1,[],95500,120000,0]", Text(Profile.Win(CampaignMap(1, AiMode.Hard), 120)));
        Assert.Equal("[1,[],95500,80000,0]", Text(Profile.Win(CampaignMap(1, AiMode.Hard), 80)));
        Assert.Equal("[1,[],0,200000,0]", Text(Profile.Win(CampaignMap(1, AiMode.Hell), 200)));

        AssertJson("{'1': {'time': 0, 'htime': 80000, 'etime': 200000}}", Read(GameRequest.ChallengeMaps));
        string[] counters = ["singleClear", "hardMode", "nightmareMode"];
        Assert.Equal([4, 3, 1], counters.Select(Profile.GetUserCustom));
    }

    [Fact]
    public void EveryWinCountsTowardsAchievementsAlsoAfterTheNextLogin()
    {
        for (var win = 0; win < 4; win++)
            Profile.Win(CampaignMap(1, AiMode.Hard), 100);
        for (var win = 0; win < 3; win++)
            Profile.Win(Tables.GetEndlessMap(1)!, 100);
        AssertCounts();
        LogIn();
        AssertCounts();

        static void AssertCounts() =>
            Assert.Equal((4, 3), (Profile.GetUserCustom("hardMode"), Profile.GetUserCustom("challengeClear")));
    }

    [Fact]
    public void EveryChallengeCountsThatWasWonOrHasAScore()
    {
        Profile.End(Tables.GetEndlessMap(2)!, 0);
        AssertCount(0);
        Profile.Win(Tables.GetEndlessMap(1)!, 100);
        Profile.Win(Tables.GetEndlessMap(1)!, 100);
        Profile.End(Tables.GetEndlessMap(2)!, 80);
        Profile.End(Tables.GetEndlessMap(2)!, 50);
        Profile.End(Tables.GetEndlessMap(4)!, 0);
        AssertCount(4);

        // As a version left it that stored a score of nothing.
        Profile.endlessMapMap["4"] = Tree("{'result': {'1': 0}}");
        Profile.SetUserCustom("challengeClear", 0);
        LogIn();
        AssertCount(2);

        static void AssertCount(int count) => Assert.Equal(count, Profile.GetUserCustom("challengeClear"));
    }

    [Fact]
    public void EndlessMapsKeepTheBestTimeOrScoreBesideThoseOfOlderVersions()
    {
        var (timed, scored) = (Tables.GetEndlessMap(1)!, Tables.GetEndlessMap(2)!);
        Profile.endlessMapMap["1"] = Tree("{'time': 95.5}");

        Profile.Win(timed, 180);
        Profile.End(scored, 80);
        Assert.Equal("[1,[],180000,200000,0]", Text(Profile.Win(timed, 200)));
        Assert.Equal("[2,[],80,50,1]", Text(Profile.End(scored, 50)));
        LogIn();

        AssertJson("{'1': {'1': 180000, '0': 95500}, '2': {'1': 80, '0': 0}}", Read(GameRequest.EndlessMaps));
        Profile.ClearEndlessMap(2, "1");
        Assert.Equal("[2,[],0,50,1]", Text(Profile.End(scored, 50)));
    }

    [Theory]
    [InlineData(0, false)]
    [InlineData(1, true)]
    public void AnOwnDefenceMapIsWonByHoldingOutOnce(int score, bool isWon)
    {
        var id = Profile.CreateLocalMap()["id"].Int;
        Profile.End(new LocalMap { Id = id }, score);
        Assert.Equal(isWon, Profile.GetLocalMap(id)!["success"].Flag);
    }

    [Fact]
    public void WinningAnOwnMapMarksItsEntry()
    {
        var id = Profile.CreateLocalMap()["id"].Int;

        Profile.Success(new LocalMap { Id = id }, 61.2f);

        Assert.True(Profile.GetLocalMap(id)!["success"].Flag);
        Assert.Equal(61.2, Profile.GetLocalMap(id)!["time"].Number);
    }

    [Theory]
    [InlineData(TrophyUnlock.KindFeature, TrophyUnlock.FeatureFog, 399, false)]
    [InlineData(TrophyUnlock.KindFeature, TrophyUnlock.FeatureFog, 400, true)]
    [InlineData(TrophyUnlock.KindMatchMode, "3", 0, false)]
    [InlineData(TrophyUnlock.KindMatchMap, "3", 0, true)]
    public void TrophiesOpenModesAndFeatures(string kind, string key, int trophies, bool isOpen) =>
        Assert.Equal(isOpen, TrophyUnlock.IsUnlocked(kind, key, trophies));

    private static string Text(object?[] result) => System.Text.Json.JsonSerializer.Serialize(result);
}
