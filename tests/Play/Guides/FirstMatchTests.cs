namespace Hexmarch.Tests.Hud;

using static GameDriver;

/// <summary>What a player's first match explains: its cards, its bar, and how it speeds up.</summary>
public sealed class FirstMatchTests : HudTest
{
    private const string HeroHint = "HINT_HERO_TAB";

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void EachThingIsExplainedOnceWhenItFirstMatters(string language)
    {
        Open(Duel, language, LessonTests.ComeFromTheLessons);
        Game.Run(2);
        Assert.Equal(Local(HeroHint), Newcomer.Bubble);

        SetGold(50);
        Game.Expect("HINT_MATCH_CARD");
        Assert.Equal("", Newcomer.Bubble);
        Game.Screenshot("first-match-card");
        Click("BATTLE_PAUSE");
        Game.ExpectGone("HINT_MATCH_CARD");
        Click("BTN_CONTINUE");
        Game.Expect("HINT_MATCH_CARD");
        Game.PlayUntil(() => !Game.Shows("HINT_MATCH_CARD"), "the end of the note on cards");
        Assert.Equal(Local(HeroHint), Newcomer.Bubble);

        ExpectNote("HINT_MATCH_SPEED_UP");
        ExpectNote("HINT_MATCH_LEVEL");

        void ExpectNote(string text)
        {
            Game.PlayUntil(() => Game.Shows(text), text, seconds: 120);
            Game.Screenshot($"first-match-{text[11..].ToLowerInvariant()}");
            Game.PlayUntil(() => !Game.Shows(text), $"the end of {text}");
        }
    }
}
