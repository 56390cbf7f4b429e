namespace Hexmarch.Engine.Rendering;

using System.Runtime.InteropServices;
using Raylib_cs;
using Mesh = Hexmarch.Engine.Mesh;

/// <summary>A mesh in GPU memory.</summary>
internal sealed unsafe class GpuMesh : IDisposable
{
    private const int Byte = 0x1400;
    private const int UnsignedByte = 0x1401;
    private const int Float = 0x1406;

    private readonly uint _array;
    private readonly uint _vertices;
    private readonly uint _corners;

    /// <summary>A range of indices, and the shader features that its surfaces need.</summary>
    public readonly record struct Part(ShaderFeatures Features, int First, int Count);

    public GpuMesh(Mesh mesh)
    {
        Version = mesh.Version;
        _array = Rlgl.LoadVertexArray();
        Rlgl.EnableVertexArray(_array);

        var triangles = SplitIntoParts(mesh);

        // rlgl draws with 16-bit indices; a larger mesh is expanded to unindexed vertices.
        var numbered = mesh.Positions.Count <= ushort.MaxValue;
        var count = numbered ? mesh.Positions.Count : triangles.Count;
        // Not an array: a map's ground would leave many megabytes of garbage among the large objects.
        var vertices = (Vertex*)NativeMemory.Alloc((nuint)count, Vertex.Size);
        for (var i = 0; i < count; i++)
            vertices[i] = Vertex.Of(mesh, numbered ? i : triangles[i]);
        _vertices = Rlgl.LoadVertexBuffer(vertices, count * Vertex.Size, false);
        NativeMemory.Free(vertices);
        Describe(0);

        if (numbered)
        {
            var corners = triangles.Select(corner => (ushort)corner).ToArray();
            fixed (ushort* data = corners)
                _corners = Rlgl.LoadVertexBufferElement(data, corners.Length * 2, false);
        }
        Rlgl.DisableVertexArray();
    }

    /// <summary>The mesh's version that was loaded.</summary>
    public int Version { get; }

    public List<Part> Parts { get; } = [];

    /// <summary>Draws it once for each of the instances that lie in a row in the buffer.</summary>
    public void Draw(in Part part, uint instances, int first, int count)
    {
        Rlgl.EnableVertexArray(_array);
        if (_corners == 0)
        {
            Rlgl.EnableVertexBuffer(_vertices);
            Describe(part.First);
        }
        Rlgl.EnableVertexBuffer(instances);
        DescribeInstances(first);
        if (_corners != 0)
            Rlgl.DrawVertexArrayElementsInstanced(part.First, part.Count, null, count);
        else
            Rlgl.DrawVertexArrayInstanced(0, part.Count, count);
    }

    public void Dispose()
    {
        Rlgl.UnloadVertexArray(_array);
        Rlgl.UnloadVertexBuffer(_vertices);
        if (_corners != 0)
            Rlgl.UnloadVertexBuffer(_corners);
    }

    /// <summary>
    /// Returns the indices in the order of the parts. A GPU gets one part, since draw calls are its cost. For software
    /// GL pixels are the cost, so it gets a part for each kind of surface: water last, which the others often hide.
    /// </summary>
    private List<int> SplitIntoParts(Mesh mesh)
    {
        var corners = new List<int>(mesh.Triangles.Count);
        var all = ShaderFeatures.None;
        foreach (
            var features in (ReadOnlySpan<ShaderFeatures>)
                [ShaderFeatures.None, ShaderFeatures.Land, ShaderFeatures.Water]
        )
        {
            var first = corners.Count;
            for (var i = 0; i + 2 < mesh.Triangles.Count; i += 3)
            {
                if (FeaturesOf(mesh, mesh.Triangles[i]) == features)
                    corners.AddRange(CollectionsMarshal.AsSpan(mesh.Triangles).Slice(i, 3));
            }
            if (corners.Count == first)
                continue;
            Parts.Add(new(features, first, corners.Count - first));
            all |= features;
        }
        if (Parts.Count > 1 && !NativeWindow.IsSoftwareGl)
        {
            Parts.Clear();
            Parts.Add(new(all, 0, corners.Count));
        }
        return corners;
    }

    private static ShaderFeatures FeaturesOf(Mesh mesh, int vertex) =>
        (mesh.Traits.Count > 0 ? mesh.Traits[vertex].Surface : Surface.Plain) switch
        {
            Surface.Land => ShaderFeatures.Land,
            Surface.Sea or Surface.River => ShaderFeatures.Water,
            _ => ShaderFeatures.None,
        };

    /// <summary>Sets the vertex attribute pointers for <see cref="Vertex"/>, beginning with this one.</summary>
    internal static void Describe(int first)
    {
        Attribute(0, 3, Float, false, nameof(Vertex.Position));
        Attribute(1, 4, Byte, true, nameof(Vertex.NormalAndPart));
        Attribute(2, 4, UnsignedByte, true, nameof(Vertex.Colour));
        Attribute(3, 4, UnsignedByte, true, nameof(Vertex.Traits));
        Attribute(4, 2, Float, false, nameof(Vertex.TexturePoint));

        void Attribute(uint place, int parts, int type, bool asFraction, string field)
        {
            Rlgl.SetVertexAttribute(
                place,
                parts,
                type,
                asFraction,
                Vertex.Size,
                first * Vertex.Size + (int)Marshal.OffsetOf<Vertex>(field)
            );
            Rlgl.EnableVertexAttribute(place);
        }
    }

    /// <summary>The same for an <see cref="Instance"/>: rows of four numbers, beginning with this one.</summary>
    internal static void DescribeInstances(int first)
    {
        for (var row = 0; row < Instance.Rows; row++)
        {
            var place = (uint)(5 + row);
            Rlgl.SetVertexAttribute(place, 4, Float, false, Instance.Size, first * Instance.Size + row * 16);
            Rlgl.EnableVertexAttribute(place);
            Rlgl.SetVertexAttributeDivisor(place, 1);
        }
    }
}

/// <summary>Draws ranges of this frame's dynamic triangles.</summary>
internal sealed class GpuTriangles
{
    private readonly uint _array = Rlgl.LoadVertexArray();

    public void Draw(uint vertices, uint instances, int first, int count)
    {
        Rlgl.EnableVertexArray(_array);
        Rlgl.EnableVertexBuffer(vertices);
        GpuMesh.Describe(first);
        Rlgl.EnableVertexBuffer(instances);
        GpuMesh.DescribeInstances(0);
        Rlgl.DrawVertexArrayInstanced(0, count, 1);
    }
}
