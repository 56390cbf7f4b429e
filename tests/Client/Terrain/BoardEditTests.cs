/*
 * Edits a board the way the map editor does, by painting, placing, stamping and removing, and
 * checks the models, angles, heights and lists that come of it. Most facts follow one path: an
 * element is set up in a callback, laid with Paint or Put, or made current with SetAddAssets
 * before an Add call, and then read back through At. Cells are written as (x, y) on the board and
 * as (x, 0, y) on its terrain, so At(0, 1) and the terrain's (0, 0, 1) are the same cell. A test
 * makes its own objects; only the list in Watched is static and has to be cleared before use.
 */
namespace Hexmarch.Tests;

using Hexmarch.Engine;
using Kiv;
using Range = Kiv.BuildBlock.Range;
using Type = Kiv.BuildBlock.Type;

public class BoardEditTests
{
    [Fact]
    public void EverySetOfNeighboursHasItsShape()
    {
        // The same sets of neighbours go to three blocks, because each reads them differently.
        // With N alone the road gives One1 and the ground Five1; with all but S it is the other
        // way round.
        using var board = new Board();
        var road = board.Road.Get<BuildBlock>()!;
        var ground = board.Element<BuildBlock>("ground").Get<BuildBlock>()!;
        // With edge set, neighbours that do not touch each other give no shape: NW and NE alone
        // end in None, while N, NW and S together give Two1.
        var edge = board.Element<BuildBlock>("cliff", block => block.edge = true).Get<BuildBlock>()!;

        // On a hex board Bottom is N, BottomLeft NW, BottomRight NE, Top S, TopLeft SW, TopRight SE.
        (Range Sides, Type Road, Type Ground, Type Edge)[] shapes =
        [
            (new(), Type.All, Type.All, Type.None),
            (new() { Bottom = true }, Type.One1, Type.Five1, Type.One1),
            (new() { Top = true }, Type.One4, Type.Five4, Type.One4),
            (new() { BottomLeft = true, BottomRight = true }, Type.BetweenFour4, Type.BetweenFour4, Type.None),
            (
                new()
                {
                    Bottom = true,
                    BottomLeft = true,
                    Top = true,
                },
                Type.BetweenRight6,
                Type.BetweenRight6,
                Type.Two1
            ),
            (
                new()
                {
                    BottomLeft = true,
                    BottomRight = true,
                    Top = true,
                },
                Type.BetweenThree2,
                Type.BetweenThree2,
                Type.None
            ),
            (
                new()
                {
                    Bottom = true,
                    BottomLeft = true,
                    BottomRight = true,
                    TopLeft = true,
                    TopRight = true,
                },
                Type.Five1,
                Type.One1,
                Type.Five1
            ),
            (
                new()
                {
                    Bottom = true,
                    BottomLeft = true,
                    BottomRight = true,
                    Top = true,
                    TopLeft = true,
                    TopRight = true,
                },
                Type.Center,
                Type.Center,
                Type.Center
            ),
        ];
        foreach (var (sides, onRoad, onGround, onEdge) in shapes)
        {
            // The sides stand in both tuples although they are equal, so that a failure shows
            // which set of neighbours went wrong.
            Assert.Equal(
                (sides, onRoad, onGround, onEdge),
                (sides, road.CheckHexType(sides), ground.CheckHexType(sides), edge.CheckHexType(sides))
            );
        }

        // Six sides, each present or absent, make 2^6 = 64 sets, from no neighbour at all to a
        // full ring.
        var all =
            from n in Flags
            from nw in Flags
            from sw in Flags
            from s in Flags
            from se in Flags
            from ne in Flags
            select new Range
            {
                Bottom = n,
                BottomLeft = nw,
                TopLeft = sw,
                Top = s,
                TopRight = se,
                BottomRight = ne,
            };
        // 64 different answers for 64 sets mean that no two sets share a shape. The cliff is left
        // out, since it answers None to several of them.
        Assert.Equal(64, all.Select(road.CheckHexType).Distinct().Count());
        Assert.Equal(64, all.Select(ground.CheckHexType).Distinct().Count());
    }

    private static readonly bool[] Flags = [false, true];

    /// <summary>
    /// Notes the cell of each hex refresh and then lets the base class do its work. The list is
    /// static so that all instances write to the same one, and it is a list rather than a set so
    /// that a cell refreshed twice counts twice.
    /// </summary>
    private sealed class Watched : BuildBlock
    {
        public static readonly List<Vector2Int> Refreshed = [];

        protected override void MakeHex(Vector3Int p)
        {
            Refreshed.Add(MathTools.ToVector2(p));
            base.MakeHex(p);
        }
    }

    [Fact]
    public void AStrokeTouchesOnlyWhatStandsWithinTwoSteps()
    {
        using var board = new Board(20, 20);
        var moor = board.Element<Watched>("moor", board.GiveShapes);
        // The field reaches five steps from the origin, and two steps around (1, 0) reach three at
        // most, so there is a block on every cell that the stroke could refresh.
        board.Paint(moor, HexCube.DistanceRange(default(Vector2Int), 5));
        // Painting the field has filled the list already; without this the count below would
        // include it.
        Watched.Refreshed.Clear();
        board.Paint(moor, new Vector2Int(1, 0));
        Assert.Equal(HexCube.DistanceRange(new Vector2Int(1, 0), 2).ToHashSet(), Watched.Refreshed.ToHashSet());
        // Two steps around a cell hold 1 + 6 + 12 = 19 cells. The sets compared above show that
        // they are the right ones, the count that none was refreshed twice.
        Assert.Equal(19, Watched.Refreshed.Count);
    }

    [Fact]
    public void ASquareBlockTurnsItsWallsOutwards()
    {
        using var board = new Board(8, 8, hex: false);
        var rock = board.Element<BuildBlock>(
            "rock",
            block =>
            {
                block.full = true;
                block.center = board.Model("rock");
            }
        );
        // The slope picks its model by where rock lies around it. One side gives a wall, two sides
        // that meet give the inner corner, two opposite sides the top, and a diagonal alone the
        // outer corner. The yaw goes in quarter turns: rock at (0, -1) is 0, (-1, 0) is 90, (0, 1)
        // is 180 and (1, 0) is 270.
        var slope = board.Element<BuildBlock>(
            "slope",
            block =>
            {
                block.key = "rock";
                block.center = board.Model("top");
                block.wall = board.Model("wall");
                block.inWall = board.Model("in");
                block.outWall = board.Model("out");
            }
        );
        (Vector2Int[] Rocks, string Model, float Yaw)[] cases =
        [
            ([new(0, 1)], "wall", 180),
            ([new(0, -1)], "wall", 0),
            ([new(1, 0)], "wall", 270),
            ([new(-1, 0)], "wall", 90),
            ([new(0, 1), new(-1, 0)], "in", 90),
            ([new(0, -1), new(1, 0)], "in", 270),
            ([new(1, 0), new(-1, 0)], "top", 0),
            ([new(1, 1)], "out", 180),
            ([new(-1, -1)], "out", 0),
            ([], "top", 0),
        ];
        foreach (var (rocks, model, yaw) in cases)
        {
            // Rocks of the case before would otherwise still count as neighbours.
            board.Clear();
            board.Paint(rock, rocks).Paint(slope, new Vector2Int(0, 0));
            Assert.Equal((model, yaw), (board.At(0, 0).GetName(), board.At(0, 0).GetAngle()));
        }
    }

    [Fact]
    public void WhatABlockCarriesStaysWhenTheGroundChanges()
    {
        using var board = new Board();
        // The tree covers its own cell and the six around it, and all seven refer to one and the
        // same item. That is why the castle cannot go to (0, 1) afterwards: the cell keeps the
        // tree.
        board.Paint(board.Grass, HexCube.DistanceRange(default(Vector2Int), 2)).Put(board.Tree, new Vector2Int(0, 0));
        var tree = board.At(0, 0).item!;
        Assert.All(HexCube.DistanceRange(default(Vector2Int), 1), cell => Assert.Same(tree, board.At(cell).item));
        board.Put(board.Castle, new Vector2Int(0, 1)); // a tree stands there
        Assert.Same(tree, board.At(0, 1).item);

        // Taken before the change, because the test is about how far the tree rises and not about
        // where it stands.
        var floor = tree.SceneObject.Position.Y;
        board.At(0, 0).SetHeight(7);
        // A height of 7 is cut to 5. The item goes up with its block by 0.475 for each step, here
        // 2.375.
        Assert.Equal((5, 5 * 0.475f), (board.At(0, 0).height, tree.SceneObject.Position.Y - floor));
        // Painting road over grass changes the block on the cell; the item has to be handed on to
        // the new one.
        board.Paint(board.Road, new Vector2Int(0, 1));
        Assert.Same(tree, board.At(0, 1).item);

        // (0, 1) is only one of the seven cells, yet naming it takes the whole tree away and frees
        // them all. The castle refused before can now be put there.
        board.Terrain.RemoveItem(new(0, 0, 1));
        Assert.True(tree.IsGone);
        Assert.All(HexCube.DistanceRange(default(Vector2Int), 1), cell => Assert.Null(board.At(cell).item));
        board.Put(board.Castle, new Vector2Int(0, 1));
        Assert.Equal(2, board.At(0, 1).item!.id);

        // With a piece of the ground below it, all of the tree goes, but not what took one of its cells.
        board.Put(board.Tree, new Vector2Int(0, -1));
        board.Put(board.Tree, new Vector2Int(1, 1));
        // This is an outer cell of the tree at (0, -1), not the one it was put on.
        board.Terrain.RemoveBlock(new Vector3Int(0, 0, -2));
        Assert.Null(board.At(0, -1).item);
        // The pattern fails for an empty cell as well as for an item that is gone, so the second
        // tree must still be there and alive.
        Assert.True(board.At(1, 0).item is { IsGone: false });
    }

    /// <summary>
    /// Thin ice has a model only for the middle of a field. Its border breaks, then the next ring, and so on, until
    /// nothing is left, neither in the list nor on the map nor in sight.
    /// </summary>
    [Fact]
    public void BlocksWithoutAModelGiveWayOneAfterAnother()
    {
        using var board = new Board(30, 30);
        var ice = board.Element<BuildBlock>("ice", block => block.center = board.Model("ice"));
        // AddSimpleBlock lays whatever was made current here, so this has to come before the loop.
        board.Terrain.SetAddAssets(ice);
        var field = HexCube.DistanceRange(default(Vector2Int), 9);
        foreach (var cell in field)
            board.Terrain.AddSimpleBlock(MathTools.ToVector3(cell));
        // A field of radius 9 has 1 + 3 * 9 * 10 = 271 cells. They are all still there, so laying
        // the ice does not break it; the refresh below does.
        Assert.Equal(field.Length, board.Terrain.blockList.Count);
        using var log = PlatformLog.Capture();
        // One call on a border cell is enough. The block there lacks neighbours, finds no model
        // and goes, which leaves the blocks beside it without a full ring in turn. If a removal
        // did not refresh its neighbours, the rest of the field would stay.
        board.Terrain.RefreshBlock(new Vector3Int(9, 0, 0));
        Assert.Empty(board.Terrain.blockList);
        Assert.All(field, cell => Assert.False(board.Terrain.HasBlock(MathTools.ToVector3(cell))));
        Assert.Empty(board.Terrain.SceneObject.Children);

        // With ground below it, the ground comes to light, as high as the ice was.
        ice.Get<BuildBlock>()!.emptyBlock = board.Grass;
        board.Terrain.AddSimpleBlock(default);
        board.At(0, 0).SetHeight(2);
        board.Terrain.RefreshBlock(default(Vector3Int));
        Assert.Equal(("grass-middle", 2), (board.At(0, 0).GetName(), board.At(0, 0).height));
        Errors.Expect("[BuildBlock] Create(null)");
    }

    /// <summary>A river with a bridge: the crossing belongs to the river, and the road goes on over it.</summary>
    [Fact]
    public void ABridgeJoinsTheRoadOnBothSidesOfARiver()
    {
        using var board = new Board();
        var river = board.Element<BuildRoad>(
            "river",
            block =>
            {
                block.road = true;
                block.emptyBlock = board.Grass;
                board.GiveShapes(block);
                var bridge = block.SceneObject.Add<BuildBlockLink>();
                // The link holds for a river cell with river to the N and S (range) and blocks of
                // the key "road" to the SW and NE (linkRange). Then the bridge is shown at the
                // given angle in place of the river's own shape.
                bridge.linkKey = "road";
                bridge.list.Add(
                    new()
                    {
                        type = Type.BetweenCenter1,
                        obj = board.Model("bridge"),
                        angle = 30,
                        range = new() { Top = true, Bottom = true },
                        linkRange = new() { TopLeft = true, BottomRight = true },
                    }
                );
            }
        );
        board.Paint(board.Grass, HexCube.DistanceRange(default(Vector2Int), 4));
        // Seven cells from y = -3 to y = 3, so the river has a neighbour on both sides at (0, 0).
        board.Lay(river, [.. Enumerable.Range(-3, 7).Select(y => new Vector2Int(0, y))]);
        Assert.Equal("river-between-center", board.At(0, 0).GetName());
        // The road leaves (0, 0) out, as the river lies there. Laying the cells on either side is
        // what must turn the crossing into a bridge.
        board.LayRoad(new(-2, 1), new(-1, 1), new(1, 0), new(2, 0));
        Assert.Equal(
            ("bridge", 30f, 1000),
            (board.At(0, 0).GetName(), board.At(0, 0).GetAngle(), board.At(0, 0).GetIndex())
        );

        board.Put(board.Castle, new(-2, 1), new(2, 0));
        // The castles are the two ends, and the road between them is listed once from each. Its
        // length of 5 counts the crossing: (-2, 1), (-1, 1), (0, 0), (1, 0), (2, 0).
        Assert.Equal(["-2,1>2,0 road 5", "2,0>-2,1 road 5"], board.Roads());

        // Saving and loading into a second terrain must bring back both the bridge and the roads
        // that lead over it.
        var copy = board.MakeTerrain(12, 10);
        copy.SetData(board.Terrain.GetData());
        Assert.Equal("bridge", copy.GetBlock(0, 0)!.GetName());
        Assert.Equal(board.Terrain.GetRoadData(), copy.GetRoadData());
    }

    [Fact]
    public void PavingJoinsTheTilesBesideIt()
    {
        using var board = new Board(8, 8, hex: false);
        var paving = board.Element<BuildCover>(
            "paving",
            cover =>
            {
                cover.road = true;
                // The names do not count neighbours: a tile with one neighbour shows zero, one
                // between two opposite tiles shows one, and one at a corner shows two.
                cover.zero = board.Model("end");
                cover.one = board.Model("line");
                cover.two = board.Model("bend");
                cover.three = board.Model("fork");
                cover.four = board.Model("cross");
            }
        );
        board.Paint(
            board.Grass,
            [.. from x in Enumerable.Range(-3, 6) from y in Enumerable.Range(-3, 6) select new Vector2Int(x, y)]
        );
        board.Terrain.SetAddAssets(paving);
        // The tiles form an L with its corner at (0, 0). Each is laid before its later neighbours,
        // so the earlier ones have to be turned again as the next arrive.
        foreach (var cell in new Vector3Int[] { new(0, 0, 0), new(-1, 0, 0), new(0, 0, 1), new(0, 0, 2) })
            board.Terrain.AddCover(cell);
        Assert.Equal(
            [("bend", 90f), ("end", 270), ("line", 90), ("end", 0)],
            new[] { Tile(0, 0), Tile(-1, 0), Tile(0, 1), Tile(0, 2) }
        );
        board.Terrain.RemoveCover(default);
        Assert.Null(board.At(0, 0).cover);

        (string, float) Tile(int x, int z) =>
            board.At(x, z).cover!.SceneObject.Children[0] is var tile ? (tile.Name, tile.LocalAngles.Y) : default;
    }

    [Fact]
    public void AnotherTerrainsBlocksAreRegisteredAtTheirLocalCellsAndRemovedFromBoth()
    {
        using var board = new Board();
        board.Terrain.SetAddAssets(board.Stamp("tile", new(0, 0), new(0, 1)));
        var stamp = board.Terrain.AddSub(new Vector3Int(3, 0, 3))!;

        // Unlike the call above, which places a new copy at a cell, this overload takes over the
        // blocks of a terrain that exists already. They are entered at the cells they have within
        // the stamp, (0, 0) and (0, 1), and not at (3, 3), and the stamp remains their parent.
        board.Terrain.AddSub(stamp);
        Assert.Equal(stamp.blockList, board.Terrain.blockList);
        Assert.Same(stamp, board.At(0, 1).Parent);
        Assert.False(board.Terrain.HasBlock(new(3, 0, 3)));

        var kept = board.At(0, 0);
        // Removed through the board, the block must leave the stamp's list too, or the stamp would
        // hold on to a block that no longer exists.
        board.Terrain.RemoveBlock(board.At(0, 1));
        Assert.Equal([kept], board.Terrain.blockList);
        Assert.Equal([kept], stamp.blockList);
        Assert.False(board.Terrain.HasBlock(new(0, 0, 1)));
    }

    [Fact]
    public void WhatIsPutOnAStampLiesOnItsCell()
    {
        using var board = new Board();
        board.Terrain.SetAddAssets(board.Stamp("tile", new(0, 0), new(0, 1)));
        // The stamp stands away from the origin, so its local cell (0, 1) and the same cell of the
        // board are different places. A cover or an item placed by the board's cells would show in
        // the positions compared below.
        var stamp = board.Terrain.AddSub(new Vector3Int(3, 0, 3))!;
        // The size comes first and Init after it, and both before anything is put on the stamp.
        stamp.SetSize(new(4, 4));
        stamp.Init();

        stamp.SetAddAssets(board.Element<BuildCover>("paving"));
        stamp.AddCover(new(0, 0, 1));
        stamp.SetAddAssets(board.Castle);
        stamp.AddItem(new(0, 0, 1));

        var block = stamp.GetBlock(0, 1)!;
        Assert.Equal(block.SceneObject.Position, block.cover!.SceneObject.Position);
        Assert.Equal(block.SceneObject.Position, block.item!.SceneObject.Position);
    }

    [Fact]
    public void ASelectedBlockIsLiftedByOneUnit()
    {
        using var board = new Board();
        var block = board.Paint(board.Grass, new Vector2Int(1, 1)).At(1, 1);
        var before = block.SceneObject.Position;
        block.Select();
        Assert.Equal(before with { Y = before.Y + 1 }, block.SceneObject.Position);
    }

    [Fact]
    public void MaterialsAreReplacedAtEveryDepthBelowAnObjectButNotOnIt()
    {
        var root = new SceneObject("root");
        var child = new SceneObject("child", root);
        // The group between has no renderer of its own, so the search must go on below an object
        // where there is nothing to replace.
        var grandchild = new SceneObject("grandchild", new SceneObject("group", root));
        MeshRenderer[] renderers =
        [
            root.Add<MeshRenderer>(),
            child.Add<MeshRenderer>(),
            grandchild.Add<MeshRenderer>(),
        ];
        var material = new Material();

        BuildGridTerrain.replaceMaterial(root, [material]);
        Assert.Equal([false, true, true], renderers.Select(renderer => renderer.Materials.Contains(material)));
    }

    [Fact]
    public void ANeighbourIsOfTheSameKindByItsKey()
    {
        using var board = new Board();
        board.Grass.Get<BuildBlock>()!.key = "grass";
        board.Road.Get<BuildBlock>()!.key = "road";
        board.Paint(board.Grass, new(0, 0), new(0, 1)).Paint(board.Road, new Vector2Int(0, -1));
        // Seen from (0, 0), grass lies to the S at (0, 1) and road to the N at (0, -1).
        var (block, terrain) = (board.At(0, 0), board.Terrain);

        Assert.True(block.HasBlock(default, HexDirectionRow.N));
        // The block's methods start at the given cell and take one step: S of (0, 1) is (0, 2),
        // which is empty.
        Assert.False(block.HasBlock(new(0, 1), HexDirectionRow.S));
        Assert.True(block.IsSameBlock(default, HexDirectionRow.S));
        Assert.False(block.IsSameBlock(default, HexDirectionRow.N));
        // The terrain's method gets the cell already reached, not the one to start from: (0, 1) is
        // the grass itself. An empty cell, as (0, 2) below, is never of the same kind.
        Assert.True(terrain.IsSameBlock(new Vector3Int(0, 0, 1), HexDirectionRow.S, block));
        Assert.False(terrain.IsSameBlock(new Vector3Int(0, 0, -1), HexDirectionRow.N, block));
        Assert.False(terrain.IsSameBlock(new Vector3Int(0, 0, 2), HexDirectionRow.S, block));
    }

    [Fact]
    public void NothingIsLeftOfAClearedBoard()
    {
        using var board = new Board();
        board
            .Paint(board.Grass, HexCube.DistanceRange(default(Vector2Int), 3))
            .Raise(2, new Vector2Int(1, 1))
            .Put(board.Tree, new Vector2Int(0, 0));
        board.Terrain.SetAddAssets(board.Stamp("tile", new Vector2Int(0, 0)));
        // The stamp lies outside the painted field, so Clear has to find blocks that came with
        // another terrain as well as painted ones.
        board.Terrain.ConfirmSub(board.Terrain.AddSub(new Vector3Int(0, 0, -5))!);
        board.Clear();
        Assert.Empty(board.Terrain.SceneObject.Children);
        Assert.Empty(board.Terrain.blockList);
        board.Terrain.ForEach((cell, _) => Assert.Fail($"{cell} is still taken"));
    }
}
