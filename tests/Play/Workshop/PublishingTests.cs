namespace Hexmarch.Tests;

using Hexmarch.Tests.Online;
using static WorkshopSteps;

/// <summary>A map's way from its author to another player, through the development servers.</summary>
public sealed class PublishingTests : IDisposable
{
    private const string Title = "Causeway";

    private readonly TestServers _servers = new();

    private List<Json> Published =>
        _servers.Server.Maps.List(new(_servers.AccountOf("Ada")) { Owner = _servers.AccountOf("Ada").Id });

    public void Dispose() => _servers.Dispose();

    [Fact]
    public void AStageIsPublishedPlayedByAnotherPlayerAndUpdated()
    {
        using (var ada = _servers.Visit("Ada"))
        {
            MakeDraft(ada);
            ada.Click("上传");
            ada.Expect("发布地图提示");
            ada.Click("BTN_CONFIRM");
            Assert.Empty(Published);
            ada.Win("WORKSHOP_PLAY");
            ada.Click("上传");
            ada.Expect("WORKSHOP_PUBLISH_EITHER");
            ada.Click("EDITOR_CLASS_STAGE");
            ada.ExpectToast("发布成功");
            ada.ExpectPart("1 of ");
            ada.Expect(Title);
            ada.Click("WORKSHOP_DRAFTS");
            ada.Expect("WORKSHOP_NO_DRAFTS");
        }

        (string Name, byte[] Bytes) downloaded;
        using (var ben = _servers.Visit("Ben"))
        {
            ben.Click("WORKSHOP_NEW");
            ben.Expect("Ada");
            ben.Click(Title);
            ben.LookAtWorkshop("own-picture");
            ben.Click("点赞");
            ben.ExpectToast("谢谢支持！");
            ben.Click("收藏");
            ben.RunUntil(() => ben.Page.state["workShopMapInfo"]["collect"].Flag, "the map to be kept");
            ben.Win("GAME_START");

            // The map is open again, as it was left.
            ben.Find("GAME_START");
            Assert.True(ben.Page.state["workShopMapInfo"]["like"].Flag);
            ben.RunUntil(() => ben.Page.state["workShopMapInfo"]["battle_number"].Int == 1, "the play to be counted");
            var file = Assert.Single(Directory.GetFiles(Path.GetDirectoryName(Game.Global.CustomMapWithId("1", "1"))!));
            downloaded = (Path.GetRelativePath(ben.Folder.Path, file), File.ReadAllBytes(file));
            ben.Click("close");
            ben.Click("WORKSHOP_COLLECTED");
            ben.Click(Title);
        }

        using (var ada = _servers.Visit("Ada"))
        {
            ada.Click("WORKSHOP_MINE");
            ada.Click("WORKSHOP_PUBLISHED");
            ada.Click(Title);
            var map = ada.Page.state["workShopMapInfo"];
            Assert.Equal((1, 1, 1), (map["like_number"].Int, map["collect_number"].Int, map["battle_number"].Int));
            ada.Click("RANK_TITLE");
            ada.Expect("Ben");
            Assert.Contains(ada.Texts, text => text is ['0', _, ':', _, _] and not "00:00");
            ada.Click("close");

            ada.Click("WORKSHOP_EDIT");
            ada.WaitForScene("Create");
            ada.RunUntil(() => Editing.Draft.Elements.GetElementInfo(new(6, 3)) is not null, "the download");
            ada.Click("EDITOR_LAYER_BUILDINGS");
            ada.Place("house", -6, 3);
            ada.DrawRoad((-6, -3), (-6, 3));
            ada.Click("检查");
            ada.RunUntil(() => Editing.StoredMap["check"].Flag, "the check to pass");
            ada.LeaveEditor();
            ada.Click("WORKSHOP_UPDATE");
            ada.Expect("更新地图提示");
            ada.Click("BTN_CONFIRM");
            ada.Win("WORKSHOP_PLAY");
            ada.Click("WORKSHOP_UPDATE");
            ada.Expect("重置排行描述");
            // Closing the question publishes nothing, so the draft is still there.
            ada.Press(Engine.Key.Escape);
            ada.ExpectGone("重置排行描述");
            ada.Run(1);
            ada.Click("WORKSHOP_UPDATE");
            ada.Click("WORKSHOP_CLEAR_RANKS");
            ada.ExpectToast("更新成功");
            ada.Click(Title);
            ada.Click("RANK_TITLE");
            ada.Expect("WORKSHOP_NO_RANKS");
            Assert.Single(Published);
        }

        // Ben's device still has the first version.
        using var again = _servers.Visit("Ben");
        SafeFile.Write(Path.Combine(again.Folder.Path, downloaded.Name), downloaded.Bytes);
        again.Click(Title);
        again.Click("GAME_START");
        again.WaitForScene("Single");
        again.WaitForStart();
        Assert.Equal(3, again.Buildings.Count);
    }

    [Fact]
    public void TheAuthorKeepsAMapThatTheServersLose()
    {
        using var game = _servers.Visit("Ada");
        MakeDraft(game);
        game.Win("WORKSHOP_PLAY");
        Publish(game);
        game.ExpectToast("发布成功");

        // The menu may still be fetching its picture.
        Errors.Allow("/store/thumb/");
        _servers.Server.Maps.Delete(_servers.Server.Maps.Find(Published[0]["map_no"].Text)!);
        game.Click("WORKSHOP_REFRESH");
        game.Expect("WORKSHOP_NO_PUBLISHED");
        game.Click("WORKSHOP_DRAFTS");
        game.Expect("WORKSHOP_WON");
        Publish(game);
        game.RunUntil(() => Published.Count == 1, "the map to be published again");
    }

    [Fact]
    public void APublishedMapThatCannotBeDownloadedLeavesNoDraft()
    {
        _servers.Publish("Ada", 1, new(Title, "", Json.Object(), Json.List(), ""));
        using var game = _servers.Visit("Ada");
        game.Click("WORKSHOP_MINE");
        game.Click("WORKSHOP_PUBLISHED");
        game.Expect(Title);
        Errors.Allow("127.0.0.1");
        _servers.Answer("/store", http => Task.Run(http.Abort));
        game.Click("WORKSHOP_EDIT");
        game.WaitForScene("Create");
        game.Expect("WORKSHOP_DOWNLOAD_FAILED");
        game.Click("BTN_CONFIRM");
        game.WaitForScene("Main");
        game.Click("WORKSHOP_DRAFTS");
        game.Expect("WORKSHOP_NO_DRAFTS");

        _servers.AnswerNormally();
        game.Click("WORKSHOP_PUBLISHED");
        game.Click("WORKSHOP_EDIT");
        game.WaitForScene("Create");
        game.RunUntil(() => Editing.Draft.Elements.Records.Any(), "the download");
    }

    [Fact]
    public void ADraftOfAPublishedMapLearnsWhatBecomesOfThatMap()
    {
        using var game = _servers.Visit("Ada");
        MakeDraft(game);
        game.Win("WORKSHOP_PLAY");
        Publish(game);
        game.ExpectToast("发布成功");
        game.Click("WORKSHOP_EDIT");
        game.WaitForScene("Create");
        game.Take("DECORATIONS", "tree");
        game.ClickCell(0, 3);
        game.Click("EDITOR_SAVE");
        game.ExpectToast("保存成功");
        game.LeaveEditor();
        game.Expect("WORKSHOP_UPDATE");

        // Its title, and then a newer version from another device.
        game.Click("WORKSHOP_PUBLISHED");
        // No player has typed a title before the list is loaded.
        game.IsRealTime = true;
        game.Rename(Title, "Bridge");
        game.IsRealTime = false;
        game.Expect("Bridge");
        game.Click("WORKSHOP_DRAFTS");
        game.Expect("Bridge");
        var maps = _servers.Server.Maps;
        var map = maps.Find(Published[0]["map_no"].Text)!;
        maps.Receive(map.No, maps.ReadFile(map)!);
        maps.Update(map, map.Version, resetLeaderboard: false);
        game.Click("WORKSHOP_REFRESH");
        game.RunUntil(
            () => game.Page.state["myOnlineList"][0]["version_time"].Int > map.VersionTime,
            "the list with the new version"
        );
        game.Click("WORKSHOP_UPDATE");
        game.Expect("WORKSHOP_ASK_VERSION");
        game.LookAtWorkshop("two-versions");
        game.Click("WORKSHOP_KEEP_DRAFT");
        game.Click("WORKSHOP_KEEP_RANKS");
        game.ExpectToast("更新成功");
        Assert.Equal("Bridge", Published[0]["title"].Text);

        game.Click("WORKSHOP_EDIT");
        game.WaitForScene("Create");
        game.Take("DECORATIONS", "tree");
        game.ClickCell(0, 4);
        game.Click("EDITOR_SAVE");
        game.ExpectToast("保存成功");
        game.LeaveEditor();
        game.Click("WORKSHOP_PUBLISHED");
        game.Click("删除");
        game.Click("BTN_CONFIRM");
        game.ExpectToast("已删除");
        game.Click("WORKSHOP_DRAFTS");
        Publish(game);
        game.RunUntil(() => Published.Count == 1, "the draft to be published as a new map");
    }

    [Theory]
    [InlineData(GameDriver.English)]
    [InlineData(GameDriver.Chinese)]
    public void WorkThatACrashHasLeftIsLookedAtBeforeTheMapIsPublished(string language)
    {
        using var game = _servers.Visit("Ada", language);
        MakeDraft(game);
        game.Win("WORKSHOP_PLAY");
        game.Click("WORKSHOP_EDIT");
        game.WaitForScene("Create");
        game.Take("DECORATIONS", "tree");
        game.ClickCell(0, 3);
        game.Run(11);
        var unsaved = $"{Editing.StoredFile}.unsaved";
        var crashed = File.ReadAllBytes(unsaved);
        game.Click("退出编辑标题");
        game.Click("EDITOR_DISCARD");
        game.WaitForScene("Main");
        File.WriteAllBytes(unsaved, crashed);
        game.Click("WORKSHOP_PUBLISHED");
        game.Click("WORKSHOP_DRAFTS");
        game.Expect("WORKSHOP_UNSAVED");
        game.LookAtWorkshop("unsaved");

        game.Click("上传");
        game.WaitForScene("Create");
        game.ExpectToast("EDITOR_RESTORED");
        game.Click("EDITOR_SAVE");
        game.ExpectToast("保存成功");
        game.LeaveEditor();
        Publish(game);
        game.ExpectToast("发布成功");
    }

    [Fact]
    public void AVersusMapIsPublishedAndFoughtOnWithAPlayerWhoNeverHadIt()
    {
        using (var game = _servers.Visit("Ada"))
        {
            game.Click("WORKSHOP_BATTLES");
            MakeDraft(game, isVersus: true);
            game.Win("WORKSHOP_PLAY");
            Publish(game, "BTN_CONFIRM");
            game.ExpectToast("发布成功");
            game.Click("WORKSHOP_BATTLES");
            game.Expect(Title);
        }

        using var ada = new RemotePlayer(_servers, "Ada", GameDriver.English);
        using var ben = new RemotePlayer(_servers, "Ben", GameDriver.English);
        ada.Do(static game => game.OpenWorkshopRoom(Title));
        ben.Click("MENU_ROOMS", "ROOM_JOIN", "准备");
        ada.Expect("ROOM_IS_READY");
        ada.Click("GAME_START");
        OnlineSteps.WaitForBattle(ada, ben);
        OnlineSteps.ExpectOrdersToArrive(ben, ada);
        ben.GiveUp();
        ada.Report();
        ben.Report();
        OnlineSteps.FightAgain(ada, ben);

        ada.Click("back", "BTN_CONFIRM", "back", "工坊", "WORKSHOP_BATTLES", Title, "WORKSHOP_REPORTS", "Ben");
        ada.Do(static game =>
        {
            game.RunUntil(() => game.Texts.Count(text => text == "Ben") == 2, "the report");
            game.Screenshot("menu-workshop-real-report");
        });
    }

    /// <summary>It was drawn and won without a look at its settings, where a new map is a stage.</summary>
    [Theory]
    [InlineData(GameDriver.English)]
    [InlineData(GameDriver.Chinese)]
    public void AMapThatIsWonCanBePublishedForVersusAtOnce(string language)
    {
        using var game = _servers.Visit("Ada", language);
        MakeDraft(game);
        game.Win("WORKSHOP_PLAY");
        game.Click("上传");
        game.LookAtWorkshop("stage-or-versus");
        game.Click("EDITOR_CLASS_BATTLE");
        game.ExpectToast("发布成功");
        game.Click("WORKSHOP_BATTLES");
        game.Expect(Title);
        Assert.Equal("battle", Assert.Single(Drafts)["classes"].Text);
    }

    [Fact]
    public void PublishingFailsWithoutTheServerAndTheDraftStays()
    {
        using var game = _servers.Visit("Ada");
        MakeDraft(game);
        game.Win("WORKSHOP_PLAY");

        // First the storage alone is down, then the last step, then everything.
        Errors.Allow("127.0.0.1");
        Errors.Allow("[Api]");
        foreach (var path in new[] { "/store", "/confirm", "/" })
        {
            _servers.Answer(path, http => Task.Run(http.Abort));
            game.RunUntil(() => game.Toasts.Count == 0, "the end of the toasts", seconds: 6);
            Publish(game, "EDITOR_CLASS_BATTLE");
            game.RunUntil(() => game.Toasts.Count > 0, "a message", seconds: 10);
            Assert.DoesNotContain(GameDriver.Local("发布成功"), game.Toasts);
            Assert.Equal(Title, Assert.Single(Drafts)["name"].Text);
            Assert.Empty(Published);
        }

        // What was chosen in vain can be chosen anew.
        _servers.AnswerNormally();
        Publish(game);
        game.ExpectToast("发布成功");
        Assert.Single(Published);
    }

    [Theory]
    [InlineData("/workshop")]
    [InlineData("POST /store")]
    [InlineData("/confirm")]
    public void PublishingToAServerThatHangsCanBeCancelledAndTheDraftStays(string hanging)
    {
        using var game = _servers.Visit("Ada");
        MakeDraft(game);
        game.Win("WORKSHOP_PLAY");
        var question = new TaskCompletionSource();
        var end = new TaskCompletionSource();
        _servers.Answer(
            hanging,
            _ =>
            {
                question.TrySetResult();
                return end.Task;
            }
        );
        Publish(game);
        game.RunUntil(() => question.Task.IsCompleted, "the question to the server");
        game.Expect("BTN_CANCEL");
        game.Screenshot("publish-hangs");
        game.Press(Engine.Key.Escape);
        game.ExpectGone("BTN_CANCEL");
        game.Expect(Title);
        Assert.Equal(Title, Assert.Single(Drafts)["name"].Text);

        _servers.AnswerNormally();
        end.SetResult();
        Publish(game);
        game.ExpectToast("发布成功");
        Assert.Single(Published);
    }

    [Fact]
    public void APlayerWhoseSlotsAreFullBuysAnother()
    {
        using var game = _servers.Visit("Ada");
        var slots = game.Page.state["workShopMyTotal"].Int;
        for (var i = 0; i < slots; i++)
            _servers.Publish("Ada", 1, new($"Map {i}", "", Json.Object(), Json.List(), ""));
        MakeDraft(game);
        game.Click("上传");
        game.ExpectToast("发布超过数量限制");

        game.Click("WORKSHOP_PUBLISHED");
        game.Click("WORKSHOP_BUY_SLOTS");
        game.Click("COLLECTION_BUY");
        game.Expect(GameDriver.Local("WORKSHOP_SLOTS", slots, slots + 1));
        game.Click("WORKSHOP_DRAFTS");
        game.Click("上传");
        game.Expect("发布地图提示");
    }

    private static void Publish(GameDriver game, string kind = "EDITOR_CLASS_STAGE")
    {
        game.Click("上传");
        game.Click(kind);
    }

    private static void MakeDraft(GameDriver game, bool isVersus = false)
    {
        game.Click("WORKSHOP_MINE");
        game.BeginMap();
        if (isVersus)
        {
            game.Click("EDITOR_SETTINGS");
            game.Click("EDITOR_CLASS_BATTLE");
            game.Click("BTN_DONE");
        }
        game.JoinCapitalsAndCheck();
        game.LeaveEditor();
        game.Rename(Drafts[0]["name"].Text, Title);
    }
}
