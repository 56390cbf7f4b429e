namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>A gable roof: its ridge runs along x.</summary>
public sealed class Roof : Shape
{
    /// <summary>Length along the ridge, height, depth across it.</summary>
    public Vector3 Size = Vector3.One;

    /// <summary>The part of the length that the ridge has: below 1 all four sides slope.</summary>
    public float Ridge = 1;

    /// <summary>How thick it is at the eaves.</summary>
    public float Eaves = 0.025f;

    protected override void Build(Faces faces)
    {
        var (x, z, y) = (Size.X / 2, Size.Z / 2, Size.Y);
        Vector3 a = new(-x, 0, -z);
        Vector3 b = new(x, 0, -z);
        Vector3 c = new(x, 0, z);
        Vector3 d = new(-x, 0, z);
        Vector3 up = new(0, Eaves, 0);
        Vector3 left = new(-x * Ridge, y, 0);
        Vector3 right = new(x * Ridge, y, 0);
        faces.AddSide(a + up, left, right, b + up);
        faces.AddSide(c + up, right, left, d + up);
        if (Ridge < 1)
        {
            faces.AddSide(d + up, left, left, a + up);
            faces.AddSide(b + up, right, right, c + up);
        }
        else
        {
            faces.Add(d + up, left, a + up);
            faces.Add(b + up, right, c + up);
        }
        if (Eaves > 0)
        {
            faces.Add(a, a + up, b + up, b);
            faces.Add(b, b + up, c + up, c);
            faces.Add(c, c + up, d + up, d);
            faces.Add(d, d + up, a + up, a);
        }
        faces.Add(a, b, c, d);
    }
}
