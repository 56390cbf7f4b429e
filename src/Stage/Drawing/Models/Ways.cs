namespace Hexmarch;

using System.Numerics;

/// <summary>
/// A flat band that comes in over some sides of a hex cell and joins in its middle: a piece of road or river. Each side is the
/// heading of its middle in degrees: 0 is away from the viewer, 60 the next one to the right.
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
        // Two sides are joined by a bend; all others meet in the middle.
        if (Sides is [var from, var to]) { AddBend(faces, Point(from), Point(to)); return; }
        AddMiddle(faces);
        foreach (var side in Sides) AddBend(faces, Point(side), Vector3.Zero);
    }

    private void AddMiddle(Faces faces)
    {
        Span<Vector3> corners = stackalloc Vector3[12];
        for (var i = 0; i < corners.Length; i++) corners[i] = Lifted(Heading(i * 30) * Width * 0.56f);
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
            (left, right) = (nextLeft, nextRight);
        }

        (Vector3 Left, Vector3 Right) Across(float t)
        {
            Vector3 here = from * (1 - t) * (1 - t) + to * t * t, ahead = Vector3.Normalize(to * t - from * (1.001f - t));
            var side = new Vector3(ahead.Z, 0, -ahead.X) * Width / 2;
            return (Lifted(here - side), Lifted(here + side));
        }
    }

    private Vector3 Lifted(Vector3 place) => place + Vector3.UnitY * Rise * (0.5f + place.Z / (2 * ToSide));

    private static Vector3 Point(int heading) => Heading(heading) * ToSide;
}

/// <summary>A strip along some sides of a hex cell that falls away towards its middle: a beach around a lake.</summary>
public sealed class Shore : Shape
{
    public List<int> Sides = [];
    public float Width = 0.1f, Depth = 0.05f;

    protected override void Build(Faces faces)
    {
        foreach (var side in Sides)
        {
            Vector3 a = Heading(side - 30), b = Heading(side + 30);
            faces.Add(a * 0.5f, b * 0.5f, Inner(b), Inner(a));
        }

        Vector3 Inner(Vector3 corner) => corner * (0.5f - Width) - Vector3.UnitY * Depth;
    }
}
