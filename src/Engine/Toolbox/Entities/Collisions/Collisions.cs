namespace Hexmarch.Engine.Entities;

using System.Numerics;

/// <summary>What was hit: an entity, or a scene object.</summary>
public readonly record struct Hit(
    Entity Entity,
    SceneObject? SceneObject,
    Vector3 Point,
    Vector3 Normal,
    float Distance
);

/// <summary>
/// Ray casts and shape sweeps against the colliders of a world's entities and of scene objects. There is no physics
/// simulation. For the main thread.
/// </summary>
public sealed class Collisions(EntityWorld world)
{
    private const float Touching = 1e-4f;
    private readonly List<Hit> _hits = [];

    /// <summary>The nearest hit of a ray between two points.</summary>
    public bool Cast(Vector3 from, Vector3 to, out Hit hit, uint layers = Layers.All) =>
        Cast(SolidShape.Sphere(0), from, to, out hit, layers);

    public bool Cast(in SolidShape shape, Vector3 from, Vector3 to, out Hit hit, uint layers = Layers.All)
    {
        _hits.Clear();
        CastAll(shape, from, to, _hits, layers);
        hit = _hits.Count > 0 ? _hits[0] : default;
        return _hits.Count > 0;
    }

    /// <summary>Adds every hit, the nearest first. With equal ends: whatever the shape overlaps there.</summary>
    public void CastAll(in SolidShape shape, Vector3 from, Vector3 to, List<Hit> hits, uint layers = Layers.All)
    {
        var first = hits.Count;
        var solids = world.RecordsOf<SolidRecord>();
        var placements = world.RecordsOf<Placement>();
        for (var i = 0; i < solids.Count; i++)
        {
            var entity = solids.OwnerAt(i);
            var solid = solids[entity];
            if ((layers >> solid.Layer & 1) == 0 || !placements.TryGet(entity, out var placement))
                continue;
            var place = Matrix4x4.CreateFromQuaternion(placement.Rotation) with { Translation = placement.Position };
            if (Meet(shape, from, to, solid.Shape, place, 1, out var point, out var normal, out var distance))
                hits.Add(new(entity, null, point, normal, distance));
        }
        foreach (var solid in Solid.Shown)
        {
            var one = solid.SceneObject;
            if ((layers >> one.Layer & 1) == 0 || one.IsGone)
                continue;
            var scale = Vector3.Abs(one.Scale);
            if (
                Meet(
                    shape,
                    from,
                    to,
                    solid.shape,
                    one.Matrix,
                    Math.Max(scale.X, Math.Max(scale.Y, scale.Z)),
                    out var point,
                    out var normal,
                    out var distance
                )
            )
            {
                hits.Add(new(Entity.Null, one, point, normal, distance));
            }
        }
        hits.Sort(first, hits.Count - first, ByDistance);
    }

    private static readonly Comparer<Hit> ByDistance = Comparer<Hit>.Create(
        static (a, b) => a.Distance.CompareTo(b.Distance)
    );

    /// <summary>
    /// Conservative advancement: moves the shape by the distance that is certainly free, until it touches or has
    /// passed.
    /// </summary>
    private static bool Meet(
        in SolidShape shape,
        Vector3 from,
        Vector3 to,
        in SolidShape solid,
        in Matrix4x4 place,
        float scale,
        out Vector3 point,
        out Vector3 normal,
        out float distance
    )
    {
        Span<Vector3> mover = stackalloc Vector3[8];
        Span<Vector3> other = stackalloc Vector3[8];
        mover = mover[..shape.Corners(Matrix4x4.CreateTranslation(from), mover)];
        other = other[..solid.Corners(place, other)];
        var radius = shape.radius + solid.radius * scale;
        var way = to - from;
        var length = way.Length();
        var direction = way.Normalised();
        point = default;
        normal = default;
        distance = 0;

        for (var tries = 0; tries < 64; tries++)
        {
            var apart = Distance.Between(mover, other);
            var free = apart.Length() - radius;
            // The remaining distance is too short to give a normal.
            if (tries == 0 || apart.LengthSquared() > 1e-6f)
                normal = apart.Normalised();
            if (free <= Touching)
            {
                point = Distance.Farthest(mover, -normal) - normal * shape.radius;
                return true;
            }
            var approach = -Vector3.Dot(direction, normal);
            if (approach <= 0 || (distance += free / approach) > length)
                return false;
            foreach (ref var corner in mover)
                corner += direction * (free / approach);
        }
        return false;
    }
}
