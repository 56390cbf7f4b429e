/*
 * Holds values of different kinds in one type, so that the resolver can keep them in one array and
 * compare them with ==. The conversions pack a number, length, colour or pair into Numbers, and
 * the properties unpack it again. The kind itself is not stored, so whoever reads a value must
 * know from the style property which one to ask for.
 */
namespace Hexmarch.Engine.Documents;

using System.Numerics;

/// <summary>The value of any style property: up to four numbers with a unit, or a thing such as a picture.</summary>
internal readonly record struct StyleValue(
    Vector4 Numbers,
    Unit Unit = Unit.Pixels,
    Unit UnitY = Unit.Pixels,
    object? Thing = null
)
{
    public StyleValue(float number)
        : this(new Vector4(number, 0, 0, 0)) { }

    public StyleValue(object thing)
        : this(default, Thing: thing) { }

    public static implicit operator StyleValue(float number) => new(number);

    public static implicit operator StyleValue(Length length) => new(new Vector4(length.Value, 0, 0, 0), length.Unit);

    public static implicit operator StyleValue(Colour colour) => new(colour.ToVector());

    public static implicit operator StyleValue(Vector2 pair) => new(new Vector4(pair, 0, 0));

    public static implicit operator StyleValue((Length X, Length Y) pair) =>
        new(new Vector4(pair.X.Value, pair.Y.Value, 0, 0), pair.X.Unit, pair.Y.Unit);

    public float Number => Numbers.X;
    public Length Length => new(Numbers.X, Unit);
    public Colour Colour => new(Numbers.X, Numbers.Y, Numbers.Z, Numbers.W);
    public Vector2 Pair => new(Numbers.X, Numbers.Y);
    public (Length X, Length Y) Lengths => (new(Numbers.X, Unit), new(Numbers.Y, UnitY));

    /// <summary>Whether a transition can interpolate between the two values.</summary>
    public bool CanGlideTo(StyleValue to) =>
        Unit == to.Unit && UnitY == to.UnitY && Unit != Unit.Auto && Thing is null && to.Thing is null;

    /// <summary>
    /// Call it only if CanGlideTo is true, as the units come from the target. From 10 to 20 a part
    /// of 0.5 gives 15; the part is not clamped, so a curve that rises above 1 goes past the
    /// target.
    /// </summary>
    public StyleValue GlideTo(StyleValue to, float part) =>
        to with
        {
            Numbers = Numbers + (to.Numbers - Numbers) * part,
        };
}
