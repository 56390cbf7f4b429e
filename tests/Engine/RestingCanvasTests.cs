/*
 * Renders a small canvas tree off screen and checks that a change to an element shows in the next
 * frame, and that a canvas can ignore the pointer. The first theory runs once per entry of
 * Changes: it paints until the canvas has settled, applies the entry to the dot and compares
 * picture hashes. Paint steps the stage before it draws, so one call stands for one frame.
 */
namespace Hexmarch.Tests;

using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using SkiaSharp;

/// <summary>A canvas without styles visits only what was marked as dirty, so every kind of change has to mark.</summary>
public class RestingCanvasTests : StageTest
{
    /// <summary>
    /// The keys serve as theory data, so a new entry becomes a test case by itself. An entry has to
    /// change visible pixels: "order", for example, moves the dot to index 0, behind the white
    /// square of 200 that then covers it.
    /// </summary>
    private static readonly Dictionary<string, Action<Image>> Changes = new()
    {
        ["colour"] = dot => dot.Colour = Colour.Black,
        ["place"] = dot => dot.SceneObject.LocalPosition = new(20, 0, 0),
        ["scale"] = dot => dot.SceneObject.LocalScale = new(2),
        ["width"] = dot => dot.Rect.Width = 60,
        ["pivot"] = dot => dot.Rect.Pivot = new(0, 0),
        ["anchor"] = dot => dot.Rect.AnchorMax = new(1, 1),
        ["parent's size"] = dot => dot.Rect.ParentRect!.SizeDelta = new(160),
        ["hidden"] = dot => dot.SceneObject.Active = false,
        ["destroyed"] = dot => dot.SceneObject.Destroy(),
        ["faded"] = dot => dot.SceneObject.Add<Fade>().Alpha = 0.5f,
        ["order"] = dot => dot.SceneObject.Index = 0,
        ["new child"] = dot => Square(dot.SceneObject, 10, Colour.Black),
    };

    public static TheoryData<string> ChangeNames => [.. Changes.Keys];

    [Theory]
    [MemberData(nameof(ChangeNames))]
    public void AChangeDeepInsideAKeptPictureIsPaintedInTheNextFrame(string change)
    {
        var canvas = new SceneObject("canvas").Add<Canvas>();
        canvas.HasStyles = false;
        var plate = new SceneObject("plate", canvas.SceneObject);
        var face = new SceneObject("face", plate).Add<RectNode>().SceneObject;
        Square(face, 200, Colour.White);
        var dot = Square(face, 30, new(1, 0, 0));
        // The dot hangs at a quarter of the face, so resizing the face moves it. Without that, the
        // "parent's size" entry could leave the pixels as they were.
        dot.Rect.AnchorMin = dot.Rect.AnchorMax = new(0.25f);
        // Several frames without a change bring the canvas to rest, so the hash taken next belongs
        // to a settled picture.
        for (var i = 0; i < 10; i++)
            Paint(canvas);
        var atRest = Paint(canvas);

        Changes[change](dot);

        Assert.NotEqual(atRest, Paint(canvas));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void ACanvasCanLetThePointerThrough(bool receivesPointer)
    {
        var canvas = new SceneObject("canvas").Add<Canvas>();
        canvas.ReceivesPointer = receivesPointer;
        var square = Square(canvas.SceneObject, 200, Colour.White).SceneObject;
        square.Layer = Layers.Interface;
        Paint(canvas);
        var middle = new System.Numerics.Vector2(square.Position.X, square.Position.Y);

        Assert.Equal(receivesPointer, canvas.Pick(middle) is not null);
        Assert.Equal(receivesPointer, Overlays.PointerOverUi(middle));
    }

    private static Image Square(SceneObject parent, float size, Colour colour)
    {
        var image = new SceneObject("square", parent).Add<Image>();
        image.Rect.SizeDelta = new(size);
        image.Colour = colour;
        return image;
    }

    /// <summary>Steps a frame, and answers a hash of its pixels.</summary>
    private static int Paint(Canvas canvas)
    {
        Stage.Step(0.02f);
        using var bitmap = new SKBitmap(GameWindow.Size.X, GameWindow.Size.Y);
        using var screen = new SKCanvas(bitmap);
        screen.Clear();
        canvas.Paint(screen, static size => SKSurface.Create(new SKImageInfo(size.Width, size.Height)));
        // HashCode is seeded anew in each process, so these hashes can be compared within one run
        // but not stored as expected values.
        var hash = new HashCode();
        hash.AddBytes(bitmap.GetPixelSpan());
        return hash.ToHashCode();
    }
}
