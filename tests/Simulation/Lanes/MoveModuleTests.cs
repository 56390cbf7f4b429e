namespace Hexmarch.Tests;

using Core;

public class MoveModuleTests
{
    private static readonly Vector2Int[] Path = [new(0, 0), new(1, 0), new(2, 0)];
    private readonly Core _core = new();
    private readonly MoveModule _moves = new();

    public MoveModuleTests()
    {
        _core.RegisterModule(_moves);
        _core.Initialize();
    }

    [Fact]
    public void ATroopWalksFromCellToCellInTheTimeThatItsSpeedGives()
    {
        var troop = Troop(1, speed: 100);
        Assert.False(_moves.StartUnitMove(troop, [new(0, 0)]));
        Assert.True(_moves.StartUnitMove(troop, Path));
        var cells = new List<Vector2Int> { troop.GetPosition() };
        var frames = Walk(
            troop,
            () =>
            {
                if (cells[^1] != troop.GetPosition())
                    cells.Add(troop.GetPosition());
            }
        );
        Assert.Equal(Path, cells);
        Assert.Equal(5 * StepFrames(), frames);
        Assert.Equal([troop.MoveProp.SmallGridCube], _moves.GetOccupiedSmallGrids());
        Assert.Equal(UnitMoveStatus.NotMoving, _moves.UpdateUnitMove(troop));
    }

    /// <summary>The wall of standing troops is too long for the search to find a path around it.</summary>
    [Fact]
    public void ABlockedTroopWaitsAndResumesWhenACellIsReleased()
    {
        _moves.SetMaxPathfindNodes(20);
        var guards = new List<Troop>();
        for (var r = -30; r <= 30; r++)
        {
            guards.Add(Troop(100 + r, speed: 100));
            _moves.OccupySmallGrid(new(1, r), guards[^1], 2);
        }
        var troop = Troop(1, speed: 100);
        _moves.StartUnitMove(troop, Path);
        Walk(troop);
        Assert.False(troop.MoveProp.Moving);
        Assert.NotEqual(Path[^1], troop.GetPosition());

        var inFront = troop.MoveProp.SmallGridCube + new Vector2Int(1, 0);
        _moves.ReleaseSmallGrid(inFront);
        Assert.True(troop.MoveProp.Moving);
        Walk(troop);
        Assert.Equal(Path[^1], troop.GetPosition());
    }

    [Fact]
    public void PathfindingAvoidsOccupiedCellsAndStopsAtItsBudget()
    {
        var guard = Troop(9, speed: 100);
        _moves.OccupySmallGrid(new(1, 0), guard, 2);
        Assert.Equal([new(0, 0)], _moves.FindSmallGridPath(default, default, 1)!);
        Assert.Equal(4, _moves.FindSmallGridPath(default, new(2, 0), 1)!.Length);
        _moves.SetStrictOccupancy(false);
        Assert.Equal([new(0, 0), new(1, 0), new(2, 0)], _moves.FindSmallGridPath(default, new(2, 0), 2)!);
        _moves.SetMaxPathfindNodes(5);
        var started = _moves.FindSmallGridPath(default, new(50, 0), 2)!;
        Assert.Equal(10, started.Length);

        Assert.Equal(
            (-1, 1, 2),
            (MoveModule.FloorDiv(-1, 3), MoveModule.FloorDiv(4, 3), MoveModule.SmallGridDistance(default, new(2, -1)))
        );
        for (var x = -5; x <= 5; x++)
        {
            for (var y = -5; y <= 5; y++)
                Assert.Equal(new(x, y), _moves.SmallGridToBigGrid(_moves.BigGridToSmallGrid(new(x, y))));
        }
    }

    private static Troop Troop(int id, int speed) => new(id, side: 1) { MoveProp = new() { Speed = speed } };

    /// <summary>Frames of 50 ms that a small step takes at a speed of one unit a second.</summary>
    private int StepFrames() =>
        (int)
            Math.Ceiling(
                (_moves.GetSmallGridWorld(new(1, 0)) - _moves.GetSmallGridWorld(default)).Length() * 1000 / 50
            );

    private int Walk(Troop troop, Action? eachFrame = null)
    {
        var frames = 0;
        for (; troop.MoveProp.Moving && frames < 1000; frames++)
        {
            _core.SetRunTime(_core.RunTime + 50);
            _moves.UpdateUnitMove(troop);
            eachFrame?.Invoke();
        }
        return frames;
    }
}
