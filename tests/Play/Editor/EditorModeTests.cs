namespace Hexmarch.Tests;

using Game.Managers;
using Kiv;

/// <summary>With "-editor" the game's own maps are edited, in a copy of the checkout that the test may change.</summary>
public sealed class EditorModeTests
{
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
        Assert.Empty(GameSingleManager.single.GetLocalMaps());

        game.LookAtMenu("editor-mode-campaign");
        game.Click("GAME_START");
        game.WaitForScene("Single");
        game.WaitForStart();
        Assert.Contains(game.OwnBuildings, build => build.Offset == NewHouse);
        game.Conquer();
        game.Click("BATTLE_LEAVE");
        game.WaitForScene("Main");
        game.Expect("MENU_REWARD_TAKEN");

        // The next build takes the map from its source, with the picture that the menu has taken, and tools/Maps spares it.
        var source = File.ReadAllBytes(game.Folder.At("checkout/content/maps/official/$1"));
        Assert.Equal(File.ReadAllBytes(Game.Global.OfficialMapWithId("1")), source);
        Assert.True(ContentMaps.IsDrawnByHand(SavedMap.Read(source)));
        var pictures = Directory.GetFiles(game.Folder.At("checkout/content/maps/mapPictures"), "official-1.*");
        Assert.EndsWith(MapPictures.NameOf(source), Assert.Single(pictures));
    }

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
        game.BeforeStop(() => Machine.ContentFolder = content);
        var built = Directory.CreateDirectory(game.Folder.At("checkout/build/content")).FullName;
        var sources = Directory.CreateDirectory(game.Folder.At("checkout/content/maps")).FullName;
        File.WriteAllText(game.Folder.At("checkout/Hexmarch.slnx"), "");
        foreach (var entry in Directory.EnumerateFileSystemEntries(content))
        {
            var name = Path.GetFileName(entry);
            if (name is not ("official" or "single" or "match" or "castle" or MapPictures.Folder))
            {
                File.CreateSymbolicLink(Path.Combine(built, name), entry);
                continue;
            }
            foreach (var folder in new[] { built, sources })
            {
                Directory.CreateDirectory(Path.Combine(folder, name));
                foreach (var file in Directory.EnumerateFiles(entry))
                    File.Copy(file, Path.Combine(folder, name, Path.GetFileName(file)));
            }
        }
        Machine.ContentFolder = built;
    }
}
