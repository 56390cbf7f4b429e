/*
 * Checks that entity systems give the same result with any split of work, and that handles to
 * destroyed entities stay dead. WalkSystem moves entities that are not Tired, and RestSystem takes
 * Tired away once its time is over. While work runs, an entity changes only its own placement
 * directly. Everything else goes through World.AtEnd or World.NextFrame, because another worker
 * may be reading the same records.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine.Entities;

public class EntityTests
{
    private record struct Speed(Vector3 Value);

    /// <summary>
    /// Until is a time on the world's clock, not a duration.
    /// </summary>
    private record struct Tired(float Until);

    private record struct Owner(Entity Entity);

    /// <summary>
    /// Walks, and whoever has come far enough rests for a while; a runner passes its speed on to its neighbour.
    /// </summary>
    private sealed class WalkSystem : EntitySystem
    {
        private readonly Records<Placement> _placements;
        private readonly Records<Speed> _speeds;
        private readonly Records<Owner> _owners;
        private readonly Work _walk;

        public WalkSystem(EntityWorld world)
            : base(world)
        {
            _placements = world.RecordsOf<Placement>();
            _speeds = world.RecordsOf<Speed>();
            _owners = world.RecordsOf<Owner>();
            // Without Tired, a resting entity is passed over until RestSystem removes the record.
            _walk = Each(Walk).With<Placement>().With<Speed>().Without<Tired>();
        }

        public override void Update() => _walk.Run();

        private void Walk(Entity entity)
        {
            // The ref makes the new position land in the stored record and not in a local copy.
            ref var placement = ref _placements[entity];
            placement.Position += _speeds[entity].Value * World.Clock.Delta;
            // At X = 14.5 the remainder by 7 is 0.5, so the walker rests, for 14.5 % 3 = 2.5
            // seconds.
            if (placement.Position.X % 7 < 1)
                World.AtEnd.Set(entity, new Tired(World.Clock.Time + placement.Position.X % 3));
            // Several write to one neighbour: the last in order wins, whoever worked on it.
            if (placement.Position.Z % 5 < 1)
                World.AtEnd.Set(_owners[entity].Entity, new Speed(_speeds[entity].Value * 1.01f));
            // Z starts between 0 and 198, so only walkers that begin far out get here within the
            // test.
            if (placement.Position.Z > 200)
                World.NextFrame.Destroy(entity);
        }
    }

    private sealed class RestSystem : EntitySystem
    {
        private readonly Records<Tired> _tired;
        private readonly Work _rest;

        public RestSystem(EntityWorld world)
            : base(world)
        {
            _tired = world.RecordsOf<Tired>();
            _rest = Each(Rest).With<Tired>();
        }

        public override void Update() => _rest.Run();

        private void Rest(Entity entity)
        {
            if (_tired[entity].Until <= World.Clock.Time)
                World.AtEnd.Remove<Tired>(entity);
        }
    }

    [Fact]
    public void TheNumberOfWorkersChangesNothing()
    {
        // The number of workers is shared by the whole process, so it is put back after both
        // marches.
        var before = Workers.Count;
        var alone = March(workers: 1);
        var together = March(workers: 8);
        Workers.Count = before;
        // Some of the 10,000 must have been destroyed and some must be left, or the comparison
        // would prove little.
        Assert.InRange(alone.Count, 100, 9900);
        Assert.Equal(alone, together);

        static List<(Entity, Placement, Speed, bool)> March(int workers)
        {
            Workers.Count = workers;
            var clock = new GameClock();
            var world = new EntityWorld(clock);
            world.Add(new WalkSystem(world));
            world.Add(new RestSystem(world));
            // Without ToList, going through the sequence again would create new entities.
            var walkers = Enumerable.Range(0, 10_000).Select(_ => world.Create()).ToList();
            for (var i = 0; i < walkers.Count; i++)
            {
                world.Set(walkers[i], new Placement(new(i % 50, 0, i % 199), 1, Quaternion.Identity));
                world.Set(walkers[i], new Speed(new(i % 3, 0, i % 4)));
                // Ten walkers share one owner, for example 20 to 29 have walker 2, so several
                // writes meet in one record.
                world.Set(walkers[i], new Owner(walkers[i / 10]));
            }
            // Sixty frames of 0.1 make 6 seconds. A rest lasts less than 3, so walkers also get up
            // again.
            for (var frame = 0; frame < 60; frame++)
            {
                clock.Advance(0.1f);
                world.BeginFrame();
                world.Simulate();
            }
            return
            [
                .. walkers
                    .Where(world.Exists)
                    .Select(walker =>
                        (walker, world.Get<Placement>(walker), world.Get<Speed>(walker), world.Has<Tired>(walker))
                    ),
            ];
        }
    }

    [Fact]
    public void ADestroyedEntityStaysGoneAndItsSuccessorStartsEmpty()
    {
        var world = new EntityWorld(new());
        var first = world.Create();
        world.Set(first, new Speed(Vector3.One));
        world.Destroy(first);
        var second = world.Create();
        // The old handle has the same index as the new entity. Writing through it must do nothing,
        // or the successor would get a Speed it was never given.
        world.Set(first, new Speed(Vector3.One));
        Assert.Equal(first.Index, second.Index);
        Assert.Equal(
            (false, true, false, false),
            (world.Exists(first), world.Exists(second), world.Has<Speed>(first), world.Has<Speed>(second))
        );
        Assert.False(world.Exists(Entity.Null) || world.Exists(default));
        // The entity lives but has no such record: Get throws and names the type, while Has just
        // answers false.
        Assert.Contains("no Speed", Assert.Throws<InvalidOperationException>(() => world.Get<Speed>(second)).Message);
    }
}
