namespace Kiv;

using System.Diagnostics.CodeAnalysis;

public static class DataTools
{
    /// <summary>Whether both hold the very same objects in the same places.</summary>
    public static bool Equals(object?[] obj1, object?[] obj2) =>
        obj1.Length == obj2.Length && obj1.Zip(obj2).All(static pair => ReferenceEquals(pair.First, pair.Second));

    /// <summary>The list from back to front; an empty one is given back as it is.</summary>
    [return: NotNullIfNotNull(nameof(list))]
    public static T[]? Negate<T>(T[]? list) => list is null || list.Length == 0 ? list : [.. list.Reverse()];
}
