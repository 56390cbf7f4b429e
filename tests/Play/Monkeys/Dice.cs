namespace Hexmarch.Tests.Monkeys;

public static class Dice
{
    public static T OneOf<T>(this Random random, params IReadOnlyList<T> choices) =>
        choices[random.Next(choices.Count)];

    public static bool Chance(this Random random, int percent) => random.Next(100) < percent;

    /// <summary>A random order in which heavy things tend to come first.</summary>
    public static IEnumerable<T> ByWeight<T>(this Random random, IEnumerable<T> things, Func<T, double> weight) =>
        things.OrderBy(thing => -Math.Log(1 - random.NextDouble()) / weight(thing));
}
