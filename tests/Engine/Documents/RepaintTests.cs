/*
 * Checks that a panel which reuses earlier painting still puts the right pixels on the screen. The
 * tests build a page with Show, change elements or styles, call Step so that the changes take
 * effect, and then let Panel.Paint draw onto an SKSurface in memory. The results are read back
 * from a snapshot of that surface. Paint without a Step before it would show the state of the last
 * tick.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine.Documents;
using Hexmarch.Engine.Painting;
using SkiaSharp;

public class RepaintTests : PanelTest
{
    /// <summary>After any changes the picture kept from before is the same as one painted from nothing.</summary>
    [Theory]
    [InlineData(1, 1)]
    [InlineData(2, 1.37f)]
    [InlineData(3, 0.61f)]
    public void OnlyWhatChangedIsPaintedAndNothingIsForgotten(int seed, float scale)
    {
        // Shadows, text outlines and labels longer than their card reach beyond the element's own
        // box, so the area to repaint is larger than the box that changed. The half transparent
        // red would also show if something below it were painted twice.
        var page = Show(
            """<Element name="grid" class="grid" />""",
            """
            .grid { flex-direction: row; flex-wrap: wrap; gap: 12px; padding: 20px; overflow: hidden; width: 500px; height: 400px; background-color: #eeddcc; }
            .card { width: 90px; height: 60px; background-color: #ffffff; border-radius: 9px; border: 1px #884422; box-shadow: 2px 6px 10px #00000080; }
            .wide { width: 150px; }
            .red { background-color: #ff000080; }
            Label { font-size: 19px; white-space: no-wrap; text-outline: 2px #ffffff; }
            """
        );
        Panel.Scale = scale;
        var grid = page.Children[0];
        // The seed fixes the whole run of cards and changes, so a failing case can be repeated.
        var random = new SeededRandom(seed);
        for (var i = 0; i < 20; i++)
        {
            var card = new Element { Class = "card" };
            card.Add(new Label($"玩家 {i}, longer than its card"));
            grid.Add(card);
        }

        using var screen = SKSurface.Create(new SKImageInfo(1280, 720));
        for (var round = 0; round < 60; round++)
        {
            var card = grid.Children[random.Next(0, grid.Children.Count)];
            switch (random.Next(0, 10))
            {
                case 0:
                    card.SetClass("wide", !card.HasClass("wide"));
                    break;
                case 1:
                    card.SetClass("red", !card.HasClass("red"));
                    break;
                case 2:
                    card.Style.Rotate = random.Next(0, 90);
                    break;
                case 3:
                    // Gives 0, 1/3, 2/3 or 1, so cards become wholly invisible and wholly opaque
                    // as well.
                    card.Style.Opacity = random.Next(0, 4) / 3f;
                    break;
                case 4:
                    card.Style.Translate = (random.Next(-30, 30), random.Next(-30, 30));
                    break;
                case 5:
                    ((Label)card.Children[0]).Text = $"{round}";
                    break;
                case 6:
                    card.BringToFront();
                    break;
                case 7:
                    card.IsDisplayed = !card.IsDisplayed;
                    break;
                case 8:
                    // The card leaves first, so index 3 counts among the 19 others. The grid is
                    // back at 20 cards afterwards, which keeps the index valid in later rounds.
                    card.Remove();
                    grid.Insert(3, card);
                    break;
                case 9:
                    card.Style.Scale = new Vector2(random.Next(5, 15) / 10f);
                    break;
            }
            Step();
            // The canvas is not cleared between rounds, and an area forgotten in an early round
            // can still be found in the comparison after the last one.
            Panel.Paint(screen.Canvas);
        }
        var kept = Picture();
        // A different size for one painted tick makes the panel give up what it kept. Going back
        // to 1280 by 720 then yields a picture painted anew, in the same size as the kept one.
        Panel.Pixels = new(1300, 720);
        Step(); // without a window the stage knows no other size
        Panel.Paint(screen.Canvas);
        Panel.Pixels = new(1280, 720);
        Step();
        // Soft edges come out a little different when only a part of them is painted.
        const int visible = 64;
        // The pairs are single bytes, that is colour channels and not whole pixels. The
        // subtraction is done in int and cannot wrap: 10 and 74 differ by 64 and pass, 10 and 75
        // fail.
        Assert.DoesNotContain(kept.Zip(Picture()), pair => Math.Abs(pair.First - pair.Second) > visible);

        byte[] Picture()
        {
            screen.Canvas.Clear(SKColors.White);
            Panel.Paint(screen.Canvas);
            using var image = screen.Snapshot();
            // The copy is made before the snapshot is disposed, as the span only points into its
            // memory.
            return image.PeekPixels().GetPixelSpan().ToArray();
        }
    }

    [Fact]
    public void AMatrixThatWasLeftOnTheScreenDoesNotMoveTheDocuments()
    {
        Show("""<Element class="card" />""", ".card { width: 90px; height: 60px; background-color: #ff0000; }");
        Step();
        using var screen = SKSurface.Create(new SKImageInfo(1280, 720));
        // The card covers 0 to 90 by 0 to 60, so its middle is (45, 30). If this matrix still
        // applied, the card would start at (350, 600) and the pixel checked below would stay
        // empty.
        screen.Canvas.Translate(350, 600);

        Panel.Paint(screen.Canvas);

        using var image = screen.Snapshot();
        Assert.Equal(SKColors.Red, image.PeekPixels().GetPixelColor(45, 30));
    }

    [Fact]
    public void APageThatFadesInIsPaintedOnceAndStillShowsWhatChangesInIt()
    {
        var page = Show(
            """<Element class="page" />""",
            ".page { width: 200px; height: 100px; } .card { width: 90px; height: 60px; background-color: #ff0000; }"
        ).Children[0];
        var card = new CountedCard { Class = "card" };
        page.Add(card);
        using var screen = SKSurface.Create(new SKImageInfo(1280, 720));

        for (var step = 0; step < 8; step++)
            Fade(step / 10f);
        // Eight ticks changed only the opacity of the page around the card, so the card's content
        // must come from its first painting.
        Assert.Equal(1, card.Paintings);
        AssertRed(0.7f);

        // Moves the card from 0..90 to 300..390, outside the page's 200 pixels. Its middle goes
        // from x 45 to 345, and the old place has to become empty.
        card.Style.Translate = (300, 0);
        Fade(0.8f);
        AssertRed(0, x: 45);
        AssertRed(0.8f, x: 345);
        card.Remove();
        Fade(0.9f);
        AssertRed(0, x: 345);

        void Fade(float opacity)
        {
            page.Style.Opacity = opacity;
            Step();
            // On black, the red channel of the pure red card equals the page's opacity, which is
            // what AssertRed compares.
            screen.Canvas.Clear(SKColors.Black);
            Panel.Paint(screen.Canvas);
        }

        void AssertRed(float part, int x = 45)
        {
            using var image = screen.Snapshot();
            Assert.Equal(part, image.PeekPixels().GetPixelColor(x, 30).Red / 255f, tolerance: 0.01f);
        }
    }

    /// <summary>
    /// Counts how often its content is asked for and draws nothing there. The red comes from the
    /// background of its class.
    /// </summary>
    private sealed class CountedCard : Element
    {
        public int Paintings { get; private set; }

        protected internal override bool HasContent => true;

        protected internal override void PaintContent(Painter painter, SKRect box, in Matrix3x2 place) => Paintings++;
    }
}
