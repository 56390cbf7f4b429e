/*
 * Paints a chart as a PNG picture, one disc for each cell that has a height, with marks for
 * growth, roads and buildings on top. Draw first turns the cells into flat positions, takes the
 * picture's size from them, and then paints cell by cell through its local functions At and Dot.
 */
namespace Hexmarch.Maps;

using Kiv;
using SkiaSharp;

/// <summary>
/// A quick look at a chart from above, for whoever draws a map: also at one that cannot be built yet.
/// </summary>
public static class Sketch
{
    private const int Scale = 22;

    private static readonly Dictionary<string, SKColor> Colours = new()
    {
        ["grass"] = new(0xff8fbf5f),
        ["meadow"] = new(0xff78a84c),
        ["sand"] = new(0xffe5d39a),
        ["dirt"] = new(0xffb99468),
        ["marsh"] = new(0xff6f8f5a),
        ["rock"] = new(0xff9a9a98),
        ["snow"] = new(0xffeef2f6),
        ["moss"] = new(0xff6f9440),
    };
    private static readonly SKColor[] Owners =
    [
        SKColors.White,
        SKColors.Crimson,
        SKColors.RoyalBlue,
        SKColors.Gold,
        SKColors.SeaGreen,
        SKColors.Purple,
        SKColors.Orange,
    ];

    public static byte[] Draw(Chart chart)
    {
        // The chart needs at least one cell, since Max throws on an empty sequence.
        var places = chart.Heights.Keys.ToDictionary(cell => cell, cell => HexCube.FromOffset(cell).ToPosition());
        // Half the picture's width, measured from the origin to the farthest cell on either side
        // plus a border of 2, so the origin lies in the centre.
        var width = places.Values.Max(place => MathF.Abs(place.X)) + 2;
        var height = places.Values.Max(place => MathF.Abs(place.Z)) + 2;
        using var surface = SKSurface.Create(new SKImageInfo((int)(width * 2 * Scale), (int)(height * 2 * Scale)));
        var canvas = surface.Canvas;
        canvas.Clear(new SKColor(0xff4d8fb5));
        foreach (var (cell, level) in chart.Heights)
        {
            // A cell without an entry counts as grass, but a ground name missing from Colours
            // throws.
            var ground = Colours[chart.Grounds.GetValueOrDefault(cell, "grass")];
            Dot(cell, 0.56f, chart.Rivers.Contains(cell) ? new(0xff5aa5cf) : ground);
            // Higher ground is darker: level 1 gets an alpha of 45, level 2 one of 90. Up to level
            // 5, with 225, the product fits a byte.
            if (level > 0)
                Dot(cell, 0.56f, SKColors.Black.WithAlpha((byte)(level * 45)));
            if (chart.Growth.ContainsKey(cell))
                Dot(cell, 0.16f, SKColors.DarkGreen);
            if (chart.Roads.Contains(cell))
                Dot(cell, 0.24f, SKColors.SaddleBrown);
            if (!chart.Sites.TryGetValue(cell, out var site))
                continue;
            Dot(cell, 0.5f, SKColors.Black);
            // Side 0 is white, and sides from 7 on, beyond the table, share one grey.
            Dot(cell, 0.42f, site.Side < Owners.Length ? Owners[site.Side] : SKColors.DimGray);
            using var font = new SKFont(SKTypeface.Default, 11);
            using var ink = new SKPaint { Color = SKColors.Black };
            canvas.DrawText(
                $"{site.Kind} {cell.X},{cell.Y}",
                At(cell).X - 14,
                At(cell).Y + 20,
                SKTextAlign.Left,
                font,
                ink
            );
        }
        using var image = surface.Snapshot();
        return image.Encode(SKEncodedImageFormat.Png, 90).ToArray();

        // Z grows upwards on the map but Y downwards on the canvas, hence the subtraction.
        SKPoint At(Vector2Int cell) => new((places[cell].X + width) * Scale, (height - places[cell].Z) * Scale);
        void Dot(Vector2Int cell, float radius, SKColor colour)
        {
            using var paint = new SKPaint { Color = colour, IsAntialias = true };
            canvas.DrawCircle(At(cell), radius * Scale, paint);
        }
    }
}
