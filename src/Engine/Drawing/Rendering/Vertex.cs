/*
 * Packs one vertex of a mesh into a fixed layout: Of reads the mesh's lists at one index, puts
 * defaults in place of empty lists, and squeezes normal, colour and traits into one byte for each
 * component.
 */
namespace Hexmarch.Engine.Rendering;

using System.Numerics;
using System.Runtime.InteropServices;

/// <summary>A vertex as the GPU gets it; <c>Shaders/world.vert</c> reads it.</summary>
[StructLayout(LayoutKind.Sequential)]
internal struct Vertex
{
    public Vector3 Position;
    public uint NormalAndPart;
    public uint Colour;
    public uint Traits;
    public Vector2 TexturePoint;

    /// <summary>
    /// 12 + 4 + 4 + 4 + 8 bytes, to be kept in step with the fields.
    /// </summary>
    public const int Size = 32;

    /// <summary>Surfaces stand in place of a figure's part, from here on.</summary>
    private const uint FirstSurface = 64;

    public static Vertex Of(Mesh mesh, int i)
    {
        var traits = mesh.Traits.Count > 0 ? mesh.Traits[i] : VertexTraits.Plain;
        var normal = mesh.Normals.Count > 0 ? mesh.Normals[i] : Vector3.UnitY;
        // The top byte of NormalAndPart is the part's number or 64 plus the surface's, so parts
        // must stay below 64.
        return new()
        {
            Position = mesh.Positions[i],
            NormalAndPart =
                Signed(normal.X)
                | Signed(normal.Y) << 8
                | Signed(normal.Z) << 16
                | (traits.Surface == Surface.Plain ? (uint)traits.Part : FirstSurface + (uint)traits.Surface) << 24,
            Colour = Pack(mesh.Colours.Count > 0 ? mesh.Colours[i] : Hexmarch.Colour.White),
            Traits = Pack(new(traits.Tint, traits.Variety, traits.Wind, traits.Glow)),
            TexturePoint = mesh.TexturePoints.Count > 0 ? mesh.TexturePoints[i] : default,
        };
    }

    public static uint Pack(Colour colour) =>
        Part(colour.R) | Part(colour.G) << 8 | Part(colour.B) << 16 | Part(colour.A) << 24;

    private static uint Part(float part) => Hexmarch.Colour.ToByte(part);

    /// <summary>
    /// -1 becomes -127, stored as 0x81. Without the cast to byte, sign extension would overwrite
    /// the higher components.
    /// </summary>
    private static uint Signed(float part) => (byte)(sbyte)MathF.Round(Math.Clamp(part, -1, 1) * 127);
}
