namespace Kiv;

using Hexmarch.Engine;
using Shape = BuildBlock.Shape;
using Type = BuildBlock.Type;

/// <summary>
/// A shape in all its rotations: the sides of a hex block that are set in its first type, its model, and the model's
/// yaw. Each further type rotates sides and model by one direction.
/// </summary>
/// <param name="Sides">As bits, see <see cref="BuildBlock.Range.Sides"/>: what a road joins.</param>
/// <param name="PlainSides">The same for ground, whose models for few and many neighbours are the other way
/// round.</param>
/// <param name="ContinuesKey">A linked block of this shape leads its road on through these sides.</param>
internal sealed record BlockFamily(
    Shape Shape,
    Type First,
    int Count,
    int Sides,
    int PlainSides,
    bool ContinuesKey,
    Func<BuildBlock, SceneObject?> Model,
    Func<BuildBlock.MoreAngle, float> Angle
)
{
    public static readonly BlockFamily[] All =
    [
        new(Shape.One, Type.One1, 6, 0b000001, 0b110111, true, b => b.one, a => a.one),
        new(Shape.Two, Type.Two1, 6, 0b000011, 0b100111, false, b => b.two, a => a.two),
        new(Shape.Three, Type.Three1, 6, 0b100011, 0b100011, true, b => b.three, a => a.three),
        new(Shape.Four, Type.Four1, 6, 0b100111, 0b000011, false, b => b.four, a => a.four),
        new(Shape.Five, Type.Five1, 6, 0b110111, 0b000001, false, b => b.five, a => a.five),
        new(Shape.Between, Type.Between1, 6, 0b101011, 0b101011, false, b => b.between, a => a.between),
        new(Shape.BetweenTwo, Type.BetweenTwo1, 3, 0b110110, 0b110110, true, b => b.betweenTwo, a => a.betweenTwo),
        new(
            Shape.BetweenThree,
            Type.BetweenThree1,
            2,
            0b010101,
            0b010101,
            false,
            b => b.betweenThree,
            a => a.betweenThree
        ),
        new(Shape.BetweenFour, Type.BetweenFour1, 6, 0b010100, 0b010100, true, b => b.betweenFour, a => a.betweenFour),
        new(Shape.BetweenLeft, Type.BetweenLeft1, 6, 0b110100, 0b110100, true, b => b.betweenLeft, a => a.betweenLeft),
        new(
            Shape.BetweenRight,
            Type.BetweenRight1,
            6,
            0b010110,
            0b010110,
            true,
            b => b.betweenRight,
            a => a.betweenRight
        ),
        new(
            Shape.BetweenCenter,
            Type.BetweenCenter1,
            3,
            0b001001,
            0b001001,
            true,
            b => b.betweenCenter,
            a => a.betweenCenter
        ),
    ];

    /// <summary>The family of a type and its rotation in directions; null for a type without a family.</summary>
    public static BlockFamily? Of(Type type, out int turns)
    {
        foreach (var family in All)
        {
            turns = type - family.First;
            if (turns >= 0 && turns < family.Count)
                return family;
        }
        turns = 0;
        return null;
    }
}

/// <summary>From the neighbours of a hex block to its type.</summary>
internal static class BlockShapes
{
    private const int AllSides = 0b111111;

    /// <summary>The rule by which a block matches its neighbours: as ground, as a road, or as an edge.</summary>
    public enum Mode
    {
        Plain,
        Road,
        Edge,
    }

    private static readonly Type[] Road = Table(family => family.Sides, alone: Type.All);
    private static readonly Type[] Plain = Table(family => family.PlainSides, alone: Type.All);
    private static readonly Type[] Edge = EdgeTable();

    public static Type TypeOf(int sides, Mode mode) =>
        (
            mode switch
            {
                Mode.Road => Road,
                Mode.Edge => Edge,
                _ => Plain,
            }
        )[sides];

    /// <summary>The sides through which a linked block of this type leads its own road.</summary>
    public static int KeySides(Type type) =>
        BlockFamily.Of(type, out var turns) is { ContinuesKey: true } family ? Turn(family.Sides, turns) : 0;

    private static Type[] Table(Func<BlockFamily, int> sidesOf, Type alone)
    {
        var types = new Type[AllSides + 1];
        types[0] = alone;
        types[AllSides] = Type.Center;
        foreach (var family in BlockFamily.All)
        {
            for (var turns = 0; turns < family.Count; turns++)
                types[Turn(sidesOf(family), turns)] = family.First + turns;
        }

        return types;
    }

    /// <summary>
    /// An edge runs along neighbours that stand side by side; one single other neighbour makes no difference.
    /// </summary>
    private static Type[] EdgeTable()
    {
        var types = new Type[AllSides + 1];
        types[AllSides] = Type.Center;
        for (var length = 1; length <= 5; length++)
        {
            for (var turns = 0; turns < 6; turns++)
            {
                var run = Turn((1 << length) - 1, turns);
                types[run] = Road[run];
                if (length is not (2 or 3))
                    continue;
                var besides = run | Turn(run, 1) | Turn(run, 5);
                for (var other = 1; other < AllSides; other <<= 1)
                {
                    if ((besides & other) == 0)
                        types[run | other] = Road[run];
                }
            }
        }
        return types;
    }

    private static int Turn(int sides, int turns) => (sides << turns | sides >> (6 - turns)) & AllSides;
}
