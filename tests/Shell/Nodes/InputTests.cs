/*
 * Drives controls and gestures through a simulated pointer, wheel and keyboard, and compares the
 * events raised and the state that results. A test opens a page, then uses Press for a complete
 * press, or Hold, MoveTo and LetGo for a drag, with Pass to let time go by. Heard returns the
 * events since it was last asked, so its calls split a test into stages and their order matters.
 * Coordinates are screen points with Y going up.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;

/// <summary>Gestures, controls, popups and sticks, worked with the pointer.</summary>
public class InputTests : NodeTest
{
    /// <summary>
    /// The numbers are how long each press lasts. One of 0.1 seconds is a click, 0.4 is too long
    /// for a click and too short for a long press, and 0.7 is a long press. Two short ones make a
    /// DoubleClick and no Click, unless click='true' asks for each click by itself. A short press
    /// followed by a long one gives neither gesture.
    /// </summary>
    [Theory]
    [InlineData("", new[] { 0.1f }, "Down, Up, Click")]
    [InlineData("", new[] { 0.1f, 0.1f }, "Down, Up, Down, Up, DoubleClick")]
    [InlineData("click='true'", new[] { 0.1f, 0.1f }, "Down, Up, Click, Down, Up, Click")]
    [InlineData("", new[] { 0.4f }, "Down, Up")]
    [InlineData("", new[] { 0.7f }, "Down, LongPress, Up")]
    [InlineData("", new[] { 0.1f, 0.7f }, "Down, Up, Down, Up")]
    public void PressesAreToldApartAlsoWhileTheGameIsPaused(string settings, float[] presses, string heard)
    {
        Open($"<Object Name='area'><Image /><ClickHelper eventKey='e' {settings} /></Object>");
        // Stops game time, so the lengths of the presses must be measured on a clock that ignores
        // the scale.
        Stage.Clock.Scale = 0;
        foreach (var seconds in presses)
            Press(Middle("area"), seconds);
        // A single click is certain only when no second press follows, so time must go by before
        // the events are read.
        Pass(0.5f);
        Assert.Equal(heard, Heard());
    }

    /// <summary>
    /// Listens to the whole enum, so a trigger that fires without cause, or in the wrong order,
    /// breaks the comparison too.
    /// </summary>
    [Fact]
    public void WhoeverAsksAnObjectForItsPointerHearsOfIt()
    {
        Open("<Object Name='area'><Image /></Object>");
        var heard = new List<PointerTrigger>();
        // The loop variable is new in each round, so a listener keeps the trigger it was added
        // for.
        foreach (var what in Enum.GetValues<PointerTrigger>())
            ModelTools.AddTriggersListener(Named("area"), what, _ => heard.Add(what));
        Press(Middle("area"));
        // This point lies outside the window and so off the area, which brings the Leave.
        MoveTo(-Vector2.One);
        PointerTrigger[] all =
        [
            PointerTrigger.Enter,
            PointerTrigger.Down,
            PointerTrigger.Up,
            PointerTrigger.Click,
            PointerTrigger.Leave,
        ];
        Assert.Equal(all, heard);
    }

    /// <summary>
    /// At 0.1 seconds the hold is still a click. At 0.5 the item is already shown while the pointer
    /// is down, and letting go then hides it and raises no click.
    /// </summary>
    [Theory]
    [InlineData(0.1f, false, "Click")]
    [InlineData(0.5f, true, "")]
    public void AHoldShowsTheTouchItemInsteadOfClicking(float seconds, bool shows, string heard)
    {
        Open(
            "<Object Name='area'><Image /><TouchHelper eventKey='e' click='true' touchItemHelper='#item' /></Object><Object Id='item' Name='item' Active='false'><TouchItemHelper /></Object>"
        );
        Hold(Middle("area"));
        Pass(seconds);
        Assert.Equal(shows, Named("item").Active);
        LetGo();
        Assert.Equal((heard, false), (Heard(), Named("item").Active));
    }

    /// <summary>
    /// The button and the field share the event 'e', so the count tells who answered. Without focus
    /// in a field, Enter works the button as well: one click from the press and one from the key.
    /// With the field in focus only one may come.
    /// </summary>
    [Fact]
    public void EnterInAFieldThatSubmitsPressesNoButton()
    {
        Open(
            "<input Name='field' bind='v' submit='e' /><button Name='ok' class='at-top-left' event='e' enter='true' />"
        );
        Press(Middle("ok"));
        PressEnter();
        Assert.Equal("click, click", Heard());
        Press(Middle("field"));
        PressEnter();
        Assert.Equal("click", Heard());

        // Time passes after the press and again after the release, so the key is seen going down
        // and coming up.
        void PressEnter()
        {
            InputState.Press(Key.Enter);
            Pass(0.02f);
            InputState.Release(Key.Enter);
            Pass(0.02f);
        }
    }

    /// <summary>
    /// Value and maximum grow in the same Bind. Were the value set first, the old maximum of 10
    /// would cut 50 down to 10.
    /// </summary>
    [Fact]
    public void ASliderTakesItsRangeBeforeItsValue()
    {
        Open(
            "<Object Name='slider'><RectNode SizeDelta='400 40' /><Image /><Slider Max='10' /><SliderHelper dataKey='v' max='max' eventKey='e' /></Object>",
            "{'v':5,'max':10}"
        );
        Bind("{'v':50,'max':100}");
        Assert.Equal((50, "change 50"), (Get<Slider>().Value, Heard()));
        // The slider is 400 wide, so 82 left of its middle is 118 from its start: 29.5 of 100,
        // reported as 29.
        Press(Middle("slider") - new Vector2(82, 0));
        Assert.Equal("change 29", Heard());
    }

    /// <summary>
    /// Values that come from data must raise nothing, or a page would answer its own updates. The
    /// dropdown counts its options from zero, so 1 shows BTN_DONE as 'Done'.
    /// </summary>
    [Fact]
    public void WidgetsReportOnlyWhatThePlayerChanges()
    {
        Open(
            "<slider bind='n' event='e' /><input bind='s' event='e' /><dropdown bind='n' options='BTN_CLOSE, BTN_DONE' event='e' />"
        );
        Bind("{'n':1,'s':'text'}");
        Assert.Equal(("", "1|Done"), (Heard(), Texts()));
    }

    /// <summary>
    /// The canvas is 1080 high and the panel 400. Resting on the edge puts its centre 540 - 200 =
    /// 340 from the middle, and just outside it is 540 + 200 = 740.
    /// </summary>
    [Theory]
    [InlineData("Bottom", -340, -740)]
    [InlineData("Top", 340, 740)]
    public void APopupSavedInactiveSlidesInAndOutAndItsMaskAsksOnceToClose(string direction, float shown, float hidden)
    {
        Open(
            $"""
            <Object Name='popup' Active='false'><RectNode AnchorMin='0 0' AnchorMax='1 1' SizeDelta='0 0' />
              <PopupHelper dataKey='v' eventKey='e' Container='#panel' direction='{direction}' />
              <Object Id='panel' Name='panel'><RectNode SizeDelta='600 400' /><Image /></Object>
            </Object>
            """
        );
        // The second round shows that closing leaves everything ready to open again.
        for (var round = 0; round < 2; round++)
        {
            Bind("{'v':true}");
            Pass(0.6f);
            Assert.Equal((true, shown), (Named("popup").Active, Named("panel").LocalPosition.Y));
            // A press on the panel must not close the popup; only the next one, at the left edge
            // on the mask, asks for it. The popup does not close itself: it waits for the data to
            // say so.
            Press(Middle("panel"));
            Press(new(10, 540));
            Assert.Equal("Close", Heard());
            Bind("{'v':false}");
            Pass(0.1f);
            // The panel is sliding, so its centre is measured anew before it is picked. At this
            // moment the panel still takes the pointer, while the mask no longer does.
            var panel = Named("panel").Get<RectNode>()!.WorldPoint(new(0.5f));
            Assert.Equal(
                (Named("panel"), null),
                (Get<Canvas>().Pick(panel)?.SceneObject, Get<Canvas>().Pick(new(10, 540)))
            );
            Pass(0.5f);
            Assert.Equal((false, hidden), (Named("popup").Active, Named("panel").LocalPosition.Y));
        }

        // Closed by a key, it keeps no press from what lies below.
        Bind("{'v':true}");
        Pass(0.6f);
        var middle = Named("panel").Get<RectNode>()!.WorldPoint(new(0.5f));
        Assert.NotNull(Get<Canvas>().Pick(middle));
        Bind("{'v':false}");
        Pass(0.1f);
        // Unlike in the loop, no press came before this closing, and the panel is no target even
        // while it is still in sight.
        Assert.Null(Get<Canvas>().Pick(Named("panel").Get<RectNode>()!.WorldPoint(new(0.5f))));
    }

    /// <summary>
    /// First the flag drops after 0.06 seconds, in the middle of the opening, and the unfinished
    /// animation must not bring the dialog back. Then the clock stands still, so an animation could
    /// not advance, and the dialog must have its full scale right after the Bind.
    /// </summary>
    [Fact]
    public void ADialogHiddenWhileItOpensStaysHiddenAndOneOpenedInAPauseIsThereAtOnce()
    {
        Open("<dialog Name='dialog' show='v' event='e' title='BTN_DONE' />");
        Bind("{'v':true}");
        Pass(0.06f);
        Bind("{'v':false}");
        Pass(0.5f);
        Assert.False(Named("dialog").Active);
        Stage.Clock.Scale = 0;
        Bind("{'v':true}");
        Assert.Equal(("Done", Vector3.One), (Texts(), Get<PopupHelper>().Container!.LocalScale));
    }

    /// <summary>
    /// A toast plays only for a stamp that is newer than the last: the second 5 repeats and the 3
    /// is older, so 5 and 6 remain.
    /// </summary>
    [Fact]
    public void EachNewStampPlaysAToastOfItsOwn()
    {
        Open(
            """
            <Object Name='toasts'><ToastHelper dataKey='stamp' item='#toast' />
              <Object Id='toast' Active='false'><ToastItemHelper leaf='false' time='0.2' anim='#toast' /><SimpleAnimationHelper time='1' autoPlay='false' system='false' /><label bind='stamp' /></Object>
            </Object>
            """
        );
        foreach (var stamp in new[] { 5, 5, 3, 6 })
            Bind($"{{'stamp':{stamp}}}");
        Pass(0.5f);
        Assert.Equal("5|6", Texts());
        Pass(1);
        Bind("{'stamp':7}");
        Pass(0.5f);
        // Three children are the template and two toasts, so stamp 7 has reused one that had
        // ended.
        Assert.Equal(("7", 3), (Texts(), Named("toasts").Children.Count));
    }

    /// <summary>
    /// A size of 200 means a reach of 100 around the base, so a finger 50 right and 40 up gives 0.5
    /// and 0.4.
    /// </summary>
    [Fact]
    public void AStickFollowsTheFingerAndDragsItsBaseAlong()
    {
        Open(
            """
            <Object><RectNode SizeDelta='1900 1000' /><Image /><RockerInputHelper dataKey='on' size='200' left='true' body='#base' item='#knob' eventKey='e' />
              <Object Id='base' Name='base'><Image TakesPointer='Never' /><Object Id='knob'><Image TakesPointer='Never' /></Object></Object>
            </Object>
            """,
            "{'on':true}"
        );
        Hold(new(500, 300));
        MoveTo(new(550, 340));
        Assert.Equal((true, 0.5f, 0.4f), (SystemInput.lo, SystemInput.lh, SystemInput.lv));
        // The finger is now 200 from the base, twice the reach. The reading stops at 1 and the
        // base moves to 600, again 100 behind the finger.
        MoveTo(new(700, 300));
        Assert.Equal((1, new(600, 300)), (SystemInput.lh, Middle("base")));
        // Switching off while the finger is still down must reset the stick and send the Leave,
        // and letting go later must not send another.
        Bind("{'on':false}");
        Assert.Equal((false, 0), (SystemInput.lo, SystemInput.lh));
        LetGo();
        Assert.Equal("Enter, Move, Move, Leave", Heard());
    }

    /// <summary>
    /// The first move only starts the drag, so the model turns by the second one, 20 units for 20
    /// degrees. After letting go it keeps turning for a while, to between 90 and 100.
    /// </summary>
    [Fact]
    public void ADragTurnsAModelWhichCoastsAndComesToRest()
    {
        Open(
            "<Object Name='area'><Image /><CanvasHandleItemHelper dataKey='on' item='#model' motion='true' eventKey='e' /></Object><Object Id='model' Name='model' />",
            "{'on':true}"
        );
        Hold(Middle("area"));
        MoveTo(Middle("area") - new Vector2(10, 0));
        MoveTo(Middle("area") - new Vector2(30, 0));
        Assert.Equal(20, Named("model").Angles.Y, 0.1f);
        LetGo();
        Pass(1);
        Assert.InRange(Named("model").Angles.Y, 90, 100);
        Assert.Equal("Start, End, End", Heard());
    }

    /// <summary>
    /// A drag that begins on the button belongs to the interface, even after the pointer has left
    /// it. The second drag begins on free ground and takes the pitch from 25 to 30.
    /// </summary>
    [Fact]
    public void AShowcaseModelPitchesWithinItsLimitsAndIgnoresPressesOnTheInterface()
    {
        Open("<button Name='button' class='at-top-left' event='e' />");
        var model = new SceneObject("model") { LocalAngles = new(25, 0, 0) };
        var turner = model.Add<ModelDragRotate>();
        turner.allowPitch = true;
        // Without inertia the angle is settled as soon as the move is done, so it can be compared
        // exactly.
        turner.inertia = false;
        Hold(Middle("button"));
        MoveTo(new(900, 500));
        LetGo();
        Assert.Equal(new(25, 0, 0), model.LocalAngles);
        Hold(new(900, 500));
        MoveTo(new(900, 470));
        Assert.Equal(new(30, 0, 0), model.LocalAngles);
    }

    /// <summary>
    /// The arrow's height becomes the distance to the pointer, 200. It points up when unturned, so
    /// pointing right takes 270 degrees.
    /// </summary>
    [Fact]
    public void AnArrowStretchesToThePointer()
    {
        Open(
            "<Object Name='start'><RectNode /><DragArrowHelper dataKey='on' arrow='#arrow' /></Object><Object Id='arrow' Name='arrow'><RectNode /></Object>"
        );
        MoveTo(Middle("start") + new Vector2(200, 0));
        Bind("{'on':true}");
        Assert.Equal((new(35, 200), 270), (RectOf("arrow").Size, Named("arrow").LocalAngles.Z));
    }
}
