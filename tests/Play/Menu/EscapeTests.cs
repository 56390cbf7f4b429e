namespace Hexmarch.Tests;

using Hexmarch.Engine;
using Hexmarch.Tests.Progress;
using project.core.view;

/// <summary>Escape undoes one step: it closes what lies on top, and nothing below it.</summary>
public sealed class EscapeTests
{
    private const string QuitQuestion = "离开确认描述";

    [Fact]
    public void EachPressClosesWhatWasOpenedLast()
    {
        string[][] ways =
        [
            ["main-character", "Druid Vera", "COMMANDER_ALL"],
            ["main-character", "Marshal Aylin", "Golden Marshal"],
            ["main-build"],
            ["main-single", "handicap"],
            ["main-loadout", "Treasury"],
            ["match-mode", "MAP_MATCH_1"],
            ["main-achievement"],
            ["main-guide"],
            ["player", "PROFILE_RENAME"],
            ["设置", "English"],
            ["回放"],
        ];
        using var game = MenuSteps.InMenu();

        foreach (var way in ways)
        {
            var screens = new Stack<List<string>>();
            foreach (var step in way)
            {
                screens.Push(TextsAtRest(game));
                game.Click(step);
            }
            foreach (var before in screens)
            {
                Assert.NotEqual(before, TextsAtRest(game));
                game.Press(Key.Escape);
                Assert.Equal(before, TextsAtRest(game));
            }
        }
    }

    [Fact]
    public void AtHomeItAsksWhetherToQuitAndTakesTheQuestionBack()
    {
        using var game = MenuSteps.InMenu();

        game.Press(Key.Escape);
        game.Settle();
        game.Expect(QuitQuestion);
        game.Press(Key.Escape);

        game.ExpectGone(QuitQuestion);
    }

    [Fact]
    public void AForcedNoticeStaysAndShieldsThePageBelow()
    {
        using var game = MenuSteps.InMenu();
        game.ClickAll("main-build");
        ConfirmDialog.Force("提示", "游戏版本过旧");
        var before = TextsAtRest(game);

        game.Press(Key.Escape);

        Assert.Equal(before, TextsAtRest(game));
    }

    [Fact]
    public void InABattleItClosesAPanelAndNothingMore()
    {
        using var game = GameDriver.InBattle("challenge/1");
        game.Click("Shop");
        game.Find("close");
        var withShop = game.Texts.Count;

        game.Press(Key.Escape);

        game.Settle();
        Assert.True(game.Texts.Count < withShop);
        Assert.False(game.Shows(QuitQuestion));
        game.Find("BATTLE_PAUSE");
    }

    private static List<string> TextsAtRest(GameDriver game)
    {
        game.MoveTo(new(2, 2));
        game.Settle();
        return game.Texts;
    }
}
