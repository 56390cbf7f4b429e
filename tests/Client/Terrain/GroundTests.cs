/*
 * Loads saved maps into the terrain of the battle and checks what it shows, what it reports and
 * how it treats damaged data. The test class itself stands in for the rest of the game: the
 * constructor registers it as the receiver of cells, roads and areas, and Open registers it for
 * the terrain's notices. What arrives there is kept in the fields, which the tests read after
 * Open. Since the receivers are static, they must be in place before a map is loaded.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using global::Core;
using global::Core.Utils;
using Hexmarch.Engine;
using Kiv;

/// <summary>A saved map as the battle shows it.</summary>
public sealed class GroundTests : WithPalette, GridTerrain.Notice, MapCells, MapRoads, MapAreas
{
    private readonly List<string> _heard = [];
    private readonly RoadModule _roads = new();
    private readonly AreaModule _areas = new();
    /// <summary>
    /// Null until the terrain hands over its grid through MapCells.Init.
    /// </summary>
    private XYMap<GridInfo>? _cells;

    public GroundTests()
    {
        MapCells.Present = this;
        MapRoads.Present = this;
        MapAreas.Present = this;
    }

    private GridTerrain Open(IReadOnlyDictionary<string, byte[]> map)
    {
        var terrain = Templates.Find("Terrain/ground")!.Clone().Get<GridTerrain>()!;
        // Set before the data, so that nothing reported while loading or rendering is missed.
        terrain.notice = this;
        terrain.SetData(map);
        terrain.Render();
        return terrain;
    }

    [Fact]
    public void EverythingStandsWhereTheEditorShowedIt()
    {
        var island = new IslandMap().Terrain;
        var map = island.GetData();
        // Takes from each block the model that bears its name, leaving out other children, and
        // adds the items that the palette's catalogue knows. They are kept as text because the
        // island is destroyed before the comparison.
        var pieces = island
            .blockList.SelectMany(block => block.SceneObject.Children.Where(model => model.Name == block.GetName()))
            .Concat(
                island
                    .blockList.Select(block => block.item?.SceneObject)
                    .OfType<SceneObject>()
                    .Where(item => Palette.Catalogue.iList.Exists(known => known.Name == item.Name))
            )
            .Select(Describe)
            .Order()
            .ToList();
        var heights = island.blockList.ToDictionary(
            block => MathTools.ToVector2(block.offset),
            block => block.height * island.heightStep
        );
        // The editor's terrain goes first, so that only the battle's own stands when the heights
        // are asked for.
        island.SceneObject.DestroyNow();

        var terrain = Open(map);
        Assert.Equal(["init 16, 16"], _heard);
        // The pieces lie two levels down, grouped in squares below SubBody.
        var shown = terrain.SubBody!.Children.SelectMany(square => square.Children).Select(Describe).ToHashSet();
        // Checked in one direction only: the battle may show more pieces than the editor, but none
        // may be missing.
        Assert.All(pieces, piece => Assert.Contains(piece, shown));
        Assert.All(heights, cell => Assert.Equal(cell.Value, TerrainHeight.Y(cell.Key)));

        // Buildings are the match's: the ground knows where they will stand.
        Assert.Equal(5, _roads.NodeCount);
        Assert.Equal(5, _areas.AreaCount);
        Assert.All(
            _roads.GetAllNodes(),
            node => Assert.Equal(heights[node.Point], _cells!.Get(node.Point, center: true)!.position.Y)
        );

        // The end is reported in the second frame, not in the first, so both steps are needed.
        Stage.Step(1 / 60f);
        Assert.DoesNotContain("finish", _heard);
        Stage.Step(1 / 60f);
        Assert.Equal("finish", _heard[^1]);

        terrain.SceneObject.DestroyNow();
        // With the terrain gone, the height must fall back to 0 instead of coming from the old
        // map.
        Assert.Equal(0, TerrainHeight.Y(new Vector2Int(-4, -3)));
        Assert.DoesNotContain(Log.Lines, line => line.Level == Severity.Error);
    }

    /// <summary>
    /// Two decimals and whole degrees, so that small rounding differences do not matter: 0.9500001
    /// and 0.95 give the same text. The invariant culture keeps the decimal point.
    /// </summary>
    private static string Describe(SceneObject piece) =>
        FormattableString.Invariant(
            $"{piece.Name} {piece.Position.X:0.00} {piece.Position.Y:0.00} {piece.Position.Z:0.00} turned {piece.Angles.Y:0}"
        );

    [Fact]
    public void WhatIsDamagedIsLeftOutAndOneTowerOfGroundIsSeenFromAllSides()
    {
        var map = new SavedMap { ["v"] = TerrainEntry.Write(2) };
        foreach (var empty in (string[])["r", "a", "a1", "a2", "a3"])
            map[empty] = TerrainEntry.Write([]);
        // The first two entries are good and the other four are damaged. With the item at x = 500
        // below, that makes the five in the warning. The size of 14 by 10 comes from the good
        // block at (7, -5) alone.
        map["b"] = TerrainEntry.Write([
            [-3, 2, 0, 60],
            [7, -5, 0, 0, 1, 0, 1, -1, 2],
            [0, 0, 9999, 0],
            [0, 0, -1, 0],
            [1, 1],
            [90000, 0, 0, 0],
        ]);
        map["i"] = TerrainEntry.Write([
            [7, -5, -1, 120, 104, 0],
            [-3, 2, 0, 0, 41, 0],
            [500, 2, -1, 0, 104, 0],
        ]);
        var terrain = Open(map);

        Assert.Equal(["init 14, 10"], _heard);
        Assert.Single(Log.Lines, line => line.Level == Severity.Warning && line.Text.Contains("5 damaged entries"));
        // Leaves out the block at x = -3, so that only the tower remains.
        var tower = terrain
            .SubBody!.Children.SelectMany(square => square.Children)
            .Where(piece => piece.Position.X > 4)
            .Select(piece => piece.Position.Y);
        // A height of 2 with nothing beside it needs a piece for each level: 2 * 0.475, 0.475 and
        // 0.
        Assert.Equal([0.95f, 0.475f, 0], tower);
        // The angle of 120 comes from the item's entry for this cell, the height from the block's.
        Assert.Equal(
            (120, 2, 0.95f),
            (
                _cells!.Get(7, -5, center: true)!.angle,
                _cells.Get(7, -5, center: true)!.height,
                terrain.GetHeightY(new(7, -5))
            )
        );
        Assert.Equal("tree", terrain.itemMap!.Get(-3, 2, center: true));

        // A damaged row is skipped with a warning, but a map that lacks a whole entry is refused.
        map.Remove("a2");
        Assert.Throws<InvalidDataException>(() => terrain.SetData(map));
    }

    /// <summary>The zoom, and which level the view shows after so many frames.</summary>
    [Theory]
    [InlineData(0.2f, 5, 0)]
    [InlineData(2.5f, 1, 1)]
    [InlineData(2.5f, 9, 1)]
    [InlineData(40, 2, 1)]
    [InlineData(40, 3, 2)]
    public void ZoomingOutShowsLessOneStepAtATime(float zoom, int frames, int level)
    {
        var terrain = new SceneObject("terrain").Add<GridTerrain>();
        terrain.levels = [1, 2, 4];
        // SystemInput.level is static and may still hold the value of an earlier case, so a frame
        // at zoom 0 comes before those that count.
        terrain.UpdateProcess(0);
        for (var i = 0; i < frames; i++)
            terrain.UpdateProcess(zoom);
        // A zoom of 40 is beyond all levels, yet after two frames the level is 1 and only after
        // three it is 2. At 2.5 it stays at 1, however many frames follow.
        Assert.Equal(level, SystemInput.level);
    }

    void GridTerrain.Notice.TerrainInit(int x, int y) => _heard.Add($"init {x}, {y}");

    void GridTerrain.Notice.TerrainFinish() => _heard.Add("finish");

    void GridTerrain.Notice.TerrainUpdate(Vector2 center) { }

    void MapCells.Init(XYMap<GridInfo> grid) => _cells = grid;

    /// <summary>
    /// Nothing to do here: the tests take roads and areas from MapRoads and MapAreas.
    /// </summary>
    void MapCells.SetRoads(byte[] a) { }

    void MapCells.SetAreas(byte[] a1) { }

    void MapRoads.SetRoad(byte[] r) => _roads.SetRoad(Rows(r));

    void MapRoads.ShowRoadByType(string types) { }

    void MapAreas.SetMap(XYMap<string> blockMap) => _areas.SetMap(blockMap);

    void MapAreas.SetAreas(byte[] a1, byte[] a2, byte[] a3) => _areas.SetAreas(Rows(a1), Rows(a2), Rows(a3));

    /// <summary>
    /// The terrain passes its entries on still packed, while the modules take them as rows.
    /// </summary>
    private static object?[] Rows(byte[] entry) => PackedBytes.Read<object?[]>(entry);
}
