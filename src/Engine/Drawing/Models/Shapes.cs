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
        var (tx, tz) = (x * Top.X, z * Top.Y);
        Vector3 a = new(-x, 0, -z),
            b = new(x, 0, -z),
            c = new(x, 0, z),
            d = new(-x, 0, z);
        Vector3 e = new(-tx, y, -tz),
            f = new(tx, y, -tz),
            g = new(tx, y, tz),
            h = new(-tx, y, tz);
        faces.AddSide(a, e, f, b);
        faces.AddSide(b, f, g, c);
        faces.AddSide(c, g, h, d);
        faces.AddSide(d, h, e, a);
        faces.Add(e, h, g, f);
        faces.Add(a, b, c, d);
    }
}

/// <summary>A column of so many sides. With a smaller top it is a frustum, with none a pyramid or cone.</summary>
public class Prism : Shape
{
    public int Sides = 6;
    public float Radius = 0.5f,
        Top = -1,
        Height = 1;

    /// <summary>Light runs around it without edges.</summary>
    public bool IsRound;

    /// <summary>What stands on something else needs no underside.</summary>
    public bool IsOpen;

    /// <summary>How much higher the top is at the far side than at the near one: a ramp.</summary>
    public float Rise;

    protected override void Build(Faces faces)
    {
        var top = Top < 0 ? Radius : Top;
        Span<Vector3> foot = stackalloc Vector3[Sides],
            head = stackalloc Vector3[Sides];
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
            Vector3 n = Normal(i),
                m = Normal(i + 1);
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

public sealed class Cylinder : Prism
{
    public Cylinder() => (Sides, IsRound) = (10, true);
}

public sealed class Cone : Prism
{
    public Cone() => (Sides, Top) = (8, 0);
}

/// <summary>A ball of flat faces, or a part of one: a dome from 0 on.</summary>
public sealed class Ball : Shape
{
    public float Radius = 0.5f;
    public int Sides = 7,
        Rings = 4;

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
                Vector3 a = At(ring, side),
                    b = At(ring + 1, side),
                    c = At(ring + 1, side + 1),
                    d = At(ring, side + 1);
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

/// <summary>A round column with round ends.</summary>
public sealed class Capsule : Shape
{
    public float Radius = 0.5f,
        Height = 2;
    public int Sides = 10,
        Rings = 3;

    protected override void Build(Faces faces)
    {
        // The equator comes twice, once at each end of the column.
        for (var row = 0; row <= 2 * Rings; row++)
        {
            for (var side = 0; side < Sides; side++)
            {
                faces.AddRound(
                    [At(row, side), At(row + 1, side), At(row + 1, side + 1), At(row, side + 1)],
                    [
                        Direction(row, side),
                        Direction(row + 1, side),
                        Direction(row + 1, side + 1),
                        Direction(row, side + 1),
                    ]
                );
            }
        }

        Vector3 At(int row, int side) =>
            Direction(row, side) * Radius
            + Vector3.UnitY * (row <= Rings ? Radius : MathF.Max(Radius, Height - Radius));

        Vector3 Direction(int row, int side) =>
            Outwards(side * MathF.Tau / Sides, MathF.PI / 2 * (row <= Rings ? row - Rings : row - Rings - 1) / Rings);
    }
}

/// <summary>A saddle roof: its ridge runs along x.</summary>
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
        Vector3 a = new(-x, 0, -z),
            b = new(x, 0, -z),
            c = new(x, 0, z),
            d = new(-x, 0, z),
            up = new(0, Eaves, 0);
        Vector3 left = new(-x * Ridge, y, 0),
            right = new(x * Ridge, y, 0);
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

/// <summary>A flat outline, pulled up: the points go clockwise as seen from above, as x and z.</summary>
public sealed class Outline : Shape
{
    public List<Vector2> Points = [];
    public float Height = 1;

    protected override void Build(Faces faces)
    {
        var up = Vector3.UnitY * Height;
        var foot = Points.Select(point => new Vector3(point.X, 0, point.Y)).ToArray();
        for (var i = 0; i < foot.Length; i++)
        {
            var next = foot[(i + 1) % foot.Length];
            faces.Add(next, next + up, foot[i] + up, foot[i]);
        }
        faces.Add([.. foot.Select(corner => corner + up)]);
        Array.Reverse(foot);
        faces.Add(foot);
    }
}
