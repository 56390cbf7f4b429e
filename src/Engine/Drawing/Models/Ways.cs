namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>
/// A flat band that comes in over some sides of a hex cell and joins in its middle: a piece of road or river. Each side
/// is the heading of its middle in degrees: 0 is away from the viewer, 60 the next one to the right.
/// <para>Where three cells meet and all are joined, they cover the ground between them. Otherwise a wide road would look
/// like a lattice.</para>
/// </summary>
public sealed class Way : Shape
{
    private const int Steps = 6;
    private static readonly float ToSide = MathF.Sqrt(3) / 4;

    public List<int> Sides = [];
    public float Width = 0.3f;

    /// <summary>How much higher the far side of the cell is than the near one, see <see cref="Prism.Rise"/>.</summary>
    public float Rise;

    protected override void Build(Faces faces)
    {
        foreach (var side in Sides.Where(side => Sides.Contains((side + 60) % 360)))
            AddCorner(faces, side);

        // Two sides are joined by a bend; all others meet in the middle.
        if (Sides is [var from, var to])
        {
            AddBend(faces, Point(from), Point(to));
            return;
        }
        AddMiddle(faces);
        foreach (var side in Sides)
            AddBend(faces, Point(side), Vector3.Zero);
    }

    /// <summary>What lies between the bands over this side and the next one, as far as the corner of the cell.</summary>
    private void AddCorner(Faces faces, int side)
    {
        var (here, next) = (Point(side), Point(side + 60));
        // Where the middle of a bend between the two sides lies.
        var inner = (here + next) / 4;
        faces.Add(Lifted(inner), Lifted(here), Lifted(Heading(side + 30) * 0.5f), Lifted(next));
    }

    private void AddMiddle(Faces faces)
    {
        Span<Vector3> corners = stackalloc Vector3[12];
        for (var i = 0; i < corners.Length; i++)
            corners[i] = Lifted(Heading(i * 30) * Width * 0.56f);
        faces.Add(corners);
    }

    /// <summary>A band that leaves one place towards the cell's middle and arrives at the other from there.</summary>
    private void AddBend(Faces faces, Vector3 from, Vector3 to)
    {
        var (left, right) = Across(0);
        for (var i = 1; i <= Steps; i++)
        {
            var (nextLeft, nextRight) = Across(i / (float)Steps);
            faces.Add(left, nextLeft, nextRight, right);
            left = nextLeft;
            right = nextRight;
        }

        (Vector3 Left, Vector3 Right) Across(float t)
        {
            Vector3 here = from * (1 - t) * (1 - t) + to * t * t;
            Vector3 ahead = Vector3.Normalize(to * t - from * (1.001f - t));
            var side = new Vector3(ahead.Z, 0, -ahead.X) * Width / 2;
            return (Lifted(here - side), Lifted(here + side));
        }
    }

    private Vector3 Lifted(Vector3 place) => place + Vector3.UnitY * Rise * (0.5f + place.Z / (2 * ToSide));

    private static Vector3 Point(int heading) => Heading(heading) * ToSide;
}

/// <summary>
/// A strip along some sides of a hex cell, as wide everywhere and round about the corners, so that it runs on in the
/// cells beside it: what lies before a coast.
/// </summary>
public sealed class Shore : Shape
{
    private const int Turns = 2;
    private const float Overlap = 1.016f;

    public List<int> Sides = [];

    /// <summary>
    /// How far it reaches into the cell, and how much deeper it lies there. More than 0.25 wide, two strips would meet.
    /// </summary>
    public float Width = 0.1f,
        Depth = 0.05f;

    /// <summary>What it has become at its far edge; unset it stays the same.</summary>
    public Paint Into;

    protected override void Build(Faces faces)
    {
        var into = Into == default ? Paint : Into;
        foreach (var side in Sides)
        {
            Vector3 a = Heading(side - 30) * 0.5f;
            Vector3 b = Heading(side + 30) * 0.5f;
            var left = Sides.Contains((side + 300) % 360);
            var right = Sides.Contains((side + 60) % 360);
            // It begins a little below the land, so that nothing shines through between them.
            Vector3 under = a * Overlap;
            Vector3 underNext = b * Overlap;
            faces.Add(
                [under, underNext, From(b, right ? side + 210 : side + 180), From(a, left ? side + 150 : side + 180)],
                [0, 0, 1, 1],
                into
            );
            // Where the coast turns away, the neighbour draws the other half of the bend.
            for (var i = 0; i < Turns; i++)
            {
                float near = 30f * i / Turns;
                float far = 30f * (i + 1) / Turns;
                if (!right)
                    faces.Add([underNext, From(b, side + 180 - far), From(b, side + 180 - near)], [0, 1, 1], into);
                if (!left)
                    faces.Add([under, From(a, side + 180 + near), From(a, side + 180 + far)], [0, 1, 1], into);
            }
        }

        // Two strips that meet in a corner of the cell do so on the line to its middle, which is longer.
        Vector3 From(Vector3 corner, float heading)
        {
            var way = Heading(heading);
            var isInner = Vector3.Dot(corner, way) < -0.49f;
            return corner + way * (isInner ? Width / MathF.Cos(MathF.PI / 6) : Width) - Vector3.UnitY * Depth;
        }
    }
}
