/*
 * Runs the server program as a second process, with an operator's command, on the address and data
 * folder of the server that the test has running. Order starts it, answers its question and hands
 * back exit code and output. The tests then look through the running server's own objects, and
 * through the game's client calls, at what the command has changed. Exit code 0 stands for a
 * command carried out, and 1 for one that was declined or had nothing it could act on.
 */
namespace Hexmarch.Tests;

using System.Diagnostics;
using Hexmarch.Backend;
using Hexmarch.Servers;
using Kiv;
using Kiv.Ashwyrm;
using Kiv.Halvex.Logic;

/// <summary><c>./serve --remove NUMBER</c> and the like, while the servers run.</summary>
public sealed class OperatorTests : BackendTest
{
    private const string OpenChat = "global:public";

    [Fact]
    public void ARemovedPlayerIsNowhereToBeSeenAndNoLongerThere()
    {
        Manager.settings.authToken = Server.ManagerToken;
        var ann = LogIn("ann");
        // Eve logs in after Ann, so the Map calls below are hers. That is why the last of them is
        // refused once she is removed.
        var eve = LogIn("eve");
        var map = Fetch(done => Map.CustomCreate("Spam", "", "battle", "stage", J("{}"), null, "1", done))[
            "map_no"
        ].Text;
        Server.Maps.Receive(map, [1]);
        Change(done => Map.CustomConfirm(map, done));
        Change(done => Map.CustomLike("101", "do", done));
        Change(done => Map.Event("challenge", "1", "battle_success", J("{'value':1}"), done));
        var report = J($"{{'playerList':[{{'user':{{'id':'{eve}','name':'Eve'}}}}]}}");
        Change(done => Map.SaveCustomRecord("101", "room", "end", report, done));
        // A program can report anything, which must not save its player.
        Change(done => Map.SaveCustomRecord("102", "room", "end", J("{'playerList':['Eve']}"), done));
        Server.ChatLog.Add(OpenChat, eve, "spam");
        Server.Friendships.Ask(eve, ann);
        // This connection stays open during the removal, so that the test can see it closed at the
        // end.
        using var client = new Stranger(Server.EndPoint.Port, Server.Tokens.Issue(TokenKind.Centre, eve));
        client.Send(Service.Chat.Frame(ChatEvent.Publish, Pack.Write([OpenChat, "more spam"])));
        // Waits until the published message is in the log beside the one added directly, so that
        // the removal has both to delete.
        Host.Run(() => { }, () => Server.ChatLog.Read(OpenChat).Count == 2);

        Assert.Equal(1, Order("--remove", "1", "y").ExitCode);
        // Whoever has mistyped the id reads a name that is not the one.
        Assert.Equal(1, Order("--remove", eve, "n").ExitCode);
        // The declined removal has left both messages alone.
        Assert.Equal(2, Server.ChatLog.Read(OpenChat).Count);
        Assert.Equal(0, Order("--remove", eve, "y").ExitCode);
        // The match that she was in has ended.
        Assert.True(Result<bool>(done => Manager.TrophyEnd("r", 1, "101", [new(eve, 2, 0, true)], done)));

        // The maps are looked at as Ann, since Eve has no account left to look with.
        var viewer = Server.Accounts.Find(ann)!;
        Assert.DoesNotContain(Server.Maps.List(new(viewer)), listed => listed["map_no"].Text == map);
        // Eve's like was the only one, so the count falls from 1 to 0 and does not keep what a
        // removed player gave.
        Assert.Equal(0, Server.Maps.ToRecord(Server.Maps.Published("101"), viewer)["like_number"].Int);
        Assert.Empty(Server.Maps.Reports(Server.Maps.Published("101")));
        Assert.Empty(Server.Leaderboards.Ranking("challenge-1", start: 0, limit: 100));
        Assert.Empty(Server.Leaderboards.Ranking(Leaderboards.TrophyTotal, start: 0, limit: 100));
        Assert.Empty(Server.ChatLog.Read(OpenChat));
        Assert.Empty(Server.Friendships.Applicants(ann));
        Assert.Equal("AUTH_ERROR", Refused(done => Map.CustomLike("101", "do", done)));
        Host.Run(() => { }, () => client.IsClosed);
        // The same device begins anew, and gets nobody's id.
        Assert.NotEqual(eve, LogIn("eve"));
    }

    [Fact]
    public void OneMapCanGoWithoutItsAuthor()
    {
        var eve = LogIn("eve");
        var map = Fetch(done => Map.CustomCreate("Spam", "", "battle", "stage", J("{}"), null, "1", done))["map_no"];
        // The game's own would be back at the next start.
        Assert.Equal(1, Order("--remove", "101", "y").ExitCode);
        // The output quotes the title of the map, so whoever answers can tell which one the number
        // means.
        Assert.Contains("\"Spam\"", Order("--remove", map.Text, "y").Output);
        Assert.Null(Server.Maps.Find(map.Text));
        Assert.Equal(eve, LogIn("eve"));
    }

    [Fact]
    public void ASeasonBeginsOnceHoweverItIsWritten()
    {
        LogIn("ann");
        Change(done => Map.Event("challenge", "1", "battle_success", J("{'value':1}"), done));
        Assert.Equal(1, Order("--season", "spring", "n").ExitCode);
        Assert.Single(Board("challenge-1"));
        Assert.Equal(0, Order("--season", "spring", "y").ExitCode);
        // The name differs from the season already begun only in its capital, so it is refused
        // even with a yes. The old entry therefore stays on the board of the last season, and the
        // current board stays empty.
        Assert.Equal(1, Order("--season", "Spring", "y").ExitCode);
        Assert.Empty(Board("challenge-1"));
        Assert.Single(Board(Leaderboards.LastSeasonPrefix + "challenge-1"));

        List<Leaderboards.Entry> Board(string name) => Server.Leaderboards.Ranking(name, start: 0, limit: 10);
    }

    [Fact]
    public void WhoeverHasLostTheCodeIsLetInWithANewOne()
    {
        var ada = LogIn("ada");
        var ben = LogIn("ben");
        foreach (var player in (string[])[ada, ben])
            Server.Accounts.SetPreference(Server.Accounts.Find(player)!, "nickName", "Ada");
        // Two players have this nickname, so it does not tell who is meant and nobody is let in.
        Assert.Equal(1, Order("--let-in", "Ada", "y").ExitCode);
        Assert.Equal(1, Order("--let-in", "Hexmarch", "y").ExitCode);
        // With Ben renamed one Ada is left, and the lower-case name below finds her.
        Server.Accounts.SetPreference(Server.Accounts.Find(ben)!, "nickName", "Ben");

        var (_, output) = Order("--let-in", "ada", "y");

        Assert.Contains(ada, output);
        // The code stands in a sentence, hence the split at full stops too. With its two hyphens a
        // code has 14 characters, so it passes the length test, and Single fails if the output
        // holds no code or several.
        var code = output.Split([' ', '\n', '.']).Single(word => word.Length > 12 && PlayerCode.IsCode(word));
        Assert.Equal(ada, LogInWith(code));
        Assert.Equal("CODE_ERROR", Login((success, fail) => Ashwyrm.Code("ada", success, fail)).Error);
    }

    /// <summary>
    /// The answer is written before the question is read and waits in the pipe until the program
    /// asks.
    /// </summary>
    private (int ExitCode, string Output) Order(string command, string argument, string answer)
    {
        string[] arguments = ["--listen", $"{Server.EndPoint}", "--data", Folder.At("servers"), command, argument];
        var start = new ProcessStartInfo(Path.Combine(AppContext.BaseDirectory, "Hexmarch.Servers"), arguments)
        {
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
        };
        using var program = Process.Start(start)!;
        program.StandardInput.WriteLine(answer);
        // Output is read to its end before the wait. The other way round, a program that fills the
        // pipe would block on writing while the test waits for its exit.
        var output = program.StandardOutput.ReadToEnd();
        program.WaitForExit();
        return (program.ExitCode, output);
    }
}
