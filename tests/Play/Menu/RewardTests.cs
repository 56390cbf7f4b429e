namespace Hexmarch.Tests.Progress;

using static GameDriver;
using static MenuSteps;
using static ProgressSteps;

public class RewardTests
{
    [Fact]
    public void ABattleWonWithThePointerLeavesItsTimeItsGoldTheNextMapAndATaskToClaim()
    {
        using var game = InMenu();
        var gold = Gold + Prices.Victory(mapId: 1);

        // With other talents on offer, the script may lose.
        game.ClickAll("main-single", "GAME_START");
        game.WaitForScene("Single");
        game.IsInLockStep = true;
        Kiv.PlayerService.single.GamePlayerModule!.OfferRandom.Reseed(2);
        game.WaitForStart();
        game.Conquer();
        game.Expect("BATTLE_CLAIM");
        var time = Kiv.DateTools.GetEasyFormatTime(global::Game.Global.gameTime / 1000);
        game.Click("BATTLE_LEAVE");
        game.WaitForScene("Main");

        game.Expect(time);
        game.Click("The Ford");
        game.Expect("MENU_NOT_WON");
        Assert.False(game.Shows(Local("MENU_OPENED_BY", "Borders")));
        Assert.Equal(gold, Gold);
        game.ClickAll("back", "main-task", "主线任务");
        game.Click("REWARD_CLAIM", 0);
        game.Click("BTN_CONFIRM");

        game.Find("BTN_CLAIMED");
        game.Click("back");
        game.Expect($"{gold + Prices.MainTask(id: 2)}");
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void TasksAreClaimedSinglyOrAllTogetherAndTheBadgesFollow(string language)
    {
        using var game = InMenu(language, () => WinMaps(5));
        var gold = Gold;

        // Daily: the login, and one, three and five wins. Main: one and five wins.
        Assert.Equal(6, Badge(game, "task"));
        game.Click("main-task");
        game.Click("REWARD_CLAIM", 0);
        game.Click("BTN_CONFIRM");
        Assert.Equal(gold + Prices.DailyTask(id: 1), Gold);
        var order = game.Texts;
        Assert.True(order.IndexOf(Local("BTN_CLAIMED")) > order.LastIndexOf(Local("REWARD_CLAIM")));
        game.Look("tasks-daily");

        // Of both tabs, each by itself.
        int[] rewards =
        [
            .. Enumerable.Range(2, 3).Select(Prices.DailyTask),
            Prices.MainTask(id: 2),
            Prices.MainTask(id: 9),
        ];
        game.Click("REWARD_CLAIM_ALL");
        Assert.All(rewards, reward => game.Expect($"{reward}"));
        game.Look("tasks-all-claimed");
        game.Click("BTN_CONFIRM");
        Assert.Equal(0, Badge(game, "task"));
        game.Click("主线任务");
        game.Look("tasks-main");
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void AchievementsPayLevelByLevelAndClaimAllReachesEveryTab(string language)
    {
        using var game = InMenu(
            language,
            () =>
            {
                WinMaps(8);
                Profile.SetUserCustom("mapPlay", 3);
            }
        );
        var gold = Gold;
        Assert.Equal(3, Badge(game, "achievement"));

        game.Click("main-achievement");
        var goldName = language == English ? "Gold" : "金币";
        game.Click("REWARD_CLAIM", 0);
        game.Expect(goldName);
        game.Look("reward-names");
        game.Click("BTN_CONFIRM");
        Assert.Equal(gold + Prices.Achievement(id: 1), Gold);
        game.Expect("(8/12)");
        game.ExpectGone(goldName);
        game.Look("achievements");
        game.MoveTo(game.PlaceOf($"{Prices.Achievement(id: 2)}", 0));
        game.Expect(goldName);

        game.ClickAll("单人", "REWARD_CLAIM_ALL", "BTN_CONFIRM");
        Assert.Equal(gold + Prices.Achievement(id: 1) + Prices.Achievement(id: 2) + Prices.Achievement(id: 25), Gold);
        Assert.Equal(5 + 10 + 5, Profile.GetUserAttr("achievementScore"));
        Assert.Equal(0, Badge(game, "achievement"));
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void MidnightPaysWhatWasReachedAndTheOpenPageFollows(string language)
    {
        using var game = InMenu(language, () => WinMaps(3));
        var gold = Gold;
        game.Click("main-task");
        game.Click("REWARD_CLAIM", 0);
        game.Click("BTN_CONFIRM");
        game.Find("BTN_CLAIMED");

        Profile.SetDailyTaskTime(Kiv.DateTools.GetNowTime() - 24 * 3600);
        game.Expect("DIALOG_REWARD");
        game.Expect("REWARD_LATE");
        game.Expect($"{Prices.DailyTask(id: 2) + Prices.DailyTask(id: 3)}");
        game.Look("tasks-midnight");
        game.Click("BTN_CONFIRM");
        Assert.Equal(gold + Enumerable.Range(1, 3).Sum(Prices.DailyTask), Gold);
        Assert.False(game.Shows("BTN_CLAIMED"));
        game.Click("REWARD_CLAIM", 0);
        game.Click("BTN_CONFIRM");
        game.Find("BTN_CLAIMED");

        // The next day has nothing to pay, and begins on the open page too.
        using var tomorrow = new Noon(Kiv.DateTools.GetNow().AddDays(1));
        game.ExpectGone("BTN_CLAIMED");
        game.Find("REWARD_CLAIM");
    }

    private static int Badge(GameDriver game, string key) => game.Page.state["guide"]["badge"][key].Int;

    private static void WinMaps(int count)
    {
        for (var id = 1; id <= count; id++)
            WinCampaignMap(id, seconds: 100);
    }
}
