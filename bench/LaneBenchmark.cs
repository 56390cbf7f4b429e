/*
 * Lays ten lanes along x and ten along y, spreads the troops over them and lets each measured
 * frame tick every troop by 200 ms. A troop that arrives is sent back along the same lane, so the
 * number of walkers stays constant. The setup plays 2,000 frames itself, so that the measurement
 * begins with troops that have long been meeting each other.
 */
namespace Hexmarch.Bench;

using BenchmarkDotNet.Attributes;
using Core;
using Core.Basics;
using Kiv;

/// <summary>
/// What does a frame (200 ms of play) cost while this many troops walk to and fro on twenty lanes that cross?
/// </summary>
[MemoryDiagnoser]
public class LaneBenchmark
{
    private readonly LaneMoveModule _lanes = new();
    private readonly List<(LaneTroop Troop, Vector2Int[] There, Vector2Int[] Back)> _troops = [];

    [Params(500, 2000)]
    public int Troops;

    [GlobalSetup]
    public void March()
    {
        LogTools.debug = false;
        _lanes.OnInit();
        // The fixed seed gives each run the same starting places, so that figures can be compared.
        var random = new SeededRandom(3);
        for (var i = 0; i < Troops; i++)
        {
            var lane = i % 20;
            // Lane 4 runs from (0, 12) to (60, 12) and lane 5 from (15, 0) to (15, 60), so they
            // cross near (15, 12).
            var there =
                lane % 2 == 0
                    ? LanePathTable.StraightHexPath(new(0, lane * 3), new(60, lane * 3))
                    : LanePathTable.StraightHexPath(new(lane * 3, 0), new(lane * 3, 60));
            var troop = new LaneTroop();
            troop.IdProp.Id = $"{i}";
            // Even lanes belong to group 1 and odd ones to group 2, so lanes that cross hold
            // enemies and AvoidEnemies has work to do.
            troop.MapProp.Group = 1 + lane % 2;
            troop.Lane.AvoidEnemies = true;
            _troops.Add((troop, there, [.. there.Reverse()]));
            _lanes.StartLaneMove(troop, there);
            troop.Lane.Position = LaneMoveModule.GridToWorldFix(there[random.Next(there.Length)]);
            _lanes.SwitchLaneMovePath(troop, there);
        }
        for (var frame = 0; frame < 2000; frame++)
            Frame();
    }

    [Benchmark]
    public void Frame()
    {
        foreach (var (troop, there, back) in _troops)
        {
            // Arrays are compared by reference, so the direction is known only while Path holds
            // the very array that was handed over.
            if (_lanes.Tick(troop, 200) == LaneMoveStatus.Arrived)
                _lanes.SwitchLaneMovePath(troop, troop.Lane.Path == there ? back : there);
        }
    }

    private sealed class LaneTroop : Unit, ILaneUnit
    {
        public LaneMoveProp Lane { get; private set; } = new();
        LaneMoveProp? ILaneUnit.LaneMoveProp
        {
            get => Lane;
            set => Lane = value!;
        }
    }
}
