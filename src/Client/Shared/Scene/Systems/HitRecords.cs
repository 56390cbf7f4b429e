namespace Kiv;

using System.Numerics;
using Hexmarch.Engine.Entities;

/// <summary>Requests a shape cast: a cube with the radius as its edge, or else a sphere.</summary>
public record struct CastColliderData(byte type, Vector3 Start, Vector3 End, float radius)
{
    public const byte Sphere = 1;
    public const byte Box = 5;
}

/// <summary>
/// Requests a raycast for all hits or only the nearest. A scan does not notify the entities that it hits.
/// </summary>
public record struct CastRayData(Vector3 Start, Vector3 End, bool multiple, bool isScan);

/// <summary>
/// Requests the entities in a cone of this full angle, in degrees; without an angle, in the whole sphere.
/// </summary>
public record struct CastViewData(float angle, Vector3 direction, float radius, Vector3 origin);

/// <summary>How many entities a shape or a view found, and when by the world's clock.</summary>
public record struct HitData(int length, double time);

/// <summary>In a buffer: the answer to a <see cref="CastColliderData"/>.</summary>
public record struct CastHitsData(Entity entity);

/// <summary>In a buffer: the answer to a <see cref="CastViewData"/>.</summary>
public record struct ViewHitsData(Entity entity);

/// <summary>The nearest hit of a ray; also where a projectile has landed.</summary>
public record struct RayHitData(Vector3 point, Vector3 normal, Entity entity = default);

/// <summary>In a buffer: every hit of a ray.</summary>
public record struct RayHitsData(Entity entity, Vector3 point, Vector3 normal);

/// <summary>In a buffer, for one frame, on an entity that was hit: whose ray it was.</summary>
public record struct BeRayHitsData(Entity entity, Vector3 point, Vector3 normal);

/// <summary>Marks an entity as the shield of another.</summary>
public record struct ShieldData(Entity master);
