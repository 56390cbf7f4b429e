/*
 * Tests single pieces: a terrain that follows the block window, walls, items that turn, and areas
 * marked out by corners. Most tests use a Board, which brings small models of its own; the two
 * without it call Stage.Begin and Stage.End themselves. The window is shared through
 * BlockTools.SyncManager, so the test that moves it also has to reset it.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Kiv;

public class PieceTests
{
    /// <summary>Draws what the window tells it.</summary>
    private sealed class Watcher : TerrainBase
    {
        /// <summary>
        /// A list and not a set, so a block reported twice is counted twice; this is how a second
        /// Create that subscribed again would show.
        /// </summary>
        public readonly List<Vector2Int> Loaded = [];

        protected override void OnAddBlock(Block block) => Loaded.Add(block.Position);

        protected override void OnRemoveBlock(Block block) => Loaded.Remove(block.Position);
    }

    [Fact]
    public void ATerrainFollowsTheWindowAsLongAsItIsThere()
    {
        Stage.Begin();
        var window = BlockTools.SyncManager;
        try
        {
            var terrain = new SceneObject("ground").Add<Watcher>();
            terrain.Create();
            terrain.Create(); // hears everything once all the same
            terrain.ChangeLevel(2);
            Assert.Equal((new(12, 12), new(18, 18)), (window.Gap, window.GapWrap));
            Assert.Equal(9, terrain.Loaded.Count);
            // The point lies a little off the middle of the cell and five units up. The centre
            // must still come out as the plain offset cell (30, 0, 4), with no height.
            terrain.UpdateCenter(HexCube.FromOffset(new(30, 4)).ToPosition() + new Vector3(0.1f, 5, 0));
            Assert.Equal(new Vector3(30, 0, 4), terrain.center);
            Assert.Equal(window.currentSet.ToHashSet(), terrain.Loaded.ToHashSet());

            terrain.SceneObject.Destroy();
            // The step lets the destruction take effect. The window then jumps far away, which
            // would change the list if the terrain were still listening.
            Stage.Step(0.1f);
            var before = terrain.Loaded.Count;
            window.UpdateCenter(new(300, 0, 300));
            Assert.Equal(before, terrain.Loaded.Count);
        }
        finally
        {
            // This runs even when an assertion fails, as the window outlives the test and would
            // carry its level and centre into the next one.
            window.Init(0, 0);
            Stage.End();
        }
    }

    [Fact]
    public void AWallShowsThePieceOfItsCourse()
    {
        using var board = new Board();
        var wall = new SceneObject("wall").Add<BuildWall>();
        wall.straight = board.Model("straight");
        wall.largeInner = board.Model("inner");
        wall.straightGate = board.Model("gate");
        (BuildWall.Kind, int Flow, bool Gate, string Piece, int Angle)[] courses =
        [
            (BuildWall.Kind.Straight, 400, false, "straight", 310),
            (BuildWall.Kind.Straight, 10, false, "straight", -80),
            (BuildWall.Kind.LargeInner, 0, false, "inner", -120),
            (BuildWall.Kind.LargeInner, 0, true, "gate", -90),
        ];
        // A straight piece stands at its flow minus 90, without wrapping: 400 gives 310 and 10
        // gives -80. The same inner course shows its own piece at -120, but with a gate it takes
        // the straight gate at -90.
        foreach (var (kind, flow, gate, piece, angle) in courses)
        {
            wall.Show(kind, flow, gate);
            Assert.Equal((piece, angle), (wall.CurrentVariantName, wall.angle));
            // Exactly one child means that the piece of the course before has been taken away.
            Assert.Equal(piece, Assert.Single(wall.SceneObject.Children).Name);
        }
        // No model was set for this kind, so the wall must end up empty and not keep the gate from
        // the last round.
        wall.Show(BuildWall.Kind.SmallOuter, 0, false);
        Assert.Empty(wall.SceneObject.Children);
    }

    [Fact]
    public void AnItemTurnsWhereItsBlockPoints()
    {
        using var board = new Board();
        board.Paint(board.Grass, HexCube.DistanceRange(default(Vector2Int), 3));
        board.LayRoad(new(0, 0), new(0, 1));
        Assert.Equal(HexDirectionRow.S, board.At(0, 0).GetDirection()); // a dead end that is joined on S
        board.Put(board.Castle, new Vector2Int(0, 0));
        var castle = board.At(0, 0).item!;
        castle.offsetAngle = 10;
        castle.SetDirection(board.At(0, 0).GetDirection());
        // S gives 180, and the item's own offset of 10 is added to it.
        Assert.Equal(190, castle.GetAngle());
    }

    [Fact]
    public void AFootprintTurnsInQuarters()
    {
        // One quarter turn swaps X and Z: the size (1, 0, 2) becomes (2, 0, 1) and the point (3,
        // 0, 5) becomes (5, 0, 3).
        var turned = TerrainItem.FormatItemInfo(1, new() { info = new(1, 0, 2), point = new(3, 0, 5) });
        Assert.Equal(
            (new(2, 0, 1), new(5, 0, 3), new(3, 0, -3), 1),
            (turned.info, turned.point, turned.offset, turned.r)
        );
        Stage.Begin();
        var item = new SceneObject("item").Add<TerrainItem>();
        // Turns are kept modulo four: 5 becomes 1, two more make 3, and three quarters are 270
        // degrees.
        item.SetOri(5);
        item.AddOri(2);
        Assert.Equal((3, 270), (item.r, item.SceneObject.LocalAngles.Y));
        Stage.End();
    }

    [Fact]
    public void AnAreaIsFilledFromItsThirdCornerOn()
    {
        using var board = new Board();
        var one = new SceneObject("area");
        var area = one.Add<BuildArea>();
        area.edgePre = board.Model("marker");
        area.areaItem = one.Add<AreaItem>();
        area.areaItem.mesh = true;
        area.areaItem.filter = one.Add<MeshRenderer>();

        foreach (var cell in new Vector2Int[] { new(0, 0), new(4, 0), new(4, 4), new(0, 4) })
        {
            // Checked before the corner is added, so the rounds see 0, 1, 2 and 3 corners, and
            // only the last of them finds a mesh.
            Assert.Equal(area.list.Count > 2, area.areaItem.filter.Mesh is not null);
            area.Add(MathTools.ToVector3(cell), HexCube.FromOffset(cell).ToPosition());
        }
        // Four corners make two triangles, hence six indices; with one corner removed further
        // down, one triangle and three indices are left.
        Assert.Equal(6, area.areaItem.filter.Mesh!.Triangles.Count);
        Assert.True(area.IsIn(new(1, 0, 1)) && !area.IsIn(new(0, 0, 1)));

        // Move names no corner: the one added last, (0, 0, 4), goes to (-2, 0, 4). This pushes the
        // left side outward, and (0, 0, 1), which did not count as inside before, now does.
        area.Move(new(-2, 0, 4), HexCube.FromOffset(new(-2, 4)).ToPosition());
        Assert.True(area.IsIn(new(0, 0, 1)));
        area.Remove(new(4, 0, 4));
        Assert.Equal(3, area.areaItem.filter.Mesh.Triangles.Count);
        Assert.Equal(new Vector3Int(0, 0, 0), area.start!.p);
    }

    [Fact]
    public void TheCornersOfAnAreaAreFoundOneAfterAnother()
    {
        using var board = new Board();
        var area = new SceneObject("area").Add<BuildArea>();
        area.edgePre = board.Model("marker");
        var ring = HexCube.DistanceRing(new Vector2Int(2, 2), 1);
        // The cells are given 50 columns off while the positions are right. FixPosition has to
        // work out the cells from the positions again, or Get finds no corner at ring[0] and the
        // walk below ends with none seen.
        foreach (var cell in ring)
            area.Add(MathTools.ToVector3(cell) + new Vector3Int(50, 0, 0), HexCube.FromOffset(cell).ToPosition());
        area.FixPosition();

        var seen = new HashSet<Vector3Int>();
        for (var corner = area.Get(MathTools.ToVector3(ring[0])); corner is not null; )
        {
            // A corner that is returned twice fails at once, so the walk cannot go in circles. It
            // ends when FindNextEdge finds no corner outside the seen ones and returns null.
            Assert.True(seen.Add(corner.p));
            corner = area.FindNextEdge(corner, seen);
        }
        Assert.Equal(6, seen.Count);
    }
}
