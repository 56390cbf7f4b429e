namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>What a person would see: asked for colours at places, never compared with another picture.</summary>
public sealed class Seen(Picture picture)
{
    public Picture Picture => picture;

    public Colour At(Vector2 point) =>
        picture[
            Math.Clamp((int)point.X, 0, picture.Width - 1),
            Math.Clamp(picture.Height - 1 - (int)point.Y, 0, picture.Height - 1)
        ];

    /// <summary>The part of a square around the point, from 0 to 1, that looks like this colour.</summary>
    public float Share(Colour colour, Vector2 around, int reach = 8, float tolerance = 0.12f) =>
        Share(seen => IsLike(seen, colour, tolerance), around, reach);

    /// <summary>The same for a paint that lies in light and shade.</summary>
    public float ShareOfHue(Colour paint, Vector2 around, int reach = 8) =>
        Share(seen => IsOfHue(seen, paint), around, reach);

    private float Share(Func<Colour, bool> isLike, Vector2 around, int reach)
    {
        int same = 0;
        int all = 0;
        for (var y = -reach; y <= reach; y++)
        {
            for (var x = -reach; x <= reach; x++)
            {
                all++;
                if (isLike(At(around + new Vector2(x, y))))
                    same++;
            }
        }

        return (float)same / all;
    }

    public static bool IsLike(Colour a, Colour b, float tolerance = 0.12f) =>
        MathF.Abs(a.R - b.R) <= tolerance && MathF.Abs(a.G - b.G) <= tolerance && MathF.Abs(a.B - b.B) <= tolerance;

    /// <summary>Light and shade leave the hue as it is. What is nearly grey has none.</summary>
    public static bool IsOfHue(Colour seen, Colour paint) =>
        MathF.Min(seen.R, MathF.Min(seen.G, seen.B)) < 0.8f * MathF.Max(seen.R, MathF.Max(seen.G, seen.B))
        && Vectors.Angle(new(seen.R, seen.G, seen.B), new Vector3(paint.R, paint.G, paint.B)) < 12;
}
