/*
 * Turns SVG text into a texture that keeps vector paths instead of pixels. Read parses the text
 * and settles the frame, the rectangle of SVG coordinates that counts as the whole picture; Add
 * then walks the tree once and fills the list of shapes. After that Paint and AlphaAt only read
 * this list, each mapping between the frame and the coordinates of its caller.
 */
namespace Hexmarch.Engine;

using System.Globalization;
using System.Xml.Linq;
using Hexmarch.Engine.Painting;
using SkiaSharp;

/// <summary>
/// A picture of filled outlines, sharp at every size. Reads the part of SVG that icon sets use: paths with a fill,
/// inherited from the groups around them. What has no colour of its own is white, so that the tint colours it.
/// </summary>
public sealed class Icon : Texture
{
    private readonly List<(SKPath Path, Colour Fill)> _shapes = [];
    private readonly SKRect _frame;

    private Icon(SKRect frame) => _frame = frame;

    public override int Width => (int)MathF.Ceiling(_frame.Width);
    public override int Height => (int)MathF.Ceiling(_frame.Height);

    /// <summary>None when the text is no SVG with a size.</summary>
    public static Icon? Read(string svg)
    {
        XElement root;
        try
        {
            root = XElement.Parse(svg);
        }
        catch (System.Xml.XmlException)
        {
            return null;
        }
        // Without a viewBox the frame starts at 0 0 and takes the root's width and height. A part
        // that is no plain number, such as "24px", becomes 0, so as a size it makes Read return
        // null.
        var box = (
            root.Attribute("viewBox")?.Value
            ?? $"0 0 {root.Attribute("width")?.Value} {root.Attribute("height")?.Value}"
        )
            .Split(' ', StringSplitOptions.RemoveEmptyEntries)
            .Select(part => float.TryParse(part, CultureInfo.InvariantCulture, out var number) ? number : 0)
            .ToArray();
        if (box is not [var x, var y, > 0 and var width, > 0 and var height])
            return null;

        var icon = new Icon(SKRect.Create(x, y, width, height));
        icon.Add(root, Colour.White);
        return icon;
    }

    /// <summary>
    /// The fill is passed by value, so a group's colour reaches its descendants but not its
    /// siblings. Shapes are stored in document order, and later ones paint over earlier ones.
    /// </summary>
    private void Add(XElement node, Colour fill)
    {
        if (node.Attribute("fill")?.Value is { } own)
        {
            if (own == "none")
                fill = Colour.Clear;
            else
                fill = Colour.TryParse(own, out var colour) ? colour : Colour.White;
        }

        // Must follow the colour, which would otherwise overwrite the alpha set here.
        if (
            node.Attribute("fill-opacity")?.Value is { } alpha
            && float.TryParse(alpha, CultureInfo.InvariantCulture, out var part)
        )
        {
            fill = fill.WithAlpha(part);
        }

        if (fill.A > 0 && node.Attribute("d")?.Value is { } line && SKPath.ParseSvgPathData(line) is { } path)
            _shapes.Add((path, fill));
        foreach (var child in node.Elements())
            Add(child, fill);
    }

    public override float AlphaAt(System.Numerics.Vector2 part)
    {
        // The part counts upwards but SVG counts downwards: in a frame of 0 0 24 24, (0.25, 0.75)
        // is the point (6, 6). Outside all shapes the result is 0.
        var (x, y) = (_frame.Left + part.X * _frame.Width, _frame.Top + (1 - part.Y) * _frame.Height);
        return _shapes.Where(shape => shape.Path.Contains(x, y)).Select(shape => shape.Fill.A).DefaultIfEmpty().Max();
    }

    public override void Paint(SKCanvas canvas, SKRect target, Colour tint)
    {
        canvas.Save();
        // The last transform applies to the points first: the frame's corner moves to the origin,
        // is scaled, then moves to the target. With a frame 24 wide and a target 48 wide at 10, x
        // = 12 lands on 34.
        canvas.Translate(target.Left, target.Top);
        canvas.Scale(target.Width / _frame.Width, target.Height / _frame.Height);
        canvas.Translate(-_frame.Left, -_frame.Top);
        using var paint = new SKPaint { IsAntialias = true };
        foreach (var (path, fill) in _shapes)
        {
            paint.Color = (fill * tint).ToSkia();
            canvas.DrawPath(path, paint);
        }
        canvas.Restore();
    }
}
