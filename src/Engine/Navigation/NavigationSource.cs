namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>A source of a navigation mesh: a model with its world transform and its kind of ground.</summary>
public readonly record struct NavigationSource(Mesh? Mesh, Matrix4x4 Place, int Area)
{
    /// <summary>
    /// The area of what nobody walks on or through, such as a house or a river: its whole outline is left out.
    /// </summary>
    public const int Blocked = 1;
}

/// <summary>A place on an edge of the walkable ground; the normal points to the walkable side.</summary>
public readonly record struct NavigationHit(Vector3 Point, Vector3 Normal, float Distance);

/// <summary>The walker that a mesh is made for.</summary>
public sealed record NavigationSettings
{
    /// <summary>How far its middle keeps from every edge.</summary>
    public float Radius { get; init; } = 0.15f;

    /// <summary>What hangs lower than this above the ground is in its way.</summary>
    public float Height { get; init; } = 0.6f;

    /// <summary>The highest step that it takes.</summary>
    public float Climb { get; init; } = 0.2f;

    /// <summary>The steepest slope that it walks on, in degrees.</summary>
    public float Slope { get; init; } = 45;
}
