/*
 * Builds quads row by row from the bottom pole to the top one: Direction gives each corner's
 * normal, and At scales and lifts it to a position, with the foot at y = 0.
 */
namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>A round column with round ends.</summary>
public sealed class Capsule : Shape
{
    public float Radius = 0.5f;
    /// <summary>
    /// Includes both round ends; at twice the radius or less the column vanishes and a ball is
    /// left.
    /// </summary>
    public float Height = 2;
    public int Sides = 10;
    public int Rings = 3;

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

        // With 3 rings, rows 3 and 4 both get angle 0, so the quads between them are the upright
        // wall; row 7 reaches the top pole.
        Vector3 Direction(int row, int side) =>
            Outwards(side * MathF.Tau / Sides, MathF.PI / 2 * (row <= Rings ? row - Rings : row - Rings - 1) / Rings);
    }
}
