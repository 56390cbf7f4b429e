/*
 * Checks that the game's element table, the templates and the catalogue agree, and that boards
 * built from the real pieces join and save as they should. The first test goes from table row to
 * template to model names; the others lay pieces with a BoardPainter or an IslandMap and then look
 * at the blocks and the saved entries. The palette comes from the base class WithPalette, so no
 * test here loads it.
 */
namespace Hexmarch.Tests;

using Game.Defines;
using Hexmarch.Engine;
using Kiv;

/// <summary>The game's own ground, roads and decorations.</summary>
public sealed class PaletteTests : WithPalette
{
    [Fact]
    public void EveryElementCanBePlacedAndSaved()
    {
        var catalogue = Palette.Catalogue;
        var blocks = catalogue.bList.Select(model => model.Name).ToList();
        // Distinct keeps the first of each name in order, so the two sequences are equal only if
        // no name occurs twice.
        Assert.Equal(blocks.Distinct(), blocks);
        Assert.Equal(catalogue.iList.Count, catalogue.iList.Select(item => item.Name).Distinct().Count());

        foreach (
            var row in GameCoreManager
                .single.GetElementList()
                .Where(row => row is { Show: true, Type: not "Terrains", Key: not "random" })
        )
        {
            var template = EditorElements.Present!.GetElement(row.Id, "");
            Assert.True(template is not null, $"there is no template Create/{row.Type}/{row.Key}");
            var piece = template.Get<TerrainMesh>()!;
            Assert.Equal((row.Id, row.Type), (piece.elementId, piece.elementType));
            if (piece is BuildItem { type: "Prop" } and not BuildWall)
                Assert.Contains(template.Name, catalogue.iList.Select(item => item.Name));
            if (piece is not BuildBlock block)
                continue;
            // Reflection collects the public fields of type SceneObject, so a model field added to
            // BuildBlock is checked without a change here.
            var models = typeof(BuildBlock)
                .GetFields()
                .Where(field => field.FieldType == typeof(SceneObject) && field.Name != "emptyBlock")
                .Select(field => field.GetValue(block));
            var variants = (block.link?.list.Select(variant => variant.obj) ?? []).Concat(
                block.special?.list.Select(variant => variant.obj) ?? []
            );
            // OfType drops nulls: a model or variant that is not set is passed over, and only
            // those that are set need a name in the catalogue.
            Assert.All(
                models.OfType<SceneObject>().Concat(variants.OfType<SceneObject>()),
                model => Assert.Contains(model.Name, blocks)
            );
        }
    }

    /// <summary>Maps store a kind of road by its number, and the rules ask for some by theirs.</summary>
    [Fact]
    public void TroopsTakeRoadsRiversAndTheSea() =>
        Assert.Equal(global::Core.RoadModule.AllRoadTypes, TerrainRoadTypeTools.Get(["road", "river", "sea"]));

    /// <summary>A pier would cut a road that only passes the water.</summary>
    [Theory]
    [InlineData(true, HexDirectionRow.N)]
    [InlineData(false, HexDirectionRow.N, HexDirectionRow.SW)]
    public void ARoadEndsInAPierAndPassesTheShore(bool isPier, params HexDirectionRow[] ways)
    {
        // Grass lies all around the shore except on S, which stays open. A road with the one way N
        // therefore ends facing the gap and becomes a pier, while one with N and SW goes through
        // the cell and stays a plain road.
        var painter = new BoardPainter(24, 24);
        var shore = new Vector2Int(0, 0);
        painter.Lay(
            "Landforms-grass",
            [.. HexCube.DistanceRange(shore, 3).Where(cell => cell != HexCube.GetPoint(shore, HexDirectionRow.S))]
        );
        painter.Lay("Roads-road", [shore, .. ways.Select(way => HexCube.GetPoint(shore, way))]);
        Assert.Equal(isPier, painter.At(shore).isSpecial);
    }

    [Fact]
    public void ARiverIsCrossedAndAMapOfRealPiecesComesBack()
    {
        var map = new IslandMap();
        var saved = map.Terrain.GetData();
        var roads = TerrainEntry.Read(saved["r"]);
        // The last number of a record is the kind of road. Three castles joined in pairs, there
        // and back, give 3 × 2 = 6 records of kind 0; the two ports give 2 records of kind 2.
        Assert.Equal(6, roads.Count(road => road[^1] == 0));
        Assert.Equal(2, roads.Count(road => road[^1] == 2));
        Assert.Contains(
            map.Terrain.blockList,
            block => block.GetName().StartsWith("river-bridge", StringComparison.Ordinal)
        );
        Assert.Contains(map.Terrain.blockList, block => block.GetName() == "ground-slope");

        var copy = new BoardPainter(24, 24).Board;
        copy.SetData(saved);
        foreach (var (name, bytes) in copy.GetData())
            Assert.True(bytes.AsSpan().SequenceEqual(saved[name]), $"entry {name} differs");
        Assert.DoesNotContain(Log.Lines, line => line.Level == Severity.Error);
    }
}
