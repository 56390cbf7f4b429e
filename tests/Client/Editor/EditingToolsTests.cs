namespace Hexmarch.Tests;

using Game.Defines;
using Kiv;

/// <summary>The rules of brushes, strokes, walls and sites. Column 0 is a straight line of cells.</summary>
public sealed class EditingToolsTests : WithDraft
{
    [Theory]
    [InlineData("0 0 0 1 1", "")]
    [InlineData("0 0 1 2 2", "")]
    [InlineData("1 1 0 0 0", "")]
    [InlineData("0 0 2 2 2", "EDITOR_TOO_STEEP")]
    [InlineData("1 1 0 1 1", "EDITOR_SLOPE_STRAIGHT")]
    public void ARoadThatMayBeDrawnOverHillsJoinsItsEnds(string heights, string expected)
    {
        foreach (var (row, height) in heights.Split(' ').Select(int.Parse).Index())
            Raise(0, row, height);
        Place("house", 0, 0);
        Place("house", 0, 4);

        Assert.Equal(expected, Draw("road", (0, 0), (0, 4)));

        Draft.RefreshRoads();
        Assert.Equal(expected == "", Draft.Roads.HasRoad(new(0, 0), new(0, 4)));
        Assert.Equal(Draft.CellY(new(0, 4)), At(0, 4).item!.SceneObject.Position.Y, 0.001f);
    }

    [Fact]
    public void StrokesAreRefusedWhereTheyCannotRun()
    {
        BuildSmallMap();
        Assert.Equal(Sites.NeedsLand, Draw("road", (4, 2), (12, 2)));
        Assert.Equal(Brushes.OffTheBoard, Draw("road", (4, 2), (16, 2)));
        Assert.Equal(Sites.NeedsInland, Draw("river", (8, 1), (8, 2)));
        Assert.Equal("EDITOR_SLOPE_STRAIGHT", Draw("road", (-2, 3), (2, 5)));
        Assert.Equal(MapWalls.AlongRoad, Draw("road", (-2, 0), (2, 2)));
        Assert.Equal(MapWalls.AlongRoad, Draw("wall", (0, 2), (0, 3)));
        Assert.Equal(MapWalls.InWater, Draw("river", (2, 1), (2, 4)));
        Assert.Equal(Sites.Taken, Draw("river", (-2, 5), (2, 7)));
        Assert.Equal(MapWalls.InWater, Draw("wall", (4, -1), (4, 2)));
        Assert.Equal("城墙不能建在岸边", Draw("wall", (4, 0), (4, 2)));
    }

    [Fact]
    public void ARoadAlongANarrowIslandKeepsOffTheShore()
    {
        var draft = EmptyDraft();
        var strokes = new Strokes(draft);
        var west = new Vector2Int(-6, 0);
        var east = new Vector2Int(6, 0);
        foreach (var cell in HexCube.DistanceRange(default, 12).Where(cell => Math.Abs(cell.Y) <= 1))
            draft.PaintLand(Brushes.TemplateOf(Element("grass"))!, cell);
        draft.AddItem(Brushes.TemplateOf(Element("house"))!, west);
        draft.AddItem(Brushes.TemplateOf(Element("house"))!, east);

        var (path, error) = strokes.Plan("road", west, east);

        Assert.Equal("", error);
        strokes.Build(Element("road"), path);
        draft.RefreshRoads();
        Assert.True(draft.Roads.HasRoad(west, east));
    }

    /// <summary>Pieces of road join wherever they lie side by side.</summary>
    [Fact]
    public void ARoadDoesNotCrossAnotherOnItsWayToTheSameBuilding()
    {
        var capital = new Vector2Int(-6, 0);
        var first = Strokes.Plan("road", capital, new(5, 3)).Path;
        Strokes.Build(Element("road"), first);

        var second = Strokes.Plan("road", new(5, -3), capital).Path;

        Assert.DoesNotContain(
            second,
            cell => HexCube.Distance(cell, capital) > 4 && first.Exists(other => HexCube.Distance(cell, other) <= 1)
        );
    }

    [Fact]
    public void ARoadSharesTheOneBesideWhichItWouldRun()
    {
        Place("camp", 0, -6);
        Place("house", 0, 6);
        Place("house", 1, 2);
        Assert.Equal("", Draw("road", (0, -6), (0, 6)));
        var before = Draft.Terrain.blockList.Count(block => block.IsNormalRoad());

        Assert.Equal("", Draw("road", (0, -6), (1, 2)));

        Assert.InRange(Draft.Terrain.blockList.Count(block => block.IsNormalRoad()) - before, 1, 2);
        Draft.RefreshRoads();
        Assert.True(Draft.Roads.HasRoad(new(1, 2)));
    }

    [Fact]
    public void AWallIsAShortestWayAlongTheDrawnLine()
    {
        var start = new Vector2Int(1, 1);
        foreach (var goal in HexCube.DistanceRange(start, 9).Where(goal => goal != start))
        {
            var path = Strokes.Plan("wall", start, goal).Path;
            Assert.Equal(HexCube.Distance(start, goal) + 1, path.Count);
            Assert.All(
                path.Skip(1).Zip(Strokes.Between(start, goal)),
                cells => Assert.InRange(HexCube.Distance(cells.First, cells.Second), 0, 1)
            );
        }
    }

    /// <summary>Neither may turn, and a level road turns at every other cell.</summary>
    [Fact]
    public void ALevelRoadGetsItsBridgeAndItsRamp()
    {
        Assert.Equal("", Draw("river", (-2, -6), (-2, 6)));
        foreach (var cell in HexCube.DistanceRange(new(6, 0), 4))
            Draft.ChangeHeight(cell, 1);

        Assert.Equal("", Draw("road", (-6, 0), (5, 0)));

        Assert.Contains(Draft.Terrain.blockList, block => block is { key: "river", isLink: true });
        Assert.Contains(Draft.Terrain.blockList, block => block is BuildRoad { isSlope: true });
    }

    [Theory]
    [InlineData(-5, -1)]
    [InlineData(1, -3)]
    public void ALevelRoadGetsItsBridgeBesideItsEnd(int from, int to)
    {
        Assert.Equal("", Draw("river", (-2, -6), (-2, 6)));

        Assert.Equal("", Draw("road", (from, 0), (to, 0)));

        Assert.Contains(Draft.Terrain.blockList, block => block is { key: "river", isLink: true });
    }

    [Theory]
    [InlineData("road", "wall")]
    [InlineData("wall", "road")]
    public void ARoadAndAWallMakeAGateThatGoesWithTheRoad(string first, string second)
    {
        foreach (var key in (string[])[first, second])
            Assert.Equal("", key == "road" ? Draw(key, (0, -1), (0, 1)) : Draw(key, (-2, -1), (2, 1)));
        Assert.Equal("wall-straightGate", WallAt(0, 0));
        Assert.Equal(Element("straightGate").Id, Draft.Elements.GetElementInfo(default)!["id"].Int);

        Draft.Erase("Roads", new(0, -1));
        Assert.True(Draft.Walls.IsGate(default));
        Draft.Erase("Roads", new(0, 1));

        Assert.Equal("wall-straight", WallAt(0, 0));
        Assert.True(At(0, 0) is { road: false, item.node: false });
        Assert.Empty(Draft.Elements.Records);
    }

    [Theory]
    [InlineData(2, 1, true)]
    [InlineData(2, -1, false)]
    public void ARiverThatCutsARoadAtItsBendIsKnownToHaveNoBridge(int endX, int endY, bool hasBridge)
    {
        Draw("road", (-2, -1), (0, 0));
        Draw("road", (0, 0), (endX, endY));
        var river = Strokes.Plan("river", new(0, -2), new(0, 2)).Path;
        var crossing = Assert.Single(Strokes.Crossings("river", river));

        Strokes.Build(Element("river"), river);

        Assert.Equal(hasBridge, Strokes.HasBridge(crossing));
    }

    /// <summary>The coast runs straight at the island's sides and zigzags at its top.</summary>
    [Theory]
    [InlineData(0, 0, 0, 14, 1)]
    [InlineData(0, 0, 3, -12, 1)]
    [InlineData(0, 0, 14, 3, 1)]
    [InlineData(0, 0, -8, 1, 1)]
    [InlineData(-9, 0, 0, 2, 1)]
    [InlineData(-9, 0, 12, -2, 2)]
    public void ARiverDrawnToTheSeaFallsIntoIt(int fromX, int fromY, int toX, int toY, int mouths)
    {
        Assert.Equal("", Strokes.StartError("river", new(fromX, fromY)));
        Assert.Equal("", Draw("river", (fromX, fromY), (toX, toY)));

        var river = Draft.Terrain.blockList.Where(block => block.key == "river").ToList();
        Assert.Equal(mouths, river.Count(block => block.isSpecial));
        Assert.All(river, block => Assert.Equal(block.isSpecial ? 1 : 0, SeaSides(block)));

        int SeaSides(BuildBlock block) =>
            MapWalls.Around(MathTools.ToVector2(block.offset)).Count(near => Draft.BlockAt(near) is null);
    }

    /// <summary>The road makes a pier or a landing only where it leads straight to the water.</summary>
    [Theory]
    [InlineData("shipyard")]
    [InlineData("wharf")]
    public void ARoadToAnyHarbourPassesTheCheckWhereverItComesFrom(string key)
    {
        var harbour = Element(key);
        Place("camp", 0, 0, identity: 1);
        if (key == "wharf")
            Assert.Equal("", Draw("river", (-4, 6), (4, 6)));
        var berths = Draft.Terrain.blockList.Select(block => MathTools.ToVector2(block.offset));
        var places = berths.Where(cell => Draft.PlacementError(harbour, cell).Length == 0).ToList();
        Assert.NotEmpty(places);
        foreach (var place in places)
        {
            Place(key, place.X, place.Y);
            Assert.Equal("", Draw("road", (0, 0), (place.X, place.Y)));
            var block = Draft.BlockAt(place)!;
            Assert.True(key == "wharf" ? block.IsBerth() && block.isLink : block.IsPier());
            Draft.Erase("Builds", place);
            foreach (var road in Draft.Terrain.blockList.Where(road => road.IsNormalRoad()).ToList())
                Draft.Erase("Roads", MathTools.ToVector2(road.offset));
        }
    }

    [Fact]
    public void LandIsErasedWhereNothingStandsOnItOrBesideIt()
    {
        Draft.Scatter(Element("tree"), new(7, 0));
        Assert.Equal("EDITOR_LAND_IN_USE", Draft.EraseError("Landforms", new(8, 0)));

        Draft.Erase("Decorations", new(7, 0));
        Draft.Erase("Landforms", new(8, 0));

        Assert.Null(Draft.BlockAt(new(8, 0)));
    }

    [Fact]
    public void AFastBrushMissesNoCellAndStaysOnItsLine()
    {
        var cells = Strokes.Between(new(-6, 2), new(6, 2));

        Assert.Equal(Enumerable.Range(-5, 12), cells.Select(cell => cell.X));
        Assert.All(cells, cell => Assert.InRange(cell.Y, 1, 3));
    }

    [Fact]
    public void WallsThatTouchAreJoinedWithoutAGapHoweverTheyLie()
    {
        var random = new Random(5);
        var area = HexCube.DistanceRange(default, 3);
        for (var round = 0; round < 40; round++)
        {
            Array.ForEach(area, Draft.Walls.ClearWallAt);
            Vector2Int[] walls = [default, .. area.Where(_ => random.Next(40) < round + 10)];
            Draft.Walls.Build(walls);
            Engine.Stage.Step(0);

            var touching = Reached((_, to) => Draft.Walls.IsWall(to));
            Assert.Equal(touching, Reached((from, to) => HasArm(from, to) && HasArm(to, from)));
        }

        static HashSet<Vector2Int> Reached(Func<Vector2Int, Vector2Int, bool> leads)
        {
            List<Vector2Int> cells = [default];
            for (var i = 0; i < cells.Count; i++)
                cells.AddRange([.. MapWalls.Around(cells[i]).Except(cells).Where(near => leads(cells[i], near))]);
            return [.. cells];
        }
    }

    [Fact]
    public void ABranchBesideAGateStartsFromTheWall()
    {
        Draw("road", (0, -1), (0, 1));
        Draw("wall", (-2, -1), (2, 1));
        var free = MapWalls.Around(default).Where(cell => cell.X != 0 && !Draft.Walls.IsWall(cell)).ToList();
        Assert.Equal(2, free.Count);

        foreach (var branch in free)
        {
            Draft.Walls.Build([branch]);
            Engine.Stage.Step(0);
            Assert.Contains(MapWalls.Around(branch), wall => HasArm(branch, wall) && HasArm(wall, branch));
        }
    }

    [Fact]
    public void WallsTakeTheShapeOfTheirRun()
    {
        Draft.Walls.Build(HexCube.DistanceRing(new(-4, 0), 1));
        Assert.Equal(
            ["wall-largeOuter"],
            HexCube.DistanceRing(new(-4, 0), 1).Select(cell => WallAt(cell.X, cell.Y)).Distinct()
        );

        Draft.Walls.Build([
            new(4, 0),
            new(4, 1),
            HexCube.BaseRange(new(4, 0)).Intersect(HexCube.BaseRange(new(4, 1))).First(),
        ]);
        Assert.Equal("wall-smallOuter", WallAt(4, 0));

        // A gate in a corner keeps its settings, and is an outer corner whichever way the wall was drawn.
        Draw("road", (-1, 5), (0, 4));
        Draw("wall", (0, 2), (0, 4));
        var gate = Draft.Elements.GetElementInfo(new(0, 4))!;
        gate["detail"]["health"] = 77;
        Draw("wall", (0, 4), (2, 5));
        Assert.Equal("wall-largeOuterGate", WallAt(0, 4));
        Assert.Equal((Element("cornerGate").Id, 77), (gate["id"].Int, gate["detail"]["health"].Int));

        Draft.Erase("Decorations", new(0, 4));
        Assert.Null(At(0, 4).item);
        Assert.Empty(Draft.Elements.Records);
    }

    [Fact]
    public void HeightsHaveLimitsAndTakeTheRoadAway()
    {
        Draw("river", (3, -2), (3, 2));
        Draw("road", (0, -2), (0, 2));
        Raise(0, 0, levels: 7);

        Assert.True(At(0, 0) is { road: false, height: BuildBlock.Highest });
        Assert.Equal("已达最高高度", Draft.HeightError(new(0, 0), 1));
        Assert.Equal("已是最低高度", Draft.HeightError(new(1, 0), -1));
        Assert.Equal("河流不可修改高度", Draft.HeightError(new(3, 0), 1));
    }

    [Fact]
    public void PaintingAnotherGroundKeepsWhatStandsThereAndIsAnEdit()
    {
        Raise(0, 0, levels: 2);
        Place("house", 0, 0);
        Draft.MarkSaved();

        Draft.PaintLand(Brushes.TemplateOf(Element("sand"))!, default);

        Assert.True(At(0, 0) is { category: "sand", height: 2, item: not null });
        Assert.Equal(("sand", "grass"), (At(0, 2).category, At(0, 3).category));
        Assert.True(Draft.HasChanges);
        Assert.Equal("EDITOR_LAND_IN_USE", Draft.EraseError("Landforms", new(0, 1)));
    }

    [Theory]
    [InlineData("house", 4, 3, "")]
    [InlineData("house", 0, -4, "EDITOR_TOO_CLOSE")]
    [InlineData("house", 8, 0, Sites.NeedsInland)]
    [InlineData("house", 12, 0, Sites.NeedsLand)]
    [InlineData("house", 4, -1, "EDITOR_NOT_IN_RIVER")]
    [InlineData("house", -4, 2, Sites.Taken)]
    [InlineData("tree", 0, -1, "EDITOR_NOT_ON_ROAD")]
    [InlineData("bigRockThing", 0, -1, "")]
    [InlineData("call", 0, -1, "EDITOR_TOO_CLOSE")]
    [InlineData("shipyard", 4, 3, Sites.NeedsCoast)]
    [InlineData("wharf", 4, 3, Sites.NeedsRiver)]
    public void PiecesStandOnlyWhereTheyFit(string key, int x, int y, string expected)
    {
        BuildSmallMap();
        Assert.Equal(expected, Draft.PlacementError(Element(key), new(x, y)));
    }

    [Fact]
    public void HarboursAndWharvesOfOurMapsCouldBePlacedAsTheyStand()
    {
        var found = new HashSet<string>();
        foreach (var file in GameMaps.Files.Where(file => GameMaps.Things(GameMaps.Read(file)).Any(FacesWater)).Take(3))
        {
            var draft = EmptyDraft(121);
            MapFile.Load(draft, GameMaps.Read(file));
            foreach (var (cell, record) in draft.Elements.Records.Where(element => FacesWater(element.Value)))
            {
                var element = MapElements.DefinitionOf(record)!;
                var angle = draft.ItemAt(cell)!.GetAngle();
                draft.TakeUp(cell);
                Assert.Equal("", draft.PlacementError(element, cell));

                var direction = draft.BlockAt(cell)!.GetDirection();
                var item = draft.AddItem(Brushes.TemplateOf(element)!, cell)!;
                item.SetDirection(direction);
                if (element.Key == "shipyard")
                    Assert.Equal(0, Vectors.ShortestAngle(angle, item.GetAngle()), 0.5f);
                found.Add(element.Key);
            }
        }
        Assert.Equal(["shipyard", "wharf"], found.Order());

        static bool FacesWater(Json record) => Sites.FacesWater(GameCoreManager.single.GetElement(record["id"].Int)!);
    }

    [Fact]
    public void APathRunsOverTheNodesBetweenThePickedOnes()
    {
        foreach (var row in (int[])[-6, -2, 2, 6])
            Place("house", 0, row);
        Place("house", 5, 0);
        Draw("road", (0, -6), (0, 6));
        Draft.RefreshRoads();

        Assert.Equal("0,-6|0,-2|0,2|0,6", Path("0,-6|0,6", isLoop: false));
        Assert.Equal("0,-2|0,2|0,6|0,2|0,-2", Path("0,0|0,-2|0,6|0,0", isLoop: true));
        Assert.Null(Path("0,-6|5,0", isLoop: false));
        Assert.Null(Path("0,-6", isLoop: false));
        Assert.Null(Path("0,0|0,2|0,0", isLoop: true));

        string? Path(string picked, bool isLoop) =>
            MapPaths.GetPath(Draft.Roads, MapPaths.Parse(picked)!, isLoop) is { } path ? MapPaths.ToText(path) : null;
    }

    private string WallAt(int x, int y) => ((BuildWall)At(x, y).item!).CurrentVariantName;

    private bool HasArm(Vector2Int from, Vector2Int to)
    {
        var border = (HexCube.FromOffset(from).ToPosition() + HexCube.FromOffset(to).ToPosition()) / 2;
        var parts = Draft.ItemAt(from)?.SceneObject.FindAll<Engine.MeshRenderer>() ?? [];
        return parts
            .SelectMany(part => part.Mesh?.Positions.Select(part.SceneObject.ToWorld) ?? [])
            .Any(point => ((point - border) with { Y = 0 }).Length() < 0.1f);
    }

    [Fact]
    public void EverySecondNeighbourOfACellIsFound()
    {
        var neighbours = new StrokeGrid(new(9, 9)).GetSJPosition(default);
        Assert.Equal(3, neighbours.Distinct().Count());
        Assert.All(neighbours, cell => Assert.Equal(1, HexCube.Distance(default, cell)));
        Assert.Equal(2, HexCube.Distance(neighbours[0], neighbours[1]));
    }
}
