namespace Hexmarch.Servers;

/// <summary>Where room is short, something of whoever uses the most gives way, so that nobody can keep the others out.</summary>
internal static class LargestUser
{
    /// <summary>
    /// A list that anybody can add to has three things of each address first, then the next three of each. One program could else fill
    /// the screens of all others.
    /// </summary>
    public const int ShownTogether = 3;

    /// <summary>The largest thing of the user whose things are the largest together. The first one counts among equals.</summary>
    public static T LargestOfTheLargestUser<T, TUser>(
        this IEnumerable<T> things,
        Func<T, TUser> userOf,
        Func<T, long> sizeOf
    ) => things.GroupBy(userOf).MaxBy(own => own.Sum(sizeOf))!.MaxBy(sizeOf)!;
}
