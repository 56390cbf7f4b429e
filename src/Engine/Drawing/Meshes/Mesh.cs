namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>
/// A triangle mesh in model space; front faces wind clockwise. Fill the lists, then call <see cref="Changed"/>:
/// whatever shows the mesh shows the new one. Without normals every face gets its own.
/// </summary>
public sealed class Mesh : IShared
{
    public List<Vector3> Positions { get; } = [];
    public List<Vector3> Normals { get; } = [];

    /// <summary>Vertex colours; none means white, coloured by the material alone.</summary>
    public List<Colour> Colours { get; } = [];
    public List<Vector2> TexturePoints { get; } = [];

    /// <summary>Further vertex attributes; none means plain.</summary>
    public List<VertexTraits> Traits { get; } = [];

    /// <summary>Three vertex indices for each triangle.</summary>
    public List<int> Triangles { get; } = [];

    public int Version { get; private set; }

    /// <summary>The bounding box as of the last change, as its centre and half size.</summary>
    public (Vector3 Centre, Vector3 Half) Bounds { get; private set; }

    public void Changed()
    {
        Version++;
        if (Positions.Count == 0)
        {
            Bounds = default;
            return;
        }
        Vector3 low = Positions[0];
        Vector3 high = low;
        foreach (var position in Positions)
        {
            low = Vector3.Min(low, position);
            high = Vector3.Max(high, position);
        }
        Bounds = ((low + high) / 2, (high - low) / 2);
    }

    /// <summary>Makes room for a large model at once: lists that grow step by step leave as much again as garbage.</summary>
    public void Reserve(int vertices, int corners)
    {
        Positions.EnsureCapacity(vertices);
        Normals.EnsureCapacity(vertices);
        Colours.EnsureCapacity(vertices);
        Traits.EnsureCapacity(vertices);
        Triangles.EnsureCapacity(corners);
    }

    /// <summary>Gives back the room that the lists have kept for growing, once the mesh is complete.</summary>
    public void TrimExcess()
    {
        Positions.TrimExcess();
        Normals.TrimExcess();
        Colours.TrimExcess();
        TexturePoints.TrimExcess();
        Traits.TrimExcess();
        Triangles.TrimExcess();
    }

    public Mesh Copy()
    {
        var copy = new Mesh();
        copy.Append(this, Matrix4x4.Identity);
        copy.Changed();
        return copy;
    }

    /// <summary>Appends another mesh with this transform. Attributes that only one of them has are padded.</summary>
    public void Append(Mesh other, in Matrix4x4 placement)
    {
        var first = Positions.Count;
        foreach (var position in other.Positions)
            Positions.Add(Vector3.Transform(position, placement));
        foreach (var corner in other.Triangles)
            Triangles.Add(first + corner);

        // Under a non-uniform scale, normals need the inverse transpose.
        Matrix4x4.Invert(placement, out var inverse);
        var turn = Matrix4x4.Transpose(inverse);
        Join(Normals, other.Normals, default, normal => Vector3.TransformNormal(normal, turn).Normalised());
        Join(Colours, other.Colours, Colour.White, colour => colour);
        Join(TexturePoints, other.TexturePoints, default, point => point);
        Join(Traits, other.Traits, VertexTraits.Plain, traits => traits);

        void Join<T>(List<T> mine, List<T> theirs, T filling, Func<T, T> turned)
        {
            if (mine.Count == 0 && theirs.Count == 0)
                return;
            while (mine.Count < first)
                mine.Add(filling);
            foreach (var value in theirs)
                mine.Add(turned(value));
            while (mine.Count < Positions.Count)
                mine.Add(filling);
        }
    }

    /// <summary>Removes the vertices that no triangle uses.</summary>
    public void DropUnused()
    {
        var places = new Dictionary<int, int>();
        for (var i = 0; i < Triangles.Count; i++)
        {
            places.TryAdd(Triangles[i], places.Count);
            Triangles[i] = places[Triangles[i]];
        }
        Keep(Positions);
        Keep(Normals);
        Keep(Colours);
        Keep(TexturePoints);
        Keep(Traits);

        void Keep<T>(List<T> list)
        {
            if (list.Count == 0)
                return;
            T[] kept = [.. places.Keys.Select(corner => list[corner])];
            list.Clear();
            list.AddRange(kept);
        }
    }

    /// <summary>Each corner's normal becomes the mean of the faces that share the corner.</summary>
    public void RecalculateNormals()
    {
        Normals.Clear();
        Normals.AddRange(Enumerable.Repeat(Vector3.Zero, Positions.Count));
        for (var i = 0; i + 2 < Triangles.Count; i += 3)
        {
            var a = Triangles[i];
            var b = Triangles[i + 1];
            var c = Triangles[i + 2];
            var face = Vector3.Cross(Positions[b] - Positions[a], Positions[c] - Positions[a]);
            Normals[a] += face;
            Normals[b] += face;
            Normals[c] += face;
        }
        for (var i = 0; i < Normals.Count; i++)
            Normals[i] = Normals[i].Normalised();
    }
}

/// <summary>
/// Vertex attributes, each from 0 to 1: how much of the material's colour it takes on (a roof in its owner's colour),
/// how much its shade differs from place to place (grass), how far the wind moves it (a flag), how much it glows (a
/// window). Further which moving part of a figure it belongs to, and what kind of surface it is.
/// </summary>
public readonly record struct VertexTraits(
    float Tint = 1,
    float Variety = 0,
    float Wind = 0,
    float Glow = 0,
    Part Part = Part.Whole,
    Surface Surface = Surface.Plain
)
{
    public static readonly VertexTraits Plain = new(1);

    // Bytes, as the GPU gets them: a map has half a million vertices.
    private readonly byte _tint = Colour.ToByte(Tint);
    private readonly byte _variety = Colour.ToByte(Variety);
    private readonly byte _wind = Colour.ToByte(Wind);
    private readonly byte _glow = Colour.ToByte(Glow);

    public float Tint
    {
        get => _tint / 255f;
        init => _tint = Colour.ToByte(value);
    }

    public float Variety
    {
        get => _variety / 255f;
        init => _variety = Colour.ToByte(value);
    }

    public float Wind
    {
        get => _wind / 255f;
        init => _wind = Colour.ToByte(value);
    }

    public float Glow
    {
        get => _glow / 255f;
        init => _glow = Colour.ToByte(value);
    }
}

/// <summary>
/// The kind of shading. Water moves and reflects the sky: the sea has waves, and surf where its glow is set; a river
/// only ripples. Land varies from dry to lush, independent of the cells.
/// </summary>
public enum Surface : byte
{
    Plain,
    Sea,
    River,
    Land,
}
