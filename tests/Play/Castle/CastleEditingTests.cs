namespace Hexmarch.Tests;

using Game.Defines;
using Game.Spaces;
using Kiv;
using static CastleSteps;

public sealed class CastleEditingTests
{
    private const string Unreachable = "有 {0} 个建筑未连通入口,请补路线";

    [Fact]
    public void AnEditedCastleIsRaidedAndIsStillThereAfterARestart()
    {
        using var game = MenuSteps.InMenu();
        game.Click("MAP_CASTLE");
        game.WaitForScene("Castle");
        game.Enter("CASTLE_EDIT");
        game.Draw((0, 0), (0, 1));
        game.Click("CASTLE_TOOL_WALL");
        game.Draw((-10, -2), (-10, 1));
        game.Enter("EDITOR_SAVE");

        game.BeginRaid();
        Assert.Equal(new(0, 1), Space.Raid.Builds.Single(build => build.IsCore).Pos);
        game.SendTroops(30, West, East);
        game.ExpectResult("★★★", percent: 100);

        game.Restart();
        game.LogInLocally();
        game.JumpTo("Castle");
        Assert.Equal("castle", KeyAt(0, 1));
        Assert.Null(KeyAt(0, 0));
        Assert.Equal("straight", WallAt(-10, 0));
        game.Click("BATTLE_LEAVE");
        game.WaitForScene("Main");
    }

    [Fact]
    public void ACrashWhileTheCastleIsEditedCostsTenSecondsOfWorkAtMost()
    {
        using var game = InCastle();
        var kept = $"{SavedFile}.unsaved";
        game.Enter("CASTLE_EDIT");
        game.Draw((0, 0), (0, 1));
        game.Run(11);
        var crashed = File.ReadAllBytes(kept);
        game.Click("CASTLE_DISCARD");
        game.Enter("BTN_CONFIRM");
        Assert.Equal((false, "castle"), (File.Exists(kept), KeyAt(0, 0)));

        File.WriteAllBytes(kept, crashed);
        game.JumpTo("Main");
        game.JumpTo("Castle");
        game.Expect("EDITOR_RESTORED");
        game.Screenshot("castle-restored");
        Assert.Equal("castle", KeyAt(0, 1));
        game.Enter("EDITOR_SAVE");
        Assert.Equal((false, "castle"), (File.Exists(kept), KeyAt(0, 1)));
    }

    [Fact]
    public void DamagedWorkIsSetAsideAndTheCastleOpensAsItWasSaved()
    {
        using var game = InCastle();
        var kept = $"{SavedFile}.unsaved";
        Directory.CreateDirectory(Path.GetDirectoryName(kept)!);
        File.WriteAllText(kept, "cut off");

        game.JumpTo("Main");
        game.JumpTo("Castle");
        game.Expect("CASTLE_EDIT");
        Errors.Expect("unsaved work could not be kept or read");
        Assert.False(File.Exists(kept));
        Assert.True(File.Exists($"{kept}.damaged"));
    }

    [Theory]
    [InlineData(GameDriver.English)]
    [InlineData(GameDriver.Chinese)]
    public void ABuildingWithoutARoadIsRefusedUntilOneIsDrawnToIt(string language)
    {
        using var game = InCastle(language);
        game.Enter("CASTLE_EDIT");
        game.Drag(game.PlaceOf(Editing.NameOf("bunker")), PixelOf((0, 4)));
        Assert.Equal("bunker", KeyAt(0, 4));

        game.Click("EDITOR_SAVE");
        game.Expect(GameDriver.Local(Unreachable, 1));
        Assert.False(File.Exists(SavedFile));
        game.Screenshot("castle-refused");

        game.Click("CASTLE_TOOL_ROAD");
        game.Draw((0, 2), (0, 4), beforeRelease: () => game.Screenshot("castle-edit"));
        game.Expect("路线已添加");
        game.Enter("EDITOR_SAVE");
        game.BeginRaid();
        var bunker = Space.Raid.Builds.Single(build => build.Pos == new Vector2Int(0, 4));
        Assert.True(bunker.IsTower);
        Assert.Contains(Space.Raid.Builds, tower => tower != bunker && tower.IsTower && tower.MaxHp == bunker.MaxHp);
        game.SendTroops(30, West, East);
        // The same raid takes the given castle: one more tower makes the difference.
        game.PlayUntil(() => Space.Raid.Ended, "the end of the raid", 120);
        Assert.InRange(Space.Raid.DestroyedPercent, 1, 99);
    }

    [Fact]
    public void ABuildingThatIsDroppedOnThePaletteIsGoneButTheKeepStays()
    {
        using var game = InCastle();
        game.Enter("CASTLE_EDIT");
        game.Drag(PixelOf((0, 2)), game.PlaceOf(Editing.NameOf("bunker")));
        Assert.Null(KeyAt(0, 2));
        game.Expect("CASTLE_TAKEN_BACK");
        game.Drag(PixelOf((0, 0)), game.PlaceOf(Editing.NameOf("bunker")));
        Assert.Equal("castle", KeyAt(0, 0));
        game.Expect("CASTLE_KEEP_STAYS");
        // Elsewhere on the interface a building returns to where it stood.
        game.Drag(PixelOf((0, -3)), game.PlaceOf("EDITOR_SAVE"));
        Assert.Equal("fort", KeyAt(0, -3));

        game.Enter("EDITOR_SAVE");
        game.BeginRaid();
        Assert.DoesNotContain(Space.Raid.Builds, build => build.Pos == new Vector2Int(0, 2));
    }

    [Theory]
    [InlineData(900, 900)]
    [InlineData(2400, 720)]
    public void TheWholePaletteIsWithinReach(int width, int height)
    {
        using var game = InCastle();
        game.Resize(width, height);
        game.Enter("CASTLE_EDIT");

        Assert.All(["camp", "cannon", "bigBase", "wharf"], key => game.Find(Editing.NameOf(key)));
        game.Screenshot($"castle-edit-{width}");
    }

    [Fact]
    public void WallsJoinAtEveryKindOfCornerAndOpenWhereARoadCrosses()
    {
        using var game = InCastle();
        game.Enter("CASTLE_EDIT");
        Assert.Equal(["largeOuter", "straight", "largeOuterGate"], [WallAt(0, 6), WallAt(6, 0), WallAt(0, -6)]);

        // Wide corners to both sides in the east, sharp ones in the west.
        game.Click("CASTLE_TOOL_WALL");
        game.Draw((8, -5), (8, -3));
        game.Draw((8, -3), (10, -2));
        game.Draw((10, -2), (10, 0));
        Assert.Equal(["largeInner", "largeOuter"], new[] { WallAt(8, -3), WallAt(10, -2) }.Order());
        game.Draw((-8, -4), (-8, -2));
        game.Draw((-8, -2), (-10, -3));
        game.Draw((-10, -1), (-10, 2));
        game.Draw((-10, 2), (-8, 1));
        Assert.Equal(["smallInner", "smallOuter"], new[] { WallAt(-8, -2), WallAt(-10, 2) }.Order());
        game.Screenshot("castle-walls");

        game.Click("CASTLE_TOOL_ROAD");
        game.Draw((6, -1), (6, 1));
        game.Expect(MapWalls.AlongRoad);
        Assert.False(IsRoad(6, 0));
        game.Draw((4, 0), (8, 2));
        Assert.Equal("straightGate", WallAt(6, 1));

        game.Click("CASTLE_TOOL_CLEAR_WALL");
        game.Draw((8, -5), (8, -3));
        Assert.All([-5, -4, -3], row => Assert.Null(WallAt(8, row)));
    }

    [Fact]
    public void AWallMakesAGateAcrossARoadAndReplacesARoadThatItFollows()
    {
        using var game = InCastle();
        game.Enter("CASTLE_EDIT");
        game.Click("CASTLE_TOOL_ROAD");
        game.Draw((8, -4), (8, 1));
        game.Click("CASTLE_TOOL_WALL");
        game.Draw((8, -4), (8, -3));
        Assert.Equal([false, false, true], [IsRoad(8, -4), IsRoad(8, -3), IsRoad(8, -2)]);
        game.Draw((10, 1), (6, -1));
        Assert.EndsWith("Gate", WallAt(8, 0));

        // No troop could come to this gate, and a raid could never destroy everything.
        game.Click("EDITOR_SAVE");
        game.Expect(GameDriver.Local(Unreachable, 1));

        game.Click("CASTLE_TOOL_CLEAR");
        game.Click(PixelOf((8, 1)));
        game.Click(PixelOf((8, -1)));
        Assert.Equal("straight", WallAt(8, 0));
        Assert.False(IsRoad(8, 0));
    }

    [Fact]
    public void WhatCannotBeDoneChangesNothingAndDiscardDropsTheRest()
    {
        using var game = InCastle();
        game.Enter("CASTLE_EDIT");
        var buildings = Space.Layout.BuildingCells.Count();
        game.Draw((0, 0), (0, 2));
        game.Expect("EDITOR_CELL_TAKEN");
        game.Drag(PixelOf((0, 0)), game.PlaceOf(Editing.NameOf("castle")));
        Assert.Equal(["castle", "watch"], [KeyAt(0, 0), KeyAt(0, 2)]);
        game.Click(Editing.NameOf("bunker"));
        game.Expect("取消放置");
        Assert.Equal(buildings, Space.Layout.BuildingCells.Count());

        game.Click("CASTLE_TOOL_WALL");
        game.Draw((8, -3), (8, 0), beforeRelease: () => game.MoveTo(PixelOf((8, -3))));
        Assert.Null(WallAt(8, -1));

        game.Click("CASTLE_TOOL_CLEAR");
        game.Draw((4, 1), (4, 0));
        game.Click("EDITOR_SAVE");
        game.Expect(GameDriver.Local(Unreachable, 3));
        game.Click("CASTLE_DISCARD");
        game.Click("BTN_CANCEL");
        Assert.False(IsRoad(4, 1));
        game.Click("CASTLE_DISCARD");
        game.Enter("BTN_CONFIRM");
        Assert.True(IsRoad(4, 1));
    }

    [Fact]
    public void LeavingAsksOnlyWhenItLosesWorkOrARaid()
    {
        using var game = InCastle();
        game.Enter("CASTLE_EDIT");
        game.Enter("CASTLE_DISCARD");
        game.Enter("CASTLE_EDIT");
        Assert.True(Engine.App.MayClose!());
        game.Draw((0, 0), (0, 1));
        Assert.False(Engine.App.MayClose!());
        game.Click("BTN_CANCEL");
        game.Enter("EDITOR_SAVE");
        Assert.True(Engine.App.MayClose!());

        game.BeginRaid();
        game.Click("BATTLE_LEAVE");
        game.Expect("CASTLE_ASK_LEAVE");
        game.Click("BTN_CONFIRM");
        game.WaitForScene("Main");
    }

    [Fact]
    public void TheEndOfARaidTakesTheQuestionWhetherToLeaveItAway()
    {
        using var game = InCastle();
        Space.timeLimitMs = 3000;
        game.BeginRaid();
        game.Click("BATTLE_LEAVE");
        game.Expect("CASTLE_ASK_LEAVE");
        game.PlayUntil(() => Space.Raid.Ended, "the end of the raid");
        game.ExpectGone("CASTLE_ASK_LEAVE");
        game.Click("CASTLE_AGAIN");
    }

    [Fact]
    public void EveryBuildingOfThePaletteCanStandBesideTheOthersAndBeSaved()
    {
        using var game = InCastle();
        game.Enter("CASTLE_EDIT");
        var buildings = GameCoreManager
            .single.GetElementList()
            .Where(element => element is { Type: "Builds", Show: true })
            .ToList();
        var cells = HexCube
            .DistanceRange(default, 8)
            .Where(cell => Board.BlockAt(cell)!.road && Space.Layout.PlacementError(cell) == "")
            .ToList();
        Assert.True(cells.Count >= buildings.Count, $"only {cells.Count} free road cells");
        foreach (var (building, cell) in buildings.Zip(cells))
            game.Drag(game.PlaceOf(Editing.NameOf(building.Key)), PixelOf((cell.X, cell.Y)));

        game.Enter("EDITOR_SAVE");
        game.Expect("CASTLE_HOME");
        Assert.All(
            buildings.Zip(cells),
            placed => Assert.Equal(placed.First.Id, Board.ItemAt(placed.Second)?.elementId)
        );
    }

    [Theory]
    [InlineData("no archive")]
    [InlineData("no land")]
    [InlineData("bad walls")]
    public void ADamagedCastleFallsBackOnTheBuiltInOneAndSaysSo(string damage)
    {
        using var game = GameDriver.LoggedIn();
        var entries = MapArchive.Read(Game.Global.CastleMapWithId(CastleGameSpace.MyCastleId));
        entries["cwall"] = [0xc1];
        var file = damage switch
        {
            "no archive" => "rubble"u8.ToArray(),
            "no land" => new SavedMap().ToFile(),
            _ => entries.ToFile(),
        };
        Directory.CreateDirectory(Path.GetDirectoryName(SavedFile)!);
        File.WriteAllBytes(SavedFile, file);

        game.JumpTo("Castle");
        game.Expect("CASTLE_DAMAGED");
        Assert.Equal("castle", KeyAt(0, 0));
        Errors.Expect("a castle layout could not be read");
    }
}
