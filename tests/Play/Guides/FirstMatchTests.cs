namespace Hexmarch.Tests.Hud;

using Hexmarch.Engine;
using Kiv;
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
        Game.MoveTo(CardHandTests.PlaceOfCard(1));
        Game.ExpectGone("HINT_MATCH_CARD");
        Game.MoveTo(SystemInput.screenCenter);
        Game.Expect("HINT_MATCH_CARD");
        Game.Run(6);
        Game.Press(Key.Escape);
        Game.ExpectGone("HINT_MATCH_CARD");
        Game.Press(Key.Escape);
        Game.Expect("HINT_MATCH_CARD");
        Game.Run(5);
        Assert.False(Game.Shows("HINT_MATCH_CARD"), "The pause has begun the note's time anew.");
        Game.RunUntil(() => Newcomer.Bubble == Local(HeroHint), "the hint that waited for the note");

        ExpectNote("HINT_MATCH_SPEED_UP");
        ExpectNote("HINT_MATCH_LEVEL");

        void ExpectNote(string text)
        {
            Game.PlayUntil(() => Game.Shows(text), text, seconds: 120);
            Game.Screenshot($"first-match-{text[11..].ToLowerInvariant()}");
            Game.Run(1.5f);
            Game.Click(SystemInput.screenCenter);
            Game.ExpectGone(text);
        }
    }
}
