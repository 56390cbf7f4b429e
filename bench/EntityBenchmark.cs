/*
 * Times a world of 10,000 entities in which one system moves and turns each of them, with 1 or 4
 * workers. SetUp sets the worker count before it makes the world, then gives each entity the two
 * records that MoveSystem asks for. Simulate runs the system, which calls Move for one entity at a
 * time.
 */
namespace Hexmarch.Bench;

using System.Numerics;
using BenchmarkDotNet.Attributes;
using Hexmarch.Engine.Entities;

/// <summary>What does it cost to move 10,000 entities, alone and with helpers?</summary>
[MemoryDiagnoser]
public class EntityBenchmark
{
    private record struct Speed(Vector3 Value);

    private sealed class MoveSystem : EntitySystem
    {
        private readonly Records<Placement> _placements;
        private readonly Records<Speed> _speeds;
        private readonly Work _move;

        public MoveSystem(EntityWorld world)
            : base(world)
        {
            _placements = world.RecordsOf<Placement>();
            _speeds = world.RecordsOf<Speed>();
            _move = Each(Move).With<Placement>().With<Speed>();
        }

        public override void Update() => _move.Run();

        private void Move(Entity entity)
        {
            // Taken by reference, so the changes below land in the stored record itself.
            ref var placement = ref _placements[entity];
            placement.Position += _speeds[entity].Value * 0.02f;
            placement.Rotation = Vectors.LookRotation(_speeds[entity].Value);
            // Brings an entity back to the origin, with its new rotation, so positions stay
            // bounded in a long run. Entity 99 starts at 99 with speed 2, gains 0.04 a step and
            // passes 100 after about 25.
            if (placement.Position.X > 100)
                World.AtEnd.Set(entity, placement with { Position = default });
        }
    }

    private EntityWorld _world = null!;

    [Params(1, 4)]
    public int Threads { get; set; }

    [GlobalSetup]
    public void SetUp()
    {
        Workers.Count = Threads;
        _world = new(new());
        _world.Add(new MoveSystem(_world));
        for (var i = 0; i < 10_000; i++)
        {
            var entity = _world.Create();
            _world.Set(entity, new Placement(new(i % 100, 0, 0), 1, Quaternion.Identity));
            // The first part is at least 1, so LookRotation never gets a zero vector.
            _world.Set(entity, new Speed(new(1 + i % 7, 0, i % 5)));
        }
    }

    [Benchmark]
    public void Simulate() => _world.Simulate();
}
