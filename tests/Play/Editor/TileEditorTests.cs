namespace Hexmarch.Tests;

using System.Numerics;
using Game.Spaces;
using Hexmarch.Engine;
using Kiv;
using static GameDriver;

public sealed class TileEditorTests
{
    private static EmptySpace Space => Scenes.Find<EmptySpace>()!;
    private static BuildGridTerrain Terrain => Space.Terrain;

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void BlocksCoversAndMirroredItemsArePlacedAndRemoved(string language)
    {
        using var game = InScene("Empty", language);
        for (var row = -3; row <= 3; row++)
            game.Drag(Pixel(-5, row), Pixel(5, row));
        Assert.NotNull(Terrain.GetBlock(0, 0));
        game.Press(Key.F2);
        game.Drag(Pixel(0, -2), Pixel(0, 2));
        Assert.True(Terrain.GetBlock(0, 1)!.road);
        game.Click(Pixel(0, 2), MouseButton.Right);
        Assert.False(Terrain.GetBlock(0, 2)!.road);

        game.Click("TILES_COVERS");
        game.Drag(Pixel(2, -1), Pixel(2, 1));
        game.Click(Pixel(2, 1), MouseButton.Right);
        Assert.NotNull(Terrain.GetBlock(2, 0)!.cover);
        Assert.Null(Terrain.GetBlock(2, 1)!.cover);

        game.Click("TILES_ITEMS");
        game.Click("camp");
        game.MoveTo(Pixel(4, 2));
        game.Press(Key.E);
        game.Press(Key.X);
        game.Press(Key.Y);
        game.Click(Pixel(4, 2));
        game.Expect("x: True, y: True (4, 2)");
        Assert.Equal([(-4, -2), (-4, 2), (4, -2), (4, 2)], CellsOf("tower"));
        game.MoveTo(Pixel(-2, 0));
        game.Screenshot("tile-editor");

        game.Press(Key.Y);
        game.Click(Pixel(4, 2), MouseButton.Right);
        Assert.Equal([(-4, -2), (4, -2)], CellsOf("tower"));

        InputState.Press(Key.LeftControl);
        game.Press(Key.Space);
        Assert.NotEmpty(Terrain.blockList);
        InputState.Release(Key.LeftControl);
        game.Press(Key.Space);
        Assert.Empty(Terrain.blockList);
    }

    [Fact]
    public void StampsAreMergedAndScatteringLeavesThePieceInHand()
    {
        using var game = InScene("Empty");
        game.Click("TILES_STAMPS");
        game.Click(Pixel(0, 0));
        game.Click(Pixel(0, 1));
        game.Click(Pixel(4, 0));
        Assert.Equal(2, Terrain.subList.Count);
        game.Press(Key.R);
        Assert.False(Terrain.HasBlock(new(4, 0, 1)), "the stamp has not turned");
        game.Screenshot("tile-editor-stamps");
        game.Click("TILES_KEEP_STAMP");
        game.Click(Pixel(-4, 0));
        game.Click("TILES_TAKE_BACK");
        Assert.Equal(2, Terrain.subList.Count);
        Assert.False(game.Shows("TILES_KEEP_STAMP"));
        game.Click("TILES_MERGE");
        Assert.Empty(Terrain.subList);
        Assert.Equal(6, Terrain.blockList.Count);

        game.Click("TILES_ITEMS");
        game.Click("house");
        game.MoveTo(Pixel(0, 0));
        game.Press(Key.T);
        Assert.Equal("Prop", Terrain.GetItem(new(0, 0, 0))!.type);
        game.Click(Pixel(4, 0));
        Assert.Equal([(4, 0)], CellsOf("house"));

        game.Click("TILES_NEW_CAMPS");
        Assert.Empty(CellsOf("house"));
        Assert.NotEmpty(CellsOf("camp"));
        game.Click("TILES_ON_NODES");
        Assert.True(CellsOf("house").Count > 4);
    }

    [Fact]
    public void ThePointerRestsOrRemovesInTheModesThatSaySo()
    {
        using var game = InScene("Empty");
        game.Click("TILES_EDITING");
        game.Click(Pixel(0, 0));
        game.Click("TILES_EDITING");
        game.Click("TILES_AREA");
        game.Click(Pixel(0, 0));
        Assert.Empty(Terrain.blockList);

        game.Click("TILES_ITEMS");
        game.MoveTo(Pixel(2, 0));
        game.Page.Trigger(EmptySystemEvent.ActionStart);
        game.Page.Trigger(EmptySystemEvent.ActionEnd);
        Assert.Equal([(2, 0)], CellsOf("tree"));

        game.Click("TILES_BLOCKS");
        game.Drag(Pixel(-4, -2), Pixel(-4, 2));
        var land = Terrain.blockList.Count;
        Space.RemoveBlockMode();
        game.Click(Pixel(-4, 2));
        Assert.True(Terrain.blockList.Count < land);
    }

    private static Vector2 Pixel(int x, int y) => Editing.Pixel(Space, x, y);

    private static List<(int, int)> CellsOf(string key) =>
        [
            .. Terrain
                .blockList.Where(block => block.item?.key == key)
                .Select(block => (block.offset.X, block.offset.Z))
                .Order(),
        ];
}
