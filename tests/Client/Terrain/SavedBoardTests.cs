/*
 * Tests what a board keeps when it is saved and loaded, which roads it saves, and how stamps take
 * and free cells. Many tests start from Island, save it with GetData and load the entries into a
 * second terrain made by the same Board, so that both use the same templates. Roads are checked
 * twice: against a fixed list, and against a search of the blocks that does not read the saved
 * roads. The last two tests draw the line between a map that is refused as a whole and one of
 * which only some records are left out.
 */
namespace Hexmarch.Tests;

using Kiv;

public class SavedBoardTests
{
    /// <summary>
    /// Ground with sea on the right, a plateau, and a road that forks: to a castle beside it and over a ramp to one on
    /// the plateau. Two ports at the shore.
    /// </summary>
    private static Board Island()
    {
        var board = new Board();
        // Range takes a start and a count: x runs from -6 to 2 and y from -5 to 4. The ports at x
        // = 2 therefore stand on the last column of ground.
        Vector2Int[] ground =
        [
            .. from x in Enumerable.Range(-6, 9) from y in Enumerable.Range(-5, 10) select new Vector2Int(x, y),
        ];
        board.Paint(board.Grass, ground);
        board.Raise(1, new(-4, 3), new(-4, 4), new(-3, 4));
        // The long column climbs from the ground to the raised cells at y = 3 and 4, which makes
        // (-4, 2) the ramp. The three single cells are the branch to the castle at (-1, -1). The
        // heights must be there before the road is laid over them.
        board.LayRoad([
            .. from y in Enumerable.Range(-3, 8) select new Vector2Int(-4, y),
            new(-3, 0),
            new(-2, -1),
            new(-1, -1),
        ]);
        board.Put(board.Castle, new(-4, -3), new(-4, 4), new(-1, -1));
        board.Put(board.Port, new(2, -4), new(2, 3));
        board.Put(board.Tree, new Vector2Int(0, 3));
        return board;
    }

    [Fact]
    public void AMapSavedLoadedAndSavedAgainIsTheSameToTheLastByte()
    {
        using var board = Island();
        var first = board.Terrain.GetData();
        Assert.Equal(["b", "i", "r", "a", "a1", "a2", "a3", "v"], first.Keys);
        Assert.Equal([2], first["v"]);

        var copy = board.MakeTerrain(12, 10);
        copy.SetData(first);
        var second = copy.GetData();
        foreach (var (name, bytes) in first)
            Assert.True(bytes.AsSpan().SequenceEqual(second[name]), $"entry {name} differs");
    }

    [Fact]
    public void RoadsLeadFromNodeToNodeAndShipsFromPortToPort()
    {
        using var board = Island();
        Assert.True(board.At(-4, 2) is BuildRoad { isSlope: true, slopeDir: HexDirectionRow.S });
        // Each way is listed from both ends, and the number counts its cells with both castles: y
        // from -3 to 4 makes 8. The branch at (-3, 0) touches (-4, -1) as well as (-4, 0), so the
        // way from (-4, -3) leaves out (-4, 0) and has 6 cells, while the one from (-4, 4) has 8.
        Assert.Equal(
            [
                "-4,-3>-4,4 road 8",
                "-4,-3>-1,-1 road 6",
                "-4,4>-1,-1 road 8",
                "-4,4>-4,-3 road 8",
                "-1,-1>-4,-3 road 6",
                "-1,-1>-4,4 road 8",
            ],
            board.Roads().Where(road => road.Contains("road"))
        );
        Assert.Equal(2, board.Roads().Count(road => road.Contains("sea")));
    }

    /// <summary>
    /// Single cells rise and sink. Whoever walks from block to block over what joins must arrive exactly where the
    /// saved roads lead.
    /// </summary>
    [Fact]
    public void RaisingARoadMakesAndBreaksExactlyTheRoadsThatRampsAllow()
    {
        using var board = Island();
        // The fixed seed gives the same run each time, so a failure can be repeated.
        var random = new SeededRandom(8);
        var lengths = new HashSet<int>();
        for (var step = 0; step < 60; step++)
        {
            // Gathered anew in each step, because a change of height can turn road into ground and
            // laying the road brings it back.
            var road = board.Terrain.blockList.FindAll(block => block.road);
            var block = road[random.Next(road.Count)];
            block.SetHeight(random.Next(3));
            board.Refresh(MathTools.ToVector2(block.offset));
            // What lost its slope became ground: the player lays it again.
            if (step % 6 == 5)
            {
                board.LayRoad([
                    .. from y in Enumerable.Range(-3, 8) select new Vector2Int(-4, y),
                    new(-3, 0),
                    new(-2, -1),
                    new(-1, -1),
                ]);
            }

            // Only the part before the space, from>to, is kept, since Walks yields no lengths.
            // Both sides are sorted because they find the ways in different orders.
            string[] saved =
            [
                .. board.Roads().Where(line => line.Contains("road")).Select(line => line.Split(' ')[0]).Order(),
            ];
            Assert.Equal(Walks(board).Order(), saved);
            lengths.Add(saved.Length);
        }
        // The run must have met boards with no way, with one pair of castles joined (2 directions)
        // and with all three joined (6). Otherwise the comparison above might have held only
        // because nothing ever changed.
        Assert.Superset(new HashSet<int> { 0, 2, 6 }, lengths);
    }

    /// <summary>
    /// A breadth-first search from each node over blocks that RoadLink says are joined. It yields
    /// one line for each other node it reaches, so a pair that is joined appears once in each
    /// direction.
    /// </summary>
    private static IEnumerable<string> Walks(Board board)
    {
        var nodes = board.Terrain.blockList.Where(block => block.item is { node: true }).ToList();
        foreach (var start in nodes)
        {
            var reached = new HashSet<BuildBlock> { start };
            var open = new Queue<BuildBlock>([start]);
            while (open.TryDequeue(out var block))
            {
                // A node ends the walk: it is reported but its neighbours are not searched, so a
                // castle behind another castle is not reached through it.
                if (block != start && nodes.Contains(block))
                {
                    yield return $"{start.offset.X},{start.offset.Z}>{block.offset.X},{block.offset.Z}";
                    continue;
                }
                for (var d = HexDirectionRow.NE; d <= HexDirectionRow.N; d++)
                {
                    // The order of the conditions matters. Reached.Add comes last, so a neighbour
                    // that RoadLink refuses from this side is not marked and can still be reached
                    // from another, as with a ramp that is open only along its slope.
                    if (
                        board.Terrain.GetBlock(block.GetHexDirection(d)) is { road: true } next
                        && next.key == start.key
                        && BuildGridTerrain.RoadLink(block, next, d)
                        && reached.Add(next)
                    )
                    {
                        open.Enqueue(next);
                    }
                }
            }
        }
    }

    [Fact]
    public void AStampKeepsItsCellsThroughTurningMergingAndSaving()
    {
        using var board = new Board();
        var tile = board.Stamp("tile", new(0, 0), new(0, 1), new(1, 1), new(2, 1));
        board.Terrain.SetAddAssets(tile);
        var stamp = board.Terrain.AddSub(new Vector3Int(-2, 0, 1))!;
        board.Terrain.ConfirmSub(stamp);
        // Refresh turns the stamp by 60 degrees. Once it is confirmed again, only the turned cells
        // may be taken, and those from the first confirm must be free.
        stamp.Refresh();
        board.Terrain.ConfirmSub(stamp);

        // The expected cells are worked out without the terrain: turn each cell of the pattern
        // about its origin first, then move it to the anchor (-2, 1). The other way round would
        // swing the stamp about the middle of the board.
        Vector2Int[] cells =
        [
            .. new Vector2Int[] { new(0, 0), new(0, 1), new(1, 1), new(2, 1) }
                .Select(cell => HexCube.AddOffset(new(-2, 1), HexCube.Rotate(default, cell, 60)))
                .OrderBy(cell => cell.Y)
                .ThenBy(cell => cell.X),
        ];
        Assert.Equal(cells, Taken(board.Terrain));
        Assert.All(cells, cell => Assert.Same(stamp, board.Terrain.GetSub(MathTools.ToVector3(cell))));

        board.Terrain.Merge();
        Assert.Empty(board.Terrain.subList);
        Assert.All(board.Terrain.blockList, block => Assert.True(block.Check()));
        // A block holds its offset apart from the place of its scene object; after the merge both
        // must still name the same cell.
        Assert.All(
            board.Terrain.blockList,
            block =>
                Assert.Equal(
                    MathTools.ToVector2(block.offset),
                    HexCube.FromPosition(block.SceneObject.Position).ToOffset()
                )
        );

        var copy = board.MakeTerrain(12, 10);
        copy.SetData(board.Terrain.GetData());
        Assert.Equal(Taken(board.Terrain), Taken(copy));

        static List<Vector2Int> Taken(BuildTerrain terrain)
        {
            // Sorted by row and then column, so that the order in which ForEach visits the blocks
            // does not matter.
            var taken = new List<Vector2Int>();
            terrain.ForEach((cell, _) => taken.Add(cell));
            return [.. taken.OrderBy(cell => cell.Y).ThenBy(cell => cell.X)];
        }
    }

    [Fact]
    public void AStampThatDoesNotFitGoesAndFreesItsCells()
    {
        using var board = new Board();
        board.Paint(board.Grass, new Vector2Int(1, 0));
        board.Terrain.SetAddAssets(board.Stamp("tile", new(0, 0), new(0, 1)));
        var stamp = board.Terrain.AddSub(new Vector3Int(0, 0, 0))!;
        board.Terrain.ConfirmSub(stamp);
        Assert.True(board.Terrain.HasBlock(new(0, 0, 1)));
        stamp.Refresh();
        Assert.True(board.Terrain.AllowSub(stamp));
        stamp.Refresh();
        Assert.Equal(120, stamp.angle);
        Assert.False(board.Terrain.AllowSub(stamp)); // its second cell lies on the grass
        // Confirming a stamp that does not fit removes it. Only the grass is left, and (0, 0, 1),
        // held since the first confirm, is free again.
        board.Terrain.ConfirmSub(stamp);
        Assert.Equal([new(1, 0)], board.Terrain.blockList.Select(block => MathTools.ToVector2(block.offset)));
        Assert.False(board.Terrain.HasBlock(new(0, 0, 1)));
        Assert.Empty(board.Terrain.subList);
    }

    /// <summary>Maps come from strangers: a damaged one is refused before it touches the board.</summary>
    [Fact]
    public void ADamagedMapIsRefusedAsAWhole()
    {
        using var board = Island();
        var map = board.Terrain.GetData();
        var copy = board.MakeTerrain(12, 10);

        var blocks = map["b"];
        // The cuts have the lengths 0, 7, 14 and so on, so an empty entry is among them.
        for (var length = 0; length < blocks.Length; length += 7)
            Refused("b", blocks[..length]);
        for (var i = 5; i < 11; i++)
            Refused("b", [.. blocks[..i], (byte)~blocks[i], .. blocks[(i + 1)..]]);
        // Six numbers, one fewer than the shortest block record that is loaded in the next test.
        Refused(
            "b",
            TerrainEntry.Write([
                [0, 0, 0, 0, 1, 0],
            ])
        );
        // One cell far away spoils the whole entry, and the record before it must leave no block
        // either. Compare the next test, where a cell at 40, also beyond the board, is only left
        // out.
        Refused(
            "b",
            TerrainEntry.Write([
                [0, 0, 0, 0, 1, 0, 2],
                [5000, 0, 0, 0, 1, 0, 2],
            ])
        );
        // The smallest int has no positive counterpart: negated it overflows to itself, so a limit
        // tested by changing the sign would miss it.
        Refused(
            "b",
            TerrainEntry.Write([
                [int.MinValue, 0, 0, 0, 1, 0, 2],
            ])
        );
        Refused(
            "i",
            TerrainEntry.Write([
                [0, 0, 0, 0, 1],
            ])
        );
        Refused("i", [0xDD, 0x7F, 0xFF, 0xFF, 0xFF]); // two thousand million records in five bytes
        Refused("v", []);
        // This has to come last, because Refused copies the map and would then find two things
        // wrong instead of one.
        map.Remove("i");
        Assert.Throws<InvalidDataException>(() => copy.SetData(map));
        Assert.Empty(copy.blockList);

        void Refused(string name, byte[] bytes)
        {
            // A copy with a single entry replaced, so that the refusal has one cause. The empty
            // block list then shows that nothing was placed before the error was found.
            var damaged = new SavedMap(map) { [name] = bytes };
            Assert.Throws<InvalidDataException>(() => copy.SetData(damaged));
            Assert.Empty(copy.blockList);
        }
    }

    [Fact]
    public void WhatTheGameDoesNotKnowIsLeftOutOrShownPlainly()
    {
        using var board = new Board();
        using var log = PlatformLog.Capture();
        var grass = board.Grass.Get<BuildBlock>()!.elementId;
        var road = board.Road.Get<BuildBlock>()!.elementId;
        board.Terrain.SetData(
            new Dictionary<string, byte[]>
            {
                ["b"] = TerrainEntry.Write([
                    [0, 0, 0, 90, grass, 0, 2, -1, 99], // too high
                    [1, 0, 0, 60, road, 0, 15, 2007, 0], // a variant that the road does not have
                    [2, 0, 0, 0, 777, 0, 2], // an element from a newer game
                    [40, 0, 0, 0, grass, 0, 2], // beyond the board
                    [3, 0, 0, 0, road, 0, 15], // from before heights and variants
                ]),
                ["i"] = TerrainEntry.Write([
                    [0, 0, 0, 0, 777],
                    [-3, 0, 0, 0, board.Castle.Get<BuildItem>()!.elementId],
                ]),
            }
        );
        // Height 99 is cut to 5, and the unknown variant 2007 falls back to the plain road but
        // keeps its angle of 60. The unknown element and the cell at 40 leave no block, and the
        // short record gets height 0.
        Assert.Equal(
            [("grass-middle", 90f, 5), ("road-one", 60, 0), ("road-one", 0, 0)],
            board.Terrain.blockList.Select(block => (block.GetName(), block.GetAngle(), block.height))
        );
        Assert.Contains(log.Texts, text => text.Contains("无法恢复跳过 1 个"));
        // The game knows the castle, but no block lies at (-3, 0) to carry it, so it is skipped
        // and the log names it and its cell.
        Assert.Contains("[BuildTerrain.MakeItem] item 'castle' @ (-3, 0) 覆盖格无地块,跳过该 item", log.Texts);
    }
}
