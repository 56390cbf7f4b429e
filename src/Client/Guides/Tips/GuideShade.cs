namespace Game.Scripts.Helper;

using System.Numerics;
using Hexmarch.Engine.Canvases;
using Hexmarch.Engine.Painting;
using SkiaSharp;

/// <summary>Dims the whole window but for one rounded hole, and takes every press.</summary>
public sealed class GuideShade : Graphic
{
    private SKRect _hole;

    /// <summary>Of the hole's corners, in canvas units.</summary>
    public float Radius;

    /// <summary>In pixels from the bottom left.</summary>
    public SKRect Hole
    {
        get => _hole;
        set => Change(ref _hole, value);
    }

    protected override void Paint(Painter painter, in Matrix3x2 place, bool crisp, Vector2 size)
    {
        var scale = Rect.WorldPoint(Vector2.One).X / size.X;
        var corner = new Vector2(_hole.Left / scale, size.Y - _hole.Bottom / scale);
        var first = Vector2.Transform(corner, place);
        var second = Vector2.Transform(corner + new Vector2(_hole.Width, _hole.Height) / scale, place);
        using var hole = new SKRoundRect(new(first.X, first.Y, second.X, second.Y), Radius * place.M11);

        painter.Canvas.Save();
        painter.Canvas.ResetMatrix();
        painter.Canvas.ClipRoundRect(hole, SKClipOperation.Difference, antialias: true);
        painter.Rectangle(place, crisp, SKRect.Create(size.X, size.Y), Colour);
        painter.Canvas.Restore();
    }
}
