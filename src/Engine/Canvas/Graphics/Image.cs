namespace Hexmarch.Engine.Canvases;

using System.Numerics;
using Hexmarch.Engine.Painting;

/// <summary>How the fill amount shows an image: from one side, or around its middle, beginning at the top.</summary>
public enum FillWay
{
    Whole,
    Right,
    Left,
    Up,
    Down,
    Clockwise,
    Counterclockwise,
}

/// <summary>
/// A picture, or a plain box with round corners and a border. It can be partly filled, as a progress bar is.
/// </summary>
public class Image : Graphic
{
    private Texture? _sprite;
    private PictureFit _fit;
    private FillWay _fill;
    private float _amount = 1,
        _radius,
        _border;
    private Colour _borderColour = Colour.Black;

    /// <summary>Tinted by the colour. Without one the colour fills the box.</summary>
    [Saved]
    public Texture? Sprite
    {
        get => _sprite;
        set => Change(ref _sprite, value);
    }

    [Saved]
    public PictureFit Fit
    {
        get => _fit;
        set => Change(ref _fit, value);
    }

    [Saved]
    public FillWay Fill
    {
        get => _fill;
        set => Change(ref _fill, value);
    }

    /// <summary>Clamped to the range from 0 to 1, also when it is not a number.</summary>
    [Saved]
    public float FillAmount
    {
        get => _amount;
        set => Change(ref _amount, float.IsNaN(value) ? 0 : Math.Clamp(value, 0, 1));
    }

    [Saved]
    public float Radius
    {
        get => _radius;
        set => Change(ref _radius, value);
    }

    [Saved]
    public float Border
    {
        get => _border;
        set => Change(ref _border, value);
    }

    [Saved]
    public Colour BorderColour
    {
        get => _borderColour;
        set => Change(ref _borderColour, value);
    }

    private BoxLook Look =>
        Rect.Box is { } box
            ? StyledLook(box)
            : new()
            {
                Fill = _sprite is null ? Shown : Colour.Clear,
                Picture = _sprite,
                Fit = _fit,
                Tint = Shown,
                Radii = new(_radius),
                Border = new(_border, _border, _border, _border),
                BorderColour = _borderColour,
            };

    protected internal override void Paint(Painter painter, in Matrix3x2 place, bool crisp, Vector2 size)
    {
        if (_fill != FillWay.Whole && _amount <= 0)
            return;
        if (_fill == FillWay.Right && _sprite is null && Rect.Box is not null)
        {
            // A styled bar keeps its round end.
            painter.Box(place, crisp, size with { X = size.X * _amount }, Look);
            return;
        }
        var cuts = _fill != FillWay.Whole && _amount < 1;
        if (cuts)
        {
            painter.Canvas.Save();
            if (_fill >= FillWay.Clockwise)
                painter.ClipSector(place, size, _fill == FillWay.Clockwise ? _amount : -_amount);
            else
                ClipSide(painter, place, size);
        }
        painter.Box(place, crisp, size, Look);
        if (cuts)
            painter.Canvas.Restore();
    }

    /// <summary>The box as its styles have it. A colour of the image's own tints its picture, or else fills the box.</summary>
    private BoxLook StyledLook(StyledBox box)
    {
        var look = box.Computed.Box;
        if (_sprite is not null)
        {
            look.Picture = _sprite;
            look.Tint = Shown;
        }
        else if (OwnColour is not { R: >= 1, G: >= 1, B: >= 1 })
        {
            look.Fill = OwnColour;
            look.Gradient = null;
        }
        return look;
    }

    private void ClipSide(Painter painter, in Matrix3x2 place, Vector2 size)
    {
        var (from, part) = _fill switch
        {
            FillWay.Right => (Vector2.Zero, new Vector2(_amount, 1)),
            FillWay.Left => (new Vector2(size.X * (1 - _amount), 0), new Vector2(_amount, 1)),
            FillWay.Up => (new Vector2(0, size.Y * (1 - _amount)), new Vector2(1, _amount)),
            _ => (Vector2.Zero, new Vector2(1, _amount)),
        };
        // Not snapped to pixels: a bar of a hundred troops would move in jumps.
        painter.Clip(Matrix3x2.CreateTranslation(from) * place, crisp: false, size * part, default);
    }

    protected internal override bool IsOpaqueAt(Vector2 part) =>
        base.IsOpaqueAt(part) && (_sprite is null || _sprite.AlphaAt(part) >= 0.1f);
}
