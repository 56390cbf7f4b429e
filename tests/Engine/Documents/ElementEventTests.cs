/*
 * Checks how elements hear of pointers, clicks, joining and leaving a panel, and the passing of
 * time. Handlers note words in Seen, and Told gives those noted since it was last asked, so each
 * assertion covers only the actions just before it. Pointer tests call Down, Move and Up on the
 * panel, with a Step between them where layout has to catch up.
 */
namespace Hexmarch.Tests;

using Hexmarch.Engine.Documents;

public class ElementEventTests : PanelTest
{
    [Fact]
    public void EventsRunDownAndUpAndStopWhereTheyAreTold()
    {
        var page = Show(
            """<Element name="row" style="width: 100px; height: 100px"><Button name="go" text="go" /></Element>"""
        );
        var row = page.Find("row")!;
        var go = page.Find<Button>("go")!;
        Panel.Root.On<Click>(_ => Seen.Add("root first"), trickles: true);
        row.On<Click>(_ => Seen.Add("row"));
        // Kept in a variable because Off needs the same delegate that On was given.
        Action<Click> stop = click =>
        {
            Seen.Add("go stops");
            click.Stop();
        };
        go.On(stop);
        go.OnClick(() => Seen.Add("go again"));

        Press(Middle(go));
        // Stop keeps the click from climbing to the row, but the other handler of the same button
        // still runs.
        Assert.Equal(["root first", "go stops", "go again"], Told());
        go.Off(stop);
        Press(Middle(go));
        Assert.Equal(["root first", "go again", "row"], Told());
        // Swallowed on the way down at the row, the click never reaches the button, nor the row's
        // handler for the way up.
        Action<Click> swallow = click => click.StopAtOnce();
        row.On(swallow, trickles: true);
        Press(Middle(go));
        Assert.Equal(["root first"], Told());
        row.Off(swallow, trickles: true);

        Press(Middle(go), release: new(90, 90)); // pressed on the button, released beside it: meant for the row
        Assert.Equal(["root first", "row"], Told());
        // Nothing stands at the place of release, so there is no click. The disabled button below
        // gives none either, not even to its row; one assertion covers both.
        Press(Middle(go), release: new(500, 500));
        go.IsEnabled = false;
        Press(Middle(go));
        Assert.Empty(Told());
    }

    [Fact]
    public void AButtonThatMovesBelowAStillPointerIsClickedUnlessItIsGone()
    {
        var page = Show("""<Button name="go" text="go" /><Element name="board" style="flex: 1" />""");
        var go = page.Find<Button>("go")!;
        go.OnClick(() => Seen.Add("go"));
        var at = Middle(go);
        Panel.Down(0, at);
        // The button moves away while the pointer rests, so the release happens over empty ground
        // and still has to count.
        go.Style.Translate = (300, 0);
        Step();
        Panel.Up(0, at);
        Assert.Equal(["go"], Told());

        // The button now stands 300 further right, so its middle must be taken anew.
        at = Middle(go);
        Panel.Down(0, at);
        go.IsDisplayed = false;
        Step();
        Panel.Up(0, at);
        Assert.Empty(Told());
    }

    [Fact]
    public void ACapturedPointerStaysWithItsElementThroughAMoveToAnotherParent()
    {
        var page = Show(
            """
            <Element name="left" style="width: 100px; height: 100px"><Element name="card" style="flex: 1" /></Element>
            <Element name="right" style="width: 100px; height: 100px" />
            """,
            "Element:active { opacity: 0.5; }"
        );
        var card = page.Find("card")!;
        // Moving the card takes it out of one parent and into another within the handler that
        // captured the pointer. The capture has to survive that.
        card.On<PointerDown>(down =>
        {
            card.CapturePointer(down.Pointer);
            page.Find("right")!.Add(card);
        });
        card.On<PointerMove>(_ =>
        {
            if (card.HasPointer(0))
                Seen.Add("move");
        });
        card.On<PointerUp>(_ => Seen.Add("up"));
        card.On<CaptureLost>(_ => Seen.Add("lost"));
        page.On<Click>(_ => Seen.Add("click"));

        Panel.Down(0, new(50, 50));
        Step(3);
        Panel.Move(0, new(1000, 600));
        Panel.Up(0, new(1000, 600));
        Step();
        // The pointer is far outside the card by now, so only the capture brings it these events.
        // An ordinary release is not told as a lost capture.
        Assert.Equal(["move", "up"], Told());
        Assert.Equal(0, page.FindAll<Element>().Count(element => element.Computed.Opacity < 1)); // nobody still looks pressed

        Panel.Down(0, Middle(card));
        // Here the card leaves for good with the pointer still down, and this time the loss is
        // told.
        card.Remove();
        Step();
        Assert.Equal(["lost"], Told());
    }

    /// <summary>
    /// The handlers reorder the children while the panel is going through them. Each child must
    /// still be told exactly once, in the order that held when the round began.
    /// </summary>
    [Fact]
    public void EverybodyInsideEntersAndLeavesEvenIfSomebodyPushesToTheFront()
    {
        var box = new Element();
        foreach (var name in new[] { "close", "a", "b" })
        {
            var child = new Element();
            child.On<Attached>(_ =>
            {
                Seen.Add(name);
                if (name == "close")
                    child.BringToFront();
            });
            child.On<Detached>(_ =>
            {
                Seen.Add(name);
                if (name == "a")
                    child.BringToFront();
            });
            box.Add(child);
        }
        Panel.Root.Add(box);
        Assert.Equal(["close", "a", "b"], Told());
        box.Remove();
        // Starts with \"a\" because \"close\" went to the front, which is the end of the list,
        // while it was being attached.
        Assert.Equal(["a", "b", "close"], Told());
    }

    [Fact]
    public void TheTopmostThatTakesThePointerIsPicked()
    {
        var page = Show(
            """
            <Element name="below" style="position: absolute; left: 0; top: 0; width: 200px; height: 200px" />
            <Element name="glass" takes-pointer="false" style="position: absolute; left: 0; top: 0; width: 200px; height: 200px; rotate: 45">
              <Element name="on-glass" style="width: 20px; height: 20px" />
            </Element>
            <Element name="window" style="position: absolute; left: 300px; top: 0; width: 50px; height: 50px; overflow: hidden">
              <Element name="long" style="width: 50px; height: 500px; flex-shrink: 0" />
            </Element>
            """
        );
        // The glass lies on top here but takes no pointer, so the pick falls through to what is
        // below it.
        Assert.Equal("below", Panel.Pick(new(100, 100))?.Name);
        var corner = page.Find("on-glass")!.ToPanel(new(10, 10)); // the corner turned to the top
        // The point lies 90 left of and 90 above the centre (100, 100). Turned by 45 degrees it
        // stands straight above it, 127 away, hence x = 100.
        Assert.Equal((100, "on-glass"), (MathF.Round(corner.X), Panel.Pick(corner)?.Name));
        Assert.Equal("long", Panel.Pick(new(325, 40))?.Name);
        // The long element reaches down to 500, but its parent cuts it off at 50 and the pick
        // respects that.
        Assert.Null(Panel.Pick(new(325, 60)));
        Assert.Null(Panel.Pick(new(600, 600)));
    }

    [Theory]
    [InlineData(30, 30)] // slow frames: once a frame, nothing is caught up
    [InlineData(60, 60)]
    [InlineData(144, 62)] // 16 ms stay 16 ms
    public void ShortPeriodsKeepTheirPaceOnFastScreens(int framesPerSecond, int calls)
    {
        var element = Show("<Element />");
        var count = 0;
        var ticks = element.Every(16, () => count++);
        Step(framesPerSecond, 1f / framesPerSecond);
        // At 144 frames a second a frame lasts 6.9 ms. Counting anew from each call would give one
        // every third frame, 48 in all; keeping to the period gives 1000 / 16 = 62.
        Assert.InRange(count, calls - 1, calls + 1);

        ticks.Pause();
        count = 0;
        Step(10);
        ticks.Resume();
        Step(1, 0.001f);
        Step(1, 0.001f);
        // The ten frames of the pause are not made up for, but the calls do go on after it.
        Assert.InRange(count, 1, 2);
        element.Remove(); // nothing runs outside
        Step(10);
        // The count was not set back, so ten more calls would break the range.
        Assert.InRange(count, 1, 2);
    }

    [Fact]
    public void AnimationsEndWithTheirElementAndWaitForItBefore()
    {
        var element = new Element();
        element.Animate(0, 10, 200, value => Seen.Add($"{value:0}"), Kiv.EaseType.linear, done: () => Seen.Add("done"));
        element.After(100, () => Seen.Add("later"));
        Step(5);
        // The first value is set at once, but outside a panel no time passes for the animation or
        // the delayed call.
        Assert.Equal(["0"], Told());
        Panel.Root.Add(element);
        Step(3);
        Assert.Equal(["later", "5", "10", "done"], Told());

        element.Animate(0, 10, 200, _ => { }, done: () => Seen.Add("done"));
        element.Remove();
        Step();
        Panel.Root.Add(element);
        Step(5);
        // Leaving the panel ends the animation for good: coming back does not resume it, and its
        // done is not called.
        Assert.Empty(Told());
    }
}
