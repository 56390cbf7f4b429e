/*
 * Plays the workshop through the real game screens against development servers that each test gets
 * for itself. The constructor publishes a fixed set of maps before the game starts. A test then
 * visits as one player, clicks by text key or visible text, and compares the page's state or the
 * server's own record. To test failures and delays it tells the servers to refuse, replace or hold
 * the answers to certain paths, mostly after the first list has arrived.
 */
namespace Hexmarch.Tests;

using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Hexmarch.Servers;
using Hexmarch.Tests.Online;
using Kiv;
using Microsoft.AspNetCore.Http;
using static GameDriver;

/// <summary>Finding, rating and keeping other players' maps, against the development servers.</summary>
public sealed class BrowsingTests : IDisposable
{
    /// <summary>
    /// ExpectMaps compares whole lists by these names. Siege is long on purpose, so that the
    /// screenshots show how a tile copes with it.
    /// </summary>
    private const string Ford = "The Ford",
        Siege = "A siege with a name that is much too long for its tile",
        Hills = "Twin Hills",
        Own = "Home Valley";

    private readonly TestServers _servers = new();
    /// <summary>
    /// The number the server gave to Ford, by which the tests find it in the server's records,
    /// rankings and files.
    /// </summary>
    private readonly string _ford;

    public BrowsingTests()
    {
        // Neither of these two may appear in a list: one asks for a later version of the game, and
        // the other's version cannot be read. No test names them, but ExpectMaps would fail if
        // they showed up.
        Publish("Cleo", 2, "From the future", tags: [], appVersion: "99.0");
        Publish("Cleo", 2, "Not a version", tags: [], appVersion: "1.x");
        // The lists show the newest first, so this order of publishing gives Ford, Siege, Hills,
        // Own.
        Publish("Ben", 8, Own, tags: [2, 4]);
        Publish("Cleo", 6, Hills, tags: [1, 4]);
        Publish("Ada", 5, Siege, tags: [3, 6, 10], type: "defend");
        _ford = Publish("Ada", 3, Ford, tags: [1, 5, 8]);
    }

    private WorkshopMaps Maps => _servers.Server.Maps;
    /// <summary>
    /// Reads the map anew at each use, as Ben's account sees it, with his own like, favourite and
    /// feedback.
    /// </summary>
    private Json FordOnServer => Maps.ToRecord(Maps.Published(_ford), _servers.AccountOf("Ben"));

    public void Dispose() => _servers.Dispose();

    [Fact]
    public void ListsAreFilteredSearchedCachedAndRefreshed()
    {
        using var game = _servers.Visit("Ben");
        ExpectMaps(Ford, Siege, Hills, Own);
        game.Click("极限");
        ExpectMaps(Siege);

        game.Click("WORKSHOP_NEW");
        // The choices stay from one call to the next, and a second size replaces the first. Here
        // the small size remains, which Ford and Hills have as tag 1. The next call adds a
        // difficulty that leaves Ford, and the third clears the size and changes the difficulty,
        // which leaves the two maps with tag 4.
        Filter("中型地图", "小型地图");
        ExpectMaps(Ford, Hills);
        Filter("困难");
        ExpectMaps(Ford);
        Filter("小型地图", "困难", "正常");
        ExpectMaps(Hills, Own);
        game.Click("WORKSHOP_FILTER");
        game.Click("WORKSHOP_SHOW_ALL");
        ExpectMaps(Ford, Siege, Hills, Own);

        game.Click("WORKSHOP_FEATURED");
        // The goal is chosen on one tab and must still hold on the other, until any goal is chosen
        // again.
        game.Click("type-filter");
        game.Click("EDITOR_TYPE_DEFEND_NOTE");
        ExpectMaps(Siege);
        game.Click("WORKSHOP_NEW");
        ExpectMaps(Siege);
        game.Click("type-filter");
        game.Click("WORKSHOP_ANY_GOAL");
        ExpectMaps(Ford, Siege, Hills, Own);

        game.Click("搜索地图");
        // The search ignores case: "hills" finds "Twin Hills".
        game.Type("hills");
        game.Click("BTN_CONFIRM");
        ExpectMaps(Hills);
        game.Expect(Local("WORKSHOP_FOUND", "hills"));

        // A friend has told the number of a versus map, but not its kind.
        game.Click("搜索地图");
        game.Type("102");
        game.Click("BTN_CONFIRM");
        ExpectMaps(Local("MAP_FILE_102"));
        game.LookAtWorkshop("found");
        game.Click("WORKSHOP_BATTLES", 0);
        game.Click("搜索地图");
        game.Type("two bays");
        game.Click("BTN_CONFIRM");
        game.Click("MAP_FILE_102");
        game.LookAtWorkshop("versus");
        game.Press(Key.Escape);
        game.Settle();
        game.Click("WORKSHOP_STAGES");

        // Published after the list was loaded, the new map must stay out while the tab shows its
        // cached list. Only the refresh fetches it, and a second refresh right afterwards is
        // turned down with a toast.
        Publish("Ada", 4, "Latecomer", tags: []);
        game.Click("WORKSHOP_NEW");
        ExpectMaps(Ford, Siege, Hills, Own);
        game.Click("WORKSHOP_REFRESH");
        game.Expect("Latecomer");
        game.Click("WORKSHOP_REFRESH");
        game.ExpectToast("操作太快了！请稍等！");

        void Filter(params string[] tags)
        {
            game.Click("WORKSHOP_FILTER");
            Array.ForEach(tags, tag => game.Click(tag));
            game.Click("BTN_CONFIRM");
        }

        // Waits for the list instead of comparing at once, because the answers arrive some frames
        // after the click. Names and order must both match.
        void ExpectMaps(params string[] names) =>
            game.RunUntil(
                () => game.Page.state["workShopStageList"].Select(map => map["name"].Text).SequenceEqual(names),
                $"the list {string.Join(", ", names)}"
            );
    }

    [Theory]
    [InlineData("WORKSHOP_NEW", "WORKSHOP_FEATURED", "workShopStageList")]
    [InlineData("WORKSHOP_MINE", "WORKSHOP_STAGES", "myOnlineList")]
    public void AListThatFailedToLoadIsFetchedAgainOnTheNextVisit(string tab, string otherTab, string list)
    {
        using var game = _servers.Visit("Ben");
        // The first list must be there before the server starts to refuse, so that the refusal
        // meets the request of the tab under test.
        game.Expect(Ford);
        _servers.Refuse("/workshop/", "closed");
        game.Click(tab);
        game.RunUntil(() => game.Toasts.Count > 0, "the refusal");
        _servers.AnswerNormally();

        // The failure must not be kept as if it were a loaded list. Leaving the tab and coming
        // back is enough for a new request, without the refresh button.
        game.Click(otherTab);
        game.Click(tab);

        game.RunUntil(() => game.Page.state[list].Any(map => map["name"].Text == Own), "the list");
    }

    [Theory]
    [InlineData("WORKSHOP_NEW", "WORKSHOP_FEATURED", "WORKSHOP_NO_STAGES")]
    [InlineData("WORKSHOP_BATTLES", "WORKSHOP_STAGES", "WORKSHOP_NO_BATTLES")]
    [InlineData("WORKSHOP_COLLECTED", "WORKSHOP_STAGES", "WORKSHOP_NO_COLLECTED")]
    [InlineData("WORKSHOP_AUTHORS", "WORKSHOP_STAGES", "WORKSHOP_NO_AUTHORS")]
    public void AListThatFailedToLoadIsNotShownAsEmpty(string tab, string otherTab, string emptyText)
    {
        using var game = _servers.Visit("Ben");
        game.Expect(Ford);
        _servers.Refuse("/workshop/", "closed");

        game.Click(tab);
        game.Expect("WORKSHOP_LIST_FAILED");
        // An empty list and a failed one have different texts, and a player must not read that
        // there are no maps when none could be fetched.
        Assert.False(game.Shows(emptyText));
        game.LookAtMenu("workshop-failed");

        _servers.AnswerNormally();
        game.Click(otherTab);
        game.Click(tab);
        game.ExpectGone("WORKSHOP_LIST_FAILED");
    }

    [Fact]
    public void AListThatNeverComesDoesNotKeepThePlayer()
    {
        using var game = _servers.Visit("Ben");
        game.Expect(Ford);
        // Holds the answer back for as long as the test likes, so only the cancel button can end
        // the loading.
        var end = new TaskCompletionSource();
        _servers.Answer("/workshop/", _ => end.Task);

        game.Click("WORKSHOP_NEW");
        game.Expect("加载中");
        game.Click("BTN_CANCEL");
        game.Expect("WORKSHOP_LIST_FAILED");
        game.Click("back");

        game.Expect("MENU_BATTLE");
        // Lets the request that still waits on the server come to its end before the servers are
        // disposed of.
        end.SetResult();
    }

    [Fact]
    public void WhatTheBackendRefusesIsNotShownAsDone()
    {
        using var game = _servers.Visit("Ben");
        game.Click("WORKSHOP_MINE");
        game.Click("WORKSHOP_PUBLISHED");
        game.Expect(Own);
        // Starts only now, because the player's own list and the stages have to load normally
        // first.
        Refuse();
        game.Rename(Own, "Renamed");
        ExpectRefusal();
        game.Expect(Own);

        game.Click("WORKSHOP_STAGES");
        game.Click(Ford);
        // Kept as text, so that any change a refused button makes to the shown map is noticed, be
        // it a mark or a number.
        var before = game.Page.state["workShopMapInfo"].ToString();
        foreach (var button in new[] { "点赞", "收藏", "WORKSHOP_FOLLOW" })
        {
            game.Click(button);
            ExpectRefusal();
        }
        Assert.Equal(before, game.Page.state["workShopMapInfo"].ToString());
        game.Click("WORKSHOP_MORE_BY");
        ExpectRefusal();
        Assert.False(game.Shows("WORKSHOP_AUTHOR"));

        // The refusal is inside the JSON of a reply that does arrive, so the game has to read the
        // status there.
        void Refuse() =>
            _servers.Answer("/workshop/", http => http.Response.WriteAsync("""{"status":400,"message":"closed"}"""));

        void ExpectRefusal()
        {
            game.RunUntil(() => game.Toasts.Count > 0, "the refusal");
            Assert.DoesNotContain(Local("谢谢支持！"), game.Toasts);
            // The toast has to vanish first, or the next call would take it for the answer to the
            // next button.
            game.RunUntil(() => game.Toasts.Count == 0, "the end of the toasts", seconds: 6);
        }
    }

    [Theory]
    [InlineData("stage")]
    [InlineData("battle")]
    public void TheMapOfARoomIsLikedAndCollectedAtTheEnd(string classes)
    {
        using var game = _servers.Visit("Ben");
        // Asks for the version that is published now, so the download succeeds. Another test gives
        // a version that does not exist.
        EnterRoom(game, classes, Maps.Published(_ford).VersionTime);
        game.WaitForScene("Single");
        game.WaitForStart();
        game.GiveUp();
        // As after a room of several, which has no replay to offer.
        game.Page.state["showRecord"] = false;
        game.Page.RefreshUI();
        game.Screenshot($"match-room-{classes}");

        // The server's answer must not move the button that the player is about to press.
        var keep = game.PlaceOf("收藏", ^1);
        // Takes the last text that matches, since the same word may stand in more than one place
        // on the page.
        game.Click("点赞", ^1);
        game.ExpectToast("谢谢支持！");
        Assert.Equal(keep, game.PlaceOf("收藏", ^1));
        game.Click(keep);
        // The click only sends the request, so the test waits until both marks have reached the
        // server's record.
        game.RunUntil(() => FordOnServer["like"].Flag && FordOnServer["collect"].Flag, "the like and the favourite");
    }

    [Fact]
    public void AMapThatItsAuthorHasDeletedIsPlayedToTheEnd()
    {
        using var game = _servers.Visit("Ben");
        game.Click("WORKSHOP_BATTLES");
        // Ford turns into a versus map before the New list is requested, so that its page offers a
        // game against the computer.
        _servers.Server.Database.Execute($"UPDATE maps SET classes = {"battle"} WHERE no = {_ford}");
        game.Click("WORKSHOP_NEW");
        game.Click(Ford);
        game.Click("WORKSHOP_PLAY_COMPUTER");
        // The list of the map's battles may still be on its way.
        Errors.Allow("GetCustomRecord error: not_found");
        // The map is deleted between choosing it and starting. The battle must still begin and end
        // without a complaint, and only the like afterwards learns that the map is gone.
        Maps.Delete(Maps.Published(_ford));
        game.Click("GAME_START");
        game.WaitForScene("Single");
        game.WaitForStart();
        game.GiveUp();
        game.Run(1);
        Assert.Empty(game.Toasts);

        game.Click("点赞");
        game.ExpectToast("not_found");
    }

    /// <summary>An old replay would else play on the wrong map.</summary>
    [Fact]
    public void AVersionThatItsAuthorHasReplacedIsNotPlayedOnTheNewestMap()
    {
        using var game = _servers.Visit("Ben");
        // Ford has no version with the time 1. The game must say that the download failed, and
        // must not fall back on the version it could get.
        EnterRoom(game, "battle", version: 1);
        game.Expect("WORKSHOP_DOWNLOAD_FAILED");
        Errors.Expect("HTTP 404");
    }

    /// <summary>Anybody can run a server, and give a map there the number and the time of one that players know from another.</summary>
    [Fact]
    public void AMapOfTheSameNumberOnAnotherServerIsAnotherMap()
    {
        using var others = new TestServers();
        // This is another official map than the one Ford was published from, so the buildings
        // stand in other places.
        var file = File.ReadAllBytes(Game.Global.OfficialMapWithId("2"));
        var data = Json.Parse(PackedBytes.Read<string>(SavedMap.Read(file)["data"]));
        var maps = others.Server.Maps;
        maps.Create(others.AccountOf("Cleo").Id, "battle", "stage", new(Ford, "", data, Json.List(), ""), _ford);
        // Number and version time now equal those of Ford on the first server. Only the server
        // itself tells the two maps apart.
        others.Server.Database.Execute($"UPDATE maps SET version_time = {Maps.Find(_ford)!.VersionTime}");
        maps.Receive(_ford, file);
        maps.Publish(maps.Find(_ford)!);
        others.Server.Storage.Write(
            ObjectStore.Thumbnails,
            $"{_ford}.png",
            _servers.Server.Storage.Read(ObjectStore.Thumbnails, $"{_ford}.png")!
        );

        using var game = others.Visit("Ada");
        // The other server's map is played first, so the game has already loaded it when it meets
        // the same number again. Equal places after the restart would mean that the wrong map was
        // used.
        var placesThere = Play();
        game.Restart(_servers.Address);
        TestServers.LogInBefore(_servers.LoginOf(_servers.AccountOf("Ben")));
        game.PressPlay();
        game.EnterMenuWithAccount();
        game.Click("工坊");
        Assert.NotEqual(placesThere, Play());

        // Starts the map and returns the places of its buildings as one text, which serves as the
        // map's fingerprint.
        string Play()
        {
            game.Click(Ford);
            game.Click("GAME_START");
            game.WaitForScene("Single");
            game.WaitForStart();
            return string.Join(' ', game.Buildings.Select(build => build.Offset));
        }
    }

    /// <summary>
    /// Starts a battle as a room would, without the workshop's pages. An official map is selected
    /// first to get a complete room, then its map entry is changed to Ford with the wanted kind and
    /// version. With changes that entry in place, and the room has to be selected again before the
    /// jump to the battle.
    /// </summary>
    private void EnterRoom(GameDriver game, string classes, long version)
    {
        SelectMap("room/official/$3");
        var profile = global::Game.Managers.GameSingleManager.single;
        var room = profile.GetRoomInfo();
        room["mapInfo"].With("map_no", _ford).With("classes", classes).With("version_time", version);
        profile.SelectRoomInfo(room);
        game.Common.ReadyJump();
        game.Page.Trigger(SystemEvent.JumpScene, "Single");
    }

    [Fact]
    public void ALikeAfterTheBattleThanksOnlyWhenItCounts()
    {
        using var game = _servers.Visit("Ben");
        game.Click(Ford);
        game.Click("GAME_START");
        game.WaitForScene("Single");
        game.WaitForStart();
        game.GiveUp();

        _servers.Answer("/like", http => http.Response.WriteAsync("""{"status":400,"message":"closed"}"""));
        game.Click("点赞");
        game.RunUntil(() => game.Toasts.Count > 0, "the refusal");
        Assert.DoesNotContain(Local("谢谢支持！"), game.Toasts);

        _servers.AnswerNormally();
        game.Click("点赞");
        game.ExpectToast("谢谢支持！");
        Assert.True(FordOnServer["like"].Flag);
        // The text itself is not the button, so the search goes up to the nearest control. After a
        // like that counted, it can no longer be pressed.
        var like = game.Find("点赞").SelfAndAncestors.First(item => item.IsControl);
        Assert.False(((SceneObject)like.Source).Get<StyledBox>()!.IsUsable);

        // The server may also answer after the player has left.
        game.RunUntil(() => game.Toasts.Count == 0, "the end of the thanks", seconds: 6);
        var gate = new TaskCompletionSource();
        // The answer to the favourite is released only after the main scene has loaded, so it
        // arrives where the button that asked for it no longer exists.
        _servers.Hold("/collect", gate.Task);
        game.Click("收藏");
        game.Click("BATTLE_LEAVE");
        game.WaitForScene("Main");
        gate.SetResult();
        game.ExpectToast("谢谢支持！");
        // The like given after the battle must also reach the map that the workshop shows.
        game.RunUntil(() => game.Page.state["workShopMapInfo"]["like"].Flag, "the like to show in the workshop");
    }

    [Fact]
    public void ASlowAnswerChangesTheMapThatItWasAskedForAndCountsOnce()
    {
        using var game = _servers.Visit("Ben");
        var gate = new TaskCompletionSource();
        _servers.Hold("/like", gate.Task);
        game.Click(Ford);
        game.Click("点赞");
        game.Expect("WORKSHOP_SENDING");
        // Pressed while the first like is still being sent, this must not send a second one, which
        // would take the like back.
        game.Click("点赞");
        game.Click("close");
        // Another map is open when the answer arrives. The like must go to Ford, first in the list
        // with 1, and leave Hills without a mark.
        game.Click(Hills);
        gate.SetResult();
        game.RunUntil(() => game.Toasts.Count > 0, "the answers");
        game.ExpectGone("WORKSHOP_SENDING");

        Assert.False(game.Page.state["workShopMapInfo"]["like"].Flag);
        Assert.Equal([1, 0, 0, 0], game.Page.state["workShopStageList"].Select(map => map["like_number"].Int));
    }

    [Fact]
    public void InEditorModeTheEditorOpensTheMapOfAnyAuthor()
    {
        using var game = _servers.Visit("Ben");
        Project.Editor = true;
        // The setting is static and would otherwise stay on for the tests that follow.
        game.BeforeStop(() => Project.Editor = false);
        game.Page.state["common"]["editor"] = true;
        game.Click("WORKSHOP_NEW");
        game.Click(Ford);
        game.Click("WORKSHOP_EDIT");
        game.WaitForScene("Create");
        game.Expect(Ford);
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void AMapIsRatedAndItsAuthorFollowed(string language)
    {
        // The times are in milliseconds and the shortest is the best: 83,000 is shown as 01:23.
        _servers.Server.Leaderboards.Submit($"custom-{_ford}", _servers.AccountOf("Cleo"), 83_000, lowestFirst: true);
        _servers.Server.Leaderboards.Submit($"custom-{_ford}", _servers.AccountOf("Ben"), 125_000, lowestFirst: true);
        using var game = _servers.Visit("Ben", language);
        game.Click("WORKSHOP_AUTHORS");
        game.Expect("WORKSHOP_NO_AUTHORS");
        game.Click("WORKSHOP_STAGES");
        game.Click("WORKSHOP_NEW");
        game.Click("WORKSHOP_FILTER");
        game.Click("小型地图");
        game.LookAtWorkshop("filter");
        // Closed without confirming, so the chosen size is only for the picture, and Ford is still
        // listed below.
        game.Click("close");
        game.Click("type-filter");
        game.LookAtWorkshop("goals");
        game.Click("close");

        game.Click(Ford);
        game.Click("点赞");
        game.ExpectToast("谢谢支持！");
        game.LookAtWorkshop("detail");
        game.Click("WORKSHOP_ENLARGE");
        game.LookAtWorkshop("picture");
        game.Click("enlarged-picture");
        game.Click("RANK_TITLE");
        game.Expect("01:23");
        game.LookAtWorkshop("ranks");

        game.Click("WORKSHOP_RATE");
        game.Click("mark 4", 0);
        game.Click("mark 2", 1);
        // The third question has no mark yet, so the form asks for it and sends nothing. With that
        // mark added, the same button sends all three.
        game.Click("BTN_CONFIRM");
        game.ExpectToast("请选择");
        game.Click("mark 5", 2);
        game.LookAtWorkshop("feedback");
        Assert.Equal([4, 2, 5], game.Page.state["workShopFeedbackData"].Select(entry => entry["value"].Int));
        game.Click("BTN_CONFIRM");
        game.ExpectToast("谢谢你的反馈！");
        Assert.True(FordOnServer["feedback"].Flag);
        // A player who has already rated is asked first whether to do it again.
        game.Click("WORKSHOP_RATE");
        game.Expect("重新反馈内容");
        game.LookAtWorkshop("rate-again");
        game.Click("BTN_CANCEL");

        game.Click("WORKSHOP_MORE_BY");
        game.Click("WORKSHOP_FOLLOW");
        game.Expect("WORKSHOP_FOLLOWING");
        game.LookAtWorkshop("author");
        game.Click(Ford);
        game.Expect("5.0 / 5");
        // Ben's like from above still stands, so here the button takes it back, and both the list
        // and the server must show that.
        game.Click("点赞");
        game.RunUntil(
            () => game.Page.state["workShopStageList"][0]["like_number"].Int == 0,
            "the like to be taken back"
        );
        Assert.False(FordOnServer["like"].Flag);
        game.Click("close");
        game.Click("back");
        game.LookAtWorkshop("stages");

        game.Click("WORKSHOP_AUTHORS");
        game.Find("Ada");
        game.LookAtWorkshop("authors");
        game.Click("Ada");
        // The button that says the author is followed also ends the following, which empties the
        // list of authors again.
        game.Click("WORKSHOP_FOLLOWING");
        game.Expect("WORKSHOP_FOLLOW");
        game.Click("back");
        game.Expect("WORKSHOP_NO_AUTHORS");
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void PublishedMapsAreRenamedAndDeletedAndBattlesHaveReports(string language)
    {
        // A name with 90 line breaks would push a report far out of its frame. The exact matches
        // with "Cleo" below hold only if the breaks are dropped.
        var manyLines = new string('\n', 90);
        var players = Json.List([Seat(1, "Ada", result: 1), Seat(2, $"Cleo{manyLines}", result: 2)]);
        // Written straight to the server, so that map 101 has a report without a room being
        // played.
        Maps.AddReport(Maps.Published("101"), "room", Json.Object().With("playerList", players));
        using var game = _servers.Visit("Ben", language);
        game.Click("WORKSHOP_BATTLES");
        game.Find("MAP_FILE_101");
        // Official versus maps are shown under the game's own translated names, found by their
        // number.
        Assert.All(
            game.Page.state["workShowBattleList"],
            map => Assert.Equal(Local($"MAP_FILE_{map["map_no"].Text}"), map["name"].Text)
        );
        game.LookAtWorkshop("battles");
        game.Click("MAP_FILE_101");
        game.Click("WORKSHOP_REPORTS");
        game.Expect("Cleo");
        game.LookAtWorkshop("reports");
        game.Click("Cleo");
        // The name stands once in the list of reports and once in the opened report.
        game.RunUntil(() => game.Texts.Count(text => text == "Cleo") == 2, "the report");
        game.Click("BTN_CONFIRM");
        game.Click("close");

        game.Click("WORKSHOP_MINE");
        game.Click("WORKSHOP_PUBLISHED");
        game.Rename(Own, "Far Valley");
        game.Expect("Far Valley");
        game.LookAtWorkshop("published");
        game.Click("WORKSHOP_MY_PAGE");
        game.Expect("WORKSHOP_LIKES");
        // The author's page must show the new name as well, and as the only map, so renaming has
        // not published a second one.
        Assert.Equal("Far Valley", Assert.Single(game.Page.state["userDetail"]["list"])["name"].Text);
        // Nobody can follow himself, so his own page has no such button.
        Assert.False(game.Shows("WORKSHOP_FOLLOW"));
        game.Click("back");
        game.Click("删除");
        game.Click("BTN_CONFIRM");
        game.Expect("WORKSHOP_NO_PUBLISHED");

        // One player's entry in a report, in the form that the list and the opened report read.
        static Json Seat(int identity, string name, int result) =>
            Json.Object()
                .With("identity", identity)
                .With("isUser", true)
                .With("user", Json.Object().With("name", name).With("result", result));
    }

    /// <summary>
    /// Publishes a map made from the numbered file under the given title and returns the number the
    /// server gives it. By default it names no game version, and then every test game lists it.
    /// </summary>
    private string Publish(
        string author,
        int file,
        string title,
        int[] tags,
        string type = "battle",
        string appVersion = ""
    )
    {
        const string Description = "One bridge, two banks. Take the towers before you cross.";
        var version = new MapVersion(
            title,
            Description,
            Json.Object(),
            Json.List(tags.Select(tag => (Json)tag)),
            appVersion
        );
        return _servers.Publish(author, file, version, type);
    }
}
