namespace Hexmarch.Tests;

using System.Numerics;
using Kiv;

public class HexCubeTests
{
    private static readonly Vector2Int[] Somewhere =
    [
        new(0, 0),
        new(3, 1),
        new(-1, 0),
        new(-3, -2),
        new(-4, 5),
        new(1, -7),
    ];

    public static TheoryData<HexMode, HexOffset, Vector2Int[][]> Layouts =>
        new()
        {
            { HexMode.Row, HexOffset.EVEN, HexDirectionExtensions.EVENQ },
            { HexMode.Row, HexOffset.ODD, HexDirectionExtensions.ODDQ },
            { HexMode.Column, HexOffset.EVEN, HexDirectionExtensions.EVENR },
            { HexMode.Column, HexOffset.ODD, HexDirectionExtensions.ODDR },
        };

    [Theory, MemberData(nameof(Layouts))]
    public void NeighbourTablesAgreeWithCubeCoordinatesInEveryLayout(
        HexMode mode,
        HexOffset offset,
        Vector2Int[][] table
    )
    {
        var layout = new HexMetrics(0.5f, 0.5f, mode, offset);
        foreach (var cell in Somewhere)
        {
            var cube = HexCube.FromOffset(cell, layout);
            Assert.Equal(cell, cube.ToOffset());
            Assert.Equal(
                cell,
                HexCube.FromPosition(cube.ToPosition() + new Vector3(0.2f, 9, -0.2f), layout).ToOffset()
            );

            var line = (mode == HexMode.Row ? cell.X : cell.Y) & 1;
            for (var d = 0; d < 6; d++)
            {
                Assert.Equal(HexCube.Neighbor(cube, d).ToOffset(), cell + table[line][d]);
                var diagonal = HexCube.FromOffset(cell + table[2 + line][d], layout);
                Assert.Equal(mode == HexMode.Row ? 6 + d : 6 + (d + 1) % 6, HexCube.ToDirection(cube, diagonal));
            }
        }
    }

    [Fact]
    public void CellsConvertToWorldPositionsAndBack()
    {
        (Vector2Int Cell, Vector3 Place)[] places =
        [
            (new(1, 0), new(0.75f, 0, -0.4330127f)),
            (new(0, 1), new(0, 0, 0.8660254f)),
            (new(2, 0), new(1.5f, 0, 0)),
        ];
        foreach (var (cell, place) in places)
        {
            Assert.Equal(0, Vector3.Distance(place, HexCube.FromOffset(cell).ToPosition()), 1e-6);
            Assert.Equal(cell, HexCube.FromPosition(place).ToOffset());
        }
        Assert.Equal(new Vector2(0.495f, 0), HexMetrics.Default.positionVERTEX[0]);
        Assert.Equal(0, Vector2.Distance(new(0.2475f, 0.4330127f), HexMetrics.Default.positionVERTEX[1]), 1e-6);

        // Halfway between cells: halves go to the even number, ties recompute r.
        Assert.Equal(new Vector2Int(0, 0), HexCube.HexRound(0.5, -0.5, 0).ToVector2());
        Assert.Equal(new Vector2Int(2, -2), HexCube.HexRound(1.5, -1.5, 0).ToVector2());
    }

    [Fact]
    public void RangesAndRingsHaveAFixedOrder()
    {
        Assert.Equal(
            [new(2, 0), new(2, 1), new(3, 0), new(3, 1), new(3, 2), new(4, 0), new(4, 1)],
            HexCube.DistanceRange(new Vector2Int(3, 1), 1)
        );
        Assert.Equal(
            [
                new(-2, -1),
                new(-1, -1),
                new(0, -2),
                new(1, -1),
                new(2, -1),
                new(2, 0),
                new(2, 1),
                new(1, 2),
                new(0, 2),
                new(-1, 2),
                new(-2, 1),
                new(-2, 0),
            ],
            HexCube.DistanceRing(default, 2)
        );
        Assert.Equal([new(1, 0), new(1, 1), new(0, 1), new(-1, 1), new(-1, 0), new(0, -1)], HexCube.BaseRange(default));
        Assert.Equal(
            [new(0, 0), new(0, 1), new(1, 0), new(1, 1)],
            HexCube.DistanceRange(new(1, 1), default(Vector2Int), 1)
        );
        Assert.Empty(HexCube.DistanceRing(default, 0));
        Assert.Empty(HexCube.DistanceRange(default(Vector2Int), -1));
        foreach (var cell in Somewhere)
            Assert.All(HexCube.DistanceRing(cell, 4), far => Assert.Equal(4, HexCube.Distance(cell, far)));
    }

    [Fact]
    public void RotationKeepsDistancesAndAFullTurnChangesNothing()
    {
        Vector2Int center = new(3, -2);
        Vector2Int cell = new(5, 1);
        Assert.Equal(new Vector2Int(-1, 2), HexCube.Rotate(new(0, 2), new Vector2Int(0, 1), 60)); // N becomes NW
        for (var angle = -360; angle <= 360; angle += 60)
        {
            var turned = HexCube.Rotate(center, cell, angle);
            Assert.Equal(HexCube.Distance(center, cell), HexCube.Distance(center, turned));
            Assert.Equal(cell, HexCube.Rotate(center, turned, -angle));
            Assert.Equal(angle % 360 == 0, turned == cell);
        }
        Assert.Equal(1, HexDirectionRow.N.Offset(HexDirectionRow.NE));
        Assert.Equal(1, HexDirectionRowDouble.NNW.OffsetDouble(HexDirectionRowDouble.NE));
    }

    /// <summary>Stored in units and in the hashes that peers compare: these labels never change.</summary>
    [Theory]
    [InlineData(HexDirectionRow.N, HexDirectionRow.S)]
    [InlineData(HexDirectionRow.S, HexDirectionRow.N)]
    [InlineData(HexDirectionRow.NE, HexDirectionRow.SE)]
    [InlineData(HexDirectionRow.SE, HexDirectionRow.NE)]
    [InlineData(HexDirectionRow.NW, HexDirectionRow.SW)]
    [InlineData(HexDirectionRow.SW, HexDirectionRow.NW)]
    public void AUnitStoresTheMirroredDirectionOfItsStep(HexDirectionRow step, HexDirectionRow kept)
    {
        foreach (var cell in Somewhere)
        {
            var next = HexCube.GetPoint(cell, step);
            Assert.Equal(kept, HexCube.GetInDirection(cell, next));
            Assert.Equal(kept, HexCube.GetOutDirection(cell, next));
        }
        Assert.Equal(HexDirectionRow.NE, HexCube.GetInDirection(default, new(0, 2)));
    }

    [Fact]
    public void AtMaximumRangeOnlyApproachingUnitsAreInRange()
    {
        Vector2Int attacker = new(1, 3);
        foreach (var target in HexCube.DistanceRing(attacker, 3))
        {
            var cube = HexCube.RemoveOffset(HexCube.FromOffset(target), HexCube.FromOffset(attacker));
            var onALine = cube.q == 0 || cube.r == 0 || cube.s == 0;
            foreach (var next in HexCube.BaseRange(target))
            {
                // Coming nearer on a line means the step along it or one of the two beside it, which keep the distance.
                var nearer = HexCube.Distance(attacker, next) <= 3;
                Assert.Equal(
                    nearer || !onALine,
                    HexCube.InRange(attacker, target, 3, HexCube.GetInDirection(target, next))
                );
                Assert.True(HexCube.InRange(attacker, target, 4, HexCube.GetInDirection(target, next)));
            }
        }
    }

    [Fact]
    public void TheGroundIsFlatWithoutAHeightProvider()
    {
        Assert.Equal(new Vector3(1, 2, 3), TerrainHeight.Lift(new(1, 2, 3)));
        TerrainHeight.Provider = cell => cell == new Vector2Int(1, 0) ? 0.5f : 0;
        try
        {
            Assert.Equal(0.5f, TerrainHeight.Y(new Vector2Int(1, 0)));
            Assert.Equal(new Vector3(0.8f, 2.5f, -0.5f), TerrainHeight.Lift(new(0.8f, 2, -0.5f)));
        }
        finally
        {
            TerrainHeight.Provider = null;
        }
    }

    [Fact]
    public void HexCoordinatesAgreeWithCubes()
    {
        Assert.Equal((-3, 0), (HexCoordinates.FromOffset(-3, 1).x, HexCoordinates.FromOffset(-3, 1).z));
        foreach (var mode in new[] { HexMode.Row, HexMode.Column })
        {
            var layout = new HexMetrics(0.5f, 0.5f, mode, HexOffset.ODD);
            foreach (var cell in Somewhere)
            {
                var there = HexCoordinates.FromOffset(cell, layout);
                Assert.Equal(cell, there.ToOffset());
                Assert.Equal(cell, HexCoordinates.FromPosition(there.ToPosition(), layout).ToOffset());
                Assert.Equal(0, there.DistanceTo(HexCoordinates.FromOffset(0, 0)));
                for (var turn = 0; turn < 360; turn += 60)
                {
                    var nearCorner = there.ToPosition() + Way(mode, turn, 0.9f * layout.OuterRadius);
                    Assert.Equal(cell, HexCoordinates.FromPosition(nearCorner, layout).ToOffset());
                    var neighbour = there.ToPosition() + Way(mode, turn + 30, layout.InnerDiameter);
                    Assert.Equal(1, there.DistanceTo(HexCoordinates.FromPosition(neighbour, layout)));
                }
            }
        }

        static Vector3 Way(HexMode mode, float degrees, float length)
        {
            var (across, along) = MathF.SinCos(float.DegreesToRadians(degrees));
            return length * (mode == HexMode.Column ? new Vector3(across, 0, along) : new(along, 0, across));
        }
    }
}
