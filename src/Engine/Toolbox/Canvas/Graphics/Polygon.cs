namespace Hexmarch.Engine.Canvases;

using System.Numerics;
using Hexmarch.Engine.Painting;
using SkiaSharp;

/// <summary>A closed line of points, in units from the object's position, filled with the colour.</summary>
public class Polygon : Graphic
{
    [Saved]
    public List<Vector2> Points { get; set; } = [];

    protected internal override void Paint(Painter painter, in Matrix3x2 place, bool crisp, Vector2 size)
    {
        if (Points.Count < 3)
            return;
        // Points count upwards from the pivot, the painter's box downwards from its corner.
        var pivot = Rect.Pivot;
        painter.Polygon(new Matrix3x2(1, 0, 0, -1, pivot.X * size.X, (1 - pivot.Y) * size.Y) * place, Points, Shown);
    }

    protected internal override SKRect Reach(Vector2 size)
    {
        var reach = base.Reach(size);
        var pivot = new Vector2(Rect.Pivot.X * size.X, (1 - Rect.Pivot.Y) * size.Y);
        foreach (var point in Points)
        {
            var at = new Vector2(pivot.X + point.X, pivot.Y - point.Y);
            reach = SKRect.Union(reach, new(at.X - 1, at.Y - 1, at.X + 1, at.Y + 1));
        }
        return reach;
    }
}
