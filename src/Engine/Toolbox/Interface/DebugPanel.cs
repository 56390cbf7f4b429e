namespace Hexmarch.Engine;

using System.Numerics;
using Hexmarch.Engine.Painting;
using SkiaSharp;

/// <summary>
/// Immediate-mode boxes, texts and buttons for developers, drawn over everything else. Call them in every frame.
/// </summary>
public static class DebugPanel
{
    private const float LineHeight = 26;
    private const float Margin = 6;

    private static readonly Sheet _sheet = new();

    private readonly record struct Piece(SKRect Box, string Text, Colour Fill, bool IsButton);

    /// <summary>Begins an area at this pixel from the top left; what follows stands in it from top to bottom.</summary>
    public static void Area(float left, float top, float width, float height)
    {
        var area = SKRect.Create(left, top, width, height);
        _sheet.Add(new(area, "", new(0, 0, 0, 0.55f), false));
        _sheet.Column = area;
        _sheet.Next = top + Margin;
    }

    public static void Box(string text) => Put(text, new(0, 0, 0, 0.5f), isButton: false);

    public static void Label(string text) => Put(text, Colour.Clear, isButton: false);

    /// <summary>True in the frame after a click on it.</summary>
    public static bool Button(string text)
    {
        var box = Put(text, new(0.25f, 0.45f, 0.7f, 0.9f), isButton: true);
        if (_sheet.Clicked is not { } clicked || !box.Contains(clicked.X, clicked.Y))
            return false;
        _sheet.Clicked = null;
        return true;
    }

    private static SKRect Put(string text, Colour fill, bool isButton)
    {
        var column = _sheet.Column;
        var box = SKRect.Create(column.Left + Margin, _sheet.Next, column.Width - 2 * Margin, LineHeight);
        _sheet.Next += LineHeight + Margin / 2;
        _sheet.Add(new(box, text, fill, isButton));
        return box;
    }

    /// <summary>What was requested since the last painting.</summary>
    private sealed class Sheet : IOverlay
    {
        private readonly Painter _painter = new();
        private List<Piece> _pieces = [];
        private List<Piece> _shown = [];
        private GameClock? _stage;

        public SKRect Column;
        public float Next;
        public Vector2? Clicked;

        public float Order => float.MaxValue;

        public void Add(Piece piece)
        {
            if (Stage.IsNewTo(ref _stage))
            {
                Overlays.Add(this);
                Stage.At(FrameStep.Layout, Turn);
            }
            _pieces.Add(piece);
        }

        private void Turn()
        {
            (_shown, _pieces) = (_pieces, _shown);
            _pieces.Clear();
            Clicked = null;
        }

        private static Vector2 FromTop(Vector2 point) => new(point.X, GameWindow.Size.Y - 1 - point.Y);

        public bool Takes(Vector2 point) =>
            _shown.Exists(piece => piece.Fill.A > 0 && piece.Box.Contains(point.X, FromTop(point).Y));

        public bool KeepsFromWorld(Vector2 point) => Takes(point);

        public void Down(int pointer, Vector2 point, int button) { }

        public void Move(int pointer, Vector2 point) { }

        public void Up(int pointer, Vector2 point, int button) => Clicked = FromTop(point);

        public void Wheel(Vector2 point, Vector2 notches) { }

        public void LeaveHover() { }

        public void Paint(SKCanvas screen, Func<SKSizeI, SKSurface> makeSurface)
        {
            _painter.Begin(screen);
            foreach (var piece in _shown)
            {
                var place = Matrix3x2.CreateTranslation(piece.Box.Left, piece.Box.Top);
                _painter.Box(
                    place,
                    true,
                    new(piece.Box.Width, piece.Box.Height),
                    new() { Fill = piece.Fill, Radii = new(4) }
                );
                var lines = new TextBlock(piece.Text, new(16)).Wrap();
                _painter.Text(
                    place,
                    true,
                    lines,
                    new(Margin, (LineHeight - lines.Size.Y) / 2),
                    piece.Box.Width - 2 * Margin,
                    piece.IsButton ? TextAlign.Center : TextAlign.Left,
                    Colour.White
                );
            }
        }

        public void DropPictures() { }
    }
}
