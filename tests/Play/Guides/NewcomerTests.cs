namespace Hexmarch.Tests;

using global::Game.Managers;
using Hexmarch.Engine;
using Kiv;
using static GameDriver;

/// <summary>A new player's way through the lessons and the tour of the menu, led by the hints alone.</summary>
public class NewcomerTests
{
    private const int LessonCount = 10;

    private static GameSingleManager Profile => GameSingleManager.single;

    [Fact]
    public void ANewcomerFinishesAllLessonsAndTheTour() => PlayEverything(English, takesPictures: false);

    [LongFact]
    public void EveryHintIsPhotographedInBothLanguages()
    {
        PlayEverything(English, takesPictures: true);
        PlayEverything(Chinese, takesPictures: true);
    }

    private static void PlayEverything(string language, bool takesPictures)
    {
        using var game = Start(language);
        game.PressPlay();
        game.WaitForScene("Main");
        game.Expect("9999");
        Led("first-tip").FollowUntil(() => game.Shows("GUIDE_PLAY_NEXT"), "the list of lessons");
        Look("lessons");
        game.Click("GUIDE_PLAY_NEXT");
        game.Click("GUIDE_START_LESSON");

        for (var lesson = 1; lesson <= LessonCount; lesson++)
        {
            game.WaitForScene("Single");
            game.WaitForStart();
            Assert.Equal(lesson, Profile.GetSelectSingleMapId());
            Led($"lesson-{lesson}").FinishLesson();
            Assert.Equal(Enumerable.Range(1, lesson), Profile.GetFinishedGuides().Order());
            Look($"lesson-{lesson}-done");
            game.Expect($"GUIDE_LEARNT_{lesson}");
            game.Click(lesson < LessonCount ? "BATTLE_NEXT_LESSON" : "BATTLE_LEAVE");
        }

        game.WaitForScene("Main");
        game.Settle();
        game.Click("GUIDE_LATER");
        var tourist = Led("tour");
        tourist.FollowUntil(() => Profile.IsGuideDone("first-tip"), "the end of the tour");
        var stops = project.core.view.GuideConfig.GetSteps("first-tip")!;
        Assert.Equal(stops.Select(stop => stop.desc), tourist.Read);
        game.WaitForScene("Single");
        Assert.Equal("Challenge", game.Page.state["mapType"].Text);

        Newcomer Led(string name) => new(game) { OnNewText = number => Look($"{name}-{number}") };

        void Look(string name)
        {
            game.Run(0.6f);
            game.RunUntil(() => Scenes.Find<MapPictures>()?.IsLoading != true, "the pictures of the maps");
            game.Frames(2);
            if (takesPictures)
                game.Screenshot($"guide-{name}");
            else
                Assert.Empty(LayoutCheck.Faults());
        }
    }
}
