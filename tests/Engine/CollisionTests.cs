/*
 * Checks the collision queries of the engine against geometry worked out in the tests themselves.
 * One test sends random spheres past random turned boxes and measures the gap on its own; the
 * other places solids by hand, one as a scene object and one as an entity, and asks for them by
 * ray, box and sphere. Both tests use the world of the stage from the base class, so a solid left
 * over from one case would get in the way of the next.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Entities;

public class CollisionTests : StageTest
{
    private readonly EntityWorld _world;
    private readonly Collisions _collisions;

    public CollisionTests()
    {
        _world = Stage.World!;
        _collisions = new(_world);
    }

    /// <summary>
    /// The seed is fixed, so a failing case number leads to the same box and path on the next run.
    /// </summary>
    [Fact]
    public void AMovingSphereStopsWhereItTouchesATurnedBox()
    {
        var random = new Random(7);
        var hits = 0;
        for (var i = 0; i < 2000; i++)
        {
            var rotation = Quaternion.Normalize(new(Next(1), Next(1), Next(1), Next(1)));
            var centre = Point(2);
            // Each side is at least 0.1 long, so no box is flat.
            var size = Vector3.Abs(Point(2)) + new Vector3(0.1f);
            var box = _world.Create();
            _world.Set(box, new Placement(centre, 0, rotation));
            _world.Set(box, new SolidRecord(SolidShape.Box(size)));
            var from = Point(6);
            var to = Point(6);
            var radius = random.NextSingle();

            var met = _collisions.Cast(SolidShape.Sphere(radius), from, to, out var hit);
            var length = Vector3.Distance(from, to);
            // Walks along the path in steps of 0.05 and demands a gap up to 0.01 before the
            // reported hit, or over the whole way if nothing was met. This finds hits that come
            // too late or are missed.
            for (var way = 0f; way < (met ? hit.Distance - 0.01f : length); way += 0.05f)
                Assert.True(Gap(Vector3.Lerp(from, to, way / length)) > 0, $"case {i}: touched already after {way}");
            // A distance of 0 means the sphere already overlapped at the start, where the gap may
            // be far below zero.
            if (met && hit.Distance > 0)
            {
                hits++;
                Assert.InRange(Gap(Vector3.Lerp(from, to, hit.Distance / length)), -0.001f, 0.001f);
                Assert.Equal(box, hit.Entity);
            }
            _world.Destroy(box);

            // Turns the point back into the box's own axes, where the nearest point of the box is
            // a plain clamp to half its size. The result is negative when the sphere overlaps the
            // box.
            float Gap(Vector3 at)
            {
                var inside = Vector3.Transform(at - centre, Quaternion.Conjugate(rotation));
                return Vector3.Distance(inside, Vector3.Clamp(inside, -size / 2, size / 2)) - radius;
            }
        }
        // Without this the test could pass although hardly any sphere ever met a box.
        Assert.True(hits > 100);

        float Next(float most) => (random.NextSingle() * 2 - 1) * most;
        Vector3 Point(float most) => new(Next(most), Next(most), Next(most));
    }

    [Fact]
    public void AllThatStandInTheWayAreNamedNearestFirst()
    {
        var tower = new SceneObject("tower")
        {
            Position = new(0, 0, 10),
            LocalScale = new(2),
            Layer = 3,
        };
        tower.Add<Solid>().shape = SolidShape.Capsule(Vector3.Zero, new(0, 2, 0), 0.5f);
        var wall = _world.Create();
        _world.Set(wall, new Placement(new(0, 0, 5), 1, Quaternion.Identity));
        _world.Set(wall, new SolidRecord(SolidShape.Box(new(4, 4, 1))));

        var hits = new List<Hit>();
        _collisions.CastAll(SolidShape.Sphere(0), new(0, 1, 0), new(0, 1, 20), hits);
        // The wall is 1 thick around z = 5, so its front is at 4.5. The capsule's radius of 0.5 is
        // doubled by the scale, so it begins at 10 - 1 = 9.
        Assert.Equal(
            [(wall, null, 4.5f), (Entity.Null, tower, 9f)],
            hits.Select(hit => (hit.Entity, hit.SceneObject, MathF.Round(hit.Distance, 3)))
        );
        Assert.True(
            Vector3.Distance(hits[0].Normal, -Vector3.UnitZ) < 0.001f
                && Vector3.Distance(hits[0].Point, new(0, 1, 4.5f)) < 0.001f
        );
        // The box covers x from 0.9 and y from 2.5, so it passes above the wall and only touches
        // the capsule because the scale also widens and lengthens that.
        Assert.True(
            _collisions.Cast(
                SolidShape.Box(new(2)),
                new(1.9f, 3.5f, 0),
                new(1.9f, 3.5f, 20),
                out var hit,
                Layers.Mask(3)
            )
        );
        Assert.Same(tower, hit.SceneObject);

        tower.Active = false;
        Assert.False(_collisions.Cast(Vector3.Zero, new(0, 0, 4), out _));
        // A cast without any length still reports an overlap: the sphere reaches z = 4.6, past the
        // wall's front at 4.5.
        Assert.True(_collisions.Cast(SolidShape.Sphere(1.1f), new(0, 0, 3.5f), new(0, 0, 3.5f), out hit));
        Assert.Equal((wall, 0f), (hit.Entity, hit.Distance));
    }
}
