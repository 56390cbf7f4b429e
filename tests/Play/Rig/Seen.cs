namespace Hexmarch.Tests;

using System.Numerics;

/// <summary>What a person would see: asked for colours at places, never compared with another picture.</summary>
public sealed class Seen(Picture picture)
{
    public Picture Picture => picture;

    public Colour At(Vector2 point) =>
        picture[Math.Clamp((int)point.X, 0, picture.Width - 1), Math.Clamp(picture.Height - 1 - (int)point.Y, 0, picture.Height - 1)];

    /// <summary>The part of a square around the point, from 0 to 1, that looks like this colour.</summary>
    public float Share(Colour colour, Vector2 around, int reach = 8, float tolerance = 0.12f)
    {
        int same = 0, all = 0;
        for (var y = -reach; y <= reach; y++)
        for (var x = -reach; x <= reach; x++)
        {
            all++;
            if (IsLike(At(around + new Vector2(x, y)), colour, tolerance)) same++;
        }
        return (float)same / all;
    }

    public static bool IsLike(Colour a, Colour b, float tolerance = 0.12f) =>
        MathF.Abs(a.R - b.R) <= tolerance && MathF.Abs(a.G - b.G) <= tolerance && MathF.Abs(a.B - b.B) <= tolerance;
}
