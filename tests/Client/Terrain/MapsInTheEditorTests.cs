/*
 * Each map listed by GameMapsTests.Files is loaded into an empty board and written out again, and
 * the entries b, i and a1 must come back byte for byte. After that the things read from the map
 * itself, not from the saved copy, are looked up on the loaded board. Each must lie on its block,
 * and for buildings the block must also suit what stands on it.
 */
namespace Hexmarch.Tests;

using Game.Defines;
using Kiv;

/// <summary>The game's own maps as somebody finds them who opens them in a map editor.</summary>
public sealed class MapsInTheEditorTests : WithPalette
{
    [Theory]
    [MemberData(nameof(GameMapsTests.Files), MemberType = typeof(GameMapsTests))]
    public void AMapCanBeOpenedAndSavedAgain(string file)
    {
        var map = GameMaps.Read(file);
        var board = new BoardPainter(120, 120).Board;
        board.SetData(map);
        var saved = board.GetData();
        foreach (var entry in (string[])["b", "i", "a1"])
            Assert.True(saved[entry].AsSpan().SequenceEqual(map[entry]), $"entry {entry} differs");

        foreach (var thing in GameMaps.Things(map))
        {
            var cell = MathTools.ToVector2(thing["offset"].Text);
            var block = board.GetBlock(cell.X, cell.Y)!;
            var row = GameCoreManager.single.GetElement(thing["id"].Int)!;
            // Without an item on the block the right side is null, so a thing dropped while
            // loading fails here too.
            Assert.Equal(row.Id, block.item?.elementId);
            if (row.Type != "Builds")
                continue;
            // What the editor would refuse: harbours inland, wharves on dry land, seats of nobody.
            if (row.Key == "shipyard")
                Assert.Equal(block.isSpecial ? BuildBlock.Shape.One : BuildBlock.Shape.Five, block.shape);
            if (row.Key == "wharf")
            {
                Assert.True(
                    block is { key: "river", shape: BuildBlock.Shape.Three or BuildBlock.Shape.BetweenFour },
                    $"no wharf stands at {cell}"
                );
            }

            if (GameCoreManager.single.GetBuild(row.DataId)!.ParentKey == "base")
                Assert.NotEqual(0, thing["detail"]["identity"].Int);
        }
    }
}
