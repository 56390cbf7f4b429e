namespace Hexmarch.Tests.Profile;

using System.Diagnostics;
using Game.Defines;
using Game.Managers;
using Kiv;
using Kiv.Halvex.Logic;
using project.core.request;
using project.game.request;

public sealed class PlayerLifeTests : ProfileTest
{
    private const string VictimVariable = "HEXMARCH_SETTLES_IN";

    [Fact]
    public void ANewPlayerWinsBuysClaimsAndFindsEverythingAfterARestart()
    {
        Assert.Equal(StartGold, Gold);
        Assert.Equal(10, Profile.GetUserAttr(ProfileAttr.MapSlots));
        Assert.Equal([0], Read(GameRequest.Characters).Where(row => row["buy"].Flag).Select(row => row["id"].Int));
        Assert.Equal([1], Read(GameRequest.Heros).Where(row => row["buy"].Flag).Select(row => row["id"].Int));
        var goldOnScreen = 0;
        CoreRequest.OnUserChange(user => goldOnScreen = user["extend"]["data"][$"{GoldId}"].Int);

        var goldLeft = PlayFirstEvening();

        Assert.Equal(goldLeft, goldOnScreen);
        Gold = 50_000;
        Assert.True(Succeeds(done => GameRequest.BuyHero(2, done)));
        Assert.True(Succeeds(done => GameRequest.UpgradeHero(2, done)));
        var heroes = Read(GameRequest.Heros);

        LogIn();

        AssertFirstEveningIsKept(50_000 - Prices.Hero("ranger") - Prices.HeroLevel(2));
        Assert.Equal(heroes.ToString(), Read(GameRequest.Heros).ToString());
        Assert.Equal(2, Profile.GetHeroAttr(2, ProfileAttr.Level));
        Assert.Empty(Shown);
    }

    [Fact]
    public void TheProfileRecordShowsWhoThePlayerIs()
    {
        Assert.True(Succeeds(done => CoreRequest.CoreApi.SaveUserName("Ada", done)));
        Profile.SetDifficulty(2);
        Profile.SetUserCountry("flag-of-peru");
        AuthConnect.player.Instance = Tree("{'avatar': 'b_06', 'country': '', 'title': '3'}");
        CoreRequest.CoreApi.Login();
        AuthConnect.Clear();

        var user = Read(CoreRequest.Self);

        Assert.True(CoreRequest.CoreApi.IsLogin());
        Assert.Equal("Ada", user["nickName"].Text);
        Assert.Equal("b_06", user["avatar"].Text);
        Assert.Equal("flag-of-peru", user["country"].Text);
        Assert.Equal(3, user["title"].Int);
        Assert.Equal(2, user["extend"]["difficulty"].Int);
        CoreRequest.CoreApi.Logout();
        Assert.False(Profile.IsLogin());
    }

    [Fact]
    public void ANewDayResetsOnlyWhatIsDaily()
    {
        Profile.Win(CampaignMap(1), 60);
        Profile.ReceiveTask("daily");
        LogIn();
        Assert.Equal([1, 2], Profile.GetFinishDailyTask());

        Profile.SetDailyTaskTime(DateTools.GetNowTime() - 24 * 3600);
        LogIn();

        Assert.Empty(Profile.GetFinishDailyTask());
        Assert.Equal(0, Profile.GetUserCustom(ProfileCounter.DailyWin));
        Assert.Equal(1, Profile.GetUserCustom(ProfileCounter.DailyLogin));
        Assert.Equal(1, Profile.GetUserCustom(ProfileCounter.SingleClear));
    }

    [Fact]
    public void AProfileOfAnOlderVersionIsRepaired()
    {
        // Character 4 is hidden, 1 has no level, 99 belongs to a later version.
        CacheTools.SetObjVal(
            "single-characterMap",
            Tree("{'0': {'101': 1}, '1': {'102': 5}, '3': {'101': 2}, '4': {'101': 1}, '99': {}}"),
            player: true
        );
        CacheTools.SetArrVal("single-strengthen-buy", Tree("[2, 4]"), player: true);
        CacheTools.SetObjVal(
            "single-challengeMapMap",
            Tree("{'1': {'time': 9, 'htime': 8}, '2': {'htime': 7, 'etime': 6}}"),
            player: true
        );
        CacheTools.SetObjVal(
            "single-endlessMapMap",
            Tree("{'1': {'result': {'1': 5}}, '2': {'result': {}}}"),
            player: true
        );
        CacheTools.SetObjVal("single-preSelectPresets", Tree("{'current': {}, 'list': []}"), player: true);
        Profile.SelectCharacter(4);
        Profile.SetUserAttr(ProfileAttr.MapSlots, 0);
        Profile.SetAchievementScore(25);
        Profile.FinishChallengeMap(2);

        LogIn();

        Assert.Equal(["0", "3", "99"], Profile.GetSaveUserData()["characterMap"].Keys);
        Assert.Equal(3, Profile.GetSelectCharacterId());
        AssertJson("{'2': 1, '4': 1}", Profile.GetStrengthenMap());
        AssertJson("{'saved': []}", Profile.GetPreSelectData());
        Assert.Equal(10, Profile.GetUserAttr(ProfileAttr.MapSlots));
        Assert.Equal(25, Profile.GetUserAttr(ProfileAttr.AchievementScore));
        string[] counters = ["characterUnlock", "singleClear", "hardMode", "nightmareMode", "challengeClear"];
        Assert.Equal([2, 2, 2, 1, 1], counters.Select(Profile.GetUserCustom));
        Assert.True(Profile.IsGuideDone("first-tip"));
    }

    [Fact]
    public void TheBackendsCopyReplacesWhatItCarries()
    {
        Profile.AddTitle(2);
        Profile.SwitchBuildConfig("castle", 2);
        Profile.SetUserAttr(2, 7);
        Profile.FinishGuide(1);

        LogIn(
            Tree(
                """
                {'userAttr': {'1': '120'}, 'characterMap': {'0': {'101': 4}}, 'buyStrengthen': [4], 'changeTime': 77,
                 'expirable': {'over': {'d': 5}, 'open': {}}, 'single-guideFinished': '3',
                 'changes': {'another device': 1}}
                """
            )
        );

        Assert.Equal(120, Gold);
        Assert.Equal(7, Profile.GetUserAttr(2));
        Assert.Equal(4, Profile.CurrentCharacterLevel());
        Assert.Equal(77, Profile.GetChangeTime());
        Assert.True(Profile.HasTitle(2));
        Assert.Equal([1, 3], Profile.GetFinishedGuides());
        AssertJson("{}", Profile.buildConfig);
        AssertJson("{'4': 1}", Profile.GetStrengthenMap());
        AssertJson("{'open': {}}", Profile.GetExpirableMap());

        // A copy without characters is a first start.
        LogIn(Tree("{'userAttr': {'1': 120}, 'changes': {'another device': 2}}"));
        Assert.Equal(StartGold, Gold);
        Assert.Equal(1, Profile.CurrentCharacterLevel());
    }

    /// <summary>
    /// Each child process wins a campaign map, takes the rewards and claims tasks in a loop, until it is killed.
    /// </summary>
    [LongFact]
    public void AGameKilledWhileItSettlesNeverLosesTheProfileOrPaysTwice()
    {
        var random = new SeededRandom(1);
        var interrupted = 0;
        for (var round = 0; round < 200; round++)
        {
            Machine.DataFolder = Folder.At($"round{round}");
            LogIn();
            Profile.SetUserName("Ada");
            KillWhileSettling(afterWins: random.Next(1, 6));

            LogIn();
            Assert.Equal("Ada", Profile.GetUserName());
            var won = Profile.GetFinishChallengeMapId();
            Assert.InRange(won, 1, int.MaxValue);
            Assert.Equal(won, Profile.challengeMapMap.Count);
            Assert.Equal(won, Profile.GetUserCustom(ProfileCounter.DailyWin));

            // The rewards of the last win may not have been given yet, but never in part.
            var paid = Profile.GetUserItem(1);
            Assert.InRange(paid, won - 1, won);
            var claimed = Profile.GetFinishDailyTask().Sum(id => GoldIn(Tables.GetDailyTask(id)!.Reward));
            Assert.Equal(StartGold + 100 * paid + claimed, Gold);
            interrupted += won - paid;

            Assert.Empty((object?[])Profile.Win(MapOfVictim(won), 60)[1]!);
        }
        Assert.True(interrupted > 0, "no kill fell between a win and its rewards");
    }

    [Fact]
    public void SettleUntilKilled()
    {
        var folder = Environment.GetEnvironmentVariable(VictimVariable);
        Assert.SkipWhen(folder is null, "runs as the game that is killed");
        Machine.DataFolder = folder;
        LogIn();
        using var console = new System.IO.StreamWriter(Console.OpenStandardOutput()) { AutoFlush = true };
        for (var id = 1; ; id++)
        {
            var result = Profile.Win(MapOfVictim(id), 60);
            console.WriteLine("won");
            Profile.HandleResultTrack((object?[])result[1]!);
            Profile.ReceiveTask("daily");
        }
    }

    private static ChallengeMap MapOfVictim(int id) =>
        new() { Id = id, WinResult = Triples("[['user', 1, 100], ['item', 1, 1]]") };

    private static int GoldIn(object?[]? rewards) =>
        rewards!.Select(TableRow.From).Where(row => row.Int(1) == GoldId).Sum(row => row.Int(2));

    private void KillWhileSettling(int afterWins)
    {
        var start = new ProcessStartInfo(Environment.ProcessPath!, $"-noColor -method *{nameof(SettleUntilKilled)}")
        {
            RedirectStandardOutput = true,
            Environment = { [VictimVariable] = Machine.DataFolder, ["TMPDIR"] = Folder.Path },
        };
        using var game = Process.Start(start)!;
        var wins = 0;
        while (wins < afterWins && game.StandardOutput.ReadLine() is { } line)
        {
            if (line == "won")
                wins++;
        }
        game.Kill();
        game.WaitForExit();
        Assert.Equal(afterWins, wins);
    }
}
