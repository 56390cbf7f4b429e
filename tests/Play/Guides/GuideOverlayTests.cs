namespace Hexmarch.Tests;

using Kiv;
using project.core.component;
using project.core.view;
using project.game.page;
using static GameDriver;

/// <summary>Guides that play on the overlay, and the displays for dialogues and teaching pages, over the main menu.</summary>
public class GuideOverlayTests
{
    private static GuideComponent GuideOf(GameDriver game) => ((MainPage)game.Page.rootPage!).Guide;

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void AFlowShowsEveryKindOfStepAndPassesOverMissingTargets(string language)
    {
        using var game = InScene("Main", language);
        game.AllowLayoutFault("by document/guide-root/");
        game.Click("MENU_LESSONS");
        var (title, text) = (Local("DIALOG_GUIDE"), Local("GUIDE_TIP_GUIDE"));
        GuideStep[] steps =
        [
            new()
            {
                action = GuideMode.Dialogue,
                speaker = title,
                desc = text,
            },
            new() { action = GuideMode.Focus, target = "nothing" },
            new() { action = GuideMode.Focus, target = "empty-tip" },
            new()
            {
                action = GuideMode.Focus,
                target = "progress",
                title = title,
                desc = text,
            },
            new()
            {
                action = GuideMode.Tip,
                target = "cancel-btn",
                desc = text,
            },
            new()
            {
                action = GuideMode.Teach,
                title = title,
                desc = text,
            },
        ];
        var ends = 0;
        new GuideFlow("kinds", steps) { OnFinish = () => ends++ }.Start();

        Look("1/6", "dialogue", isBlocking: true);
        game.Click(new System.Numerics.Vector2(300, 600));
        Look("4/6", "focus", isBlocking: true);
        game.Click(new System.Numerics.Vector2(300, 300));
        game.Expect("4/6");
        game.Click("progress");
        Look("5/6", "tip", isBlocking: false);
        game.Click(text);
        Look("6/6", "teach", isBlocking: true);
        Assert.False(GuideFlow.IsDone("kinds"));
        game.Click("知道了");
        Assert.Equal(
            (1, true, false, false),
            (ends, GuideFlow.IsDone("kinds"), GuideView.IsShowing, SystemInput.dialogOpen)
        );

        void Look(string counter, string name, bool isBlocking)
        {
            game.Expect(counter);
            game.LookAtMenu($"guide-overlay-{name}");
            Assert.Equal(isBlocking, SystemInput.dialogOpen);
        }
    }

    [Fact]
    public void StepsWaitForTheirEventOrDelayButNotBeyondASkip()
    {
        using var game = InScene("Main");
        GuideStep[] steps =
        [
            new()
            {
                action = GuideMode.Dialogue,
                desc = "first",
                trigger = "event:built",
            },
            new()
            {
                action = GuideMode.Dialogue,
                desc = "second",
                trigger = "delay:1.5",
            },
            new()
            {
                action = GuideMode.Dialogue,
                desc = "third",
                trigger = "delay:1",
            },
        ];
        var ends = 0;
        var flow = new GuideFlow("triggers", steps) { OnFinish = () => ends++ };
        flow.Start();
        game.Click("first");
        flow.NotifyEvent("Built");
        Assert.Equal(0, flow.CurrentIndex);
        flow.NotifyEvent("built");
        game.Run(1.3f);
        Assert.False(game.Shows("second"));
        game.Click("second");
        flow.Skip();
        flow.Skip();
        game.Run(2);
        Assert.Equal((1, false), (ends, GuideView.IsShowing));
    }

    [Fact]
    public void AnOverlayGuideEndsWithItsSkipButtonAndNeverWithItsSuccessorOrItsScene()
    {
        using var game = InScene("Main");
        var ended = new List<string>();
        GuideOf(game).ShowDialogue("first-tip", () => ended.Add("replaced"));
        GuideOf(game).ShowTeach("single-1", () => ended.Add("skipped"));
        game.Click("跳过");
        GuideOf(game).ShowTeach("unknown", () => ended.Add("unknown"));
        GuideOf(game).ShowDialogue("single-2", () => ended.Add("left"));
        SelectMap("challenge/1");
        game.JumpTo("Single");
        game.WaitForStart();
        Assert.Equal(["skipped", "unknown"], ended);
        Assert.False(GuideView.IsShowing || SystemInput.dialogOpen);
    }

    [Fact]
    public void TeachingPagesCanBeTurnedBackFromTheLastOne()
    {
        using var game = InScene("Main");
        var ends = 0;
        GuideOf(game).ShowTeach(Json.Parse("""[{"name":"One","desc":"a"},{"name":"Two","desc":"b"}]"""), () => ends++);
        game.Click("GUIDE_NEXT");
        game.Click("GUIDE_PREVIOUS");
        game.Expect("One");
        game.Click("GUIDE_NEXT");
        game.Click("知道了");
        game.Page.Click(GuideComponent.GUIDE_CLOSE);
        Assert.Equal((1, false), (ends, game.Shows("Two")));
    }
}
