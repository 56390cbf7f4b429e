namespace Hexmarch.Engine.Rendering;

using System.Numerics;
using System.Runtime.InteropServices;

/// <summary>The per-instance data of a batch, as the GPU reads it.</summary>
[StructLayout(LayoutKind.Sequential)]
internal struct Instance
{
    /// <summary>The columns of its matrix: what x, y and z become.</summary>
    public Vector4 X,
        Y,
        Z;
    public Vector4 Colour;

    /// <summary>
    /// The current and the previous animation, see <see cref="PoseTexture.Find"/>. The previous one's fourth number is
    /// the time at which it was replaced.
    /// </summary>
    public Vector4 Motion,
        MotionBefore;

    public const int Rows = 6;
    public const int Size = Rows * 16;

    public void Place(in Matrix4x4 matrix)
    {
        var columns = Matrix4x4.Transpose(matrix);
        (X, Y, Z) = (columns.X, columns.Y, columns.Z);
    }
}
