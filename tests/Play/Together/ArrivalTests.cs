namespace Hexmarch.Tests.Online;

using global::Game.Managers;
using Kiv;
using static GameDriver;
using static OnlineSteps;

/// <summary>A player's first steps online: a new account, and the choice of a zone.</summary>
public sealed class ArrivalTests
{
    [Fact]
    public void ANewPlayerSkipsTheFirstLessonChoosesANameAndFindsItOnTheNextStart()
    {
        using var servers = new TestServers();
        using var game = Start(English, servers.Address);
        game.PressPlay();
        game.Click("LOGIN_LEARN");
        game.WaitForScene("Single");
        game.WaitForStart();
        Assert.Equal(("Single", 1), (game.Page.state["mapType"].Text, GameSingleManager.single.GetSelectSingleMapId()));
        game.Click("BATTLE_LEAVE");
        game.Click("BTN_CONFIRM");
        game.WaitForScene("Main");
        game.Expect(Local("GUIDE_PROGRESS", 0, 10));
        game.Settle();
        game.Click("GUIDE_LATER");
        game.Click("GUIDE_END_TOUR");

        game.Rename("Rowan");
        var isSaved = false;
        GameSingleManager.single.SyncUserDataNow(success => isSaved = success);
        game.RunUntil(() => isSaved, "the upload");

        game.Restart();
        game.Expect(Local("LOGIN_PLAY_AS", "Rowan"));
        game.PressPlay();
        game.WaitForScene("Main");
        game.Expect("Rowan");
        game.Expect("9999");
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void WhoComesForAFriendFightsAfterFiveStepsAndIsShownHow(string language)
    {
        using var servers = new TestServers(sockets: TestServers.Patient);
        using var ada = new RemotePlayer(servers, "Ada", English);
        ada.Do(static game => game.OpenRoom(MapForTwo));
        using var game = Start(language, servers.Address);
        game.IsRealTime = true;

        game.PressPlay();
        game.Expect("LOGIN_JOIN_FRIENDS");
        game.Screenshot("login-welcome");
        game.Click("LOGIN_JOIN_FRIENDS");
        game.WaitForScene("Main");
        game.Click("ROOM_JOIN");
        game.Expect("NAME_ASK");
        game.Screenshot("name-question");
        // Whoever only looks around needs no name.
        game.Press(Hexmarch.Engine.Key.Escape);
        game.ExpectGone("NAME_ASK");
        game.Click("ROOM_JOIN");
        game.Expect("NAME_ASK");
        game.Press(Hexmarch.Engine.Key.Enter);

        game.Expect("ROOM_YOU");
        var name = GameSingleManager.single.GetUserName();
        ada.Expect(name);
        Assert.Equal(name, servers.Server.Accounts.Find(Kiv.Ashwyrm.Auth.UserId)!.NickName);

        game.Click("准备");
        ada.Click("GAME_START");
        game.WaitForScene("Single");
        game.WaitForStart();
        game.Expect("HINT_ATTACK");
        game.Screenshot("first-battle-with-a-friend");
    }

    [Fact]
    public void ANameThatWasChosenOfflineGoesIntoTheNewAccount()
    {
        using var servers = new TestServers();
        using var game = Start(English, servers.Address);
        game.CloseNews();
        game.Click("LOGIN_OFFLINE");
        game.WaitForScene("Main");
        game.Rename("Rowan");

        game.Restart();
        game.PressPlay();
        game.Click("LOGIN_JOIN_FRIENDS");
        game.WaitForScene("Main");

        game.Expect("ROOM_CREATE");
        Assert.False(game.Shows("NAME_ASK"));
        game.RunUntil(
            () => servers.Server.Accounts.Find(Kiv.Ashwyrm.Auth.UserId)!.NickName == "Rowan",
            "the name at the servers"
        );
        game.Click("back");
        game.Expect("GUIDE_TIP_GUIDE");
    }

    [Fact]
    public void TheReplayOfTheFirstBattleLeadsBackToItsMapAndNotOnceMoreToTheRooms()
    {
        using var servers = new TestServers();
        using var game = Start(English, servers.Address);
        game.PressPlay();
        game.Click("LOGIN_JOIN_FRIENDS");
        game.WaitForScene("Main");
        game.Expect("ROOM_CREATE");
        game.Click("back");
        MenuSteps.SkipHints();

        game.Click("main-single");
        game.Click("GAME_START");
        game.WaitForScene("Single");
        game.WaitForStart();
        game.GiveUp();
        game.Click("BATTLE_REPLAY");
        game.WaitForScene("Record");
        game.Click("BATTLE_LEAVE");
        game.Click("BTN_CONFIRM");
        game.WaitForScene("Main");

        game.Find("GAME_START");
        Assert.False(game.Shows("ROOM_CREATE"));
    }

    [Fact]
    public void EachZoneHasItsOwnRooms()
    {
        using var west = new TestServers(sockets: TestServers.Patient);
        using var east = new TestServers(
            sockets: TestServers.Patient,
            sharing: west,
            zones: [new("east"), new("west", west.Address)]
        );
        using var ada = new RemotePlayer(east, "Ada", English);
        using var ben = new RemotePlayer(east, "Ben", English);
        ada.Do(static game =>
        {
            game.Click("MENU_ROOMS");
            ChooseZone(game, "west");
            game.OpenRoom(MapForTwo);
        });

        ben.Click("MENU_ROOMS");
        foreach (var zone in (string[])["west", "east", "west"])
        {
            ben.Do(static (game, zone) => ChooseZone(game, zone), zone);
            ben.Expect(zone == "west" ? "ROOM_JOIN" : "ROOM_LIST_EMPTY");
        }
        ben.Click("ROOM_JOIN");
        ada.Expect("Ben");
    }

    /// <summary>Which zone is nearest at first is chance.</summary>
    private static void ChooseZone(GameDriver game, string zone)
    {
        game.RunUntil(() => game.Page.state["Network"]["isConnect"].Flag, "the connection");
        if (ZoneLatencyService.BestZone!.zoneId == zone)
            return;
        game.Click("zone");
        game.Click(zone);
        game.Click("BTN_CONFIRM");
        game.Expect(Local("ROOM_ZONE", zone));
    }
}
