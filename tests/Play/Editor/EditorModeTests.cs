/*
 * Edits the game's own maps in editor mode and checks where the result lands. Start launches and
 * logs in, then CopyCheckout builds a folder with two copies of the maps, one that the game reads
 * and one that plays the source, and points Machine.ContentFolder at the first. The tests save or
 * try out maps through the menus and read the files under "checkout" afterwards. IsDrawnByHand
 * tells whether a source map now counts as changed by a person.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Game.Defines;
using Game.Managers;
using Kiv;

/// <summary>With "-editor" the game's own maps are edited, in a copy of the checkout that the test may change.</summary>
public sealed class EditorModeTests
{
    private static GameSingleManager Profile => GameSingleManager.single;

    /// <summary>
    /// Own is the cell of a building the campaign map already has; NewHouse is a cell four columns
    /// to its east, joined to it by a road in the test.
    /// </summary>
    private static readonly Vector2Int Own = new(-13, 0),
        NewHouse = new(-9, 0);

    [Fact]
    public void ACampaignMapIsChangedByThePointerAndThenWonInTheCampaign()
    {
        using var game = Start();
        game.Click("MAP_TYPE_CAMPAIGN");
        game.Click("MENU_EDIT_MAP");
        game.WaitForScene("Create");
        game.Expect("Borders");
        game.ClickCell(Own.X, Own.Y);
        game.TypeInto("health", "900");
        game.Click("EDITOR_LAYER_BUILDINGS");
        game.Place("house", NewHouse.X, NewHouse.Y);
        game.Click("EDITOR_PLAYER");
        game.DrawRoad((NewHouse.X, NewHouse.Y), (Own.X, Own.Y));
        game.Screenshot("editor-mode-campaign");
        game.Click("EDITOR_SAVE");
        game.ExpectToast("保存成功");
        game.Click("退出编辑标题");
        game.WaitForScene("Main");
        // The save went into the campaign map itself, so the profile has gained no map of its own.
        Assert.Empty(Profile.GetLocalMaps());

        game.LookAtMenu("editor-mode-campaign");
        game.Click("GAME_START");
        game.WaitForScene("Single");
        game.WaitForStart();
        // The match reads the saved map: the new house is there and belongs to the player, as
        // chosen with EDITOR_PLAYER.
        Assert.Contains(game.OwnBuildings, build => build.Offset == NewHouse);
        game.Conquer();
        game.Click("BATTLE_LEAVE");
        game.WaitForScene("Main");
        game.Expect("2. The Ford");

        // The next build takes the map from its source, with the picture that the menu has taken, and tools/Maps spares it.
        var source = File.ReadAllBytes(game.Folder.At("checkout/content/maps/official/$1"));
        // One save must reach both places: the file the running game reads and the source have the
        // same bytes.
        Assert.Equal(File.ReadAllBytes(Game.Global.OfficialMapWithId("1")), source);
        Assert.True(ContentMaps.IsDrawnByHand(SavedMap.Read(source)));
        var pictures = Directory.GetFiles(game.Folder.At("checkout/content/maps/mapPictures"), "official-1.*");
        // The picture's name is derived from the map's bytes. Exactly one may match, so a picture
        // of the map before the change must be gone from the folder.
        Assert.EndsWith(MapPictures.NameOf(source), Assert.Single(pictures));
    }

    [Theory]
    [InlineData(GameDriver.English)]
    [InlineData(GameDriver.Chinese)]
    public void EveryKindOfMapOpensFromItsListAndIsTestedInItsOwnMode(string language)
    {
        using var game = Start(language);
        game.LookAtMenu("editor-mode-home");
        game.Click("MENU_LESSONS");
        // Index 1 is the second lesson, which is why the match must report id 2 and the file
        // looked at is single/2.
        game.Click("guide-item-edit", 1);
        game.WaitForScene("Create");
        game.Expect("EDITOR_KIND_LESSON");
        game.Click("EDITOR_SETTINGS");
        game.Expect("EDITOR_SET_IN_TABLES");
        game.Screenshot("editor-mode-settings");
        game.Click("BTN_DONE");
        game.Click("EDITOR_TEST");
        game.WaitForScene("Single");
        Assert.Equal(2, GameCoreManager.single.RealId);
        Assert.False(IsDrawnByHand(game, "single/2"), "a test is no change");
        game.JumpTo("Main");
        game.Expect("GUIDE_PLAY_NEXT");
        game.Settle();
        game.Click("close-btn");

        // A new file of a mode. The table in memory learns of it.
        var mode = GameCoreManager.single.GetMatchMap(1)!;
        var files = mode.MapFiles;
        // The list of files is read before the new map is made and put back before the game stops,
        // so the extra entry does not outlast this test.
        game.BeforeStop(() => mode.MapFiles = files);
        game.Click("match-mode");
        game.Click("map-card-edit", 0);
        game.Screenshot("editor-mode-files");
        game.Click("MAP_EDIT_NEW");
        game.WaitForScene("Create");
        game.PaintIsland();
        game.PlaceCapitals();
        game.DrawRoad((-6, -3), (6, 3));
        game.Click("EDITOR_TEST_UNCHECKED");
        game.WaitForScene("Single");
        game.WaitForStart();
        Assert.Equal(new(6, 3), game.EnemyCapital.Offset);
        // No save was clicked on the way here, and the map was tested unchecked; its file is there
        // all the same.
        Assert.True(File.Exists(game.Folder.At("checkout/content/maps/match/1-1")));
        game.Click("BATTLE_PAUSE");
        game.Click("BATTLE_LEAVE");
        game.WaitForScene("Create");
        game.Click("退出编辑标题");
        game.WaitForScene("Main");

        game.Click("match-mode");
        // Dragging 700 pixels to the left brings the end of the row of cards into view, where ^1
        // then takes the last one.
        game.Drag(new Vector2(900, 500), new Vector2(200, 500));
        game.Settle();
        game.Click("map-card-edit", ^1);
        game.Click("MAP_CASTLE", ^1);
        game.WaitForScene("Create");
        game.Click("检查");
        game.ExpectToast("检查通过，自动保存");
        game.Screenshot("editor-mode-castle");
        game.Click("EDITOR_TEST");
        game.WaitForScene("Castle");
        game.Click("castle-leave");
        game.WaitForScene("Create");
        // The check passed and stored the castle, yet nothing was drawn, so the source must not
        // count as changed by hand.
        Assert.False(IsDrawnByHand(game, $"castle/{Game.Spaces.CastleGameSpace.MyCastleId}"));
    }

    [Fact]
    public void TheMakersToolsOpenFromHomeAndLeadBack()
    {
        using var game = Start();
        game.Click("MENU_TILE_EDITOR");
        game.WaitForScene("Empty");
        game.Click("退出编辑标题");
        game.WaitForScene("Main");

        game.Click("MENU_MAP_MAKER");
        game.WaitForScene("Make");
        game.Click("MAKER_NEXT");
        game.Click("EDITOR_TEST");
        game.WaitForScene("Single");
        // MAKER_NEXT has moved on to the second map, and the test match is played as a challenge
        // with that number. Leaving the match must lead back to map 2.
        Assert.Equal(("challenge", 2), (Profile.GetMapType(), Profile.GetSelectChallengeMapId()));
        game.WaitForStart();
        game.Click("BATTLE_PAUSE");
        game.Click("BATTLE_LEAVE");
        game.WaitForScene("Make");
        game.Expect(GameDriver.Local("MAKER_MAP", 2));
        game.Click("退出编辑标题");
        game.WaitForScene("Main");

        game.Click("MENU_NEW_CASTLE");
        game.WaitForScene("Create");
        Assert.False(game.Shows("EDITOR_TEST"), "the game has one castle, and this is not it yet");
    }

    private static bool IsDrawnByHand(GameDriver game, string map) =>
        ContentMaps.IsDrawnByHand(SavedMap.Read(File.ReadAllBytes(game.Folder.At($"checkout/content/maps/{map}"))));

    /// <summary>
    /// The order matters: editor mode is set before the launch, and the jump to Main comes after
    /// the copy, so that the menu is built with the content folder already exchanged.
    /// </summary>
    private static GameDriver Start(string language = GameDriver.English)
    {
        var game = new GameDriver(language) { IsInEditorMode = true };
        game.Launch();
        game.LogInLocally();
        CopyCheckout(game);
        game.JumpTo("Main");
        return game;
    }

    /// <summary>The maps are copied; the rest of the content is linked.</summary>
    private static void CopyCheckout(GameDriver game)
    {
        var content = Machine.ContentFolder;
        // Machine.ContentFolder is static and would stay on the copy for later tests if it were
        // not put back.
        game.BeforeStop(() => Machine.ContentFolder = content);
        var built = Directory.CreateDirectory(game.Folder.At("checkout/build/content")).FullName;
        var sources = Directory.CreateDirectory(game.Folder.At("checkout/content/maps")).FullName;
        File.WriteAllText(game.Folder.At("checkout/Hexmarch.slnx"), "");
        foreach (var entry in Directory.EnumerateFileSystemEntries(content))
        {
            var name = Path.GetFileName(entry);
            // A write through a link would change the real content, so the folders the editor
            // saves into are copied and the others are linked.
            if (name is not ("official" or "single" or "match" or "castle" or MapPictures.Folder))
            {
                File.CreateSymbolicLink(Path.Combine(built, name), entry);
                continue;
            }
            // Each map is copied twice, for example to build/content/official/1 and to
            // content/maps/official/1. Only files directly in a folder are taken.
            foreach (var folder in new[] { built, sources })
            {
                Directory.CreateDirectory(Path.Combine(folder, name));
                foreach (var file in Directory.EnumerateFiles(entry))
                    File.Copy(file, Path.Combine(folder, name, Path.GetFileName(file)));
            }
        }
        // Exchanged last, when the copy is complete.
        Machine.ContentFolder = built;
    }
}
