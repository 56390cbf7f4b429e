namespace Hexmarch.Tests;

using Game.Modules;
using Game.Spaces;
using CBuild = Game.Modules.CastleLogicModule.CBuild;

/// <summary>Raids on one straight road, which runs up column 0 from the gate at row 0.</summary>
public sealed class RaidTests
{
    private const int Step = 100;
    private static readonly Vector2Int Gate = new(0, 0);

    private readonly CastleLogicModule _raid = new();
    private readonly List<(int Stars, int Percent)> _results = [];
    private long _now = 10_000;

    [Theory]
    [InlineData(0, 1, 1, 25)]
    [InlineData(3, 1, 0, 25)]
    [InlineData(3, 2, 1, 50)]
    [InlineData(1, 3, 2, 75)]
    [InlineData(3, 4, 3, 100)]
    [InlineData(-1, 0, 1, 0)]
    public void StarsAreForTheCoreForHalfAndForAll(int core, int weak, int stars, int percent)
    {
        var buildings = Enumerable.Range(0, 4).Select(i => House(row: 2 + i, hp: i < weak ? 3 : 9999)).ToList();
        buildings.ElementAtOrDefault(core)?.IsCore = true;
        Begin(buildings, army: 1, timeLimit: 10_000);
        _raid.Deploy(Gate);

        Run(9_900);
        Assert.Equal(percent == 100, _raid.Ended);
        Run(1_000);
        Assert.Equal([(stars, percent)], _results);
    }

    [Fact]
    public void ATroopWalksThreeCellsASecondAndHitsAtItsPace()
    {
        var house = House(row: 6, hp: 100);
        Begin([house], army: 1);
        Assert.True(_raid.Deploy(Gate));
        Assert.False(_raid.Deploy(Gate));

        Run(1_100);
        Assert.Equal(new(0, 3), _raid.Troops[0].Pos);
        Run(800);
        Assert.Equal(100, house.Hp);
        Run(1_200);
        Assert.Equal(100 - 3 * 3, house.Hp);
    }

    [Fact]
    public void ATowerShootsTheOldestOfTheNearestAndTheRaidEndsWithTheLastTroop()
    {
        var tower = Tower(new(3, 1));
        var tooFar = Tower(new(4, 0));
        Begin([tower, tooFar], army: 2);
        List<(CBuild, int)> shots = [];
        _raid.OnTowerFire = (shooter, troop) => shots.Add((shooter, troop.Id));
        _raid.Deploy(Gate);
        _raid.Deploy(Gate);

        Run(1_900);
        Assert.Equal([(tower, 1), (tower, 1), (tower, 2), (tower, 2)], shots);
        Assert.Empty(_results);
        Run(Step);
        Assert.Equal([(1, 0)], _results);
    }

    [Fact]
    public void SavedRoadCellsJoinTheirNeighboursWhateverTheirOrder()
    {
        int[] twoRoads = [0, 2, 0, 0, 0, 1, 5, 5, 5, 6];
        int[] editorsPath = [0, 2, 9, 9, 0];
        Vector2Int[] buildings = [new(5, 6), new(0, 2), new(9, 9)];

        Assert.Equal([new(5, 6), new(9, 9)], Unreachable(twoRoads));
        Assert.Equal([new(5, 6)], Unreachable(twoRoads, editorsPath, [5, 6, 0]));

        List<Vector2Int> Unreachable(params int[][] entries) =>
            CastleLogicModule.FindUnreachableBuildings([Gate], buildings, CastleLayout.RoadPathsOf(entries));
    }

    [Fact]
    public void BadRecordsAreSkippedOrReadLeniently()
    {
        string[] records =
        [
            """{"id":7,"offset":" 4 , -2 ","detail":{"health":"35"}}""",
            "{broken",
            """{"id":"x","offset":"3","detail":{}}""",
            """{"id":8,"offset":"a,b","detail":{"health":"many"}}""",
        ];
        var parsed = CastleMapParser.ParseBuildings(records, """{"keyBuild":"3,0"}""", [7], towerRange: 3, towerAtk: 2);

        Assert.Equal(
            [(1, new(4, -2), 35, false, 3), (2, new(3, 0), 20, true, 0), (3, new Vector2Int(0, 0), 0, false, 0)],
            parsed.Select(build => (build.Id, build.Pos, build.Hp, build.IsCore, build.TowerRange))
        );
    }

    private static CBuild House(int row, int hp) =>
        new()
        {
            Id = row,
            Pos = new(0, row),
            Hp = hp,
        };

    /// <summary>Off the road, so that troops stay at the gate. Two shots fell one.</summary>
    private static CBuild Tower(Vector2Int cell) =>
        new()
        {
            Id = cell.X,
            Pos = cell,
            Hp = 1,
            IsTower = true,
            TowerRange = 3,
            TowerAtk = 5,
        };

    private void Begin(List<CBuild> buildings, int army, long timeLimit = 0)
    {
        Vector2Int[] road = [.. Enumerable.Range(0, 10).Select(row => new Vector2Int(0, row))];
        _raid.OnEnd = (stars, percent) => _results.Add((stars, percent));
        _raid.Load(buildings, [road], [Gate], army, timeLimit);
        _raid.Start(_now);
    }

    private void Run(int milliseconds)
    {
        for (var passed = 0; passed < milliseconds; passed += Step)
            _raid.Tick(_now += Step, Step / 1000f);
    }
}
