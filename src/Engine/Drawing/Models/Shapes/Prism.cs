namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>A column of so many sides. With a smaller top it is a frustum, with none a pyramid or cone.</summary>
public class Prism : Shape
{
    public int Sides = 6;
    public float Radius = 0.5f;
    public float Top = -1;
    public float Height = 1;

    /// <summary>Smooth shading around its sides.</summary>
    public bool IsRound;

    /// <summary>What stands on something else needs no underside.</summary>
    public bool IsOpen;

    /// <summary>How much higher the top is at the far side than at the near one: a ramp.</summary>
    public float Rise;

    protected override void Build(Faces faces)
    {
        var top = Top < 0 ? Radius : Top;
        Span<Vector3> foot = stackalloc Vector3[Sides];
        Span<Vector3> head = stackalloc Vector3[Sides];
        for (var i = 0; i < Sides; i++)
        {
            // The first side faces the viewer, a hexagon's flat sides face z: as the cells of the map.
            var direction = Direction(i + 0.5f);
            foot[i] = direction * Radius;
            head[i] = direction * top + Vector3.UnitY * Height;
            head[i].Y += Rise * (0.5f + head[i].Z / (MathF.Sqrt(3) * Radius));
        }
        var lean = (Radius - top) / MathF.Max(Height, 0.001f);
        for (var i = 0; i < Sides; i++)
        {
            var next = (i + 1) % Sides;
            if (!IsRound)
            {
                faces.AddSide(foot[i], head[i], head[next], foot[next]);
                continue;
            }
            Vector3 n = Normal(i);
            Vector3 m = Normal(i + 1);
            faces.AddRound([foot[i], head[i], head[next], foot[next]], [n, n, m, m]);
        }
        head.Reverse();
        if (top > 0)
            faces.Add(head);
        if (!IsOpen)
            faces.Add(foot);

        Vector3 Direction(float side) => Outwards(side * MathF.Tau / Sides);
        Vector3 Normal(int side) => Vector3.Normalize(Direction(side + 0.5f) + Vector3.UnitY * lean);
    }
}
