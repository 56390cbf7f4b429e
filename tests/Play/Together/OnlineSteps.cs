namespace Hexmarch.Tests.Online;

using System.Diagnostics;
using global::Game;
using global::Game.Managers;

/// <summary>What the players of the online tests do more than once.</summary>
public static class OnlineSteps
{
    /// <summary>The titles of the development server's maps.</summary>
    public const string MapForTwo = "MAP_FILE_101",
        MapForThree = "MAP_FILE_301",
        MapForFour = "MAP_FILE_401";

    private static readonly TimeSpan Outage = TimeSpan.FromSeconds(20);

    /// <summary>After it, the game has told the player that no host answers.</summary>
    private static readonly TimeSpan LongestAnswer = TimeSpan.FromSeconds(8);

    /// <summary>From the start of a game whose device has a login token.</summary>
    public static void EnterMenuWithAccount(this GameDriver game)
    {
        game.WaitForScene("Login");
        game.RunUntil(GameSingleManager.single.IsLogin, "the silent login", seconds: 20);
        game.CloseNews();
        MenuSteps.SkipHints();
        game.JumpTo("Main");
    }

    /// <summary>From the home screen or the list of rooms.</summary>
    public static void OpenRoom(this GameDriver game, string map)
    {
        if (!game.Shows("ROOM_CREATE"))
            game.Click("MENU_ROOMS");
        game.Click("ROOM_CREATE");
        game.Click(map);
        game.Click("ROOM_CREATE");
        game.Expect("ROOM_YOU");
    }

    /// <summary>From the list of rooms. The host of a loaded machine may answer too late, and then a player tries again.</summary>
    public static void JoinRoom(this GameDriver game)
    {
        const int Tries = 10;
        for (var tries = 0; tries < Tries && !game.Shows("ROOM_YOU"); tries++)
        {
            game.Click("ROOM_JOIN");
            var asked = Stopwatch.StartNew();
            while (!game.Shows("ROOM_YOU") && asked.Elapsed < LongestAnswer)
                game.Frames(1);
        }
        game.Expect("ROOM_YOU");
    }

    /// <summary>Until the battle stands still and says why, with the seconds.</summary>
    public static void ExpectWait(GameDriver game, string text)
    {
        var start = GameDriver.Local(text).Split('{')[0];
        game.RunUntil(() => game.Texts.Exists(shown => shown.StartsWith(start)), start);
    }

    public static void Befriend(TestServers servers, RemotePlayer player, params RemotePlayer[] friends)
    {
        var id = player.Ask(static _ => Kiv.Ashwyrm.Auth.UserId).Text;
        foreach (var friend in friends)
            Befriend(servers, id, friend.Ask(static _ => Kiv.Ashwyrm.Auth.UserId).Text);
    }

    public static void Befriend(TestServers servers, string id, string friendId)
    {
        Assert.True(servers.Server.Friendships.Ask(id, friendId));
        Assert.True(servers.Server.Friendships.Answer(id, friendId, accepts: true));
    }

    public static void WaitForBattle(params RemotePlayer[] players)
    {
        foreach (var player in players)
        {
            player.Do(static game =>
            {
                game.RunUntil(() => game.Scene == "Single", "the battle", seconds: 30);
                game.WaitForScene("Single");
                game.WaitForStart();
            });
        }
    }

    /// <summary>From the home screen, on a map that a player has published.</summary>
    public static void OpenWorkshopRoom(this GameDriver game, string map)
    {
        game.Click("MENU_ROOMS");
        game.Click("ROOM_CREATE");
        game.Click("ROOM_MORE_MAPS");
        game.Click(map);
        game.Click("WORKSHOP_OPEN_ROOM");
        game.Expect("ROOM_YOU");
    }

    /// <summary>The sender sends troops with the pointer, and both see that order in their own match.</summary>
    public static void ExpectOrdersToArrive(RemotePlayer sender, RemotePlayer watcher)
    {
        var order = sender.Ask(static game =>
        {
            var before = game.Commands.Count;
            game.Drag([game.OwnCapital, game.Neighbours(game.OwnCapital)[0]]);
            game.PlayUntil(() => game.Commands.Count > before, "the player's own order");
            return Json.Object().With("player", Global.playerId).With("count", game.Commands.Count);
        });
        watcher.Do(
            static (game, text) =>
            {
                var order = Json.Parse(text);
                game.PlayUntil(
                    () => game.CommandsOf(order["player"].Int).Count >= order["count"].Int,
                    "the other player's order"
                );
                Assert.False(game.IsOver);
            },
            order.ToString()
        );
    }

    /// <summary>Milliseconds of the match that this player has seen.</summary>
    public static int MatchTime(this RemotePlayer player) => player.Ask(static _ => Global.gameTime).Int;

    public static void WaitForMatchTime(this RemotePlayer player, int milliseconds) =>
        player.Do(
            static (game, time) =>
                game.PlayUntil(
                    () => Global.gameTime >= int.Parse(time) && !project.core.view.LoadingOverlay.IsShowing,
                    $"the match's time {time}",
                    seconds: 40
                ),
            $"{milliseconds}"
        );

    /// <summary>Requests fail while the line is cut, and each failure is logged.</summary>
    public static void CutLine(this RemotePlayer player, bool silently)
    {
        player.Do(static _ =>
        {
            Errors.Allow("127.0.0.1");
            Errors.Allow("[Api]");
        });
        if (silently)
            player.Line.Swallow();
        else
            player.Line.Cut();
    }

    /// <summary>The battle of the one who stays may stand for 15 of the 20 seconds, until a lost master is replaced.</summary>
    public static void PlayThroughOutage(RemotePlayer away, RemotePlayer present, bool silently)
    {
        var before = present.MatchTime();
        away.CutLine(silently);
        Thread.Sleep(Outage);
        present.WaitForMatchTime(before + 4000);
        away.Line.Mend();

        // A master who was cut off has played on alone, so only frames after the return prove it.
        away.Do(static game =>
            game.PlayUntil(() => !project.core.view.LoadingOverlay.IsShowing, "the connection", seconds: 40)
        );
        away.WaitForMatchTime(present.MatchTime() + 2000);
        ExpectOrdersToArrive(away, present);
        ExpectOrdersToArrive(present, away);
    }

    public static void GiveUp(this RemotePlayer player) => player.Click("BATTLE_MENU", "放弃确认标题", "BTN_CONFIRM");

    /// <summary>Waits for the report, and gives each side's name with its result and trophies.</summary>
    public static Json Report(this RemotePlayer player) =>
        player.Ask(static game =>
        {
            game.PlayUntil(() => game.Page.state["settlementInfo"].Exists && game.IsOver, "the report");
            var sides = Json.Object();
            foreach (var seat in game.Page.state["settlementInfo"]["playerList"])
            {
                var name = seat["user"]["name"].Text;
                game.Expect(name);
                sides[name] = Json.Object()
                    .With("result", seat["detail"]["result"])
                    .With("trophy", seat["detail"]["trophy"]);
            }
            return sides;
        });

    /// <summary>From the report of a room's battle back into the room.</summary>
    public static void FightAgain(params RemotePlayer[] players)
    {
        foreach (var player in players)
            player.Click("BATTLE_AGAIN");
        foreach (var player in players)
            player.Expect("ROOM_YOU");
    }

    /// <summary>Both are in the same room.</summary>
    public static void ExpectEachOther(RemotePlayer one, RemotePlayer other)
    {
        one.Expect(other.Name);
        other.Expect(one.Name);
    }

    public static void LeaveReport(params RemotePlayer[] players)
    {
        foreach (var player in players)
            player.Click("BATTLE_LEAVE");
        foreach (var player in players)
            player.Do(static game => game.WaitForScene("Main"));
    }
}
