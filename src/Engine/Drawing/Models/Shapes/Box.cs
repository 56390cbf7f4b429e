namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>Stands on its position, as all shapes do: x and z are its middle, y is its foot.</summary>
public sealed class Box : Shape
{
    public Vector3 Size = Vector3.One;

    /// <summary>The part of width and depth that is left at the top: below 1 the walls lean inwards.</summary>
    public Vector2 Top = Vector2.One;

    protected override void Build(Faces faces)
    {
        var (x, z, y) = (Size.X / 2, Size.Z / 2, Size.Y);
        var tx = x * Top.X;
        var tz = z * Top.Y;
        Vector3 a = new(-x, 0, -z);
        Vector3 b = new(x, 0, -z);
        Vector3 c = new(x, 0, z);
        Vector3 d = new(-x, 0, z);
        Vector3 e = new(-tx, y, -tz);
        Vector3 f = new(tx, y, -tz);
        Vector3 g = new(tx, y, tz);
        Vector3 h = new(-tx, y, tz);
        faces.AddSide(a, e, f, b);
        faces.AddSide(b, f, g, c);
        faces.AddSide(c, g, h, d);
        faces.AddSide(d, h, e, a);
        faces.Add(e, h, g, f);
        faces.Add(a, b, c, d);
    }
}
