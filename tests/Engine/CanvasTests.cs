/*
 * Checks layout, input and painting of a canvas on nodes built by hand or from a template file.
 * Points count from the lower left corner, with y growing upwards. A change to the nodes takes
 * effect either at once or with the next Step, which runs a frame. The controls and CanvasEar
 * write what they notice into the shared list Seen, and Told returns it and starts it afresh, so
 * each comparison covers only what happened since the one before.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using SkiaSharp;

/// <summary>Canvases of 1280 x 720 pixels without a window.</summary>
public class CanvasTests : StageTest
{
    private readonly SceneObject _canvas = new("canvas");

    public CanvasTests()
    {
        _canvas.Add<Canvas>();
        Step();
    }

    /// <summary>
    /// Equal anchors make a node of fixed size that hangs on one point. Different anchors stretch
    /// it with its parent.
    /// </summary>
    private static RectNode Node(SceneObject parent, Vector2 anchorMin, Vector2 anchorMax, Vector2 pivot)
    {
        var rect = new SceneObject("node", parent).Add<RectNode>();
        rect.AnchorMin = anchorMin;
        rect.AnchorMax = anchorMax;
        rect.Pivot = pivot;
        return rect;
    }

    [Fact]
    public void RectanglesKeepTheirDistanceToTheirAnchors()
    {
        // Anchor and pivot are both the upper right corner, (1280, 720). The offset puts the
        // node's own corner at (1270, 700), and its size puts the opposite one at (1170, 650).
        var corner = Node(_canvas, Vector2.One, Vector2.One, Vector2.One);
        corner.SizeDelta = new(100, 50);
        corner.AnchoredPosition = new(-10, -20);
        Assert.Equal(
            (new Vector2(1170, 650), new Vector2(1270, 700)),
            (corner.WorldPoint(Vector2.Zero), corner.WorldPoint(Vector2.One))
        );

        // The node stretches from 10 to 1280 - 30 = 1250 across and from 20 to 720 - 40 = 680
        // upwards, which is 1240 x 660.
        var whole = Node(_canvas, Vector2.Zero, Vector2.One, new(0.5f));
        whole.LowerLeft = new(10, 20);
        whole.UpperRight = new(-30, -40);
        Assert.Equal((new Vector2(1240, 660), new Vector2(10, 20)), (whole.Size, whole.WorldPoint(Vector2.Zero)));

        var inside = Node(whole.SceneObject, new(1, 0), new(1, 0), new(1, 0));
        inside.SizeDelta = new(20);
        inside.AnchoredPosition = default;
        whole.Width = 200; // at its present anchors: it stays stretched
        // The pivot is the middle, at (10 + 1250) / 2 = 630 across, and it stays there when the
        // width shrinks.
        Assert.Equal((200, 620), (whole.Width, MathF.Round(whole.WorldPoint(new(0.5f)).X - 10)));
        // The child hangs on the lower right corner and must follow it inwards.
        Assert.Equal(whole.WorldPoint(new(1, 0)), inside.WorldPoint(new(1, 0)));

        inside.SceneObject.Position = new(300, 400, 0); // the position is a pixel
        Assert.Equal(new Vector2(300, 400), inside.WorldPoint(new(1, 0)));
    }

    [Fact]
    public void AnotherParentLeavesThePlaceOnTheScreenOrTheDistanceToTheAnchor()
    {
        // The left square ends at 200 and the right one spans 880 to 1280 and rises to 400. With
        // an offset of -5 the plate's corner is at 195 in the left one.
        var left = Node(_canvas, default, default, default);
        left.SizeDelta = new(200);
        var right = Node(_canvas, new(1, 0), new(1, 0), new(1, 0));
        right.SizeDelta = new(400);
        var plate = Node(left.SceneObject, Vector2.One, Vector2.One, Vector2.One);
        plate.AnchoredPosition = new(-5, -5);
        Assert.Equal(new Vector2(195), plate.WorldPoint(Vector2.One));

        // With keepWorld the place on the screen is kept and the offset from the new anchor
        // changes instead.
        plate.SceneObject.SetParent(right.SceneObject, keepWorld: true);
        Assert.Equal(new Vector2(195), plate.WorldPoint(Vector2.One));
        plate.AnchoredPosition = new(-5, -5);
        // The copy takes over the offset and not the place: -5 from the corner (1280, 400) gives
        // (1275, 395), while the same -5 in the left square gives 195 again.
        var copy = plate.SceneObject.Clone(left.SceneObject).Get<RectNode>()!;
        Assert.Equal(
            (new Vector2(1275, 395), new Vector2(195)),
            (plate.WorldPoint(Vector2.One), copy.WorldPoint(Vector2.One))
        );
    }

    [Fact]
    public void WhatWasHiddenWhileItShrankHasItsSizeWhenItIsShownAgain()
    {
        var screen = new SceneObject("screen", _canvas).Add<StyledBox>().SceneObject;
        var page = new SceneObject("page", screen).Add<StyledBox>().SceneObject;
        var card = new SceneObject("card", page).Add<StyledBox>();
        card.Style = StyleText.FromText("transition: scale 200ms; scale: 1.5");
        Step();
        card.Element.Style.Scale = Vector2.One;
        // Two steps of 0.05 s are half of the 200 ms, so the scale is on its way and has reached
        // neither end.
        Step(2, 0.05f);
        Assert.InRange(card.SceneObject.LocalScale.X, 1.01f, 1.49f);

        // The page is hidden in the middle of the transition. When it is shown again, the card
        // must have its final size and not the one at which it was stopped.
        page.Active = false;
        Step();
        page.Active = true;
        Step();
        Assert.Equal(1, card.SceneObject.LocalScale.X);
    }

    [Fact]
    public void AScaledCanvasKeepsTheMeasuresOfItsReference()
    {
        var scaler = _canvas.Add<CanvasScaler>();
        // With Match 0 only the width decides: 1280 / 640 = 2. The canvas is then 640 wide and 720
        // / 2 = 360 high in its own units, and the node at 100 with size 10 covers the pixels 200
        // to 220.
        scaler.Reference = new(640, 720);
        scaler.Match = 0;
        var inside = Node(_canvas, Vector2.Zero, Vector2.Zero, Vector2.Zero);
        inside.SizeDelta = new(10);
        inside.AnchoredPosition = new(100);
        Step();
        Assert.Equal((2, new Vector2(640, 360)), (_canvas.Get<Canvas>()!.Scale, _canvas.Get<RectNode>()!.Size));
        Assert.Equal(
            (new Vector2(200), new Vector2(220)),
            (inside.WorldPoint(Vector2.Zero), inside.WorldPoint(Vector2.One))
        );
    }

    [Fact]
    public void APressStaysWithWhatItBeganOnUntilItsEnd()
    {
        var canvas = _canvas.Get<Canvas>()!;
        var button = Node(_canvas, default, default, default).SceneObject;
        button.Add<Image>();
        button.Add<CanvasEar>();
        Step();
        Hand(() => InputState.Move(new(50)));
        Hand(() => InputState.Press(MouseButton.Left));
        // A new order in the middle of a press must not make the canvas forget it.
        canvas.Order = 3;
        // The pointer leaves the button while it is held. The button is told of the release all
        // the same, but as that happens elsewhere it is no click.
        Hand(() => InputState.Move(new(300)));
        Hand(() => InputState.Release(MouseButton.Left));
        Hand(() => InputState.Move(new(50)));
        // The right mouse button tells the node nothing, so the list ends with the second enter.
        Hand(() => InputState.Press(MouseButton.Right));
        Hand(() => InputState.Release(MouseButton.Right));
        Assert.Equal(["enter", "down", "exit", "up", "enter"], Told());

        Hand(() => InputState.Press(MouseButton.Left));
        // Hiding the canvas ends the press at once. The real release comes later and must not be
        // told a second time, and the next move counts as entering anew.
        _canvas.Active = false;
        Assert.Equal(["down", "up"], Told());
        Hand(() => InputState.Release(MouseButton.Left));
        _canvas.Active = true;
        Hand(() => InputState.Move(new(60)));
        Assert.Equal(["enter"], Told());

        // The input is handed to the controls first and the frame runs after it, so each movement
        // is handled before the next one is made.
        static void Hand(Action move)
        {
            move();
            Controls.Step();
            Step();
        }
    }

    [Fact]
    public void ThingsOfTheWorldMayHangBelowPlainObjectsAndLeaveTheMapToTheHand()
    {
        var plate = new SceneObject("plate"); // made somewhere else, as from a pool
        plate.Add<Image>();
        Step();
        // The body has no rectangle, so the plate's link to its canvas has to be found through a
        // plain object.
        var body = new SceneObject("body", _canvas);
        plate.SetParent(body);
        plate.Position = new(200, 200, 0);
        Step();
        // The canvas itself finds the plate, but it is not on the interface layer, so the pointer
        // still belongs to the map.
        Assert.Equal(
            (plate, false),
            (_canvas.Get<Canvas>()!.Pick(new(200))?.SceneObject, Overlays.PointerOverUi(new(200)))
        );

        var below = Node(_canvas, default, default, default).SceneObject;
        below.Layer = Layers.Interface;
        // Index 0 puts this node behind the plate. The pointer counts as being over the interface
        // although the topmost thing below it is not part of it.
        below.Index = 0;
        below.Position = new(150, 150, 0);
        below.Add<Image>();
        Assert.True(Overlays.PointerOverUi(new(200)));
    }

    [Fact]
    public void ControlsTellOnlyRealChangesAndTakeAnyValue()
    {
        // The template is never active, so the controls have to work without having been shown.
        var template = new SceneObject("controls") { Active = false };
        var slider = template.Add<Slider>();
        slider.Changed += value => Seen.Add($"slider {value}");
        // The range still ends at 1, so 50 is told as 1. The slider remembers the wish, and
        // raising Max brings out the 50. Setting it again changes nothing and is not told, and NaN
        // becomes 0.
        slider.Value = 50;
        slider.Max = 100;
        slider.Value = 50; // the value came before its range
        slider.Value = float.NaN;
        Assert.Equal(["slider 1", "slider 50", "slider 0"], Told());

        var bar = template.Add<Image>();
        // The amount is held between 0 and 1. NaN needs its own case, since it fails every
        // comparison with a limit.
        foreach (var (given, shown) in new[] { (1.3f, 1), (-2, 0), (float.NaN, 0), (0.5f, 0.5f) })
        {
            bar.FillAmount = given;
            Assert.Equal(shown, bar.FillAmount);
        }
        var field = template.Add<InputField>();
        field.Changed += text => Seen.Add(text);
        field.Text = "军团";
        // The same text again is no change, so it is told once.
        field.Text = "军团";
        Assert.Equal(["军团"], Told());
    }

    [Fact]
    public void OneFieldAtATimeHearsTheKeys()
    {
        var first = new SceneObject("first", _canvas).Add<InputField>();
        var second = first.SceneObject.Clone(_canvas).Get<InputField>()!;
        // Taking the focus takes it from the field that had it, and hiding a field gives it up.
        first.TakeFocus();
        second.TakeFocus();
        Assert.Equal((false, true), (first.HasFocus, second.HasFocus));
        _canvas.Active = false;
        Assert.False(second.HasFocus);
    }

    [Fact]
    public void APlateComesFromAFile()
    {
        var bundle = new BundleFile();
        bundle.Add(
            "templates/Overlay/plate.xml",
            System.Text.Encoding.UTF8.GetBytes(
                """
                <Object Name="plate" Layer="5">
                  <RectNode SizeDelta="150 46" />
                  <Image Colour="#00000080" Radius="23" />
                  <Button clicked="#ear.Hear" />
                  <CanvasEar Id="ear" />
                  <Object Name="side">
                    <RectNode AnchorMin="0 0" AnchorMax="0 1" Pivot="0 0.5" SizeDelta="46 0" AnchoredPosition="4 0" />
                    <Image Colour="#ffffff" Fill="Clockwise" FillAmount="0.5" />
                  </Object>
                  <Object Name="rows">
                    <RectNode SizeDelta="100 100" />
                    <ColumnGroup spacing="5"><padding left="10" top="10" /></ColumnGroup>
                    <Object Name="row"><RectNode SizeDelta="50 20" /><Text Content="部队" Align="Left" /></Object>
                    <Object Name="row"><RectNode SizeDelta="50 20" /></Object>
                  </Object>
                </Object>
                """
            )
        );
        // Templates are looked up among the loaded bundles, so the bundle has to be added before
        // Find.
        Resources.AddBundle(bundle);
        var plate = Templates.Find("Overlay/plate")!.Clone(_canvas);
        plate.Position = new(400, 300, 0);
        Step();
        // The plate is 150 x 46 around (400, 300), so its lower left corner is (325, 277). The
        // side begins 4 further right, at 329, is 46 wide and takes the plate's full height up to
        // 323.
        Assert.Equal(
            (new Vector2(329, 277), new Vector2(375, 323)),
            (
                plate.Children[0].Get<RectNode>()!.WorldPoint(Vector2.Zero),
                plate.Children[0].Get<RectNode>()!.WorldPoint(Vector2.One)
            )
        );
        var rows = plate.Children[1].Children;
        // The rows' box of 100 x 100 has its upper left corner at (350, 350). The padding of 10
        // gives (360, 340), and the next row lies 20 + 5 lower, at 315.
        Assert.Equal(
            (new Vector2(360, 340), new Vector2(360, 315)),
            (rows[0].Get<RectNode>()!.WorldPoint(new(0, 1)), rows[1].Get<RectNode>()!.WorldPoint(new(0, 1)))
        );
        // The text '#ear.Hear' in the markup must have become a call to the component with that
        // Id.
        plate.Get<Button>()!.clicked.Raise();
        Assert.Equal(["heard"], Told());
        // Bundles are shared, so this one is removed before another test looks for a template.
        Resources.Clear();
    }

    [Fact]
    public void WhatRestsInsideIsShownFromItsKeptPictureUntilItChanges()
    {
        var plate = Node(_canvas, default, default, default);
        plate.SizeDelta = new(40);
        plate.AnchoredPosition = new(100);
        var back = plate.SceneObject.Add<Image>();
        back.Colour = new(1, 0, 0);
        var dot = Node(plate.SceneObject, default, default, default);
        dot.SizeDelta = new(10);
        dot.SceneObject.Add<Image>().Colour = new(0, 0, 1);

        using var screen = SKSurface.Create(new SKImageInfo(1280, 720));
        for (var frame = 0; frame < 10; frame++)
        {
            // Only the place changes here, so a picture kept from an earlier frame has to move
            // along, with the dot inside it.
            plate.SceneObject.Position = new(100 + frame * 20, 100, 0);
            Paint();
            var x = 100 + frame * 20;
            // The three points lie in the dot, in the plate beyond the dot, and just left of the
            // plate, where nothing of an earlier frame may remain.
            Assert.Equal(
                (SKColors.Blue, SKColors.Red, SKColors.White),
                (At(x + 2, 102), At(x + 30, 130), At(x - 5, 110))
            );
        }
        // The plate now stands at 100 + 9 * 20 = 280, so 310 is inside it and 282 is inside the
        // dot. A new colour and a hidden child must each replace the kept picture.
        back.Colour = new(0, 1, 0);
        Paint();
        Assert.Equal(new SKColor(0, 255, 0), At(310, 130));
        dot.SceneObject.Active = false;
        Paint();
        Assert.Equal(new SKColor(0, 255, 0), At(282, 102));

        void Paint()
        {
            Step();
            screen.Canvas.ResetMatrix();
            screen.Canvas.Clear(SKColors.White);
            // The canvas is given a way to make further surfaces of the size it asks for, next to
            // the screen itself.
            _canvas
                .Get<Canvas>()!
                .Paint(screen.Canvas, size => SKSurface.Create(new SKImageInfo(size.Width, size.Height)));
        }

        SKColor At(int x, int y)
        {
            using var image = screen.Snapshot();
            // Rows of the image count from the top and canvas points from the bottom, so y is
            // turned round: 0 becomes the last row, 719.
            return image.PeekPixels().GetPixelColor(x, 719 - y);
        }
    }
}

/// <summary>
/// Writes each pointer event into the list of the stage test. It is also created by its name from
/// markup, where Hear is the target of a button.
/// </summary>
public class CanvasEar : Component, IPointerDown, IPointerUp, IPointerClick, IPointerEnter, IPointerLeave
{
    public void Hear() => StageTest.Seen.Add("heard");

    public void OnPointerDown(PointerInfo pointer) => StageTest.Seen.Add("down");

    public void OnPointerUp(PointerInfo pointer) => StageTest.Seen.Add("up");

    public void OnPointerClick(PointerInfo pointer) => StageTest.Seen.Add("click");

    public void OnPointerEnter(PointerInfo pointer) => StageTest.Seen.Add("enter");

    public void OnPointerLeave(PointerInfo pointer) => StageTest.Seen.Add("exit");
}
