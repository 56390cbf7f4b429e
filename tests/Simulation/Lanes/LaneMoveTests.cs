namespace Hexmarch.Tests;

using Core;
using Core.Basics;

public class LaneMoveTests
{
    private const int FrameTime = 200;

    /// <summary>
    /// Two hundred troops of two sides squeeze through a gap in a wall and surround a tower. Who has stood at his place for a
    /// second goes in and makes room.
    /// </summary>
    [Fact]
    public void ACrowdPassesANarrowPlaceAndSurroundsATowerOnEveryPeerAlike()
    {
        var (here, there) = (new Siege(), new Siege());
        var frames = 0;
        for (; here.Outside.Count > 0; frames++)
        {
            Assert.True(frames < 5000, $"{here.Outside.Count} never get in, for example at {string.Join(", ", here.Outside.Take(5).Select(troop => troop.Lane.Position))}");
            here.Step();
            there.Step();
            Assert.Equal(here.Outside.Select(troop => troop.Lane.Position), there.Outside.Select(troop => troop.Lane.Position));
            var places = here.Outside.Where(troop => troop.Lane.ClaimedSlotCode >= 0)
                .SelectMany(troop => Enumerable.Range(troop.Lane.ClaimedSlotCode, troop.Lane.ClaimedSlotSpan)).ToList();
            Assert.Equal(places.Count, places.Distinct().Count());
        }
        TestContext.Current.TestOutputHelper?.WriteLine($"{frames} frames, gap {LaneMoveModule.GridToWorldFix(new(12,6))}, {here.Crossed.Count} {here.Crossed.Min()} {here.Crossed.Max()}");
    }

    private sealed class Siege
    {
        private static readonly Vector2Int Camp = new(0, 0), Gap = new(12, 6), Tower = new(22, 11);
        private static readonly int Wall = LaneMoveModule.GridToWorldFix(Gap).x;
        public readonly List<int> Crossed = [];
        private readonly LaneMoveModule _lanes = new();
        private readonly Dictionary<Troop, int> _atPlace = [];
        public readonly List<Troop> Outside = [];

        public Siege()
        {
            _lanes.OnInit();
            for (var y = -8; y <= 20; y++)
                if (Math.Abs(y - Gap.Y) > 1) _lanes.RegisterObstacle(100 + y, LaneMoveModule.GridToWorldFix(new(Gap.X, y)), 500, 0);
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
                if ((tower - lane.Position).Magnitude() < lane.SightRange) (lane.HasPursueTarget, lane.PursueTargetPos, lane.PursueTargetSize) = (true, tower, Size.L3);
                var before = lane.Position.x;
                _lanes.Tick(troop, FrameTime);
                if (before < Wall != lane.Position.x < Wall) Crossed.Add(lane.Position.y);
                if (lane.ClaimedSlotCode < 0 || (lane.ClaimedSlotPos - lane.Position).Magnitude() > lane.Radius) continue;
                _atPlace[troop] = _atPlace.GetValueOrDefault(troop) + 1;
                if (_atPlace[troop] < 5) continue;
                _lanes.StopLaneMove(troop);
                Outside.Remove(troop);
            }
        }
    }
}
