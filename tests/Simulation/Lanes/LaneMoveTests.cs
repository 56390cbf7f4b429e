namespace Hexmarch.Tests;

using Core;
using Core.Basics;

public class LaneMoveTests
{
    private const int FrameTime = 200;

    /// <summary>
    /// Two hundred troops of two sides pass a gap in a wall and surround a tower. A troop that has held its slot for a
    /// second is removed.
    /// </summary>
    [Fact]
    public void ACrowdPassesAGapAndSurroundsATowerDeterministically()
    {
        var here = new Siege();
        var there = new Siege();
        var frames = 0;
        for (; here.Outside.Count > 0; frames++)
        {
            Assert.True(
                frames < 5000,
                $"{here.Outside.Count} never get in, for example at {string.Join(", ", here.Outside.Take(5).Select(troop => troop.Lane.Position))}"
            );
            here.Step();
            there.Step();
            Assert.Equal(
                here.Outside.Select(troop => troop.Lane.Position),
                there.Outside.Select(troop => troop.Lane.Position)
            );
            var places = here
                .Outside.Where(troop => troop.Lane.ClaimedSlotCode >= 0)
                .SelectMany(troop => Enumerable.Range(troop.Lane.ClaimedSlotCode, troop.Lane.ClaimedSlotSpan))
                .ToList();
            Assert.Equal(places.Count, places.Distinct().Count());
        }
        // No troop passed through the wall, and the trace of all steps is pinned.
        Assert.All(here.Crossed, y => Assert.InRange(y, 3964, 6428));
        Assert.Equal((795, -703621269), (frames, here.Trace));
    }

    [Fact]
    public void ATroopArrivesExactlyAndCanBePushedWhileStanding()
    {
        var lanes = new LaneMoveModule();
        lanes.OnInit();
        var troop = new Troop(1, 1);
        Assert.False(lanes.StartLaneMove(troop, [new(0, 0)]));
        Assert.True(lanes.StartLaneMove(troop, [new(0, 0), new(1, 0)]));
        var status = LaneMoveStatus.Moving;
        for (var frame = 0; frame < 20 && status == LaneMoveStatus.Moving; frame++)
            status = lanes.Tick(troop, FrameTime);
        Assert.Equal(
            (LaneMoveStatus.Arrived, LaneMoveModule.GridToWorldFix(new(1, 0)), new Vector2Int(1, 0)),
            (status, troop.Lane.Position, troop.GetPosition())
        );

        LaneMoveModule.ApplyImpulse(troop, new(3000, 0), 300);
        Assert.Equal(LaneMoveStatus.Idle, lanes.Tick(troop, FrameTime));
        lanes.Tick(troop, FrameTime);
        lanes.Tick(troop, FrameTime);
        Assert.Equal(LaneMoveModule.GridToWorldFix(new(1, 0)) + new Fix2(900, 0), troop.Lane.Position);
        lanes.Knockback(troop, troop.Lane.Position + new Fix2(0, 10), 866);
        Assert.Equal([troop], lanes.GetOccupants(LaneMoveModule.WorldToGrid(troop.Lane.Position))!);
        lanes.StopLaneMove(troop);
        Assert.Null(lanes.GetOccupants(troop.GetPosition()));
    }

    [Fact]
    public void ATroopIsPushedOutOfAStandingFriendThatDoesNotMove()
    {
        var lanes = new LaneMoveModule();
        lanes.OnInit();
        var walker = new Troop(1, 1);
        var friend = new Troop(2, 1);
        lanes.StartLaneMove(friend, [new(0, 0), new(0, 1)]);
        lanes.StartLaneMove(walker, [new(0, 0), new(0, 1)]);
        friend.Lane.Moving = false;
        friend.Lane.Position = new(0, 300);
        walker.Lane.Position = new(60, 0);
        walker.Lane.Speed = 50;
        lanes.Tick(walker, FrameTime);
        Assert.InRange((walker.Lane.Position - friend.Lane.Position).Magnitude(), 395, 400);
        Assert.Equal(new(0, 300), friend.Lane.Position);
    }

    [Fact]
    public void PositionsCellsAndSizesConvertConsistently()
    {
        for (var x = -40; x <= 40; x++)
        {
            for (var y = -40; y <= 40; y++)
                Assert.Equal(new(x, y), LaneMoveModule.WorldToGrid(LaneMoveModule.GridToWorldFix(new(x, y))));
        }

        Assert.Equal([1, 2, 0], new[] { 866, 867, -5 }.Select(LaneMoveModule.RangeToHexRings));
        Assert.Equal([Size.L0, Size.L1, Size.L5], new[] { 81, 82, 5000 }.Select(LaneMoveModule.GetSizeForRadius));
        Assert.Equal(
            (6, 12, 2),
            (LaneMoveModule.ComputeSlotCount(0), LaneMoveModule.ComputeSlotCount(500), LaneMoveModule.ComputeSpan(200))
        );
        Assert.Equal(new(819, 574), LaneMoveModule.RotateGeneric(new(1000, 0), 819, 574));
    }

    [Fact]
    public void LanesRunStraightFromJunctionToJunctionAndBackTheSameWay()
    {
        var roads = new RoadModule();
        Vector2Int[] west = [new(0, 0), new(1, 0), new(1, 1), new(2, 2), new(3, 2)];
        Vector2Int[] east = [new(3, 2), new(4, 3), new(5, 2), new(6, 2)];
        roads.AddRoad(west, 0);
        roads.AddRoad(east, 0);
        var camp = new Build(new Vector2Int(0, 0));
        var tower = new Build(new Vector2Int(6, 2));
        var far = new Build(new Vector2Int(9, 9));
        var from = LanePathTable.HashId(camp);
        var to = LanePathTable.HashId(tower);
        var lost = LanePathTable.HashId(far);
        var lanes = new LanePathTable(roads);
        lanes.Precompute([camp, null, tower, far]);

        var lane = lanes.Get(from, to)!;
        Assert.Equal(
            [
                .. LanePathTable.StraightHexPath(new(0, 0), new(3, 2)),
                .. LanePathTable.StraightHexPath(new(3, 2), new(6, 2)).Skip(1),
            ],
            lane
        );
        Assert.Equal(lane.Reverse(), lanes.Get(to, from)!);
        Assert.Equal([.. west, .. east.Skip(1)], lanes.GetRoad(from, to)!);
        Assert.Null(lanes.Get(from, lost));

        lanes.AddBuild(far, [camp, tower, far]);
        Assert.Equal(LanePathTable.StraightHexPath(new(9, 9), new(0, 0)), lanes.Get(lost, from)!);
        lanes.Clear();
        Assert.Equal(0, lanes.Count);
        Assert.NotNull(lanes.GetRoad(from, to));
    }

    private sealed class Siege
    {
        private static readonly Vector2Int Camp = new(0, 0);
        private static readonly Vector2Int Gap = new(12, 6);
        private static readonly Vector2Int Tower = new(22, 11);
        private static readonly int Wall = LaneMoveModule.GridToWorldFix(Gap).x;
        public readonly List<int> Crossed = [];
        public int Trace;
        private readonly LaneMoveModule _lanes = new();
        private readonly Dictionary<Troop, int> _atPlace = [];
        public readonly List<Troop> Outside = [];

        public Siege()
        {
            _lanes.OnInit();
            for (var y = -8; y <= 20; y++)
            {
                if (Math.Abs(y - Gap.Y) > 1)
                    _lanes.RegisterObstacle(100 + y, LaneMoveModule.GridToWorldFix(new(Gap.X, y)), 500, 0);
            }

            _lanes.RegisterObstacle(1, LaneMoveModule.GridToWorldFix(Tower), 500, 0);
            var lane = LanePathTable.ExpandToHexSteps([Camp, Gap, Tower]);
            for (var i = 0; i < 200; i++)
            {
                var troop = new Troop(i, side: 1 + i % 2);
                troop.Lane.AvoidEnemies = true;
                troop.Lane.Speed = 1000 + i % 5 * 100;
                Outside.Add(troop);
                _lanes.StartLaneMove(troop, lane);
            }
        }

        public void Step()
        {
            var tower = LaneMoveModule.GridToWorldFix(Tower);
            foreach (var troop in Outside.ToArray())
            {
                var lane = troop.Lane;
                if ((tower - lane.Position).Magnitude() < lane.SightRange)
                {
                    lane.HasPursueTarget = true;
                    lane.PursueTargetPos = tower;
                    lane.PursueTargetSize = Size.L3;
                }
                var before = lane.Position.x;
                _lanes.Tick(troop, FrameTime);
                Trace = unchecked(Trace * 31 + lane.Position.x * 17 + lane.Position.y);
                if (before < Wall != lane.Position.x < Wall)
                    Crossed.Add(lane.Position.y);
                if (lane.ClaimedSlotCode < 0 || (lane.ClaimedSlotPos - lane.Position).Magnitude() > lane.Radius)
                    continue;
                _atPlace[troop] = _atPlace.GetValueOrDefault(troop) + 1;
                if (_atPlace[troop] < 5)
                    continue;
                _lanes.StopLaneMove(troop);
                Outside.Remove(troop);
            }
        }
    }
}
