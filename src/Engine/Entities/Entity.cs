namespace Hexmarch.Engine.Entities;

/// <summary>
/// A handle into an <see cref="EntityWorld"/>. The default value is no entity; the handle of a destroyed entity never
/// becomes valid again.
/// </summary>
public readonly record struct Entity(int Index, int Version)
{
    public static readonly Entity Null;

    public override string ToString() => this == Null ? "none" : $"{Index}.{Version}";
}

/// <summary>An entity's transform: the record that movement systems write and scene objects copy.</summary>
public record struct Placement(System.Numerics.Vector3 Position, float Scale, System.Numerics.Quaternion Rotation);

/// <summary>A record that holds a growing list of records. Putting a new one on an entity replaces the list.</summary>
public readonly struct Buffer<T>()
{
    public List<T> Items { get; } = [];
}
