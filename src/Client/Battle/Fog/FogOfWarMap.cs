namespace Fog;

using System.Numerics;
using Hexmarch;

/// <summary>The square of ground that the fog covers, and its pixels.</summary>
public sealed class FogOfWarMap(Vector2Int resolution, float size)
{
    public Vector2Int resolution { get; } = resolution;

    /// <summary>In world units.</summary>
    public float size { get; } = size;

    /// <summary>Fog pixels a world unit.</summary>
    public float pixelSize => resolution.X / size;

    /// <summary>Its middle as x and z.</summary>
    public Vector2 offset { get; set; }

    /// <summary>The offset has changed, and the fog has not been drawn there yet.</summary>
    public bool update { get; set; }

    public Vector2 WorldToFog(Vector2 ground)
    {
        var pixels = new Vector2(resolution.X, resolution.Y);
        return (ground - offset) * pixels / size + pixels / 2;
    }
}

/// <summary>An ellipse that a viewer reveals.</summary>
public record struct FogOfWarShape(Vector3 eyePosition, Vector2 radius)
{
    public Vector2 forward { get; init; } = Vector2.UnitY;

    /// <summary>From the eye to the middle; it turns with the forward direction unless it is absolute.</summary>
    public Vector2 offset { get; init; }
    public bool absoluteOffset { get; init; }

    /// <summary>Optional: which pixels of its bounds it reveals, row by row.</summary>
    public bool[]? visibleCells { get; init; }
}
