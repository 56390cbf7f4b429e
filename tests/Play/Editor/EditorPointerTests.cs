/*
 * Drives the editor's tools, palettes, panels and lists with the pointer and reads the outcome
 * from Draft, from the stored map or from the texts on the screen. Each test opens its own game,
 * and most begin with PaintIsland, whose land ends at row 5 with a shore around it, so that a cell
 * in row 8 is open sea. PlaceCapitals leaves the capital at (6, 3) selected, and steps that open a
 * building's events right afterwards rely on that. Actions handed to Stroke and Place run while
 * the button is still held, which is how hints during a drag are checked.
 */
namespace Hexmarch.Tests;

using Game.Managers;
using Kiv;
using static Editing;

/// <summary>What the pointer and the panels do in the editor.</summary>
public sealed class EditorPointerTests
{
    [Fact]
    public void TheCellUnderThePointerSaysWhatAClickWillDo()
    {
        using var game = Open();
        game.PaintIsland();
        game.Take("HEIGHT", "down");
        game.MoveTo(Pixel(0, 0));
        game.ExpectPart("已是最低高度");

        game.Click(NameOf("up"));
        game.MoveTo(Pixel(0, 0));
        game.ExpectPart("EDITOR_DO_RAISE");
        // Four clicks raise one cell to 4. The sum over the map is 4 as well, so no neighbour has
        // been lifted with it.
        for (var level = 0; level < 4; level++)
            game.ClickCell(0, 0);
        Assert.Equal(4, Draft.Terrain.blockList.Sum(block => block.height));
        Assert.Equal(4, Draft.BlockAt(default)!.height);

        game.Take("ROADS", "road");
        // The line passes over the raised cell (0, 0), whose step of 4 no road can climb. The hint
        // has to appear before the release.
        game.Stroke((0, -3), (0, 3), () => game.ExpectPart("EDITOR_TOO_STEEP"));
        // Drawn out and taken back to where it began.
        game.Stroke((4, -3), (4, 3), () => game.MoveTo(Pixel(4, -3)));
        // Neither stroke leaves a road: the first is too steep, and the second ends in the cell
        // where it began.
        Assert.DoesNotContain(Draft.Terrain.blockList, block => block.road);
    }

    [Fact]
    public void ASelectedPieceComesOutFromUnderItsDetailsUntilTheyClose()
    {
        using var game = Open();
        game.PaintIsland();
        game.Click("EDITOR_LAYER_BUILDINGS");
        game.Place("camp", 0, 0);
        // Bounds of the details panel: the farthest ancestor of its close button that has a
        // ground. They are read while the panel is open, because the next line closes it.
        var details = game.Find("close details").SelfAndAncestors.Last(item => item.HasGround).Bounds;
        game.Click("close details");
        // Moves the camera until the building lies behind the middle of where the panel was. The
        // limit of 100 steps lets a camera that fails to move end in a failed assertion, not in an
        // endless loop.
        for (var step = 0; step < 100 && Pixel(0, 0).X < details.MidX; step++)
        {
            Editor.freeCamera.ChangeMove(40, 0);
            game.Frames(2);
        }

        var before = Pixel(0, 0).X;
        Assert.InRange(before, details.Left, details.Right);
        game.ClickCell(0, 0);
        game.Settle();

        game.Expect("EDITOR_OWNER");
        // With the panel's left edge at 900, the building must come to rest between 450 and 900:
        // out from under the panel, but no farther than needed.
        Assert.InRange(Pixel(0, 0).X, details.Left / 2, details.Left);

        game.Click("close details");
        game.Settle();
        Assert.Equal(before, Pixel(0, 0).X, tolerance: 2f);
    }

    [Fact]
    public void APaletteComesWithItsToolSoThatADragFromABuildingDrawsARoad()
    {
        using var game = Open();
        game.PaintIsland();
        game.PlaceCapitals();

        // Only the palette is opened and no piece is clicked, unlike in DrawRoad. Were the tool
        // still the one from placing, the same drag would move the capital.
        game.Click("EDITOR_LAYER_ROADS");
        game.Stroke((-6, -3), (6, 3));

        // The roads are worked out from the draft here, before HasRoad is asked.
        Draft.RefreshRoads();
        Assert.True(Draft.Roads.HasRoad(new(-6, -3), new(6, 3)));
    }

    [Fact]
    public void APieceIsPlacedOnlyByADragThatEndsWhereItFits()
    {
        using var game = Open();
        game.PaintIsland();
        game.Click("EDITOR_LAYER_BUILDINGS");

        game.Click(NameOf("house"));
        game.MoveTo(Pixel(0, 0));
        Assert.False(Editor.DragElement.IsShow(), "a pointer that only passes over the palette drags nothing");
        // The piece is carried back over the palette before the release, so nothing is placed at
        // (0, 0).
        game.Place("house", 0, 0, () => game.MoveTo(game.PlaceOf(NameOf("fort"))));
        game.Place("house", 0, 8, () => game.ExpectPart(Sites.NeedsLand));
        game.ExpectToast(Sites.NeedsLand);
        // Both attempts, the one let go over the palette and the one over the sea in row 8, have
        // left no record.
        Assert.Empty(Draft.Elements.Records);

        // A piece that is pulled out sideways leaves the palette where it is.
        game.Run(2);
        var inPalette = game.PlaceOf(NameOf("fort"));
        game.Place("house", 0, 0);
        game.Run(0.5f);
        // The palette would have moved the fort's button if it had taken the drag for scrolling.
        Assert.Equal(inPalette, game.PlaceOf(NameOf("fort")));
        // Two rows from the first house is refused, so the count stays at one.
        game.Place("house", 0, 2, () => game.Screenshot("editor-refused"));
        Assert.Single(Draft.Elements.Records);

        game.Place("shipyard", 0, 0, () => game.Screenshot("editor-berths"));
        // A shipyard does not go to (0, 0), where the house stands on land. It needs a cove in the
        // shore, and the first one with a positive row is taken, with Z as the row.
        var cove = Draft.Terrain.blockList.First(block => block.IsCove() && block.offset.Z > 0).offset;
        game.Place("shipyard", cove.X, cove.Z);
        // The cell in front of the shipyard must hold no block, which means that it looks out on
        // the water.
        var harbour = Draft.Terrain.GetItem(cove)!.SceneObject;
        // Buildings look against their forward direction.
        Assert.Null(Draft.BlockAt(Editor.GetPoint(harbour.Position - harbour.Forward * 0.87f)));
        game.DrawRoad((0, 0), (cove.X, cove.Z));
        Draft.RefreshRoads();
        Assert.True(Draft.Roads.HasRoad(default, MathTools.ToVector2(cove)));
    }

    [Fact]
    public void AMovedBuildingKeepsItsSettingsAndEventsAndOneDroppedInTheSeaGoesBack()
    {
        using var game = Open();
        game.PaintIsland();
        game.Click("EDITOR_LAYER_BUILDINGS");
        game.Place("house", 0, 0);
        game.Click("EVENT_BINDLING_AI3");
        game.Click("EDITOR_NOT_UPGRADABLE");
        game.TypeInto("health", "99999");
        Assert.Equal(999999, DetailAt(0, 0)["health"].Int);
        // D is pressed right after typing into the health field and must not move the camera.
        var camera = Editor.freeCamera.GetPoint();
        game.Press(Engine.Key.D, heldSeconds: 0.2f);
        Assert.Equal(camera, Editor.freeCamera.GetPoint());
        game.Click("EVENT_LIST_OF_BUILDING");
        game.Click("EVENT_ADD");
        game.Click("BTN_CONFIRM");
        game.Click("close-btn");

        // The tool left from placing moves a building when the drag starts on it.
        game.Stroke((0, 0), (-4, 2));
        Assert.Null(Draft.ItemAt(default));
        // AI3 is stored as identity 4. The owner, the upgrade setting and the event's source must
        // all have moved to (-4, 2), and nothing may remain at (0, 0).
        Assert.Equal((4, true), (DetailAt(-4, 2)["identity"].Int, DetailAt(-4, 2)["notUpgradable"].Flag));
        Assert.Equal("-4,2", Assert.Single(Draft.Events.All)["source"]["position"].Text);

        // Row 8 is sea, so the house returns to (-4, 2) with its owner and its one event.
        game.Stroke((-4, 2), (-4, 8), () => game.ExpectPart("EDITOR_DROP_RETURNS"));
        Assert.Equal(("house", 4), (Draft.ItemAt(new(-4, 2))?.key, DetailAt(-4, 2)["identity"].Int));
        Assert.Single(Draft.Events.All);

        game.Click("EDITOR_TOOL_CLEAR");
        game.ClickCell(-4, 2);
        Assert.Empty(Draft.Elements.Records);
        // Clearing a building also removes the event that starts from it, and its details close.
        Assert.Empty(Draft.Events.All);
        Assert.False(game.Shows("EDITOR_OWNER") || game.Shows("999999"));
    }

    [Fact]
    public void WavesAndStormsGetTheirPathsAndFollowThemInAMatch()
    {
        using var game = Open();
        game.PaintIsland();
        game.PlaceCapitals();
        game.DrawRoad((-6, -3), (6, 3));
        game.Click("EDITOR_LAYER_ELEMENTS");
        game.Place("call", 0, 0);
        game.Click("EDITOR_PATH_DRAW");
        // No road leads from (0, 0) to (0, 3), so this path is refused. The next one follows the
        // road to the capital and is stored as its two ends.
        game.Stroke((0, 0), (0, 3));
        game.ExpectToast("路径生成失败");
        game.Stroke((0, 0), (-6, -3), () => game.Screenshot("editor-path"));
        game.ExpectToast("路径生成成功");
        Assert.Equal("0,0|-6,-3", DetailAt(0, 0)["positions"].Text);

        game.Place("storm", 2, 1);
        game.Click("EDITOR_PATH_DRAW");
        // Pressed, moved and released by hand, because Stroke knows only a start and an end.
        game.Press(Pixel(2, 1));
        // Straight along the road, which leads back over the storm.
        foreach (var (x, y) in new[] { (6, 3), (2, 1), (0, 0), (2, 1) })
            game.MoveTo(Pixel(x, y));
        game.Release();
        game.Expect("EDITOR_PATH");
        // The path keeps the turning points 6,3 and 0,0 and closes on the first of them. The cell
        // 2,1, where the storm stands and the pointer passed twice more, is not listed.
        Assert.Equal("6,3|0,0|6,3", DetailAt(2, 1)["positions"].Text);

        game.Click("EDITOR_TEST");
        game.WaitForScene("Single");
        game.WaitForStart();
        var match = BigGameService.single;
        Assert.Equal(2, match.Areas.Count);
        // The call's area stands at (0, 0) and the storm's at (2, 1), so the condition turns true
        // once the storm has left its cell.
        game.PlayUntil(
            () => match.Areas.All(area => HexCube.FromPosition(area.GetPosition()).ToOffset() != new Vector2Int(2, 1)),
            "the storm to move"
        );
        game.PlayUntil(
            () => match.Units.Any(unit => unit.State.Identity == Core.Defines.Identity.Call),
            "a wave",
            seconds: 90
        );
    }

    [Fact]
    public void EventsAreAddedChangedAndDeletedAndGiveTheMapBackAfterwards()
    {
        using var game = Open();
        game.PaintIsland();
        game.Click("EDITOR_LAYER_BUILDINGS");
        game.Place("house", 0, 0);
        game.PlaceCapitals();
        game.Click("EVENT_LIST_OF_BUILDING");
        game.Click("EVENT_ADD");
        // The event belongs to the capital at (6, 3). A change of owner is refused there and the
        // form stays open, so the type can be changed and confirmed again.
        game.Click("EVENT_TRIGGER_BINDLING");
        game.Choose("bindling-value", "EVENT_BINDLING_AI1");
        game.Click("BTN_CONFIRM");
        // The building is a capital, with which that would do nothing.
        game.ExpectToast("对这种建筑不起作用");
        game.Click("EVENT_TYPE_ATTR_CHANGE");
        game.Click("BTN_CONFIRM");
        game.Click("close-btn");

        game.Click("EDITOR_EVENTS");
        // The event of the capital is not shown in the map's own list, though Draft.Events counts
        // it.
        game.Expect("EVENT_LIST_EMPTY");
        game.Click("EVENT_ADD");
        game.Click("BTN_CONFIRM");
        game.ExpectToast("EVENT_TARGET_NOT_SELECTED");
        game.Click("EVENT_PICK");
        game.ClickCell(0, 0);
        // The place is kept from before the first click, so that the second one lands there even
        // if the button has gone. Two clicks must add one event: with the capital's that makes 2.
        var confirm = game.PlaceOf("BTN_CONFIRM");
        game.Click(confirm);
        game.Click(confirm);
        game.Settle();
        Assert.Equal(2, Draft.Events.All.Count);
        Assert.True(SystemInput.dialogOpen, "the list is still open");
        game.Expect("House · 0,0");

        // Changes the type of the event just added, at index 1. The last type chosen counts, and
        // the target picked earlier must survive the change.
        game.Click("EVENT_TYPE_REBELLION");
        game.Click("EVENT_TYPE_TYPE_CHANGE");
        game.Choose("sub-type", "EVENT_BUILD_WATCH");
        game.Click("BTN_CONFIRM");
        Assert.Equal("watch", Draft.Events.All[1]["actionParams"][1].Text);
        Assert.Equal("0,0", Draft.Events.All[1]["target"]["position"].Text);

        game.Click("event-item-del");
        // The listed event is deleted and the capital's remains, still with the value 2 for AI1
        // that was chosen before its type was changed.
        Assert.Equal(2, Assert.Single(Draft.Events.All)["bindlingValue"].Int);
        game.Click("close-btn");
        Assert.False(SystemInput.dialogOpen);
    }

    [Fact]
    public void ADoubleClickDeletesOneEvent()
    {
        using var game = Open();
        game.PaintIsland();
        game.PlaceCapitals();
        game.Click("EVENT_LIST_OF_BUILDING");
        for (var added = 0; added < 3; added++)
        {
            game.Click("EVENT_ADD");
            game.Click("EVENT_TYPE_ATTR_CHANGE");
            game.Click("BTN_CONFIRM");
        }

        // The second click follows at once, when the next event may already have moved up under
        // the pointer. Of 3 events 2 must be left; after a second's pause a single click deletes
        // again.
        game.Click(game.PlaceOf("event-item-del", 0));
        game.Click(game.PlaceOf("event-item-del", 0));
        game.Run(1);
        Assert.Equal(2, Draft.Events.All.Count);

        game.Click("event-item-del", 0);
        Assert.Single(Draft.Events.All);
    }

    [Fact]
    public void TheSettingsAreStoredWithinTheirLimits()
    {
        using var game = Open();
        game.PaintIsland();
        game.PlaceCapitals();
        game.Click("EDITOR_SIDE_SETTINGS");
        // These two choices end up as "hard" and 2 in the second entry of playerList.
        game.Click("困难");
        game.Click("EDITOR_TEAM_2");
        game.Click("BTN_DONE");
        game.Place("outpost", 0, 0);

        game.Click("EDITOR_SETTINGS");
        game.Click("viewShow");
        game.Click("change goal");
        game.Click("EDITOR_TYPE_DEFEND");
        game.Click("BTN_DONE");
        game.Click("EDITOR_CLASS_BATTLE");
        Assert.Equal("battle", game.Page.state["mapInfo"]["type"].Text);
        game.Click("MATCH_RULE_NO_GOLD");
        // Choosing the cards afterwards takes this rule back: the map is stored with itemDisabled
        // false and itemCardMode true.
        game.Click("MATCH_RULE_NO_ITEM");
        game.Click("EDITOR_RULE_CARDS");
        // The goal was DEFEND before the class became a battle. It is now FIGHT, with the outpost
        // at (0, 0) as its target.
        game.Click("change goal");
        game.Click("EDITOR_TYPE_FIGHT");
        game.Click("BTN_DONE");
        game.Click("EVENT_PICK");
        game.ClickCell(0, 0);
        game.Click("BTN_CONFIRM");

        game.Click("天赋");
        // Each click takes a card out until five are left, where the limit refuses more. The list
        // is copied first, since the clicks change the state it comes from.
        foreach (var card in game.Page.state["cardList"].ToList())
            game.Click(game.PlaceOf(card["name"].Text));
        game.ExpectToast("数量不得少于5个");
        game.Click("BTN_DONE");
        game.Click("徽章");
        var badges = game.Page.state["installList"];
        // Clicking the first badge takes out all of its category; the stored list must equal the
        // badges of the other categories, in their order.
        game.Click(badges[0]["name"].Text, 0);
        game.Screenshot("editor-badges");
        game.Click("BTN_DONE");
        game.Click("openItem");
        game.Click("道具");
        game.Click(game.PlaceOf(game.Page.state["useList"][0]["name"].Text));
        game.Click("BTN_DONE");
        // The second click switches items off again, so openItem is stored as false although an
        // item was picked in between.
        game.Click("openItem");
        game.Click("BTN_DONE");
        game.Click("EDITOR_SAVE");

        var data = StoredMap["data"];
        Assert.Equal(
            (false, true, "0,0"),
            (data["viewShow"].Flag, data["mapConfig"]["goldDisabled"].Flag, data["target"].Text)
        );
        Assert.Equal(
            (false, true, false),
            (data["mapConfig"]["itemDisabled"].Flag, data["mapConfig"]["itemCardMode"].Flag, data["openItem"].Flag)
        );
        Assert.Equal(5, data["cardList"].Text.Split(',').Length);
        var others = badges.Where(badge => badge["category"].Text != badges[0]["category"].Text);
        Assert.Equal(string.Join(',', others.Select(badge => badge["id"].Text)), data["installList"].Text);
        Assert.Equal(
            ("hard", 2),
            (data["playerList"][1]["data"]["aiMode"].Text, data["playerList"][1]["data"]["group"].Int)
        );
    }

    [Fact]
    public void EveryHandlerHasAControl()
    {
        using var game = GameDriver.LoggedIn();
        // Handlers that are already out of reach in the menu are noted first and left out of the
        // editor's result, so only what the Create scene adds is judged.
        var ofEveryScene = HandlerCheck.Unreached(game.Page);
        // A map has to be selected before the jump, as the Create scene opens the selected one.
        GameSingleManager.single.SelectLocalMap(GameSingleManager.single.CreateLocalMap()["id"].Int);
        game.JumpTo("Create");

        string[] writeIntoTheProgramsFolder = ["saveOfficial", "testOfficial"];
        string[] haveNoAnswer = ["saveImage", "update", "next", "prev"];
        // This name is excused in the singular. The plural selectPositionsHandle is another
        // handler and is the one the assertion expects.
        string[] pickWhatNoElementHas = ["selectPositionHandle"];
        string[] belongToTheMenu = ["showSetting", "showLanguage"];
        // Entries are compared by the part before the first space: "selectPositionsHandle Confirm"
        // is looked up as "selectPositionsHandle". Excusing a name therefore covers all its
        // buttons.
        string[] excused =
        [
            .. writeIntoTheProgramsFolder,
            .. haveNoAnswer,
            .. pickWhatNoElementHas,
            .. belongToTheMenu,
        ];
        // The editor shows no guide.
        var unreached = HandlerCheck
            .Unreached(game.Page)
            .Except(ofEveryScene)
            .Where(handler => !handler.StartsWith("guide", StringComparison.Ordinal));
        // A path is taken as soon as it is drawn, so its pick needs no more than Cancel.
        Assert.Equal(
            ["selectPositionsHandle Confirm"],
            unreached.Where(handler => !excused.Contains(handler.Split(' ')[0]))
        );
    }
}
