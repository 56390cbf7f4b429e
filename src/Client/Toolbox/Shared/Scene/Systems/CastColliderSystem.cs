/*
 * Answers three kinds of request component: a swept shape, a ray and a view cone. Update first
 * clears the notices left on entities that were hit earlier, then passes each request to its test
 * method. The tests all find their hits through Sweep and write the results to the requester as
 * components. Changes to the world are queued on World.AtEnd, so requesters find their answers
 * only after this system has run.
 */
namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine.Entities;

/// <summary>
/// Runs the hit tests requested on entities at the end of the frame's simulation, and removes the requests. The rules
/// decide every hit of a match, so the game's world does not run it; add it after <see cref="CastTrailSystem"/>.
/// </summary>
public sealed class CastColliderSystem(EntityWorld world) : EntitySystem(world)
{
    private readonly Collisions _collisions = new(world);
    /// <summary>
    /// Shared by all tests: each Sweep overwrites it, so a result must be used up before the next
    /// one.
    /// </summary>
    private readonly List<Hit> _hits = [];

    // Collision queries are main-thread only, so these are plain loops and not jobs.
    public override void Update()
    {
        var wereHit = World.RecordsOf<Buffer<BeRayHitsData>>();
        for (var i = 0; i < wereHit.Count; i++)
            World.AtEnd.Remove<Buffer<BeRayHitsData>>(wereHit.OwnerAt(i));
        Answer<CastColliderData>(TestShape);
        Answer<CastRayData>(TestRay);
        Answer<CastViewData>(TestView);
    }

    private void Answer<T>(Action<Entity, T> test)
        where T : struct
    {
        var requests = World.RecordsOf<T>();
        for (var i = 0; i < requests.Count; i++)
        {
            var requester = requests.OwnerAt(i);
            test(requester, requests[requester]);
            // The removal is queued, so the records keep their places while the loop counts
            // through them. Each request is answered once.
            World.AtEnd.Remove<T>(requester);
        }
    }

    private void TestShape(Entity requester, CastColliderData request)
    {
        // Any type other than Box is tested as a sphere.
        var shape =
            request.type == CastColliderData.Box
                ? SolidShape.Box(new(request.radius))
                : SolidShape.Sphere(request.radius);
        var found = new Buffer<CastHitsData>();
        foreach (var hit in Sweep(shape, request.Start, request.End))
            found.Items.Add(new(hit.Entity));
        Report(requester, found);
    }

    private void TestRay(Entity requester, CastRayData request)
    {
        // A ray is swept as a sphere of radius 0, so it shares the code of the shapes.
        var hits = Sweep(SolidShape.Sphere(0), request.Start, request.End);
        if (request.multiple)
        {
            var found = new Buffer<RayHitsData>();
            foreach (var hit in hits)
                found.Items.Add(new(hit.Entity, hit.Point, hit.Normal));
            World.AtEnd.Set(requester, found);
        }
        else if (hits.Count > 0)
        {
            // This shortens the shared list itself, so the loop below tells only the nearest
            // entity. With three hits, two are removed. A single ray that meets nothing sets no
            // result at all, whereas a multiple one sets an empty buffer.
            hits.RemoveRange(1, hits.Count - 1);
            World.AtEnd.Set(requester, new RayHitData(hits[0].Point, hits[0].Normal, hits[0].Entity));
        }

        // A scan reports to the requester only; the entities it met are not told.
        if (request.isScan)
            return;
        foreach (var hit in hits)
        {
            var told = new Buffer<BeRayHitsData>();
            told.Items.Add(new(requester, hit.Point, hit.Normal));
            World.AtEnd.Set(hit.Entity, told);
        }
    }

    private void TestView(Entity requester, CastViewData request)
    {
        var found = new Buffer<ViewHitsData>();
        // Start and end are the same point, so this finds what overlaps a resting sphere.
        foreach (var hit in Sweep(SolidShape.Sphere(request.radius), request.origin, request.origin))
        {
            // The direction goes to the entity's own position, not to the point of the hit, so a
            // wide body that only reaches into the cone is left out.
            var towards = (World.Get<Placement>(hit.Entity).Position - request.origin).Normalised();
            // The angle is the full width of the cone: 90 accepts up to 45 degrees to either side.
            // With 0 or less the whole sphere counts.
            if (request.angle <= 0 || Vectors.Angle(request.direction, towards) <= request.angle / 2)
                found.Items.Add(new(hit.Entity));
        }
        Report(requester, found);
    }

    private void Report<T>(Entity requester, Buffer<T> found)
    {
        World.AtEnd.Set(requester, found);
        // The count and time are set even without hits, so a requester can tell an empty answer
        // from a pending one.
        World.AtEnd.Set(requester, new HitData(found.Items.Count, World.Clock.ExactTime));
    }

    /// <summary>The entities on the way, the nearest first.</summary>
    private List<Hit> Sweep(in SolidShape shape, Vector3 start, Vector3 end)
    {
        _hits.Clear();
        _collisions.CastAll(shape, start, end, _hits);
        // Hits that belong to no entity are dropped, because the tests address entities.
        _hits.RemoveAll(static hit => hit.Entity == Entity.Null);
        return _hits;
    }
}
