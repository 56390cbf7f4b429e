namespace Hexmarch.Tests;

using System.Numerics;
using Game.Managers;
using Hexmarch.Engine;
using Kiv;
using project.core.component;
using static GameDriver;

/// <summary>The panels that every scene shares, played over the title.</summary>
public sealed class CommonPanelTests
{
    private readonly List<string> _heard = [];

    [Fact]
    public void EverySettingWorksAndSurvivesARestart()
    {
        using var game = AtTheTitle(English);
        game.Click("设置");
        foreach (var slider in new[] { "volume-all", "volume-music", "volume-effects" })
        {
            var place = game.PlaceOf(slider);
            game.Drag(place, place - new Vector2(400, 0));
        }
        game.Choose("quality", "低");
        game.Choose("frame-rate", "120");
        game.Click("SETTING_BATTLE_OPEN");
        game.Click("battle-switch", 0);
        game.Click("SETTING_DEPLOY_TAP");
        game.Click("close");
        game.Click("size");
        var screen = Display.Resolution;
        Assert.Equal(screen.X >= 1600 && screen.Y >= 900, game.Shows("1600x900"));
        game.Click("1280x720", 0);
        game.Choose("language", Chinese);
        Assert.Contains("总音量", game.Texts);
        Assert.Contains("军", game.Texts);
        ExpectTheChoices();

        Display.Quality = 2;
        Display.FrameRate = 10;
        Mixer.Set(Mixer.Music, 0);
        game.Resize(800, 600);
        game.Restart();
        game.Run(1.1f);
        game.LogInLocally();
        game.Common.InitBattleSettings();
        ExpectTheChoices();
        game.Click("设置");
        Assert.Superset(new HashSet<string> { "低", "120", "1280x720", Chinese }, game.Texts.ToHashSet());

        void ExpectTheChoices()
        {
            Assert.All([Mixer.All, Mixer.Music, Mixer.Effects], group => Assert.Equal(-80, Mixer.Get(group)));
            Assert.Equal((0, 120, new(1280, 720)), (Display.Quality, Display.FrameRate, Display.Size));
            Assert.Equal(
                (false, "tap"),
                (game.Common.GetSetting("goToShow").Flag, game.Common.GetSetting("deployHandle").Text)
            );
            Assert.Equal(Language.Chinese, Localization.Instance.Current);
        }
    }

    [Fact]
    public void AWindowThatWasDraggedToASizeOpensWithIt()
    {
        using var game = AtTheTitle(English);
        game.Resize(1111, 700);
        game.Click("设置");
        game.Expect("1111x700");
        game.Choose("size", "1280x720");
        game.Resize(1234, 777);
        GameCenter.single.KeepWindowSize();
        game.Restart();
        Assert.Equal(new(1234, 777), Display.Size);
    }

    [Fact]
    public void AWindowIsNeverLargerThanTheScreen()
    {
        using var game = AtTheTitle(English);
        var screen = Display.LargestWindow;
        GameCenter.single.UpdateSize($"{screen.X + 500}x700");
        Assert.Equal(new(screen.X, 700), Display.Size);
    }

    [Fact]
    public void TheFullScreenHasAResolutionAndGivesTheWindowItsSizeBack()
    {
        using var game = AtTheTitle(English);
        game.Click("设置");
        game.Choose("mode", "全屏");
        game.Choose("resolution", "50%");
        Assert.Equal((true, 0.5f), (Display.IsFullScreen, Display.RenderScale));
        game.Restart();
        Assert.Equal((true, 0.5f), (Display.IsFullScreen, Display.RenderScale));
        game.Click("设置");
        game.Choose("mode", "窗口");
        Assert.Equal((false, 1, new(1280, 720)), (Display.IsFullScreen, Display.RenderScale, Display.Size));
    }

    [Theory]
    [InlineData(English, "Iceland")]
    [InlineData(Chinese, "冰岛")]
    public void TheProfileChangesAndIsKept(string language, string country)
    {
        using var game = AtTheTitle(language);
        game.Click("SETTING_LANGUAGE");
        game.Screenshot("languages");
        game.Click("close");
        game.Click("设置");
        game.Screenshot("settings");
        game.Click("SETTING_BATTLE_OPEN");
        game.Screenshot("battle-settings");
        game.Click("close");

        game.Click("PROFILE_TITLE");
        game.Click("PROFILE_RENAME");
        game.Type("   ");
        game.Click("BTN_CONFIRM");
        game.TypeInto("new-name", "Ada");
        game.Screenshot("rename");
        game.Click("BTN_CONFIRM");
        game.Click("PROFILE_AVATAR");
        game.Click("avatar", index: 11);
        game.Screenshot("avatars");
        game.Click("BTN_CONFIRM");
        game.Click("PROFILE_CHOOSE_COUNTRY");
        game.Screenshot("countries");
        game.Type(country[..^1].ToLowerInvariant());
        game.Click(country);

        var profile = GameSingleManager.single;
        profile.AddTitle(1);
        game.Click("DIALOG_TITLE");
        game.Click(project.core.view.TitleDialog.GetTitleName(1));
        game.Click("BTN_CONFIRM");
        game.ExpectToast("称号切换成功");
        game.Run(2.5f);
        game.Screenshot("profile");
        Assert.Superset(new HashSet<string> { "Ada", country }, game.Texts.ToHashSet());

        game.Restart();
        game.LogInLocally();
        Assert.Equal(
            ("Ada", "adult_12", "flag-of-iceland", 1),
            (profile.GetUserName(), profile.GetUserAvatar(), profile.GetUserCountry(), profile.GetUserTitle())
        );
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void EachDialogAnswersItsCallerOnce(string language)
    {
        using var game = AtTheTitle(language);
        var common = game.Common;
        common.Tips("每日任务", "任务说明");
        Look(game, "tips");
        game.Click("知道了");

        // The first callback opens the dialog again.
        common.Confirm(
            "提示",
            "成就说明",
            () => common.Confirm("其他地方登陆标题", "其他地方登陆描述", () => _heard.Add("second"))
        );
        game.Click("BTN_CONFIRM");
        Look(game, "confirm");
        game.Click("BTN_CONFIRM");

        foreach (var button in new[] { "BTN_CONFIRM", "BTN_CANCEL", "close" })
        {
            common.Modal("删除方案标题", "删除方案描述", yes => _heard.Add($"{button} {yes}"));
            game.Click(button);
        }
        common.Modal(
            "购买地图",
            "资源不足",
            Json.Object().With("value", 500).With("ok", false),
            yes => _heard.Add($"bought {yes}")
        );
        Look(game, "modal");
        game.Click("BTN_CONFIRM");
        game.Click("close");

        common.Number(2, min: 1, max: 3, number => _heard.Add($"number {number}"));
        game.Settle();
        game.Click("icon-button");
        game.Click("icon-button");
        Look(game, "number");
        var confirm = game.PlaceOf("BTN_CONFIRM");
        game.Click(confirm);
        game.Click(confirm);
        game.Settle();

        common.InputDesc("修改地图信息", "", desc => _heard.Add(desc));
        game.TypeInto("input", "hills");
        game.Press(Key.Enter);
        game.Settle();
        common.InputNameAndDesc("修改地图信息", "Ford", "", (name, desc) => _heard.Add($"{name}/{desc}"));
        game.TypeInto("input", "A river");
        Look(game, "input");
        game.Click("BTN_CONFIRM");
        Assert.Equal(["second", "BTN_CONFIRM True", "BTN_CANCEL False", "number 3", "hills", "Ford/A river"], _heard);

        common.WaitStart();
        Look(game, "waiting");
        common.WaitEnd();
        game.Click("离开确认标题");
        game.Click("BTN_CANCEL");
        Assert.Null(App.ExitCode);
        game.Click("离开确认标题");
        game.Click("BTN_CONFIRM");
        Assert.Equal(0, App.ExitCode);
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void TheCoverStaysUntilThePageIsReadyAndThenEndsOnce(string language)
    {
        using var game = AtTheTitle(language);
        game.Page.On(CommonComponent.Event.LoadEnd, () => _heard.Add("end"));
        for (var load = 0; load < 2; load++)
        {
            game.Common.ReadyJump();
            game.Frames(2);
            game.Common.LoadingProcess(60, null);
            game.Run(2);
            game.Screenshot("loading");
            _heard.Add("ready");
            game.Common.Ready();
            game.Run(1.4f);
            game.Expect("LOADING");
            game.Run(1);
            Assert.False(game.Shows("LOADING"));
        }
        Assert.Equal(["ready", "end", "ready", "end"], _heard);
    }

    [Fact]
    public void AnAdvertThatCannotPlayEndsTheWaitWithoutAReward()
    {
        using var game = AtTheTitle(English);
        game.Common.ShowAd(2, watched => _heard.Add($"{watched}"));
        game.Expect("WAITING");
        game.Page.Trigger(SystemEvent.ShowAd, "reward");
        game.ExpectGone("WAITING");

        // Watched, but there is no backend to claim it from.
        game.Common.ShowAd(2, watched => _heard.Add($"{watched}"));
        game.Page.Send(SystemMessage.ShowAdSuccess, true);
        game.RunUntil(() => _heard.Count == 2, "the claim");
        Assert.Equal(["False", "False"], _heard);
    }

    /// <summary>Also in a battle that began without a visit of the menu, which makes the chat and the list of friends.</summary>
    [Fact]
    public void NewsOfFriendsAreAnsweredOnEveryPage()
    {
        using var game = InBattle("single/1");
        game.Page.Receive(ChatComponent.Message.UpdateFriend, () => _heard.Add("the chat"));
        game.Page.Send(SystemMessage.AuthInvitedFriend, "ben");
        game.Page.Send(SystemMessage.AuthConfirmedFriend, "cleo");
        var badges = game.Page.state["guide"]["badge"];
        Assert.Equal((1, 1, 2), (badges["friend-apply"].Int, badges["friend-all"].Int, badges["friend"].Int));
        Assert.Equal(["the chat"], _heard);
    }

    private static GameDriver AtTheTitle(string language)
    {
        var game = LoggedIn(language);
        game.CloseNews();
        return game;
    }

    private static void Look(GameDriver game, string name)
    {
        game.Settle();
        game.Screenshot(name);
    }
}
