namespace Hexmarch;

using System.Globalization;

/// <summary>Three integers: a terrain cell with its height, or a hex cell's cube coordinates.</summary>
public readonly record struct Vector3Int(int X, int Y, int Z)
{
    public static Vector3Int operator +(Vector3Int a, Vector3Int b) => new(a.X + b.X, a.Y + b.Y, a.Z + b.Z);

    public static Vector3Int operator -(Vector3Int a, Vector3Int b) => new(a.X - b.X, a.Y - b.Y, a.Z - b.Z);

    public static Vector3Int operator *(Vector3Int a, int times) => new(a.X * times, a.Y * times, a.Z * times);

    /// <summary>Deterministic across processes, so that it may decide the order of things in a match.</summary>
    public override int GetHashCode() => unchecked((((X * 397) ^ Y) * 397) ^ Z);

    public override string ToString() => string.Create(CultureInfo.InvariantCulture, $"({X}, {Y}, {Z})");
}
