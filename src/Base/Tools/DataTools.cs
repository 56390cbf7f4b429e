namespace Kiv;

using System.Diagnostics.CodeAnalysis;

public static class DataTools
{
    /// <summary>Whether both hold the same references in the same order.</summary>
    public static bool Equals(object?[] obj1, object?[] obj2) =>
        obj1.Length == obj2.Length && obj1.Zip(obj2).All(static pair => ReferenceEquals(pair.First, pair.Second));

    /// <summary>A reversed copy; a null or empty list is returned as it is.</summary>
    [return: NotNullIfNotNull(nameof(list))]
    public static T[]? Negate<T>(T[]? list) => list is null || list.Length == 0 ? list : [.. list.Reverse()];
}
