namespace Hexmarch.Tests;

using Game.Defines;
using Game.Managers;
using Game.Spaces;
using Hexmarch.Engine;
using Kiv;
using static Editing;

/// <summary>Nobody loses work: not by leaving, not by a full disk, not by a map that cannot be read.</summary>
public sealed class EditorSavingTests
{
    [Fact]
    public void LeavingWithUnsavedWorkAsksFirst()
    {
        using var game = Open();
        game.Click(NameOf("sand"));
        game.ClickCell(0, 0);
        game.Expect("EDITOR_UNSAVED");

        game.Click("退出编辑标题");
        game.Expect("EDITOR_LEAVE_UNSAVED");
        game.Screenshot("editor-leave");
        game.Press(Key.Escape);
        game.Settle();
        Assert.Equal(("Create", 7), (game.Scene, Draft.Terrain.blockList.Count));

        game.Click("退出编辑标题");
        game.Click("EDITOR_DISCARD");
        game.WaitForScene("Main");
        Assert.False(File.Exists(StoredFile));

        game.JumpTo("Create");
        game.Click(NameOf("sand"));
        game.ClickCell(0, 0);
        game.Click("退出编辑标题");
        game.Click("EDITOR_SAVE", index: ^1);
        game.WaitForScene("Main");
        Assert.True(File.Exists(StoredFile));
    }

    /// <summary>A map that was never saved has no file but this one.</summary>
    [Theory]
    [InlineData(GameDriver.English)]
    [InlineData(GameDriver.Chinese)]
    public void ACrashCostsTenSecondsOfWorkAtMost(string language)
    {
        using var game = Open(language);
        var kept = $"{StoredFile}.unsaved";
        game.Click(NameOf("sand"));
        game.ClickCell(0, 0);
        game.Run(11);
        var crashed = File.ReadAllBytes(kept);
        game.JumpTo("Main");
        Assert.False(File.Exists(kept));

        File.WriteAllBytes(kept, crashed);
        game.JumpTo("Create");
        game.ExpectToast("EDITOR_RESTORED");
        game.Expect("EDITOR_UNSAVED");
        game.Screenshot("editor-restored");
        Assert.Equal("sand", Draft.BlockAt(default)!.category);

        game.Click("EDITOR_SAVE");
        game.ExpectToast("保存成功");
        Assert.True(File.Exists(StoredFile));
        Assert.False(File.Exists(kept));
    }

    [Fact]
    public void ClosingTheWindowWithUnsavedWorkAsksFirst()
    {
        using var game = Open();
        Assert.True(App.MayClose!());
        game.Click(NameOf("sand"));
        game.ClickCell(0, 0);
        game.Expect("EDITOR_UNSAVED");

        App.Close();
        Assert.Null(App.ExitCode);
        game.Expect("EDITOR_LEAVE_UNSAVED");
        Assert.True(App.MayClose!());
        game.Settle();
        game.Press(Key.Escape);
        game.Settle();
        Assert.False(App.MayClose!());
        game.Settle();
        game.Press(Key.Escape);
        game.Settle();

        game.Click("退出编辑标题");
        game.Click("EDITOR_DISCARD");
        game.WaitForScene("Main");
        Assert.Null(App.MayClose);
    }

    [Fact]
    public void QuittingInTheSettingsWithUnsavedWorkOffersToSaveIt()
    {
        using var game = Open();
        game.Click(NameOf("sand"));
        game.ClickCell(0, 0);
        game.Expect("EDITOR_UNSAVED");

        game.Click("设置");
        game.Click("离开确认标题");
        game.Expect("EDITOR_LEAVE_UNSAVED");
        Assert.Null(App.ExitCode);
    }

    [Theory]
    [InlineData("EDITOR_SAVE", "the map")]
    [InlineData("EDITOR_TEST", "the map")]
    [InlineData("EDITOR_SAVE", "the thumbnail")]
    public void AFailedSaveKeepsTheOldMapAndTheEdits(string button, string unwritable)
    {
        using var game = Open(copyOf: "single/1");
        var old = File.ReadAllBytes(StoredFile);
        game.Click(NameOf("snow"));
        game.ClickCell(0, 0);
        // A folder takes the name of the file that is written first and then renamed.
        var target = unwritable == "the map" ? StoredFile : Game.Global.LocalMapThumbWithId(StoredMap["id"].Text);
        var obstacle = Directory.CreateDirectory(target + ".new");

        game.Click(button);
        game.ExpectToast("保存失败");
        Errors.Expect("the map could not be saved");
        Assert.Equal(old, File.ReadAllBytes(StoredFile));
        Assert.False(StoredMap["check"].Flag);
        Assert.True(game.Shows("EDITOR_UNSAVED"));

        obstacle.Delete();
        game.Click("EDITOR_SAVE");
        game.ExpectToast("保存成功");
        game.JumpTo("Main");
        game.JumpTo("Create");
        Assert.Equal("snow", Draft.BlockAt(default)!.category);
        game.Click("EDITOR_SAVE");
        game.ExpectToast("已保存");
    }

    [Fact]
    public void OnlyEditsThatMatterTakeTheCheckAway()
    {
        using var game = Open();
        game.PaintIsland();
        game.PlaceCapitals();
        game.DrawRoad((-6, -3), (6, 3));
        game.Click("检查");
        game.Expect("EDITOR_CHECKED");

        game.Click("EDITOR_TOOL_SELECT");
        game.ClickCell(-6, -3);
        Assert.True(game.Shows("EDITOR_OWNER") && game.Shows("EDITOR_CHECKED"), "selecting is no edit");
        game.Take("DECORATIONS", "tree");
        game.ClickCell(0, 3);
        game.Click("EDITOR_SAVE");
        game.Expect("EDITOR_CHECKED");

        game.Click("EDITOR_SETTINGS");
        game.Click("single");
        game.Click("single");
        game.Click("BTN_DONE");
        game.Click("EDITOR_SAVE");
        game.Expect("EDITOR_CHECKED");
        game.Click("EDITOR_SETTINGS");
        game.Click("viewShow");
        game.Click("BTN_DONE");
        game.Click("EDITOR_SAVE");
        game.ExpectToast("保存成功");
        Assert.False(game.Shows("EDITOR_CHECKED"));
    }

    [Theory]
    [InlineData(GameDriver.English)]
    [InlineData(GameDriver.Chinese)]
    public void SettingsAreLostSavedAndRescuedTogetherWithTheMap(string language)
    {
        using var game = Open(language, copyOf: "single/1");
        GameSingleManager.single.SaveLocalMap(StoredMap.With("check", true).With("success", true));
        game.JumpTo("Main");
        game.JumpTo("Create");
        var stored = $"{StoredMap}";
        game.Click("EDITOR_SETTINGS");
        game.Click("change goal");
        game.Click("EDITOR_TYPE_DEFEND");
        game.Click("BTN_DONE", index: ^1);
        game.Click("BTN_DONE");
        game.Run(11);
        var crashed = File.ReadAllBytes($"{StoredFile}.unsaved");
        game.Click("退出编辑标题");
        game.Click("EDITOR_DISCARD");
        game.WaitForScene("Main");
        Assert.Equal(stored, $"{StoredMap}");

        File.WriteAllBytes($"{StoredFile}.unsaved", crashed);
        game.JumpTo("Create");
        game.ExpectToast("EDITOR_RESTORED");
        game.Click("EDITOR_SETTINGS");
        game.Expect("EDITOR_TYPE_DEFEND");
        game.Screenshot("editor-settings-restored");
        game.Click("BTN_DONE");
        Assert.Equal(stored, $"{StoredMap}");
        game.Click("EDITOR_SAVE");
        game.ExpectToast("保存成功");
        var (goal, isChecked, isWon) = (StoredMap["type"].Text, StoredMap["check"].Flag, StoredMap["success"].Flag);
        Assert.Equal(("defend", false, false), (goal, isChecked, isWon));
    }

    [Fact]
    public void AMapThatCannotBeReadIsRefusedWithASentenceAndStaysAsItIs()
    {
        using var game = GameDriver.LoggedIn();
        var record = GameSingleManager.single.CreateLocalMap();
        var map = GameMaps.Read("single/1");
        map["info"] = map["info"][..^9];
        Manager.SaveToZip(FileOf(record), map);
        GameSingleManager.single.SelectLocalMap(record["id"].Int);

        game.JumpTo("Create");
        game.Expect("地图载入失败");
        Errors.Expect("could not be loaded");
        game.Click("BTN_CONFIRM");

        game.WaitForScene("Main");
        // The menu wants a picture of the map for its list.
        Errors.Allow("has no picture");
        Assert.Equal(map.ToFile(), File.ReadAllBytes(StoredFile));
    }

    [Fact]
    public void TheGamesOwnMapsOpenByTheirKindAndPass()
    {
        using var game = Open();
        var profile = GameSingleManager.single;
        profile.SelectMatchMap(1, "101");
        var largest = GameCoreManager.single.GetEndlessMapList().MaxBy(SizeOfFile)!;
        profile.SelectEndlessMap(largest.Id);

        foreach (var load in (Action[])[Editor.LoadSingle, Editor.LoadChallenge, Editor.LoadMatch, Editor.LoadEndless])
        {
            load();
            game.Frames(2);
            Assert.NotEmpty(game.Page.state["mapInfo"]["data"]["playerList"]);
            Assert.Equal("", Editor.Check());
        }
        game.Screenshot("editor-large");

        static long SizeOfFile(EndlessMap map) => new FileInfo(Game.Global.OfficialMapWithId($"{map.MapId}")).Length;
    }

    [Fact]
    public void TheGamesOwnMapsAreSavedWhereTheirKindBelongs()
    {
        using var game = Open();
        var profile = GameSingleManager.single;
        var mode = GameCoreManager.single.GetMatchMap(1)!;
        var files = mode.MapFiles;
        game.BeforeStop(() => mode.MapFiles = files);
        profile.SelectSingleMap(2);
        profile.SelectEndlessMap(1);
        profile.SelectMatchMap(1, "101");

        Editor.LoadSingle();
        EditAndSave(game, CreateSystemEvent.Save, "single/2");
        // An endless map's file has another number than its row.
        Editor.LoadEndless();
        EditAndSave(game, CreateSystemEvent.Save, "official/$51");
        EditAndSave(game, CreateSystemEvent.SaveOfficial, "official/$51");
        Editor.LoadMatch();
        Assert.NotEmpty(EditAndSave(game, CreateSystemEvent.Save, "match/101")["playerList"]);

        profile.SelectMatchMap(1, null);
        Editor.LoadMatch();
        var rules = EditAndSave(game, CreateSystemEvent.Save, "match/1-1");
        Assert.True(rules["statusShow"].Flag && rules["viewShow"].Flag && !rules["infinite"].Flag);
        EditAndSave(game, CreateSystemEvent.Save, "match/1-1");
        Assert.Equal([.. files, "1-1"], mode.MapFiles);

        var castle = profile.CreateLocalMap()["id"].Int;
        profile.SelectCastleMap(castle);
        game.JumpTo("Main");
        game.JumpTo("Create");
        EditAndSave(game, CreateSystemEvent.Save, $"castle/{castle}");
    }

    [Fact]
    public void AWorkshopMapIsDownloadedForEditingAndTheBatchRenewsItsTagsAndThumbnail()
    {
        using var servers = new TestServers();
        using var game = new GameDriver(GameDriver.English, servers.Address);
        var account = servers.StartWithAccount(game, "Ada");
        var maps = servers.Server.Maps;
        var published = maps.Create(account.Id, "battle", "battle", maps.Published("101").Version, no: "9000");
        maps.Receive("9000", File.ReadAllBytes(Game.Global.MatchMapWithId("101")));
        maps.Publish(published);
        var copy = GameSingleManager.single.CreateLocalMap().With("no", "9000");
        GameSingleManager.single.SaveLocalMap(copy);
        GameSingleManager.single.SelectLocalMap(copy["id"].Int);

        game.JumpTo("Create");
        game.RunUntil(() => Draft.Elements.Records.Any(), "the download", seconds: 0);
        Assert.Equal(GameMaps.Things(GameMaps.Read("match/101")).Count(), Draft.Elements.Records.Count());

        Editor.auto = true;
        Editor.LoadOnline(Editor.id = 9000);
        game.RunUntil(() => Editor.id > 9000, "the batch to go on", seconds: 0);
        Assert.NotEmpty(maps.Published("9000").Version.Tags);
        Assert.NotNull(Engine.Picture.Read(servers.Server.Storage.Read(Servers.ObjectStore.Thumbnails, "9000.png")!));
    }

    [Theory]
    [InlineData("", "12-1")]
    [InlineData("12-1, 12-3", "12-4")]
    [InlineData("101,-4,duel-x", "12-1")]
    public void ANewFileOfAMatchModeTakesTheNextNumber(string existing, string expected) =>
        Assert.Equal(expected, CreateUISpace.NextMatchZipName(existing.Split(','), 12));

    /// <summary>Saves into an empty content folder, expects just this file there, and answers its rules.</summary>
    private static Json EditAndSave(GameDriver game, SystemValue request, string file)
    {
        Draft.PaintLand(EditorElements.Present!.GetElement("snow", "")!, default);
        Draft.MarkChanged();
        // The first toast reads its looks from the real folder.
        project.core.view.Toast.Info("保存成功");
        var content = Machine.ContentFolder;
        var folder = Directory.CreateDirectory(game.Folder.At($"{Guid.NewGuid()}")).FullName;
        Machine.ContentFolder = folder;
        try
        {
            game.Page.Trigger(request);
        }
        finally
        {
            Machine.ContentFolder = content;
        }

        var written = Assert.Single(Directory.GetFiles(folder, "*", SearchOption.AllDirectories));
        Assert.Equal(Path.GetFullPath(file, folder), written);
        var rules = MapFile.Load(Draft, MapArchive.Read(written));
        Assert.Equal("snow", Draft.BlockAt(default)!.category);
        return rules;
    }
}
