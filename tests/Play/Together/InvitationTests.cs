namespace Hexmarch.Tests.Online;

using Hexmarch.Tests;
using static GameDriver;
using static OnlineSteps;

/// <summary>
/// Ada invites Ben into her room while he is somewhere else in the game. Everywhere the same is asked: does he learn of it, can he
/// answer, does he stand where he said he would go, does Ada's button come back, and does the server know the same as both?
/// </summary>
public sealed class InvitationTests : IDisposable
{
    /// <summary>Scenes without a menu, with how Ben gets there.</summary>
    private static readonly Dictionary<string, Action<GameDriver>> Scenes = new()
    {
        ["battle"] = static game => Fight(game),
        ["result"] = static game =>
        {
            Fight(game);
            game.GiveUp();
        },
        ["replay"] = static game =>
        {
            Fight(game);
            game.GiveUp();
            game.Click("BATTLE_REPLAY");
            game.WaitForScene("Record");
        },
        ["castle"] = static game =>
        {
            game.Click("main-castle");
            game.WaitForScene("Castle");
        },
        ["editor"] = static game =>
        {
            game.Click("main-workshop");
            game.Click("WORKSHOP_MINE");
            game.Click("WORKSHOP_NEW_MAP");
            game.WaitForScene("Create");
        },
    };

    private readonly TestServers _servers = new(sockets: TestServers.Patient);
    private readonly RemotePlayer _ada,
        _ben;

    public InvitationTests()
    {
        _ada = new(_servers, "Ada", English);
        _ben = new(_servers, "Ben", Chinese);
        Befriend(_servers, _ada, _ben);
        _ada.Do(static game => game.OpenRoom(MapForTwo));
    }

    public void Dispose()
    {
        _ada.Dispose();
        _ben.Dispose();
        _servers.Dispose();
    }

    [Fact]
    public void AFriendComesFromAPage() => InviteFrom(["main-task"]);

    [Fact]
    public void WhatComesDuringABattleIsReadThere() => ReadNewsIn("battle");

    /// <param name="place">what Ben clicks from the home screen, one after the other</param>
    [LongTheory]
    [InlineData]
    [InlineData("好友")]
    [InlineData("MENU_ROOMS")]
    [InlineData("MENU_ROOMS", "ROOM_CREATE")]
    [InlineData("main-workshop")]
    [InlineData("main-hero")]
    [InlineData("main-character")]
    [InlineData("main-build")]
    [InlineData("main-single")]
    [InlineData("main-challenge", "BTN_CONFIRM")]
    [InlineData("main-guide")]
    [InlineData("main-task")]
    [InlineData("main-achievement")]
    [InlineData("main-rank")]
    [InlineData("main-loadout")]
    [InlineData("match-mode")]
    [InlineData("trophies")]
    [InlineData("diamonds")]
    [InlineData("回放")]
    [InlineData("设置")]
    [InlineData("player")]
    [InlineData("player", "PROFILE_RENAME")]
    [InlineData("离开确认标题")]
    [InlineData("main-start")]
    public void AFriendComesFromEveryPageOfTheMenu(params string[] place) => InviteFrom(place);

    [LongTheory]
    [InlineData("result")]
    [InlineData("replay")]
    [InlineData("castle")]
    [InlineData("editor")]
    public void WhatComesIsReadInEveryOtherScene(string scene) => ReadNewsIn(scene);

    /// <summary>
    /// Ada opens a room for her party, Eve accepts the friendship that Ben has asked for, Ada sends him away, and invites him again.
    /// </summary>
    private void ReadNewsIn(string scene)
    {
        var eve = _servers.Server.Accounts.SignInGuest("Eve's device");
        _servers.Server.Accounts.SetPreference(eve, "nickName", "Eve");
        _ada.Click("Invite Ben");
        _ben.Click("PARTY_JOIN");
        _ben.Expect("ROOM_YOU");
        _ben.Click("back", "BTN_CONFIRM", "back", "准备");
        _ada.Click("back");
        ExpectAllReady("True");
        _ben.Do(static (game, scene) => Scenes[scene](game), scene);
        // The captain would wait for him in the queue.
        ExpectAllReady("False");

        _ada.Do(static game => game.OpenRoom(MapForTwo));
        _ben.ExpectToast("PARTY_CAPTAIN_IN_ROOM");

        _ben.Do(static (_, eve) => project.core.view.PlayerDialog.Show(eve), eve.Id);
        _ben.Click("添加好友");
        _ben.ExpectToast("好友申请消息");
        var ben = _ben.Ask(static _ => Kiv.Ashwyrm.Auth.UserId).Text;
        Assert.True(_servers.Server.Friendships.Answer(sender: ben, addressee: eve.Id, accepts: true));
        _ben.Do(static game => PlayerProcess.ExpectToast(game, Local("FRIEND_IS_NEW", "Eve")));

        _ada.Click("back", "back", "好友", "PARTY_KICK");
        _ben.ExpectToast("PARTY_KICKED");

        _ada.Click("back");
        _ada.Do(static game => game.OpenRoom(MapForTwo));
        _ada.Click("Invite Ben");
        _ben.Do(static game => PlayerProcess.ExpectToast(game, Local("PARTY_INVITED", "Ada")));
        _ada.Do(static game => PlayerProcess.ExpectToast(game, Local("PARTY_BUSY", "Ben")));
        _ben.Do(static game =>
        {
            Assert.False(game.Shows("PARTY_JOIN"));
            game.JumpTo("Main");
        });
        JoinAndLeaveAgain();

        void ExpectAllReady(string isReady) =>
            _ada.Do(
                static (game, isReady) =>
                    game.RunUntil(() => $"{game.Page.state["team"]["isAllReady"].Flag}" == isReady, "the readiness"),
                isReady
            );
    }

    private void InviteFrom(string[] place)
    {
        _ben.Click(place);
        _ada.Click("Invite Ben");
        JoinAndLeaveAgain();
    }

    private void JoinAndLeaveAgain()
    {
        _ben.Click("PARTY_JOIN");
        // It is within reach: nothing lies on the room.
        _ben.Click("准备");
        _ada.Expect("ROOM_IS_READY");
        _ada.ExpectGone("Invite Ben");
        var id = _ben.Ask(static _ => Kiv.Ashwyrm.Auth.UserId).Text;
        var status = _servers.Server.Presence.StatusOf(id);
        Assert.True(status["room"].Flag && status["team"].Flag);

        _ben.Do(static game =>
        {
            game.Click("back");
            game.Click("BTN_CONFIRM");
            while (!game.Page.state["mainPage"].Flag)
            {
                game.Press(Engine.Key.Escape);
                game.Settle();
            }
            game.Click("PARTY_LEAVE");
        });
        _ada.Do(static game => PlayerProcess.ExpectToast(game, Local("PARTY_LEFT", "Ben")));
        _ada.Expect("Invite Ben");
    }

    private static void Fight(GameDriver game)
    {
        game.Click("main-single");
        game.Click("GAME_START");
        game.WaitForScene("Single");
        game.WaitForStart();
    }
}
