namespace Hexmarch.Tests;

using global::Game.Managers;
using global::Game.Spaces;
using Hexmarch.Engine;
using Kiv;
using project.game.request;
using static GameDriver;
using static Progress.ProgressSteps;

public sealed class HomeTests
{
    private static readonly string[] HomeButtons =
    [
        "player",
        "MENU_HANDBOOK",
        "回放",
        "设置",
        "离开确认标题",
        "MENU_LESSONS",
        "任务",
        "成就",
        "RANK_TITLE",
        "角色",
        "英雄",
        "MENU_BUILDINGS",
        "MENU_LOADOUT",
        "MAP_TYPE_CAMPAIGN",
        "MAP_TYPE_CHALLENGE",
        "MAP_CASTLE",
        "工坊",
        "MENU_ROOMS",
        "match-mode",
        "MENU_BATTLE",
    ];

    [Theory]
    [InlineData(English, "Marshal Aylin")]
    [InlineData(Chinese, "元帅艾林")]
    public void PlayLeadsToTheCommanderAndTheGold(string language, string commander)
    {
        using var game = Start(language);
        game.PressPlay();
        game.WaitForScene("Main");

        game.Expect("9999");
        game.Expect(commander);
        game.Expect("GUIDE_TIP_GUIDE");
        game.LookAtMenu("first-visit");
    }

    [Fact]
    public void NameGoldModeAndBestTimeOutliveTheProgram()
    {
        using var game = MenuSteps.InMenu(prepare: () => MenuSteps.WinCampaignMap(1, seconds: 95));
        game.Rename("Rowan");
        game.ChooseMode("MAP_MATCH_3");
        var gold = Gold;
        Assert.True(gold > 9999, "the victory has paid nothing");

        game.Restart();
        game.PressPlay();
        game.WaitForScene("Main");

        game.Expect("Rowan");
        game.Expect($"{gold}");
        game.Expect("MAP_MATCH_3");
        game.Click("MAP_TYPE_CAMPAIGN");
        game.Expect("01:35");
    }

    [Theory]
    [InlineData(GameDriver.English, "PROFILE_COUNTRY_UNSET")]
    [InlineData(GameDriver.Chinese, "flag-of-peoples-republic-of-china")]
    public void ANewPlayerIsAskedForANameAndHasACountryOnlyIfTheSystemTellsIt(string language, string country)
    {
        using var game = MenuSteps.InMenu(language);

        game.Click("MENU_CHOOSE_NAME");
        game.Type("Rowan");
        game.Press(Key.Enter);

        game.ExpectGone("MENU_CHOOSE_NAME");
        game.Click("Rowan");
        game.Expect(country);
    }

    [Fact]
    public void AGuestIsCalledSoInTheLanguageThatIsChosen()
    {
        using var game = MenuSteps.InMenu();
        game.Expect("Guest");
        game.Click("设置");
        game.Choose("language", Chinese);
        game.Click("close");
        game.Expect("体验玩家");
    }

    [Fact]
    public void EnterAnswersWhatIsHarmlessAndNeverDeletes()
    {
        using var game = MenuSteps.InMenu();
        game.Click("main-challenge");
        game.Expect("BTN_CONFIRM");
        game.Settle();
        game.Press(Key.Enter);
        game.ExpectGone("BTN_CONFIRM");
        game.Click("back");

        game.Click("MENU_LOADOUT");
        game.ClickAll("LOADOUT_SAVE", "BTN_CONFIRM", "删除");
        game.Press(Key.Enter);
        game.Settle();
        game.Expect("删除方案描述");
    }

    [Fact]
    public void ADamagedProfileIsToldInTheMenu()
    {
        const string Notice = "PROFILE_RESTORED";
        using var game = MenuSteps.InMenu();
        game.Restart();
        game.PressPlay();
        game.WaitForScene("Main");
        var file = Path.Combine(Machine.DataFolder, PlayerCache.FileName);
        game.Restart();
        File.WriteAllBytes(file, File.ReadAllBytes(file)[..^20]);

        game.PressPlay();
        game.WaitForScene("Main");

        game.Expect(Notice);
        game.LookAtMenu("damaged-profile");
        game.Click("BTN_CONFIRM");
        game.ExpectGone(Notice);
        Errors.Expect("PlayerCache.damaged");
        Errors.Allow(Notice);
    }

    [Fact]
    public void WithoutAnAccountRanksSaySoOnceAndNothingElseSpeaks()
    {
        using var game = MenuSteps.InMenu();
        game.Click("RANK_TITLE");
        Assert.Equal([Local("MENU_NEEDS_SERVER")], game.Toasts);
        game.RunUntil(() => game.Toasts.Count == 0, "the end of the toast", seconds: 6);

        var atRest = game.Texts;
        var end = Stage.Clock.Time + 125;
        while (Stage.Clock.Time < end)
        {
            Stage.Step(0.25f);
            Assert.Equal(atRest, game.Texts);
        }
    }

    [Theory]
    [InlineData(English, "wide", 1920, 1080)]
    [InlineData(Chinese, "wide", 1920, 1080)]
    [InlineData(English, "square", 900, 900)]
    [InlineData(English, "very-wide", 2400, 720)]
    public void EveryButtonIsWithinReach(string language, string shape, int width, int height)
    {
        using var game = MenuSteps.InMenu(language);
        game.Resize(width, height);

        game.LookAtMenu($"home-{shape}");
        Assert.All(HomeButtons, button => game.Find(button));
        game.Click("MAP_TYPE_CAMPAIGN");
        game.LookAtMenu($"campaign-{shape}");
        game.Find("GAME_START");
        game.Find("12");
        game.Click("back");
        game.Click("match-mode");
        game.LookAtMenu($"modes-{shape}");
        game.Find("MAP_CASTLE");
    }

    [Fact]
    public void TheStageShowsTheCommanderInUse()
    {
        using var game = MenuSteps.InMenu();
        var chest = new System.Numerics.Vector2(640, 235);
        var red = MaterialTools.Get("Showcase", "marshal")!.Colour;
        var blue = MaterialTools.Get("Showcase", "winterWitch")!.Colour;
        game.Run(1.5f);
        Assert.True(game.LookAtMenu("marshal").ShareOfHue(red, chest, reach: 40) > 0.2f);

        Profile.SetUserAttr(ProfileAttr.Gold, 50_000);
        GameRequest.BuyCharacter(7, Assert.True);
        GameRequest.SwitchCharacter(7, Assert.True);

        game.Expect($"{Gold}");

        game.Run(1.5f);
        Assert.True(game.LookAtMenu("witch").ShareOfHue(blue, chest, reach: 40) > 0.2f);
    }

    /// <summary>A name without a model is an error in the log.</summary>
    [Fact]
    public void TheStageHasAModelAndAColourForAllThatPagesShow()
    {
        using var game = MenuSteps.InMenu();
        var camera = Camera.Main!.SceneObject;
        var home = camera.Position;
        var skins = Define.GetRefererData("strengthen").ToLookup(row => row["type"].Text);
        var commanders = Define.GetRefererData("character").Where(row => row["show"].Flag).Concat(skins["character"]);
        var heroes = Define.GetRefererData("hero").Concat(skins["hero"]);

        foreach (var key in commanders.Select(row => row["key"].Text))
        {
            Show(MainSpaceEvent.ShowUnit, $"{key}-large", MainSpaceEvent.HideUnit);
            Assert.NotNull(MaterialTools.Get("Showcase", key));
        }
        foreach (var key in heroes.Select(row => row["key"].Text))
        {
            Show(MainSpaceEvent.ShowHero, key, MainSpaceEvent.HideHero);
            Assert.NotNull(MaterialTools.Get("Showcase", key));
        }
        foreach (var key in skins["build"].Select(row => row["category"].Text).Distinct())
            Show(MainSpaceEvent.ShowBuild, $"family-{key}", MainSpaceEvent.HideBuild);
        game.Run(2);
        Assert.InRange((camera.Position - home).Length(), 0, 0.5f);

        void Show(SystemValue show, string name, SystemValue hide)
        {
            game.Page.Trigger(show, name);
            game.Run(0.5f);
            Assert.InRange((camera.Position - home).Length(), 5, 20);
            game.Page.Trigger(hide);
        }
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void TheHandbookExplainsTheChosenRuleCardBadgeAndItem(string language)
    {
        using var game = MenuSteps.InMenu(language);
        game.Click("MENU_HANDBOOK");
        (string Tab, string Name, string Table, Func<Json, bool> IsListed)[] lists =
        [
            ("cards-tab", "cards", "card", _ => true),
            ("徽章", "badges", "tool", row => row["type"].Text == "install"),
            ("道具", "items", "tool", row => row["type"].Text == "use"),
        ];
        game.ExpectPart(language == English ? "Troops are everything" : "兵力就是一切");
        game.LookAtMenu("handbook-rules");

        foreach (var (tab, name, table, isListed) in lists)
        {
            var rows = Define.GetRefererData(table).Where(row => row["show"].Flag).ToLookup(isListed);
            var third = rows[true].ElementAt(2);
            game.Click(tab);
            Assert.DoesNotContain(rows[false], other => game.Shows(other["name"].Text));
            game.Click(third["name"].Text);
            game.Expect(third["desc"].Text);
            game.LookAtMenu($"handbook-{name}");
        }
        game.Click("close");
        game.ExpectGone("MENU_RULES");
    }

    [Fact]
    public void EveryHandlerOfTheMenuHasAControl()
    {
        using var game = MenuSteps.InMenu();
        const string OnePage = "the tabs are one page with one back button, and it always shows a map";
        const string OneCross = "the handbook has one cross";
        const string ClaimsItself = "the reward page claims by itself";
        const string DropDown = "a drop-down reports the index";
        HandlerCheck.ExpectEveryHandlerHasAControl(
            game.Page,
            [
                .. HandlerCheck.CommonExcuses,
                ("showSinglePage click", OnePage),
                ("showMapPage Back", OnePage),
                ("showMapPage Close", OnePage),
                ("showChallengePage Back", OnePage),
                ("showChallengePage Close", OnePage),
                ("difficulty Select", "the stepper reaches every value"),
                ("showCardInfo Close", OneCross),
                ("showInstallInfo Close", OneCross),
                ("showUseInfo Close", OneCross),
                ("describe Switch", "the table of rules has one topic"),
                ("receiveTask", ClaimsItself),
                ("guideChange", "a guide goes one step at a time"),
                ("showLanguage click", DropDown),
                ("sendModalMessage", "the party's chat is a tab of the friends page"),
                ("switchFriendTab", "requests stand above the friends"),
            ]
        );
    }
}
