namespace Hexmarch.Engine.Rendering;

using System.Numerics;
using System.Runtime.CompilerServices;

/// <summary>
/// The baked poses of all animations as a float texture: a row for each sample, three texels for each part. The vertex
/// shader reads a figure's pose from it.
/// </summary>
internal static class PoseTexture
{
    private const float RowsPerSecond = 24;

    private static readonly Part[] Parts = Enum.GetValues<Part>();
    private static readonly ConditionalWeakTable<Motion, object> Places = [];

    public static int Width => Parts.Length * 3;
    public static List<Vector4> Rows { get; } = [];

    /// <summary>
    /// The parameters for <c>Shaders/world.vert</c>: the motion's first row, its row count (negative if it does not
    /// loop), its start time, and rows per second.
    /// </summary>
    public static Vector4 Find(Motion motion, double started)
    {
        var first = (int)Places.GetValue(motion, Write);
        var count = CountOf(motion);
        return new(first, motion.Loops ? count : -count, (float)started, count / motion.Length);
    }

    private static int CountOf(Motion motion) => Math.Max(1, (int)(motion.Length * RowsPerSecond));

    private static object Write(Motion motion)
    {
        var first = Rows.Count / Width;
        var count = CountOf(motion);
        var postures = new Matrix4x4[Parts.Length];
        // One more sample than intervals, and another so that interpolation may read past the last.
        for (var row = 0; row <= count + 1; row++)
        {
            Array.Fill(postures, Matrix4x4.Identity);
            foreach (var move in motion.Moves)
                postures[(int)move.Part] *= move.At(Math.Min(1, row / (float)count));
            foreach (var part in Parts)
            {
                var m = postures[(int)part];
                for (var above = Above(part); above is { } next; above = Above(next))
                    m *= postures[(int)next];
                var columns = Matrix4x4.Transpose(m);
                Rows.AddRange([columns.X, columns.Y, columns.Z]);
            }
        }
        return first;
    }

    private static Part? Above(Part part) =>
        part switch
        {
            Part.Whole => null,
            Part.Head or Part.LeftArm or Part.RightArm => Part.Body,
            Part.Tool => Part.RightArm,
            _ => Part.Whole,
        };
}
