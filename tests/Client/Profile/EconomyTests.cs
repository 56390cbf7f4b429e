namespace Hexmarch.Tests.Profile;

using Game.Defines;
using Game.Managers;
using Kiv;
using project.game.request;

/// <summary>Prices, rewards and everything that can be bought or claimed.</summary>
public sealed class EconomyTests : ProfileTest
{
    private const int OneTooFew = -1;

    private static readonly Dictionary<string, Action<Action<bool>>> Requests = new()
    {
        ["buy a character"] = done => GameRequest.BuyCharacter(1, done),
        ["upgrade a character"] = done => GameRequest.UpgradeCharacter(0, done),
        ["buy a hero"] = done => GameRequest.BuyHero(2, done),
        ["upgrade a hero"] = done => GameRequest.UpgradeHero(1, done),
        ["unlock an item"] = done => GameRequest.UnLockHeroItem(1, "active", 21, free: false, done),
        ["buy a strengthen"] = done => GameRequest.BuyBuildConfig("castle", 2, done),
        ["buy a skin"] = done => GameRequest.BuyCharacterSkin("marshal", 51, done),
        ["dress a hero not owned"] = done => GameRequest.SwitchHeroSkin(6, 0, done),
        ["wear a skin not owned"] = done => GameRequest.SwitchHeroSkin(1, 61, done),
        ["buy map slots"] = done => GameRequest.BuyMapSlot(2, done),
        ["buy too many map slots"] = done => GameRequest.BuyMapSlot(int.MaxValue, done),
        ["buy an owned character"] = done => GameRequest.BuyCharacter(0, done),
        ["buy an owned hero"] = done => GameRequest.BuyHero(1, done),
        ["buy an unknown character"] = done => GameRequest.BuyCharacter(-1, done),
        ["buy an unknown hero"] = done => GameRequest.BuyHero(77, done),
        ["buy an unknown strengthen"] = done => GameRequest.BuyBuildConfig("castle", 777, done),
        ["upgrade a character not owned"] = done => GameRequest.UpgradeCharacter(1, done),
        ["upgrade a hero not owned"] = done => GameRequest.UpgradeHero(2, done),
        ["equip a hero not owned"] = done => GameRequest.SelectHeroItem(2, "active", 21, done),
        ["unlock for a hero not owned"] = done => GameRequest.UnLockHeroItem(2, "active", 21, free: false, done),
        ["claim an open task"] = done => GameRequest.ReceiveTask("daily", 2, done),
        ["claim an unknown task"] = done => GameRequest.ReceiveTask("new", 777, done),
        ["claim an open achievement"] = done => GameRequest.ReceiveAchievement(1, done),
        ["claim an unknown achievement"] = done => GameRequest.ReceiveAchievement(777, done),
        ["copy an unknown map"] = done => GameRequest.CopyLocalMap(777, done),
    };

    [Theory]
    [InlineData("buy a character", OneTooFew, "金币不足")]
    [InlineData("upgrade a character", OneTooFew, "金币不足")]
    [InlineData("buy a hero", OneTooFew, "金币不足")]
    [InlineData("upgrade a hero", OneTooFew, "金币不足")]
    [InlineData("unlock an item", OneTooFew, "金币不足")]
    [InlineData("buy a strengthen", OneTooFew, "金币不足")]
    [InlineData("buy a skin", StartGold, "DIAMOND_INSUFFICIENT")]
    [InlineData("dress a hero not owned", StartGold, "尚未拥有")]
    [InlineData("wear a skin not owned", StartGold, "尚未拥有")]
    [InlineData("buy map slots", OneTooFew, "资源不足")]
    [InlineData("buy too many map slots", StartGold, "资源不足")]
    [InlineData("buy an owned character", StartGold, "重复购买")]
    [InlineData("buy an owned hero", StartGold, "重复购买")]
    [InlineData("buy an unknown character", StartGold, "角色不存在")]
    [InlineData("buy an unknown hero", StartGold, "英雄不存在")]
    [InlineData("buy an unknown strengthen", StartGold, "道具不存在")]
    [InlineData("upgrade a character not owned", StartGold, "尚未拥有")]
    [InlineData("upgrade a hero not owned", StartGold, "尚未拥有")]
    [InlineData("equip a hero not owned", StartGold, "尚未拥有")]
    [InlineData("unlock for a hero not owned", StartGold, "尚未拥有")]
    [InlineData("claim an open task", StartGold, "任务状态错误")]
    [InlineData("claim an unknown task", StartGold, "任务状态错误")]
    [InlineData("claim an open achievement", StartGold, "条件未达成")]
    [InlineData("claim an unknown achievement", StartGold, "成就不存在")]
    [InlineData("copy an unknown map", StartGold, "地图不存在")]
    public void ARefusedRequestSaysWhyAndChangesNothing(string request, int gold, string reason)
    {
        Gold = gold == OneTooFew ? PriceOf(request) - 1 : gold;
        var stored = File.ReadAllBytes(StoreFile);
        var owned = $"{Profile.characterMap} {Profile.heroMap} {Profile.strengthenMap}";

        Assert.False(Succeeds(Requests[request]));

        Assert.Equal([reason], Shown);
        Assert.Equal(stored, File.ReadAllBytes(StoreFile));
        Assert.Equal(owned, $"{Profile.characterMap} {Profile.heroMap} {Profile.strengthenMap}");
    }

    [Theory]
    [InlineData("[['user', 1, 100], ['user', 1, 100]]", false, "{}")]
    [InlineData("[['user', 1, 100], ['item', 9, 2]]", false, "{}")]
    [InlineData(
        "[['user', 1, 100], ['item', 9, 1], ['user', 1, 50]]",
        true,
        "{'attr': {'1': [-150, 0]}, 'item': {'9': [-1, 0]}}"
    )]
    [InlineData("[['custom', 2, 5], ['title', 1, 1]]", true, "{}")]
    public void APriceIsTakenWholeOrNotAtAll(string price, bool isPaid, string changes)
    {
        Gold = 150;
        Profile.SetUserItem(9, 1);
        var effects = 0;

        var record = Profile.Track(() =>
            Assert.Equal(isPaid, Profile.ConsumeAndChange(Triples(price), () => effects++))
        );

        AssertJson(changes, record);
        Assert.Equal(isPaid ? 1 : 0, effects);
    }

    [Fact]
    public void APurchaseReachesTheDiskInOnePiece()
    {
        var before = File.ReadAllBytes(StoreFile);
        byte[]? whilePaying = null;

        Profile.HandleConsume(Triples("[['user', 1, 100]]"), () => whilePaying = File.ReadAllBytes(StoreFile));

        Assert.Equal(before, whilePaying);
        LogIn();
        Assert.Equal(StartGold - 100, Gold);
    }

    [Fact]
    public void SkinsItemsAndSlotsAreBoughtAndUsed()
    {
        Profile.SetUserAttr(ProfileAttr.Diamonds, 45);
        Assert.True(Succeeds(Requests["buy a skin"]));
        Assert.False(Succeeds(Requests["buy a skin"]));
        Assert.True(Succeeds(Requests["buy map slots"]));
        Assert.True(Succeeds(Requests["unlock an item"]));
        Assert.True(Succeeds(done => GameRequest.UnLockHeroItem(1, "attr2", 27, free: true, done)));
        Assert.True(Succeeds(done => GameRequest.SelectHeroItem(1, "active", 22, done)));
        LogIn();

        Assert.Equal(StartGold - Prices.MapSlots(2) - Prices.Trick(id: 21), Gold);
        Assert.Equal(45 - 20, Profile.GetUserAttr(ProfileAttr.Diamonds));
        Assert.Equal(12, Profile.GetUserAttr(ProfileAttr.MapSlots));
        Assert.Equal(51, Profile.BuildPlayerData()["characterSkin"].Int);
        Assert.Equal([21, 27], Profile.GetHeroInfo()[1].TrickIds);
        var text = Profile.FormatHero(1, Profile.GetHero(1)!);
        Assert.Equal("1|1|22|0|0|27|0|0", text);
        Assert.Equal([22, 27], Profile.FormatHeroInfo(Json.List([text]))[1].TrickIds);
        Assert.Equal(27, Read(GameRequest.Heros)[0]["attr2Id"].Int);
    }

    [Theory]
    [InlineData("21|23|25|27|29", "21 23 25 27 29")]
    [InlineData("25|25|25|25|25", "25")]
    [InlineData("21|22|25|26|27", "21 25 26")]
    [InlineData("1|999|0|0|29", "29")]
    public void AnotherPlayersHeroWearsOnlyWhatAHeroCan(string tricks, string worn)
    {
        var hero = Profile.FormatHeroInfo(Json.List([$"1|1|{tricks}|0"]))[1];
        Assert.Equal(worn, string.Join(' ', hero.TrickIds));
    }

    /// <summary>A changed client may name what is made for something else, or a skin, which costs no troops.</summary>
    [Theory]
    [InlineData("arrow", 8, 8)]
    [InlineData("arrow", 10, 7)]
    [InlineData("arrow", 52, 7)]
    [InlineData("arrow", 999, 7)]
    [InlineData("base", 2, 0)]
    public void AnotherPlayersBuildingHasOnlyItsOwnStrengthening(string building, int named, int has)
    {
        var config = Profile.FormatBuildConfig(Json.Object().With(building, named));
        Assert.Equal(has, config.GetValueOrDefault(building));
    }

    [Theory]
    [InlineData(61, 61)]
    [InlineData(62, 0)]
    [InlineData(9, 0)]
    public void AnotherPlayersHeroWearsNoSkinOfAnother(int named, int worn) =>
        Assert.Equal(worn, Profile.FormatHeroInfo(Json.List([$"1|1|0|0|0|0|0|{named}"]))[1].Skin);

    [Fact]
    public void UpgradesEndAtTheLastLevel()
    {
        Gold = 100_000;
        var config = Tables.GetConfig()!;

        while (Profile.UpgradeCharacter(0) == "") { }
        while (Profile.UpgradeHero(1) == "") { }

        Assert.Equal("已满级", Profile.UpgradeCharacter(0));
        Assert.Equal("已满级", Profile.UpgradeHero(1));
        Assert.Equal(config.CharacterConsume!.Length, Read(GameRequest.CurrentCharacter)["level"].Int);
        Assert.Equal(config.HeroConsume!.Length + 1, Read(GameRequest.Heros)[0]["level"].Int);
    }

    [Theory]
    [InlineData(99, 1, 99)]
    [InlineData(100, 2, 100)]
    [InlineData(900_000, 40, 82_000)]
    public void ExperienceSetsTheLevelAndStopsAtTheLastOne(int gained, int level, int kept)
    {
        Profile.HandleResult([Profile.GetResult(ProfileAttr.Xp, gained)]);

        Assert.Equal(level, Profile.GetUserAttr(ProfileAttr.Level));
        Assert.Equal(kept, Profile.GetUserAttr(ProfileAttr.Xp));
        Assert.Equal(level > 1, CacheTools.GetVal(GameSingleManager.LevelUpFlag, false, player: true));
    }

    [Fact]
    public void ARewardOpensCampaignMapsButNeverTakesProgressAway()
    {
        Profile.Win(CampaignMap(1), 60);

        Profile.HandleResult([Profile.GetResult(ProfileAttr.CampaignProgress, 3)]);
        Profile.HandleResult([Profile.GetResult(ProfileAttr.CampaignProgress, 2)]);

        Assert.Equal(3, Profile.GetFinishChallengeMapId());
        Assert.Equal(3, Profile.GetUserAttr(ProfileAttr.CampaignProgress));
        AssertJson("{'time': 60, 'htime': 3600, 'etime': 3600}", Profile.challengeMapMap["1"]);
        Assert.Equal(3_600_000, Read(GameRequest.ChallengeMaps)["3"]["time"].Int);
    }

    [Fact]
    public void TasksPayOnce()
    {
        var announced = new List<int>();
        Profile.RegisterUserGetReward(rewards => announced.Add(rewards.Length));
        Profile.SetUserCustom(ProfileCounter.DailyWin, 1);

        Assert.Equal("", Profile.ReceiveTask("daily", 1));
        Assert.Equal("重复领取错误", Profile.ReceiveTask("daily", 1));
        Profile.ReceiveTask("daily");
        Profile.ReceiveTask("daily");
        Profile.ReceiveTask("weekly");

        Assert.Equal(StartGold + Prices.DailyTask(1) + Prices.DailyTask(2), Gold);
        Assert.Equal([1, 2, 0], announced);
    }

    [Fact]
    public void AchievementsShowTheirNextLevelAndKeepTheirPoints()
    {
        Profile.SetUserCustom(ProfileCounter.SingleClear, 12);
        Assert.Equal(1, ShownLevel());

        Assert.Equal("", Profile.ReceiveAchievement(1));
        Assert.Equal("重复领取错误", Profile.ReceiveAchievement(1));
        Assert.Equal(2, ShownLevel());
        Assert.True(Succeeds(GameRequest.ReceiveAchievement));
        Assert.Equal(3, ShownLevel());
        LogIn();

        Assert.Equal(5, Profile.GetAchievementScore());
        Assert.Equal(5 + 10 + 20, Profile.GetUserAttr(ProfileAttr.AchievementScore));
        Assert.Single(Profile.GetUserTitleList());
        var withOthers = Tables.GetAchievementList().Where(row => row.Type == "2").Select(row => row.Id).ToList();
        Assert.NotEmpty(withOthers);
        Assert.Equal(withOthers, Read(done => GameRequest.GetAchievementAll("2", done)).Select(row => row["id"].Int));

        static int ShownLevel() =>
            Read(done => GameRequest.GetAchievement("all", done)).Single(row => row["id"].Int <= 3)["id"].Int;
    }

    [Fact]
    public void AnActivityPaysEachSlotOnceAndVanishesAfterItsDeadline()
    {
        var tomorrow = DateTools.GetNowTime() + 24 * 3600;
        var reward = Triples("[['item', '3', 2]]");

        Assert.Equal(
            "条件未达成",
            Profile.ClaimActivity("fair", "day1", tomorrow, Triples("[['custom', 2, 1]]"), reward)
        );
        Assert.Equal("", Profile.ClaimActivity("fair", "day1", tomorrow, Triples("[['custom', 1, 1]]"), reward));
        Assert.Equal("重复领取错误", Profile.ClaimActivity("fair", "day1", tomorrow, null, reward));
        Profile.SetActivityData("fair", "visits", 4, deadline: 0);

        Assert.Equal(["day1"], Profile.GetClaimedSlots("fair"));
        Assert.Equal(4, Profile.GetActivityData("fair", "visits")?.Int);
        Assert.Equal(tomorrow, Profile.GetActivity("fair")?["d"].Int);

        Profile.EnsureActivity("fair", deadline: 5);
        Assert.Null(Profile.GetActivity("fair"));
        Assert.Equal("条件未达成", Profile.ClaimActivity("fair", "day1", 5, null, reward));
        Assert.Equal(2, Profile.GetUserItem(3));
    }

    [Fact]
    public void ThreeLoadoutsCanBeSavedChangedAndLoaded()
    {
        Profile.BuyCharacter(2);
        Assert.Equal(
            [true, true, true, false],
            Enumerable.Range(0, 4).Select(_ => Profile.SaveCurrentToSaved()).ToList()
        );
        Profile.SetSavedCharacter(2, 2);
        Profile.SetSavedStrengthen(2, "arrow", 8);
        Profile.DeleteSaved(0);
        Profile.DeleteSaved(5);
        Profile.LoadSavedToCurrent(5);

        Profile.LoadSavedToCurrent(1);

        Assert.Equal(2, Profile.GetSavedPresets().Count);
        AssertJson(
            "{'characterId': 2, 'strengthens': {'castle': 1, 'mansion': 3, 'ground': 5, 'arrow': 8, 'bunker': 9, 'cannon': 11}}",
            Profile.GetCurrentPreset()
        );
        Assert.Equal(7, Profile.GetDefaultBuildConfig()["arrow"]);
    }

    [Fact]
    public void ABoughtStrengthenIsMarkedUntilSomebodyElsePlays()
    {
        var row = Define.GetRefererData("strengthen", "2");
        GameRequest.BuyBuildConfig("castle", 2, _ => { });
        GameRequest.RefreshData();
        Assert.True(row["purchase"].Flag);

        Profile.strengthenMap = Json.Object();
        GameRequest.RefreshData();
        Assert.False(row["purchase"].Flag);
    }

    private static int PriceOf(string request) =>
        request switch
        {
            "buy a character" => Prices.Commander("marksman"),
            "upgrade a character" => Prices.CommanderLevel(2),
            "buy a hero" => Prices.Hero("ranger"),
            "upgrade a hero" => Prices.HeroLevel(2),
            "unlock an item" => Prices.Trick(id: 21),
            "buy a strengthen" => Prices.Strengthening("castleWall"),
            "buy map slots" => Prices.MapSlots(2),
            _ => throw new ArgumentException(request),
        };
}
