namespace Hexmarch.Maps;

using Kiv;

/// <summary>
/// The symmetry that makes a map fair: one transform of the board for each side. What is drawn for the first side is
/// repeated for all.
/// </summary>
public sealed class Symmetry
{
    private readonly Func<HexCube, HexCube>[] _moves;

    private Symmetry(params Func<HexCube, HexCube>[] moves) => _moves = moves;

    public static readonly Symmetry None = new(cube => cube);
    public static readonly Symmetry TwoSides = Turns(2);
    public static readonly Symmetry ThreeSides = Turns(3);
    public static readonly Symmetry SixSides = Turns(6);

    /// <summary>Mirrored left to right and top to bottom; in the order of a walk around the middle.</summary>
    public static readonly Symmetry FourSides = new(
        cube => cube,
        cube => new(-cube.q, -cube.s, -cube.r),
        cube => new(-cube.q, -cube.r, -cube.s),
        cube => new(cube.q, cube.s, cube.r)
    );

    public int Sides => _moves.Length;

    /// <summary>Where the cell of the first side is for another one.</summary>
    public Vector2Int For(int side, Vector2Int cell) => _moves[side](HexCube.FromOffset(cell)).ToOffset();

    public Vector2Int[] All(Vector2Int cell) =>
        [.. Enumerable.Range(0, Sides).Select(side => For(side, cell)).Distinct()];

    private static Symmetry Turns(int sides) =>
        new([.. Enumerable.Range(0, sides).Select(side => Turn(side * 6 / sides))]);

    private static Func<HexCube, HexCube> Turn(int sixths) =>
        cube =>
        {
            for (var i = 0; i < sixths; i++)
                cube = new(-cube.r, -cube.s, -cube.q);
            return cube;
        };
}
