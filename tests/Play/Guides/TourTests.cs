namespace Hexmarch.Tests;

using global::Game.Managers;
using Hexmarch.Engine;
using Kiv;
using project.core.view;
using static GameDriver;

/// <summary>The first tip, the list of lessons and the tour of the menu, with a player who has a mind of their own.</summary>
public class TourTests
{
    private static GameSingleManager Profile => GameSingleManager.single;

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void ClosingTheLessonsBeginsATourThatCanBeEndedForGood(string language)
    {
        using var game = AsNewPlayer(language);
        game.Expect("10");
        game.LookAtMenu("guide-first-tip");
        game.Click("GUIDE_GO");
        game.Click("guide-item-lock", 0);
        game.ExpectToast(Local("GUIDE_LOCKED", 1));
        game.Run(3);
        game.LookAtMenu("guide-lessons");
        game.Click("close-btn");

        game.Expect("1/14");
        game.LookAtMenu("guide-tour");
        game.Click(Middle("main-single"));
        game.Settle();
        Assert.True(game.Page.state["mainPage"].Flag, "a click beside the tour's target has opened a page");

        game.Click("GUIDE_END_TOUR");
        Assert.Equal("", Newcomer.Bubble);
        Assert.False(game.Page.state["unitListPage"].Flag);
        SelectMap("match/1");
        game.JumpTo("Single");
        game.JumpTo("Main");
        game.Settle();
        Assert.Equal("", Newcomer.Bubble);
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void EndingTheTourStaysInTheMenuAndTheHandbookOffersItAgain(string language)
    {
        using var game = AsNewPlayer(language);
        for (var lesson = 1; lesson <= 10; lesson++)
            Profile.FinishGuide(lesson);
        SelectMap("single/10");
        game.JumpTo("Single");
        game.JumpTo("Main");
        game.Settle();
        game.Click("GUIDE_LATER");
        game.Expect("1/14");
        game.LookAtMenu("guide-tour-begins");
        game.Press(Key.Enter);
        game.Expect("2/14");
        game.Press(Key.Enter);
        game.Expect("3/14");

        game.Press(Key.Escape);
        game.Settle();
        game.LookAtMenu("guide-tour-ended");
        Assert.True(game.Page.state["mainPage"].Flag);

        game.Click("MENU_HANDBOOK");
        game.Click("MENU_TOUR");
        game.Expect("1/14");
        Profile.SetUserAttr("gold", 20000);
        for (var stop = 2; stop <= 4; stop++)
        {
            game.Press(Key.Enter);
            game.Expect($"{stop}/14");
        }
        Assert.Equal(20000, Profile.GetUserAttr("gold"));
        game.Press(Key.Escape);
        game.Settle();
        game.Click("main-single");
        game.Click("GAME_START");
        game.WaitForScene("Single");
        Assert.Equal("challenge", Profile.GetMapType());
    }

    [Fact]
    public void APlayerWhoBeganInALessonIsNotPointedAtTheLessonsLater()
    {
        using var game = AsNewPlayer(English);
        SelectMap("single/1");
        game.JumpTo("Single");
        game.JumpTo("Main");
        game.Expect("DIALOG_GUIDE");
        game.Settle();
        game.Click("GUIDE_LATER");
        game.Expect("1/14");
        for (var stop = 2; stop <= 7; stop++)
        {
            // Enter spends no gold.
            if (stop == 4)
                game.Click("COLLECTION_UPGRADE", ^1);
            else
                game.Press(Key.Enter);
            game.Expect($"{stop}/14");
        }
        // The campaign is only told about here, so a click on it means that the player wants to go there.
        game.Click(Middle("main-single"));
        game.Expect("GAME_START");
        Assert.Equal("", Newcomer.Bubble);

        game.JumpTo("Castle");
        game.JumpTo("Main");
        game.Settle();

        Assert.Equal("", Newcomer.Bubble);
    }

    [Fact]
    public void TheFirstTipLeavesTheMenuFreeAndWaitsWhileItsTargetIsCovered()
    {
        using var game = AsNewPlayer(English);
        game.Click("MENU_HANDBOOK");
        Assert.Equal("", Newcomer.Bubble);
        game.Click("close");
        game.Click("main-single");
        game.Run(2);
        Assert.Equal("", Newcomer.Bubble);
        game.Click("back");
        Assert.Equal("New here? Ten short lessons will get you ready for battle.", Newcomer.Bubble);

        Localization.Instance.Refresh(Chinese);
        game.Settle();
        Assert.Equal(Local("GUIDE_TIP_GUIDE"), Newcomer.Bubble);
    }

    [Fact]
    public void TheTourPassesOverStopsThatAreNotThereInASquareWindow()
    {
        using var game = AsNewPlayer(English);
        game.Resize(900, 900);
        game.Click("GUIDE_GO");
        game.Click("GUIDE_LATER");
        Named("main-workshop").Active = false;
        Named("main-start").Active = false;

        var tourist = new Newcomer(game) { OnNewText = _ => Assert.Empty(LayoutCheck.Faults()) };
        tourist.FollowUntil(() => Profile.IsGuideDone("first-tip"), "the end of the tour");
        Assert.DoesNotContain(Local("GUIDE_TIP_WORKSHOP"), tourist.Read);
        Assert.Equal(Local("GUIDE_TIP_RANK"), tourist.Read[^1]);
        game.Click("MENU_LESSONS");
        game.Expect("DIALOG_GUIDE");
        Assert.Equal("Main", game.Scene);
    }

    [Fact]
    public void ALessonIsOpenAfterAnyFinishedOneAndTheListClosesBeforeItStarts()
    {
        using var game = InScene("Main", English, prepare: () => Profile.FinishGuide(2));
        game.Expect("9");
        var calls = new List<string>();
        var lessons = Define.LoadData("mapSingle", project.game.define.SingleMapData.fields);
        var view = ViewRoot.Get<project.game.view.MainView>()!;
        Show();
        game.Click("Standing Orders");
        game.Click("GUIDE_START_LESSON");
        Assert.Empty(calls);
        game.Click("Upgrades");
        game.Click("GUIDE_START_LESSON");
        Show();
        game.Click("guide-item-edit", 4);
        Assert.Equal(["close", "play 3", "close", "edit 5"], calls);

        lessons = Json.List();
        Show();
        game.Expect("GUIDE_EMPTY");

        void Show()
        {
            view.ShowGuideDialog(
                lessons,
                Profile.GetFinishedGuides(),
                onConfirm: id => calls.Add($"play {id}"),
                onClose: () => calls.Add("close"),
                onEdit: id => calls.Add($"edit {id}")
            );
            game.Settle();
        }
    }

    private static GameDriver AsNewPlayer(string language)
    {
        var game = Start(language);
        game.PressPlay();
        game.WaitForScene("Main");
        game.Settle();
        return game;
    }

    private static ScreenItem Item(string name) => new ScreenContent().Items.Single(item => item.Name == name);

    private static SceneObject Named(string name) => (SceneObject)Item(name).Source;

    private static System.Numerics.Vector2 Middle(string name) => ScreenContent.Middle(Item(name).Bounds);
}
