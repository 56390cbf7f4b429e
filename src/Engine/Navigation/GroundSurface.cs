namespace Hexmarch.Engine;

using System.Numerics;
using NetTopologySuite.Geometries;
using NetTopologySuite.Index.Strtree;
using static Kiv.MathTools;

/// <summary>
/// The triangles that one can stand on, found by their place on the map. They give the heights of a navigation mesh.
/// </summary>
internal sealed class GroundSurface
{
    /// <summary>A point this near to a triangle still lies on it, so that nothing falls between two of them.</summary>
    private const float Tolerance = 0.005f;

    private readonly STRtree<int> _places = new();

    public GroundSurface(List<GroundTriangle> triangles)
    {
        Triangles = triangles;
        Storeys = new int[triangles.Count];
        for (var i = 0; i < triangles.Count; i++)
        {
            var box = new Envelope();
            foreach (var corner in triangles[i].Corners)
                box.ExpandToInclude(corner.X, corner.Z);
            box.ExpandBy(Tolerance);
            _places.Insert(box, i);
        }
        // Until it is built, the index is not safe for several threads.
        _places.Build();
    }

    public List<GroundTriangle> Triangles { get; }

    /// <summary>The storey of each triangle: triangles that one can walk between share one.</summary>
    public int[] Storeys { get; }

    /// <summary>All ground above and below a place, with its height there.</summary>
    public IEnumerable<(int Triangle, float Height)> At(Vector2 place)
    {
        foreach (var i in _places.Query(new Envelope(new Coordinate(place.X, place.Y))))
        {
            if (Triangles[i].TryHeight(place, Tolerance, out var height))
                yield return (i, height);
        }
    }

    /// <summary>The ground of a storey, nearest to a height if there is more than one.</summary>
    public int Find(Vector2 place, int storey, float near, out float height)
    {
        var found = -1;
        height = near;
        foreach (var (triangle, at) in At(place))
        {
            if (Storeys[triangle] != storey || found >= 0 && MathF.Abs(at - near) >= MathF.Abs(height - near))
                continue;
            found = triangle;
            height = at;
        }
        return found;
    }
}

internal readonly record struct GroundTriangle(Vector3 A, Vector3 B, Vector3 C, int Area)
{
    public Vector3[] Corners => [A, B, C];

    public Vector3 Normal => Vector3.Cross(B - A, C - A).Normalised();

    public bool TryHeight(Vector2 place, float tolerance, out float height)
    {
        var normal = Vector3.Cross(B - A, C - A);
        height = A.Y - (normal.X * (place.X - A.X) + normal.Z * (place.Y - A.Z)) / normal.Y;
        return IsInside(A, B) && IsInside(B, C) && IsInside(C, A);

        bool IsInside(Vector3 from, Vector3 to)
        {
            // Seen from above the corners go clockwise.
            var side = ToVector2(to - from);
            return Vector2.Cross(side, place - ToVector2(from)) <= tolerance * side.Length();
        }
    }
}
