namespace Hexmarch.Tests.Online;

using global::Game.Managers;
using Kiv;
using Kiv.Halvex;
using Kiv.Halvex.Network;
using Microsoft.AspNetCore.Http;
using project.game.component;
using project.game.page;
using static GameDriver;
using static OnlineSteps;

/// <summary>One player on the pages of the rooms. What other players do is sent to the page as the network would.</summary>
public sealed class RoomPageTests : IDisposable
{
    private readonly TestServers _servers = new(sockets: TestServers.Patient);
    private GameDriver _game = null!;

    private BasePage Page => _game.Page;
    private MainPage Menu => (MainPage)Page.rootPage!;

    public void Dispose()
    {
        _game.Dispose();
        _servers.Dispose();
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void ARoomForOneIsSetUpAndPlayedAgainstTheComputer(string language)
    {
        Start(language);
        _game.Click("MENU_ROOMS");
        _game.Click("局域网");
        _game.Expect("ROOM_LOCAL_EMPTY");
        _game.Press(Engine.Key.Escape);
        _game.Click("工坊");
        _game.Click("WORKSHOP_BATTLES");
        _game.Click(MapForThree);
        _game.Click("WORKSHOP_PLAY_COMPUTER");
        _game.Click("ROOM_TAKE_SEAT");
        _game.Click("ROOM_AI_TITLE");
        _game.Click("噩梦");
        _game.Click("2");
        _game.Click("ai-commander");
        _game.Click(Define.GetRefererData("character", "2")["name"].Text);
        _game.LookAtMenu("room-commanders");
        _game.Click("BTN_DONE");
        _game.LookAtMenu("room-computer");
        _game.Click("BTN_DONE");
        _game.Click("ROOM_RULES");
        _game.Click("rule-infinite");
        _game.LookAtMenu("room-rules");
        _game.Click("BTN_DONE");
        _game.LookAtMenu("room-single");

        var seats = Menu.PlayerRoom.GetRoom()["roomData"]["playerList"];
        // The report on the server names the account, and not an id for the local network.
        Assert.Equal(GameSingleManager.single.GetUserId(), seats[2]["user"]["id"].Text);
        var texts = _game.Texts;
        _game.Click("GAME_START");
        _game.WaitForScene("Single");
        _game.WaitForStart();
        var rival = _game.Match.GameModule.GameLogicModule.GetPlayer(seats[1]["identity"].Int)!;
        Assert.Contains(Local(rival.name), texts);
        Assert.Equal(seats[2]["identity"].Int, global::Game.Global.identity);
        Assert.Equal(2, rival.account.characterId);
        Assert.True(rival.account.characterLevel > 0, "a hard computer player has a strong commander");
        Assert.True(Page.state["infinite"].Flag);

        _game.Click("BATTLE_PAUSE");
        _game.Click("BATTLE_LEAVE");
        _game.Click("BTN_CONFIRM");
        _game.WaitForScene("Main");
        _game.Expect(Local("ROOM_TEAM_NUMBER", 2));
        _game.Click("back");
        _game.Click(MapForThree);

        // The same page opens a room for others, though the player last looked at the rooms of the local network.
        _game.Click("WORKSHOP_OPEN_ROOM");
        _game.Expect("ROOM_TITLE");
        Assert.False(Menu.PlayerRoom.IsSingle() || Menu.Network.IsLocal);
        _game.Click("back");
        _game.Expect("ROOM_LIST_EMPTY");
        _game.Click("back");
        _game.Find("MENU_BATTLE");
    }

    [Theory]
    [InlineData(English, MapForFour, "2 : 2", new[] { 1, 1, 2, 2 })]
    // Its author has given each seat a team.
    [InlineData(Chinese, "MAP_FILE_403", "2 : 2", new[] { 1, 1, 2, 2 })]
    [InlineData(English, MapForThree, "2 : 1", new[] { 1, 1, 2 })]
    public void TheUsualTeamsTakeOneClick(string language, string map, string split, int[] teams)
    {
        Start(language);
        _game.Click("match-mode");
        _game.Click("MAP_LARGE");
        _game.Click(map);
        _game.Click("WORKSHOP_PLAY_COMPUTER");
        Assert.Equal([true, false], Chosen());
        _game.Click(split);
        _game.LookAtMenu($"room-teams-{teams.Length}");
        Assert.Equal(teams, Teams());
        Assert.Equal([false, true], Chosen());
        _game.Click("ROOM_FREE_FOR_ALL");
        Assert.All(Teams(), team => Assert.Equal(0, team));

        IEnumerable<bool> Chosen() => Page.state["room"]["splits"].Select(split => split["isOn"].Flag);

        IEnumerable<int> Teams() =>
            Menu.PlayerRoom.GetRoom()["roomData"]["playerList"].Select(seat => seat["data"]["group"].Int);
    }

    [Fact]
    public void AMasterWhoLeavesABattleAloneCanStartAnother()
    {
        Start();
        _game.OpenRoom(MapForTwo);
        _game.Click("GAME_START");
        _game.WaitForScene("Single");
        _game.WaitForStart();
        _game.Click("BATTLE_PAUSE");
        _game.Click("BATTLE_LEAVE");
        _game.Click("BTN_CONFIRM");
        _game.WaitForScene("Main");

        _game.Click("GAME_START");
        _game.WaitForScene("Single");
    }

    [Fact]
    public void ALogoutDuringABattleLeavesNoRoomOrConnectionToTheNextLogin()
    {
        Start();
        var isUploaded = false;
        global::Game.Managers.GameSingleManager.single.SyncUserDataNow(success => isUploaded = success);
        _game.RunUntil(() => isUploaded, "the upload that makes the account a known one");
        _game.OpenRoom(MapForTwo);
        _game.Click("GAME_START");
        _game.WaitForScene("Single");
        _game.WaitForStart();

        Page.Send(SystemMessage.AuthOtherLogin);
        _game.Click("BTN_CONFIRM");
        _game.WaitForScene("Login");
        _game.PressPlay();
        _game.RunUntil(() => _game.Scene != "Login", "the login");
        _game.WaitForScene("Main");

        Assert.False(Menu.PlayerRoom.InRoom());
        _game.OpenRoom(MapForTwo);
    }

    [Fact]
    public void ARoomWhoseConnectionWasClosedDoesNotMakeALaterOfflineMatchAnOnlineOne()
    {
        Start();
        _game.OpenRoom(MapForTwo);
        Page.Trigger(SystemEvent.CenterDisconnect);

        Page.Send(SystemMessage.AuthOtherLogin);
        _game.Click("BTN_CONFIRM");
        _game.WaitForScene("Login");
        _game.Click("LOGIN_OFFLINE");
        _game.WaitForScene("Main");
        _game.Click("MENU_BATTLE");
        _game.WaitForScene("Single");
        _game.WaitForStart();

        Assert.False(Page.state["online"].Flag);
    }

    [Fact]
    public void AMapThatCannotBeLoadedGivesUpTheSeat()
    {
        Start();
        _game.OpenRoom(MapForTwo);
        var room = Menu.PlayerRoom;
        _game.Click(_game.PlaceOf("GAME_START"));
        _game.RunUntil(() => _game.Scene == "Single", "the battle's scene");
        _game.Frames(1);

        Page.Send(global::Game.Spaces.SingleSystemMessage.MapError, "地图载入失败");

        _game.Expect("地图载入失败");
        Assert.False(room.InRoom() || room.IsConnect());
        _game.Click("BTN_CONFIRM");
        _game.WaitForScene("Main");
        _game.OpenRoom(MapForTwo);
    }

    [Fact]
    public void ARoomIsJoinedByItsIdWhileTheListChanges()
    {
        var joined = OpenScriptedList();
        var locked = Room("Locked").With("roomPassword", "246810");
        List(locked, Room("Old").With("version", "0.1"));
        _game.Click("Old");
        _game.ExpectToast("游戏版本不一致");

        _game.Click("Locked");
        List(Room("Other"));
        _game.Type("246810");
        _game.ExpectToast("room_not_found");
        Assert.Empty(joined);

        List(locked, Room("Other").With("roomPassword", "111111"));
        _game.Click("Locked");
        List(Room("Other").With("roomPassword", "111111"), locked);
        _game.Type("246810");
        _game.RunUntil(() => joined.Count > 0, "the join");
        Assert.Equal(["Locked"], joined);
    }

    [Fact]
    public void AWrongPasswordIsToldAndCanBeTypedAgainAtOnce()
    {
        var joined = OpenScriptedList();
        using var log = _game.LogEverything();
        Page.On(OnlineEvent.RoomPassword, (string password) => joined.Add(password));
        List(Room("Ford").With("roomPassword", RoomLock.Hidden));
        _game.Click("Ford");
        _game.Type("448685");
        _game.RunUntil(() => joined.Count == 2, "the first try");
        Page.Send(SystemMessage.RoomConnectFail, RoomLock.WrongPassword);
        _game.ExpectToast("密码错误");
        // The field has the focus one frame after the dialog is there.
        _game.Frames(2);
        _game.Type("448658");
        _game.RunUntil(() => joined.Count == 4, "the second try");
        Assert.Equal(["448685", "Ford", "448658", "Ford"], joined);
        Assert.DoesNotContain(log.Texts, text => text.Contains("4486"));
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void TheListTellsOpenFullAndPlayingRoomsApart(string language)
    {
        OpenScriptedList(language);
        var map = Json.Object().With("map_no", "301").With("name", Local(MapForThree));
        var rules = Json.Object().With("statusShow", true).With("viewShow", true);
        var longName = string.Join(' ', Enumerable.Repeat("A room with a name that goes on", 4));
        Json[] rooms =
        [
            Room("Friday night").With("playerNumber", 1).With("roomPassword", "123456"),
            Room(longName).With("playerNumber", 2),
            Room("Under way").With("playerNumber", 1).With("running", true),
        ];
        foreach (var room in rooms)
            room.With("mapInfo", map).With("roomData", rules);
        rooms[0]["roomData"] = Json.Object().With("infinite", true);
        // Of a room of another version nobody can read more.
        var other = Json.Object().With("id", "a").With("version", "0.9").With("playerNumber", 1).With("playerTotal", 4);
        List([.. rooms, other]);
        _game.Expect("ROOM_JOIN");
        _game.Expect("ROOM_OTHER_VERSION");
        foreach (var state in (string[])["ROOM_JOIN", "ROOM_FULL", "游戏中", "ROOM_TAG_FOG"])
            Assert.Single(_game.Texts, Local(state));
        _game.Run(1);
        _game.LookAtMenu("rooms");
    }

    [Fact]
    public void ARefusedJoinSaysWhyAndLetsTheNextOneThrough()
    {
        (string Reason, string Toast)[] refusals =
        [
            ("room is full", "房间已满"),
            ("running", "该房间正在游戏中"),
            ("sent_away", "ROOM_SENT_AWAY"),
            (RoomLock.TooManyTries, "ROOM_TOO_MANY_PASSWORDS"),
            (RoomLimits.TooManyJoins, "ROOM_TOO_MANY_JOINS"),
            ("version_mismatch", "版本不一致"),
            ("timeout", "timeout"),
        ];
        var joined = OpenScriptedList();
        List(Room("Ford"));
        foreach (var (index, refusal) in refusals.Index())
        {
            _game.Click("Ford");
            _game.Click("Ford");
            Assert.Equal(index + 1, joined.Count);
            Page.Send(SystemMessage.RoomConnectFail, refusal.Reason);
            _game.ExpectToast(refusal.Toast);
        }
    }

    [Fact]
    public void ABattleWaitsForWhoeverHasJustBeenLetIn()
    {
        Start();
        _game.OpenRoom(MapForTwo);
        // The network knows the guest a frame before the page.
        ConnectManager.RoomService.CurrentRoom!.clients++;
        _game.Click("GAME_START");
        _game.Run(1);
        Assert.Equal("Main", _game.Scene);

        Page.Send(SystemMessage.RoomJoinPlayer, Guest("Ben"));
        _game.Expect("ROOM_WAIT_FOR_READY");
        Page.Send(SystemMessage.RoomReadyPlayer, Guest("Ben"));
        _game.Click("GAME_START");
        _game.WaitForScene("Single");
    }

    [Fact]
    public void ABattleStartsWithoutWhoeverHasJustLeft()
    {
        Start();
        _game.OpenRoom(MapForTwo);
        // A guest whom the network does not know any more.
        Page.Send(SystemMessage.RoomJoinPlayer, Guest("Ben"));
        Page.Send(SystemMessage.RoomReadyPlayer, Guest("Ben"));
        var rooms = Menu.PlayerRoom;
        _game.Click("GAME_START");
        _game.WaitForScene("Single");
        Assert.True(rooms.IsAlone());
    }

    [Fact]
    public void WhoComesTooLateForABattleIsToldSoAndIsAtTheListAgain()
    {
        Start();
        _game.OpenRoom(MapForTwo);
        var room = Menu.PlayerRoom.GetRoom().Copy();
        room["playerData"] = Json.List([Guest("Ben").With("isMaster", true).With("identity", 1)]);
        Page.Send(SystemMessage.RoomStart, project.game.Global.FormatRoom(room));
        _game.ExpectToast("ROOM_JUST_BEGUN");
        _game.Expect("ROOM_CREATE");
        Assert.False(Menu.PlayerRoom.InRoom());
    }

    [Fact]
    public void AKickHitsOnlyThePlayerWhoWasMeantAndNoLogHoldsThePassword()
    {
        // Of letters of this size the question would show one.
        const string Shouter = "<size=900>Cleo";
        Start();
        using var log = _game.LogEverything();
        var kicked = new List<string>();
        _game.OpenRoom(MapForTwo);
        Page.On(SystemEvent.RoomKickPlayer, (string id) => kicked.Add(id));
        Menu.PlayerRoom.EditRoomSetting("Ford", "731904", anonymous: false);
        _game.Expect("731904");
        Page.Send(SystemMessage.RoomJoinPlayer, Guest("Ben"));

        _game.Click("ROOM_KICK");
        Page.Send(SystemMessage.RoomLeavePlayer, Guest("Ben"));
        Page.Send(SystemMessage.RoomJoinPlayer, Guest(Shouter));
        _game.Click("BTN_CONFIRM");
        Assert.Empty(kicked);

        _game.Click("ROOM_KICK");
        _game.Expect(Local("踢出房间确认内容", Shouter, 2));
        _game.Click("BTN_CONFIRM");
        Assert.Equal([Shouter], kicked);
        Assert.DoesNotContain(log.Texts, text => text.Contains("731904"));
    }

    [Fact]
    public void AGuestWhoKeepsChangingSeatsSitsLongEnoughToBeClickedAndIsSentAwayFromAnySeat()
    {
        Start();
        var kicked = new List<string>();
        _game.OpenRoom(MapForThree);
        Page.On(SystemEvent.RoomKickPlayer, (string id) => kicked.Add(id));
        Page.Send(SystemMessage.RoomJoinPlayer, Guest("Eve"));
        _game.Click("ROOM_KICK");
        Assert.Equal([3, 2, 3, 3, 3], Enumerable.Range(0, 5).Select(move => MoveEve(3 - move % 2)));
        _game.Click("BTN_CONFIRM");
        Assert.Equal(["Eve"], kicked);

        _game.Run(5);
        Assert.Equal(2, MoveEve(2));

        int MoveEve(int seat)
        {
            Page.Send(SystemMessage.RoomChangeInfoPlayer, Guest("Eve").With("identity", seat));
            return 1 + Menu.PlayerRoom.IndexOfSeat("Eve");
        }
    }

    [Fact]
    public void AMemberChangesSeatsUntilReadyAndLeadsWhenTheMasterHasLeft()
    {
        Start();
        _game.OpenRoom(MapForThree);
        var room = Menu.PlayerRoom.GetRoom().Copy().With("roomName", "Ben的房间");
        var own = room["playerData"][0].With("isMaster", false).With("identity", 2);
        room["playerData"].Insert(0, Guest("Ben").With("isMaster", true).With("identity", 1));
        var moves = new List<int>();
        Page.On(SystemEvent.RoomChangePlayer, (Json player) => moves.Add(player["identity"].Int));
        Page.Send(SystemMessage.RoomChangeInfo, project.game.Global.FormatRoom(room));
        _game.Click("ROOM_TAKE_SEAT");
        Assert.Equal([3], moves);
        Assert.False(_game.Shows("GAME_START"));

        own["isReady"] = true;
        Page.Send(SystemMessage.RoomChangeInfo, project.game.Global.FormatRoom(room));
        _game.Click("ROOM_TAKE_SEAT");
        Assert.Equal([3], moves);

        _game.Expect("Ben's room");
        _game.Expect("Ben");
        Page.Send(SystemMessage.RoomBecomeMaster, Json.Object().With("isRunning", false));
        _game.ExpectGone("Ben");
        _game.Expect("GAME_START");
        _game.Expect("Ada's room");

        // A name that somebody has chosen stays, whatever it contains.
        room["roomName"] = "Ben's castle";
        Page.Send(SystemMessage.RoomChangeInfo, project.game.Global.FormatRoom(room));
        Page.Send(SystemMessage.RoomBecomeMaster, Json.Object().With("isRunning", false));
        Menu.PlayerRoom.EditRoomSetting("Ben's castle", "", anonymous: true);
        _game.Expect("Ben's castle");
    }

    [Fact]
    public void WhoeverJoinsAHostWhoseLineHasJustBrokenGetsASeatWithTheRole()
    {
        Start();
        _game.OpenRoom(MapForThree);
        var room = Menu.PlayerRoom.GetRoom().Copy().With("roomName", "Ben的房间");
        room["playerData"] = Json.List([Guest("Ben").With("isMaster", true).With("identity", 1)]);
        Page.Send(SystemMessage.RoomChangeInfo, project.game.Global.FormatRoom(room));
        _game.Expect("Ben's room");
        // She has joined next, and Ben has not heard of her either.
        var record = RoomDataSerializer.EncodePlayer(Guest("Cleo"));
        VorlanRoomService.Listener.ProcessRoomMessage(
            RoomType.Join,
            new(record, false, "Cleo", (byte)JoinSubType.Normal)
        );
        Page.Send(SystemMessage.RoomChangeInfo, project.game.Global.FormatRoom(room));

        Page.Send(SystemMessage.RoomBecomeMaster, Json.Object().With("isRunning", false));
        _game.Expect("Ada's room");
        _game.Expect("Cleo");
        _game.Expect("GAME_START");
        _game.ExpectGone("Ben");
    }

    /// <summary>A changed client may never send the room of which it has become the master.</summary>
    [Fact]
    public void WhoeverTheCentreNamesIsTheHostAlsoWithoutAWord()
    {
        Start();
        _game.OpenRoom(MapForThree);
        var centre = VorlanRoomService.Listener;
        foreach (var name in (string[])["Ben", "Cleo"])
        {
            var record = RoomDataSerializer.EncodePlayer(Guest(name));
            centre.ProcessRoomMessage(RoomType.Join, new(record, false, name, (byte)JoinSubType.Normal));
        }
        _game.Expect("Cleo");
        _game.Expect("GAME_START");

        Name("Cleo");
        _game.Expect("Cleo's room");
        _game.Expect("准备");
        Assert.False(_game.Shows("GAME_START"));
        Assert.Equal(["Cleo"], Hosts());

        centre.ProcessRoomMessage(RoomType.Exit, new(null, false, "Cleo", (byte)ExitSubType.Leave));
        Name("Ben");
        _game.Expect("Ben's room");
        Assert.Equal(["Ben"], Hosts());

        void Name(string master) =>
            centre.ProcessRoomMessage(RoomType.Change, new(null, false, master, (byte)ChangeSubType.MasterSwitch));

        IEnumerable<string> Hosts() =>
            Menu
                .PlayerRoom.GetRoom()["roomData"]["playerList"]
                .Where(seat => seat["isMaster"].Flag)
                .Select(seat => seat["id"].Text);
    }

    [Fact]
    public void APlayerInARoomChoosesAnotherCommanderWhomTheOthersSee()
    {
        Start();
        GameSingleManager.single.SetUserAttr(ProfileAttr.Gold, 99999);
        GameSingleManager.single.BuyCharacter(2);
        _game.OpenRoom(MapForTwo);
        _game.Click("MENU_LOADOUT");
        _game.Click("当前出战");
        _game.Click(Define.GetRefererData("character", "3")["name"].Text);
        _game.Click("back");
        _game.RunUntil(() => Menu.PlayerRoom.GetPlayer(0)["user"]["characterId"].Int == 3, "the architect in the seat");
        _game.LookAtMenu("room-commander");
    }

    [Fact]
    public void TheHostGivesAPersonATeamAndEscapeAsksBeforeItLeavesTheOthers()
    {
        Start();
        _game.OpenRoom(MapForTwo);
        Page.Send(SystemMessage.RoomJoinPlayer, Guest("Ben"));
        _game.Click("ROOM_TEAM", 1);
        _game.Click("3");
        _game.LookAtMenu("room-team");
        _game.Click("BTN_DONE");
        _game.Expect(Local("ROOM_TEAM_NUMBER", 3));
        Assert.Equal(3, Menu.PlayerRoom.GetPlayer(1)["data"]["group"].Int);

        Page.Send(SystemMessage.RoomLeavePlayer, Guest("Ben"));
        _game.ExpectGone("Ben");
        Page.Send(SystemMessage.RoomJoinPlayer, Guest("Ben"));
        _game.Expect("Ben");
        Assert.Equal(3, Menu.PlayerRoom.GetPlayer(1)["data"]["group"].Int);

        // A battle without an enemy would be won at once.
        _game.Click("ROOM_TEAM", 0);
        _game.Click("3");
        _game.Click("BTN_DONE");
        Page.Send(SystemMessage.RoomReadyPlayer, Guest("Ben"));
        _game.Click("GAME_START");
        _game.ExpectToast("ROOM_ONE_TEAM");
        // Unless the author of the map wants it so, and has put rebels there.
        foreach (var seat in Menu.PlayerRoom.GetRoom()["mapInfo"]["data"]["playerList"])
            seat["data"]["group"] = 3;
        Assert.False(Menu.PlayerRoom.IsOneTeam());

        _game.Press(Engine.Key.Escape);
        _game.Expect("ROOM_LEAVE_TEXT");
        _game.Click("BTN_CANCEL");
        Assert.True(Menu.PlayerRoom.InRoom());
        _game.Press(Engine.Key.Escape);
        _game.Click("BTN_CONFIRM");
        _game.Expect("ROOM_LIST_EMPTY");
    }

    [Fact]
    public void TheListSwitchesBetweenTheServerAndTheLocalNetwork()
    {
        Start();
        _game.Click("MENU_ROOMS");
        _game.Expect("ROOM_LIST_EMPTY");
        _game.Click("局域网");
        _game.Expect("ROOM_YOUR_NAME");
        _game.ExpectGone("ROOM_LIST_EMPTY");
        _game.Run(1);
        _game.LookAtMenu("rooms-local");
        _game.Click("ROOM_ON_SERVER");
        _game.Expect("ROOM_LIST_EMPTY");
        _game.OpenRoom(MapForTwo);
    }

    [Fact]
    public void AnAnonymousRoomNeverShowsAName()
    {
        Start();
        _game.OpenRoom(MapForTwo);
        _game.Click("ROOM_SETTING_TITLE");
        _game.Click("anonymous-toggle");
        _game.Click("BTN_CONFIRM");
        _game.Expect(Local("玩家-{0}", 1));

        // A member's own change stands until the master's record comes, which this keeps away.
        Page.On(SystemEvent.RoomChange, (Json _) => { });
        Page.Send(SystemMessage.RoomJoinPlayer, Guest("Ben"));
        _game.Expect(Local("玩家-{0}", 2));
        Assert.DoesNotContain(_game.Texts, text => text is "Ada" or "Ben");
    }

    /// <summary>What a changed client may send: the master's seat and id, and then a record that is none.</summary>
    [Fact]
    public void AGuestWhoClaimsToBeTheMasterSitsInAFreeSeat()
    {
        Start();
        _game.OpenRoom(MapForTwo);
        var room = Menu.PlayerRoom;
        var own = room.GetPlayer(0);
        var claim = Guest("Eve").With("identity", own["identity"].Int).With("isMaster", true);
        claim["user"]["id"] = own["id"].Text;
        // 3 KB that would become 18 KB of text, and then a room or a result that no server takes.
        foreach (var heroes in new[] { Enumerable.Repeat<object?>(false, 2500), [new string('\u0001', 2500)] })
        {
            var swelling = Wire.Require<object?[]>(RoomDataSerializer.EncodePlayer(Guest("Carl")));
            ((object?[])swelling[3]!)[7] = heroes.ToArray();
            CombinedP2PListener.Instance.OnJoin(new() { clientId = "carl", data = Wire.Encode(swelling) });
        }
        CombinedP2PListener.Instance.OnJoin(new() { clientId = "eve", data = RoomDataSerializer.EncodePlayer(claim) });
        CombinedP2PListener.Instance.OnJoin(new() { clientId = "mallory", data = [1] });
        _game.Expect("Eve");

        Assert.Equal([own["id"].Text, "eve"], Enumerable.Range(0, 2).Select(seat => room.GetPlayer(seat)["id"].Text));
        Assert.Equal("eve", room.GetPlayer(1)["user"]["id"].Text);
        Assert.False(room.GetPlayer(1)["isMaster"].Flag);
        Assert.Equal(2, room.GetRoom()["playerData"].Count);
    }

    /// <summary>A master's own change of the room may reach her page behind newer news of members.</summary>
    [Fact]
    public void AnOlderRecordOfTheRoomBringsNobodyBack()
    {
        Start();
        _game.OpenRoom(MapForThree);
        var (eve, carl) = (Enter("eve"), Enter("carl"));
        var room = ConnectManager.RoomService.CurrentRoom!;
        var older = room.WithData(room.data);
        CombinedP2PListener.Instance.OnLeave(eve, (byte)ExitSubType.Leave);
        CombinedP2PListener.Instance.OnChangeRoom(older);
        CombinedP2PListener.Instance.OnLeave(carl, (byte)ExitSubType.Leave);
        _game.ExpectGone("carl");
        _game.Settle();
        Assert.DoesNotContain("eve", _game.Texts);

        RoomClient Enter(string name)
        {
            var client = new RoomClient { clientId = name, data = RoomDataSerializer.EncodePlayer(Guest(name)) };
            CombinedP2PListener.Instance.OnJoin(client);
            _game.Expect(name);
            return client;
        }
    }

    [Fact]
    public void WhoJoinsARoomThatCannotBeReadIsAtTheListAgain()
    {
        Start();
        CombinedP2PListener.Instance.OnJoinResponse("", new(2, "1", [1]));
        _game.Expect(Local("房间解散"));
        Assert.DoesNotContain(Local("准备"), _game.Texts);
        Errors.Expect("cannot be read");
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void PlayersOfOneNameAreNumbered(string language)
    {
        Start(language);
        _game.OpenRoom(MapForTwo);
        Page.Send(SystemMessage.RoomJoinPlayer, Guest("Ada"));
        _game.Expect("Ada (2)");
        Page.Send(SystemMessage.RoomChat, Json.Object().With("senderId", "Ada").With("message", "hello"));
        Assert.Equal("Ada (2)", Page.state["room"]["chat"][0]["name"].Text);
        _game.Expect(Localization.Pair("Ada (2)", ""));
        _game.Run(1);
        _game.Screenshot("players-of-one-name");
    }

    [Fact]
    public void AStrangerCannotTakeTheNameOfAFriend()
    {
        Start();
        _game.OpenRoom(MapForThree);
        var eve = Guest("Eve").With("identity", 2);
        Page.Send(SystemMessage.RoomJoinPlayer, eve.Copy());
        Page.Send(SystemMessage.RoomJoinPlayer, Guest("Ben").With("identity", 3));
        eve["user"]["name"] = "Ben";
        Page.Send(SystemMessage.RoomChangeInfoPlayer, eve.Copy());
        Assert.Equal(["Ada", "Eve", "Ben"], Names());

        Page.Send(SystemMessage.RoomLeavePlayer, eve.Copy());
        Page.Send(SystemMessage.RoomJoinPlayer, eve.Copy());
        Assert.Equal(["Ada", "Ben (2)", "Ben"], Names());

        IEnumerable<string> Names() =>
            Enumerable.Range(0, 3).Select(seat => Menu.PlayerRoom.GetPlayer(seat)["shownName"].Text);
    }

    [Fact]
    public void WhoIsSentAwayIsToldSo()
    {
        Start();
        _game.OpenRoom(MapForTwo);
        Page.Send(SystemMessage.RoomConnectFail, "kick");
        _game.ExpectToast("ROOM_KICKED");
        _game.Expect("ROOM_CREATE");
    }

    [Fact]
    public void ChatIsCleanedAndSlowedDown()
    {
        Start();
        _game.OpenRoom(MapForTwo);
        var sent = new List<string>();
        Page.On(SystemEvent.RoomSendChat, (string text) => sent.Add(text));

        Menu.PlayerRoom.Chat("\u0007\u0008");
        Menu.PlayerRoom.Chat(" a\nb" + new string('c', 200));
        Menu.PlayerRoom.Chat("too soon");
        _game.ExpectToast("太快了，休息一下");
        _game.Run(1.6f);
        Menu.PlayerRoom.Chat("later");
        Assert.Equal(["ab" + new string('c', 98), "later"], sent);

        _game.Click("room-message");
        _game.Type(new string('d', 101));
        _game.ExpectToast("ROOM_CHAT_FULL");
    }

    [Fact]
    public void LinesThatArriveTogetherAfterAnOutageAreAllShownButAFloodIsNot()
    {
        Start();
        _game.OpenRoom(MapForTwo);
        for (var line = 1; line <= 90; line++)
            Page.Send(SystemMessage.RoomChat, Json.Object().With("senderId", "ben").With("message", $"line {line}"));

        var shown = Page.state["room"]["chat"].Select(line => line["message"].Text).ToList();
        Assert.Equal(["line 1", "line 2", "line 3"], shown.Take(3));
        Assert.InRange(shown.Count, 40, 61);
    }

    [Fact]
    public void ALostConnectionCostsTheRoomOnlyWhenItDoesNotComeBack()
    {
        Start();
        _game.OpenRoom(MapForTwo);
        Page.Send(SystemMessage.CenterReconnecting);
        Page.Send(SystemMessage.CenterReconnectSuccess);
        _game.ExpectToast("重连成功");
        _game.Run(1);
        _game.Expect("ROOM_YOU");

        // The centre has given the seat up. The room may be there all the same.
        Page.Send(SystemMessage.RoomConnectFail, "disband");
        _game.ExpectToast("ROOM_PLACE_LOST");
        _game.ExpectGone("ROOM_YOU");

        Page.Send(SystemMessage.CenterReconnectFail);
        _game.ExpectToast("重连失败");
        _game.ExpectGone("ROOM_CREATE");
        _game.OpenRoom(MapForTwo);
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void ARefusedConnectionCanBeTriedAgain(string language)
    {
        Start(language);
        _servers.Refuse("/auth/accessToken", "auth error");
        _game.Click("MENU_ROOMS");
        _game.ExpectToast(Localization.Pair(Local("连接失败"), Local("auth error")));
        _game.Run(3);
        _game.LookAtMenu("rooms-unreachable");
        _game.Click("ROOM_CREATE");
        _game.ExpectToast("链接失败");

        _servers.AnswerNormally();
        _game.Click("ROOM_CONNECT");
        _game.Expect("ROOM_LIST_EMPTY");
        _game.Run(3);
        _game.LookAtMenu("rooms-empty");
    }

    [Fact]
    public void AConnectionThatHangsCanBeCancelledAndTriedAgain()
    {
        Start();
        var end = new TaskCompletionSource();
        _servers.Answer("/auth/accessToken", _ => end.Task);
        _game.Click("MENU_ROOMS");
        _game.Click("BTN_CANCEL");
        _game.ExpectToast(Localization.Pair(Local("连接失败"), Local("网络超时")));

        // No player tries again before the first attempt has come to its end.
        _game.IsRealTime = true;
        _servers.AnswerNormally();
        end.SetResult();
        _game.Click("ROOM_CONNECT");
        _game.Expect("ROOM_LIST_EMPTY");
    }

    [Fact]
    public void AServerThatAnswersAfterThePlayerHasReadThatItDoesNotIsUsedAllTheSame()
    {
        Start();
        OpenWithLateAnswer("MENU_ROOMS");
        _game.Expect("ROOM_LIST_EMPTY");

        _game.Click("back");
        OpenWithLateAnswer("好友");
        _game.Click("chat-text");
        _game.Type("hello");
        _game.Click("CHAT_SEND");
        _game.Expect("hello");

        void OpenWithLateAnswer(string page)
        {
            var pause = new TaskCompletionSource();
            var question = _servers.Hold("/auth/accessToken", pause.Task);
            _game.Click(page);
            _game.RunUntil(() => question.IsCompleted, "the question to the server");
            Page.Send(SystemMessage.CenterConnectFail, "network error");
            _game.Expect("ROOM_NOT_CONNECTED");
            pause.SetResult();
        }
    }

    /// <summary>The player no longer waits for it.</summary>
    [Fact]
    public void AServerThatFailsLateLeavesTheLocalNetworkOpen()
    {
        Start();
        _game.Click("MENU_ROOMS");
        _game.Click("局域网");
        _game.Expect("ROOM_LOCAL_EMPTY");
        Page.Send(SystemMessage.CenterConnectFail, "network error");
        _game.Run(1);
        Assert.True(_game.Shows("ROOM_LOCAL_EMPTY"));
    }

    /// <summary>What is typed there would else be said to everybody.</summary>
    [Fact]
    public void AServerThatAnswersLateTakesTheCaretOutOfNoDialog()
    {
        Start();
        var pause = new TaskCompletionSource();
        _servers.Hold("/auth/accessToken", pause.Task);
        _game.Click("好友");
        _game.Click("FRIEND_FIND");
        _game.Expect("FRIEND_FIND_HINT");
        Assert.False(_game.Shows("CHAT_SEND"));
        pause.SetResult();
        _game.Expect("CHAT_SEND");
        _game.Run(1);
        _game.Type("Robin");
        _game.Click("BTN_CONFIRM");
        _game.ExpectGone("FRIEND_FIND_HINT");
    }

    [Fact]
    public void AServerThatHangsDoesNotOfferALeftBattleOverTheNextOne()
    {
        Start();
        _game.OpenRoom(MapForTwo);
        MatchTicket.Keep();
        var left = Json.Object().With("roomId", ConnectManager.RoomService.CurrentRoom!.identity).With("seconds", 50);
        _game.Click("back");
        var hang = new TaskCompletionSource();
        using var answered = new ManualResetEventSlim();
        _servers.Answer(
            "/auth/match",
            async http =>
            {
                await hang.Task;
                await http.Response.WriteAsync($"{Json.Object().With("status", 200).With("result", left)}");
                await http.Response.CompleteAsync();
                answered.Set();
            }
        );
        Menu.Menu.Get<ReturnToBattle>().Offer();
        SelectMap("challenge/1");
        _game.JumpTo("Single");
        _game.WaitForStart();
        hang.SetResult();
        answered.Wait();
        _game.Run(1);
        Assert.False(_game.Shows("BATTLE_STILL_RUNNING"));

        // The notice of a crash in that battle waits: it would cost seconds of the minute for which the seat is kept.
        MainPage.LogOfCrash = "log.txt";
        _game.JumpTo("Main");
        _game.Expect("BATTLE_STILL_RUNNING");
        _game.Run(2);
        _game.Click("BATTLE_GIVE_UP");
        _game.Expect(Local("LAST_GAME_CRASHED", "log.txt"));
    }

    /// <summary>The host may begin before it hears of somebody who has just come, and whose game dies in this moment.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void ABattleThatHasBegunWithoutTheGameIsOfferedToWhoeverHasASeatThere(bool hasSeat)
    {
        Start();
        _game.OpenRoom(MapForTwo);
        var room = ConnectManager.RoomService.CurrentRoom!;
        var record = RoomDataSerializer.DecodeRoom(room.data!)!;
        if (!hasSeat)
            record["playerData"][0]["id"] = "somebody else";
        var left = Json.Object()
            .With("roomId", room.identity)
            .With("seconds", 50)
            .With("missedStart", Convert.ToBase64String(RoomDataSerializer.EncodeRoom(record)));
        _game.Click("back");
        using var answered = new ManualResetEventSlim();
        _servers.Answer(
            "/auth/match",
            async http =>
            {
                await http.Response.WriteAsync($"{Json.Object().With("status", 200).With("result", left)}");
                await http.Response.CompleteAsync();
                answered.Set();
            }
        );
        Menu.Menu.Get<ReturnToBattle>().Offer();
        answered.Wait();
        if (hasSeat)
            _game.Expect("BATTLE_STILL_RUNNING");
        _game.Run(1);
        Assert.Equal(hasSeat, _game.Shows("BATTLE_STILL_RUNNING"));
    }

    /// <summary>
    /// Somebody may sit there under the player's id, such as the game that this one was copied from, and two players of one id
    /// cannot meet.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void EachRoomOfTheLocalNetworkKnowsThePlayerByANewId(bool hasAccount)
    {
        if (hasAccount)
        {
            Start();
        }
        else
        {
            _game = new(English);
            _game.Launch();
            _game.LogInLocally();
            GameSingleManager.single.SaveUserName("Tom", _ => { });
            _game.JumpTo("Main");
        }
        var profile = GameSingleManager.single;
        var former = profile.GetUserId();
        _game.Click("MENU_ROOMS");
        if (hasAccount)
            _game.Click("局域网");
        _game.Expect("ROOM_LOCAL_EMPTY");
        Page.On(SystemEvent.RoomAll, () => { });
        var joined = new List<string>();
        Page.On(SystemEvent.RoomInitPlayer, (Json player) => joined.Add(player["user"]["id"].Text));
        Page.On(SystemEvent.RoomJoinPlayer, (string _) => { });
        var stranger = Guest(former).With("isMaster", true).With("identity", 1);
        List(Room("Lea's").With("playerNumber", 1).With("playerData", Json.List([stranger])));
        _game.Click("ROOM_JOIN");
        Page.Send(SystemMessage.RoomConnectFail, "max");
        _game.Click("ROOM_JOIN");
        Assert.Equal(3, joined.Append(former).Distinct().Count());

        // The replay knows which side was the player's.
        Json[] team = [stranger, Guest(joined[1]).With("identity", 2), Guest("Mara").With("identity", 3)];
        var seats = team.Select(player =>
            player.Copy().With("data", Json.Object().With("group", player == stranger ? 1 : 2))
        );
        var room = Json.Object()
            .With("ownId", joined[1])
            .With("playerData", Json.List(team))
            .With("roomData", Json.Object().With("playerList", Json.List(seats)));
        profile.SaveRecord(Json.Object().With("id", 7).With("mapType", "room").With("roomInfo", room));
        _game.Press(Engine.Key.Escape);
        _game.Click("回放");
        _game.Expect(Local("RECORD_WITH", "Mara"));
    }

    private static Json Room(string name) =>
        Json.Object().With("id", name).With("roomName", name).With("playerTotal", 2);

    private static Json Guest(string name) =>
        Json.Object()
            .With("id", name)
            .With("isUser", true)
            .With("user", Json.Object().With("id", name).With("name", name));

    private void Start(string language = English)
    {
        _game = new(language, _servers.Address);
        _servers.OpenMenuWithAccount(_game, "Ada");
    }

    /// <summary>Gives the ids of the rooms that the player asks to join.</summary>
    private List<string> OpenScriptedList(string language = English)
    {
        var joined = new List<string>();
        Start(language);
        Page.On(SystemEvent.RoomAll, () => { });
        Page.On(SystemEvent.RoomJoinPlayer, (string id) => joined.Add(id));
        _game.Click("MENU_ROOMS");
        _game.Expect("ROOM_LIST_LOADING");
        return joined;
    }

    private void List(params Json[] rooms) => Page.Send(SystemMessage.RoomList, Json.List(rooms));
}
