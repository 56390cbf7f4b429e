/*
 * Checks how a fighter is led over hex cells, both by GridPathPart, which times the legs of a
 * given path, and by GridMovePart, which waits for its owner to report each arrival. Most tests
 * hand over a path, let a chosen time pass and compare the place with the one that is due by then.
 * The fighter is also the listener, so its Heard list shows the order of the notices. Walk calls
 * the path part's OnUpdate after each frame; plain Run leaves the part to the stage alone.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Game;
using Kiv;

/// <summary>Walks over hex cells. A whole leg takes one second.</summary>
public class GridPathTests : SceneTest
{
    /// <summary>
    /// Four cells in a line make three legs, so walking all of it takes 3 seconds. The tests share
    /// this array, so nothing may write into it.
    /// </summary>
    private static readonly Vector2Int[] Column = [new(0, 0), new(0, 1), new(0, 2), new(0, 3)];

    private readonly Fighter _walker;
    private readonly GridPathPart _part;

    public GridPathTests()
    {
        // The base constructor has just set the clock to 0, so this has to come after it. Times
        // compared below count from 60,000.
        Global.gameTime = 60_000;
        _walker = MakeFighter();
        _part = _walker.SceneObject.Add<GridPathPart>();
        _part.Init(_walker);
        _part.SetNotice(_walker);
    }

    [Fact]
    public void AWalkOverATurnAndASlopeTellsEveryStepInOrder()
    {
        Vector2Int[] path = [new(0, 0), new(0, 1), new(0, 2), new(1, 2), new(1, 3)];
        TerrainHeight.Provider = cell => cell == path[4] ? 0.5f : 0;
        var cells = path.Select(cell => TerrainHeight.Lift(Fighter.Cell(cell.X, cell.Y))).ToArray();
        // Each point lies midway between two neighbouring cells but takes the height of the cell
        // being entered, so the last one is already at 0.5.
        var edges = Enumerable
            .Range(0, 4)
            .Select(i => MathTools.GetMiddle(cells[i], cells[i + 1]) with { Y = cells[i + 1].Y })
            .ToArray();
        var arch = MathTools.GetMiddle(edges[2], edges[3]) + Vector3.UnitY * TerrainHeight.SlopeArc;

        _part.MoveHexPosition(path, 0, path, 0, 0);
        Walk(1);
        AssertNear(cells[1], _walker.GetPosition());
        Walk(1);
        Assert.Equal(GridPathPart.PathMoveType.Turn, _part.type);
        // After 2 seconds the walker is in the middle of its turn. The curve runs from border to
        // border with the cell's centre as its control point, so the centre itself is not touched.
        AssertNear(MathTools.SBLP(edges[1], cells[2], edges[2], 0.5f), _walker.GetPosition());
        Walk(1);
        Assert.Equal(GridPathPart.PathMoveType.Slope, _part.type);
        // Half way along the curve the ends count a quarter each and the control point a half.
        // With ends at 0 and 0.5 and the arch at 0.25 + SlopeArc, that is 0.125 + 0.125 + SlopeArc
        // / 2.
        Assert.Equal(0.25f + TerrainHeight.SlopeArc / 2, _walker.GetPosition().Y, 0.001f);
        Walk(1);

        AssertNear(cells[4], _walker.GetPosition());
        Assert.Equal(
            [
                "moves",
                "starts",
                Fighter.HeadsFor(edges[0]),
                "joins 0,1",
                Fighter.HeadsFor(cells[1]),
                "reaches 0,1",
                Fighter.HeadsFor(edges[1]),
                "joins 0,2",
                Fighter.HeadsFor(cells[2]),
                "reaches 0,2",
                Fighter.HeadsFor(edges[2]),
                "joins 1,2",
                Fighter.HeadsFor(arch),
                "reaches 1,2",
                Fighter.HeadsFor(edges[3]),
                "joins 1,3",
                Fighter.HeadsFor(cells[4]),
                "reaches 1,3",
                "stands",
                "stays",
            ],
            _walker.Heard
        );
    }

    [Fact]
    public void APathThatIsReportedAgainDoesNotRestartTheLeg()
    {
        _part.MoveHexPosition(Column, 0, Column, 0, 0);
        Walk(0.8f);
        _walker.Heard!.Clear();
        // After 0.8 seconds the walker is already in the second cell, so index 1 tells it nothing
        // new. The 2.2 seconds below complete the 3 of the whole path, which a restarted leg would
        // overrun.
        _part.MoveHexPosition(Column, 1, Column, 0, 0);
        Assert.Empty(_walker.Heard);
        Walk(2.2f);
        Assert.Equal("stays", _walker.Heard[^1]);
    }

    [Theory]
    [InlineData(0.3f)]
    [InlineData(0)]
    public void ACourseChangeBackToTheCentreWalksOnAtItsNormalPace(float walked)
    {
        Vector2Int[] back = [new(0, 0), new(0, -1), new(0, -2)];
        _part.MoveHexPosition(Column, 0, Column, 0, 0);
        Walk(walked);
        _part.MoveHexPosition(back, 0, back, 0, pr: 2);
        // The way back to the centre takes as long as the way out, and the first new leg takes 1
        // second: after 0.3 seconds out that makes 1.3. With 0 the new path comes before any frame
        // has passed.
        Walk(walked + 1);
        AssertNear(Fighter.Cell(0, -1), _walker.GetPosition(), within: 0.05f);
        Walk(1.1f);
        Assert.False(_part.IsMoving());
        AssertNear(Fighter.Cell(0, -2), _walker.GetPosition());
    }

    [Fact]
    public void AFrozenWalkEndsThatMuchLaterHoweverOftenItWasStopped()
    {
        var ended = 0;
        _part.MoveHexPosition(Column, 0, Column, 0, 0);
        _part.WaitStopDoing(() => ended = Global.gameTime);
        _part.Resume();
        Walk(1);
        _part.Stop();
        Walk(1);
        // A second stop must not begin the pause anew. The walk takes 3 seconds and the pause 2,
        // so it ends at 60,000 + 5,000; counting from here would lose one second.
        _part.Stop();
        Walk(1);
        AssertNear(Fighter.Cell(0, 1), _walker.GetPosition());
        _part.Resume();
        Walk(3);
        Assert.Equal(65_000, ended);
    }

    [Fact]
    public void AStopEndsAtTheCentreOfItsCellWhenTheLegWasDue()
    {
        _part.MoveHexPosition(Column, 0, Column, 0, 0);
        Walk(0.7f);
        _part.StopHexPosition(Column[1]);
        // The stop comes at 0.7 seconds, when the cell has been entered but its centre is not due
        // until 1, so the walker still finishes the leg.
        Walk(0.8f);
        AssertNear(Fighter.Cell(0, 1), _walker.GetPosition());
        Assert.Equal(["reaches 0,1", "stands", "stays"], _walker.Heard![^3..]);
    }

    [Theory]
    [InlineData(2, false)]
    [InlineData(3, true)]
    public void OnlyTheEndOfTheWholePlanEndsTheRoute(int place, bool ends)
    {
        var route = new Route();
        _part.SetPathNotice(route);
        // The cells walked are the same in both cases and only the index into the plan differs.
        // The plan has four points, so just the case of place 3, its last index, ends the route.
        _part.MoveHexPosition(Column, 0, [Column[0], Column[^1], new(2, 3), new(4, 3)], place - 1, 0);
        Walk(3.1f);
        Assert.False(_part.IsMoving());
        Assert.Equal(ends, route.HasArrived);
    }

    [Theory]
    [InlineData(2, 2, "0,0 0,1 0,2 1,2")]
    [InlineData(0, 0, "0,0 1,0")]
    [InlineData(9, -1, "0,9 1,9")]
    public void ANewPathGoesOnFromWhereItMeetsTheOldOne(int row, int place, string joined)
    {
        Vector2Int[] path = [new(0, row), new(1, row)];
        Assert.Equal(place, GridPathPart.FindOffset(Column, path));
        Assert.Equal(Math.Max(place, 0), GridPathPart.FindIndex(path[0], Column));
        // Old cells before the meeting place are kept and the new path follows. For place 2 that
        // is 0,0 and 0,1, then 0,2 and 1,2; for -1 nothing of the old path remains.
        var cells = GridPathPart.Splicing(Column, path, place).Select(cell => $"{cell.X},{cell.Y}");
        Assert.Equal(joined, string.Join(' ', cells));
    }

    [Fact]
    public void AWalkerMayLeaveItsCells()
    {
        _part.SetPosition(new(0.3f, 0, 0.4f));
        Assert.True(_part.IsMoving());
        Run(2);
        AssertNear(new(0.3f, 0, 0.4f), _walker.GetPosition());
    }

    [Theory]
    [InlineData(3000, new[] { "reaches 0,1", "reaches 0,2", "reaches 0,3" })]
    [InlineData(0, new[] { "reaches 0,3" })]
    public void AFlightReportsTheCellsBelowIt(float time, string[] reached)
    {
        Vector2Int[] flight = [Column[0], Column[3]];
        _part.MoveLinePosition(flight, 0, flight, 0, time);
        // The extra frame gives the flight of 0 milliseconds one update in which to arrive.
        Walk(time / 1000 + FrameTime);
        Assert.Equal(reached, _walker.Heard!.Where(notice => notice.StartsWith("reaches")));
        AssertNear(Fighter.Cell(0, 3), _walker.GetPosition());
    }

    [Fact]
    public void AnOwnerDrivenWalkWritesOneLegForEachArrival()
    {
        Vector2Int[] path = [new(0, 0), new(0, 1), new(1, 1)];
        var part = _walker.SceneObject.Add<GridMovePart>();
        part.Init(_walker);
        part.SetNotice(_walker);
        part.StartMove(path, 0);
        part.OnGridArrive(0);
        // Two seconds would be enough for two legs, but without the next arrival the walker waits
        // at the border of the first cell.
        Run(2);
        AssertNear(MathTools.GetMiddle(path[0], path[1]), _walker.GetPosition());
        part.OnGridArrive(1);
        Assert.Equal(SegType.Turn, part.segType);
        part.OnGridArrive(2);
        Run(0.5f);
        AssertNear(Fighter.Cell(1, 1), _walker.GetPosition());

        _walker.Heard!.Clear();
        // Index 9 lies behind the end of the path, so the walk starts and ends at once, without
        // "moves".
        part.StartMove(path, snapIndex: 9);
        Assert.Equal(["starts", "stands", "stays"], _walker.Heard);
    }

    private void Walk(float seconds) => Run(seconds, _part.OnUpdate);

    private sealed class Route : GridPathPart.PathNotice
    {
        public bool HasArrived { get; private set; }

        public void StartPath(Vector2Int[] positions, int index, Vector2Int[] planPositions, int planIndex) { }

        public void Change(int index, int planIndex) { }

        public void Arrive() => HasArrived = true;

        public void Stop(Vector2Int cell) { }
    }
}
