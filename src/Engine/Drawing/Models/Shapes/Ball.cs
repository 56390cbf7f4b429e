namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>A low-poly sphere, or a slice of one such as a dome.</summary>
public sealed class Ball : Shape
{
    public float Radius = 0.5f;
    public int Sides = 7;
    public int Rings = 4;

    /// <summary>How much of it lies above and below its middle: 1 and -1 is all.</summary>
    public float From = -1;
    public bool IsRound;

    protected override void Build(Faces faces)
    {
        var start = MathF.Asin(Math.Clamp(From, -1, 1));
        for (var ring = 0; ring < Rings; ring++)
        {
            for (var side = 0; side < Sides; side++)
            {
                Vector3 a = At(ring, side);
                Vector3 b = At(ring + 1, side);
                Vector3 c = At(ring + 1, side + 1);
                Vector3 d = At(ring, side + 1);
                if (IsRound)
                    faces.AddRound([a * Radius, b * Radius, c * Radius, d * Radius], [a, b, c, d]);
                else if (ring == Rings - 1)
                    faces.Add(a * Radius, b * Radius, d * Radius);
                else
                    faces.Add(a * Radius, b * Radius, c * Radius, d * Radius);
            }
        }

        Vector3 At(int ring, int side) =>
            Outwards(side * MathF.Tau / Sides, start + (MathF.PI / 2 - start) * ring / Rings);
    }
}
