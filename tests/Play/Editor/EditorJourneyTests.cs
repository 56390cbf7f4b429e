/*
 * Takes maps from bare sea to a match: land, capitals and a road are laid with the pointer, the
 * check stores the map, and the test button starts the Single scene. The tests compare the
 * editor's Draft, the stored file and the running match. A draft that is written out again must
 * give the very bytes the check saved. Cells keep their numbers in the match, so after
 * PlaceCapitals the own capital is at (-6, -3) and the enemy's at (6, 3).
 */
namespace Hexmarch.Tests;

using Game.Defines;
using Game.Managers;
using Hexmarch.Engine;
using Kiv;
using static Editing;

/// <summary>From the empty sea to a match on one's own map, with the pointer alone.</summary>
public sealed class EditorJourneyTests
{
    private const string NoRoad = "该建筑未链接其他建筑，请检查";

    [Fact]
    public void TheCheckShowsTheMissingRoadAndATestReturnsToTheEditor()
    {
        using var game = Open();
        game.PaintIsland();
        game.PlaceCapitals();

        game.Click("检查");
        game.Expect(NoRoad);
        Assert.DoesNotContain(GameDriver.Local(NoRoad), game.Toasts);
        Assert.DoesNotContain(GameDriver.Local("开始检查"), game.Toasts);
        // Three seconds outlast a toast, so a text that still shows belongs to the lasting display
        // of the problem.
        game.Run(3);
        Assert.True(game.Shows(NoRoad), "the problem stays when its toast has gone");
        Assert.True(Editor.SelectTag.IsShow());
        // The capital that was placed first is the one reported. Its cell is marked, and the
        // camera has gone there, since the middle of the screen now falls on it.
        Assert.Equal(new(-6, -3), Editor.GetPoint(Editor.SelectTag.SceneObject.Position));
        Assert.Equal(new(-6, -3), Editor.GetPoint(SystemInput.screenCenter));
        // A map that fails its check leaves no file.
        Assert.False(File.Exists(StoredFile));

        game.DrawRoad((-6, -3), (6, 3));
        // No second check has run yet: laying the road is enough to clear both the message and the
        // mark.
        Assert.False(game.Shows(NoRoad) || Editor.SelectTag.IsShow());
        game.Click("检查");
        game.ExpectToast("检查通过，自动保存");
        Assert.DoesNotContain(GameDriver.Local("开始检查"), game.Toasts);
        game.Expect("EDITOR_CHECKED");
        var saved = File.ReadAllBytes(StoredFile);

        game.Click("EDITOR_TEST");
        game.WaitForScene("Single");
        game.WaitForStart();
        Assert.Equal(new(-6, -3), game.OwnCapital.Offset);
        game.Click("BATTLE_PAUSE");
        game.Click("BATTLE_LEAVE");
        game.WaitForScene("Create");
        game.Expect("EDITOR_CHECKED");
        // The draft is written again after the match and must equal the file from before it, so
        // neither the match nor the way back has altered the map.
        Assert.Equal(saved, MapFile.Write(Draft, StoredMap["data"]).ToFile());

        game.Click("退出编辑标题");
        game.WaitForScene("Main");
        GameSingleManager.single.SelectLocalMap(Assert.Single(GameSingleManager.single.GetLocalMaps())["id"].Int);
        game.JumpTo("Single");
        game.WaitForStart();
        Assert.Equal(new(6, 3), game.EnemyCapital.Offset);
    }

    [Fact]
    public void ATestThatIsAskedForDuringACheckStartsAfterIt()
    {
        using var game = Open();
        game.PaintIsland();
        game.PlaceCapitals();
        game.DrawRoad((-6, -3), (6, 3));

        // The clicks go straight to the buttons' places, with no wait written between them. The
        // match must start although another check is asked for after the test.
        foreach (var button in new[] { "检查", "EDITOR_TEST", "检查" })
            game.Click(game.PlaceOf(button));

        game.WaitForScene("Single");
    }

    [Fact]
    public void TheMinimapIsCentredOnLandThatLiesToOneSide()
    {
        using var game = Open();
        game.Take("LAND", "grass");
        // Strokes on rows -3 to 3 from column 0 to 8 put the land to the east of the board's
        // middle, with the capitals at columns 1 and 7.
        for (var row = -3; row <= 3; row += 2)
            game.Stroke((0, row), (8, row));
        game.Click("EDITOR_LAYER_BUILDINGS");
        game.Place("camp", 1, 0);
        game.Click("EDITOR_PLAYER");
        game.Place("camp", 7, 0);
        game.Click("EVENT_BINDLING_AI1");
        game.DrawRoad((1, 0), (7, 0));
        game.Click("检查");
        game.ExpectToast("检查通过，自动保存");
        game.Click("EDITOR_TEST");
        game.WaitForScene("Single");
        game.WaitForStart();
        game.Screenshot("editor-to-one-side");

        var markers = MiniMapService.single.itemList.ConvertAll(marker => marker.Rect.AnchoredPosition.X);
        Assert.Equal(2, markers.Count);
        // The markers must lie on both sides of zero at about the same distance: a leftmost of -80
        // needs a rightmost between 60 and 100. Centred on the board instead of the land, both
        // would fall on the right.
        Assert.InRange(markers.Min(), -140, -30);
        Assert.Equal(-markers.Min(), markers.Max(), tolerance: 20);
    }

    [Fact]
    public void AMapMadeFromNothingComesBackEqualAndIsPlayedToItsEndWithItsEvent()
    {
        using var game = Open();
        game.PaintIsland();
        game.Take("HEIGHT", "up");
        // The raised cells surround the enemy capital, the river runs down column -3 and the wall
        // down column 0. The road from (-6, -3) to (6, 3) meets all three, which yields the slope,
        // the bridge and the gate asserted below.
        for (var column = 5; column <= 7; column++)
            game.Stroke((column, 1), (column, 4));
        game.Take("ROADS", "river");
        game.Stroke((-3, -4), (-3, 4));
        game.PlaceCapitals();
        game.DrawRoad((-6, -3), (6, 3));
        game.Take("DECORATIONS", "wall");
        game.Stroke((0, -3), (0, 3));
        game.Click("一键美化");
        game.Run(2.5f);

        game.Click("EDITOR_TOOL_SELECT");
        game.ClickCell(0, 0);
        game.Click("EDITOR_PLAYER");
        game.ClickCell(6, 3);
        game.Click("EDITOR_NOT_RECOVERY");
        game.ClickCell(-6, -3);
        game.Click("EVENT_LIST_OF_BUILDING");
        game.Click("EVENT_ADD");
        game.Click("time-more");
        game.Click("EVENT_TYPE_ATTR_CHANGE");
        // Fifteen steps of ten make the +150 that the list must show.
        for (var tens = 0; tens < 15; tens++)
            game.Click(game.PlaceOf("params-more"));
        game.Click("BTN_CONFIRM");
        game.ExpectPart("+150");
        game.Click("close-btn");
        game.Click("检查");
        game.ExpectToast("检查通过，自动保存");
        game.Run(3);
        game.Screenshot("editor-made", fine: true);

        var models = Draft.Terrain.blockList.ConvertAll(block => block.GetName());
        Assert.Contains("ground-slope", models);
        Assert.Contains(models, model => model.StartsWith("river-bridge", StringComparison.Ordinal));
        Assert.True(Draft.Walls.IsGate(new(0, 0)));
        var wallAngle = Draft.ItemAt(new(0, 0))!.angle;
        var saved = File.ReadAllBytes(StoredFile);
        Assert.DoesNotContain(-1, DecorationModels(saved));
        var thumbnail = Picture.Read(File.ReadAllBytes(Game.Global.LocalMapThumbWithId(StoredMap["id"].Text)))!;
        Assert.True(thumbnail[256, 100] is var land && land.G > land.B, "the thumbnail shows no land");
        Assert.True(thumbnail[2, 2] is var sea && sea.B > sea.R, "the land does not fit into the thumbnail");
        File.WriteAllBytes(Path.Combine(Places.Root, "out", "play", "editor-thumbnail.png"), thumbnail.ToPng());

        game.Restart();
        game.LogInLocally();
        game.JumpTo("Create");
        Assert.Equal(saved, MapFile.Write(Draft, StoredMap["data"]).ToFile());

        game.Click("EDITOR_TEST");
        game.WaitForScene("Single");
        game.WaitForStart();
        // The third building is the gate at (0, 0). Its wall piece must be gone from the item map,
        // and the building must stand at the angle the wall had. That angle may not be 0, or a
        // default would pass the comparison.
        Assert.Equal(3, game.Buildings.Count);
        var ground = Scenes.Find<GridTerrain>()!;
        Assert.True(ground.itemMap!.Get(new(0, 0), center: true) is null, "the wall's own gate stands in the building");
        Assert.NotEqual(0, wallAngle);
        Assert.Equal(wallAngle, ground.xyMap!.Get(new(0, 0), center: true)!.angle);
        // The event falls between these two times. Health of 30 to 60 plus 150 gives 180 to 210,
        // which the second range holds with some room.
        game.PlayUntil(() => Game.Global.gameTime >= 4000, "the second before the event");
        Assert.InRange(game.OwnCapital.State.Health, 30, 60);
        game.PlayUntil(() => Game.Global.gameTime >= 6000, "the second after it");
        Assert.InRange(game.OwnCapital.State.Health, 150, 220);
        game.LookAt(game.Buildings);
        game.Screenshot("editor-played");
        game.Conquer();
        game.RunUntil(() => StoredMap["success"].Flag, "the map to count as won by its maker");
    }

    [Theory]
    [InlineData(GameDriver.English)]
    [InlineData(GameDriver.Chinese)]
    public void ABattlesListOfEventsNamesItsPlayers(string language)
    {
        using var game = Open(language);
        game.PaintIsland();
        game.Click("EDITOR_LAYER_BUILDINGS");
        game.Place("house", 0, 0);
        game.PlaceCapitals();
        game.DrawRoad((-6, -3), (6, 3));
        game.Click("EDITOR_EVENTS");
        game.Click("EVENT_ADD");
        game.Click("EVENT_PICK");
        game.ClickCell(0, 0);
        game.Click("EVENT_TYPE_BINDLING");
        game.Choose("sub-type", "EVENT_BINDLING_AI1");
        game.Screenshot("editor-event-owner");
        game.Click("BTN_CONFIRM");
        game.ExpectPart(GameDriver.Local("EVENT_BINDLING_AI1"));
        game.Click("close-btn");

        game.Click("EDITOR_TEST");
        game.WaitForScene("Single");
        game.WaitForStart();
        game.Click("BATTLE_PAUSE");
        game.Click("BATTLE_EVENTS");
        // AI1 is stored as identity 2, so the event's new owner is the player with that id. Single
        // also fails if two players share it.
        var rival = PlayerService.single.GetPlayerList()!.Single(player => player.id == 2);
        game.ExpectPart($"({GameDriver.Local(rival.name)})");
        game.Screenshot("battle-events");
    }

    /// <summary>The places in the catalogue by which a match draws walls and decorations.</summary>
    private static IEnumerable<int> DecorationModels(byte[] file) =>
        TerrainEntry
            .Read(SavedMap.Read(file)["i"])
            .Where(item => GameCoreManager.single.GetElement(item[4])!.Type == "Decorations")
            .Select(item => item[2]);
}
