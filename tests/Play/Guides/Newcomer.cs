namespace Hexmarch.Tests;

using System.Numerics;
using global::Game.Scripts.Helper;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>
/// A player who knows nothing of the game. It copies the hand of the guide with the pointer, presses "Show me" when
/// that is offered, and otherwise waits. It fails when a tip says nothing, or points at nothing.
/// </summary>
public sealed class Newcomer(GameDriver game)
{
    private const float Glance = 0.1f;

    /// <summary>The longest time for which a guide under way may show nothing.</summary>
    private const float SilenceSeconds = 3;

    /// <summary>The texts of the bubble, in the order in which they were first seen.</summary>
    public List<string> Read { get; } = [];

    /// <summary>Runs for each text that is new, with its number from 1: the time for a screenshot.</summary>
    public Action<int>? OnNewText { get; set; }

    private static GuideSpotlight? Spotlight => Scenes.FindAll<GuideSpotlight>().Find(spotlight => spotlight.IsShown);

    /// <summary>What the bubble says; empty while there is none.</summary>
    public static string Bubble => Spotlight is { bubble.IsShown: true } tip ? tip.text.PlainText : "";

    public static bool IsHandShown => Spotlight is { hand.SceneObject.IsShown: true };

    /// <summary>Until the lesson's result and the list of lessons are on the screen.</summary>
    public void FinishLesson()
    {
        // The camera shows the map first.
        game.Run(1.5f);
        FollowUntil(() => game.Page.state["finish"].Flag, "the end of the lesson", seconds: 240);
        game.PlayUntil(
            () => game.Shows("BATTLE_LESSON_DONE") || game.Shows("BATTLE_COURSE_DONE"),
            "the lesson's result"
        );
        game.Settle();
    }

    public void FollowUntil(Func<bool> isDone, string what, float seconds = 60)
    {
        var start = Stage.Clock.RealTime;
        var lastWord = start;
        while (!isDone())
        {
            var now = Stage.Clock.RealTime;
            var story = $"on the way to {what}, after: {string.Join(" | ", Read)}";
            Assert.True(now - start < seconds, $"stuck at \"{Bubble}\" {story}");
            Assert.True(
                now - lastWord < SilenceSeconds,
                $"no tip {story}. The screen says: {string.Join(" | ", game.Texts)}"
            );
            if (Bubble == "")
            {
                game.Play(Glance);
                continue;
            }
            Follow(Spotlight!);
            lastWord = Stage.Clock.RealTime;
        }
    }

    private void Follow(GuideSpotlight tip)
    {
        if (tip.showMe is { IsShown: true })
        {
            game.Click("GUIDE_SHOW_ME");
            game.Run(1.5f);
            return;
        }
        Assert.True(tip.frame.IsShown || tip.rings[0].IsShown, $"\"{Bubble}\" points at nothing");
        if (!Read.Contains(Bubble))
        {
            Read.Add(Bubble);
            OnNewText?.Invoke(Read.Count);
            return;
        }
        if (tip.hand.IsShown)
            CopyGesture(tip.hand.SceneObject);
        else if (game.Shows("GUIDE_NEXT"))
            game.Click("GUIDE_NEXT");
        game.Play(Glance * 5);
    }

    /// <summary>Watches the hand until it begins its gesture, and makes it along with it.</summary>
    private void CopyGesture(SceneObject hand)
    {
        var said = Bubble;
        game.RunUntil(() => !IsPressed(), "the hand's release");
        game.RunUntil(() => IsPressed() || !hand.IsShown, "the hand's press");
        if (!hand.IsShown || Bubble != said)
            return;
        game.Press(Tip());
        while (IsPressed())
            game.MoveTo(Tip());
        game.Release();

        bool IsPressed() => hand.IsShown && hand.Get<StyledBox>()!.HasClass(GuideHand.PressedClass);
        Vector2 Tip() => new(hand.Position.X, hand.Position.Y);
    }
}
