namespace Hexmarch.Engine;

using System.Numerics;
using Hexmarch.Engine.Painting;

/// <summary>A line of text in the scene, one unit high times its object's scale, placed as a sprite is.</summary>
public sealed class WorldText : MeshRendererBase
{
    private const float LetterSize = 48;
    private const float Outline = 4;

    private string _text = "";

    public WorldText() => CastsShadow = false;

    /// <summary>Its material's <see cref="Material.Queue"/>.</summary>
    [Saved]
    public int Queue { get; set; } = 3100;

    [Saved]
    public string Text
    {
        get => _text;
        set
        {
            if (_text == value)
                return;
            _text = value;
            Mesh = null;
            if (IsShown)
                Paint();
        }
    }

    [Saved]
    public Colour Colour
    {
        get => Shown?.Colour ?? Colour.White;
        set
        {
            if (value != Colour)
                Material.Colour = value;
        }
    }

    protected override void WhenShown()
    {
        if (Mesh is null)
            Paint();
        base.WhenShown();
    }

    private void Paint()
    {
        if (_text.Length == 0)
            return;
        var lines = new TextBlock(_text, new(LetterSize) { Bold = true }).Wrap();
        int width = (int)MathF.Ceiling(lines.Size.X + 2 * Outline);
        int height = (int)MathF.Ceiling(lines.Size.Y);
        var picture = Picture.Painted(
            width,
            height,
            canvas =>
            {
                var painter = new Painter();
                painter.Begin(canvas);
                painter.Text(
                    Matrix3x2.Identity,
                    false,
                    lines,
                    new(Outline, 0),
                    lines.Size.X,
                    TextAlign.Left,
                    Colour.White,
                    Outline,
                    Colour.Black.WithAlpha(0.7f)
                );
            }
        );
        Material = new()
        {
            Name = _text,
            Colour = Colour,
            Shader = "plain",
            Blend = BlendMode.Fade,
            Queue = Queue,
            Texture = picture,
        };
        Mesh = SpriteRenderer.MakeSquare((float)width / height);
    }
}
