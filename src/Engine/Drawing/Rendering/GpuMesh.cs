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
    private readonly int _count;

    public GpuMesh(Mesh mesh)
    {
        Version = mesh.Version;
        _array = Rlgl.LoadVertexArray();
        Rlgl.EnableVertexArray(_array);

        // rlgl draws with 16-bit indices; a larger mesh is expanded to unindexed vertices.
        var numbered = mesh.Positions.Count <= ushort.MaxValue;
        var vertices = new Vertex[numbered ? mesh.Positions.Count : mesh.Triangles.Count];
        for (var i = 0; i < vertices.Length; i++)
            vertices[i] = Vertex.Of(mesh, numbered ? i : mesh.Triangles[i]);
        fixed (Vertex* data = vertices)
            _vertices = Rlgl.LoadVertexBuffer(data, vertices.Length * Vertex.Size, false);
        Describe(0);

        _count = mesh.Triangles.Count;
        if (numbered)
        {
            var corners = mesh.Triangles.Select(corner => (ushort)corner).ToArray();
            fixed (ushort* data = corners)
                _corners = Rlgl.LoadVertexBufferElement(data, corners.Length * 2, false);
        }
        Rlgl.DisableVertexArray();
    }

    /// <summary>The mesh's version that was loaded.</summary>
    public int Version { get; }

    /// <summary>Draws it once for each of the instances that lie in a row in the buffer.</summary>
    public void Draw(uint instances, int first, int count)
    {
        if (_count == 0)
            return;
        Rlgl.EnableVertexArray(_array);
        Rlgl.EnableVertexBuffer(instances);
        DescribeInstances(first);
        if (_corners != 0)
            Rlgl.DrawVertexArrayElementsInstanced(0, _count, null, count);
        else
            Rlgl.DrawVertexArrayInstanced(0, _count, count);
    }

    public void Dispose()
    {
        Rlgl.UnloadVertexArray(_array);
        Rlgl.UnloadVertexBuffer(_vertices);
        if (_corners != 0)
            Rlgl.UnloadVertexBuffer(_corners);
    }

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
