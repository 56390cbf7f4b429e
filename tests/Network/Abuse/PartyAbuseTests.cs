/*
 * Tests what members of a party can do to each other through the game server's packets: calling it
 * to the queue, leaving it, and coming back after being sent away. A player connects to the lobby,
 * founds a party there and gets its name, then connects to the team channel with that name as
 * token; only then does Server.Presence show him in it. Questions carry a number that comes back
 * in field 1 of the answer, and the helpers at the end wait for it. The last test works on Teams
 * directly, with a clock it can move.
 */
namespace Hexmarch.Tests;

using Hexmarch.Servers;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>What a stranger can do to a party that has let him in.</summary>
public sealed class PartyAbuseTests : AbuseTest
{
    /// <summary>The number of the latest one. <see cref="Stranger.Ask"/> uses 1.</summary>
    private int _questions = 1;

    /// <summary>Each call puts all members into the queue, whatever they do.</summary>
    [Fact]
    public void ACaptainCallsThePartyToTheQueueOnlySoOften()
    {
        // The test picks these numbers itself, and AnswersTo uses them to tell the answer about
        // the new party from those to the calls.
        const int Found = 2,
            Call = 3;
        byte[] lobby = [(byte)GameChannel.Lobby],
            team = [(byte)GameChannel.Team];
        using var captain = LogInAtGameServer();
        captain.SendPackets([
            [DataType.Connect, 0, lobby, ""],
            [DataType.Event, Found, lobby, new object?[] { SceneEvent.TeamCreate, 3 }],
        ]);
        // The name of the party is in this answer, and the next packet needs it as its token.
        Until(() => AnswersTo(Found).Count == 1);
        captain.SendPackets([
            [DataType.Connect, 0, team, $"/?token={AnswersTo(Found)[0].List(3).Text(0)}"],
        ]);
        object?[] call = [DataType.Event, Call, team, new object?[] { TeamEvent.JoinLobby, "ranked" }];
        // The 50 calls share one number, so 50 answers with that number show that each has been
        // dealt with. The first field of an answer tells whether the call was accepted, which may
        // happen one to ten times.
        captain.SendPackets([.. Enumerable.Repeat(call, 50)]);
        Until(() => AnswersTo(Call).Count == 50);
        Assert.InRange(AnswersTo(Call).Count(answer => answer.List(3).Flag(0)), 1, 10);

        List<Fields> AnswersTo(int question) => [.. captain.HeardPackets.Where(packet => packet.Number(1) == question)];
    }

    /// <summary>Each visit ends the party's search, and its captain cannot send away who is in another party by then.</summary>
    [Fact]
    public void WhoeverLeavesAPartyForAnotherNeedsANewInvitation()
    {
        var (anna, ben) = (NewPlayer(), NewPlayer());
        Befriend(anna, ben);
        using var captain = EnterLobby(anna);
        using var guest = EnterLobby(ben);
        var party = FoundParty(captain, anna);
        Assert.True(AsksIntoParty(captain, ben));
        EnterParty(guest, ben, party);

        // Ben is in one party at a time, so founding his own takes him out of Anna's. His
        // invitation has been used by then and must not let him in again.
        var other = FoundParty(guest, ben);
        ExpectNoWayInto(party, guest);
        // The failed attempt must not cost him his place in his own party either.
        Assert.Equal(other, Server.Presence.PartyOf(ben)!.Name);
    }

    /// <summary>One person with three accounts could else be in the party all the time, and it could never search.</summary>
    [Fact]
    public void WhoeverIsSentAwayFromAPartyDoesNotComeBackAsSomebodyElse()
    {
        const string Abroad = "127.0.0.2";
        var (anna, eve, eva, ewa) = (NewPlayer(), NewPlayer(), NewPlayer(), NewPlayer());
        // Anna is a friend of Eve only. Eva and Ewa can therefore be invited by Eve, or by each
        // other, but not on the strength of a friendship with the captain.
        foreach (var (one, other) in new[] { (anna, eve), (eve, eva), (eve, ewa), (eva, ewa) })
            Befriend(one, other);
        using var captain = EnterLobby(anna);
        using var first = EnterLobby(eve, Abroad);
        using var second = EnterLobby(eva, Abroad);
        using var third = EnterLobby(ewa, Abroad);
        var party = FoundParty(captain, anna);
        Assert.True(AsksIntoParty(captain, eve));
        EnterParty(first, eve, party);
        Assert.True(AsksIntoParty(first, eva));
        // Ewa is invited before Eve is sent away but does not enter yet. This leaves an open
        // invitation that must be worth nothing afterwards.
        Assert.True(AsksIntoParty(first, ewa));
        EnterParty(second, eva, party);

        SendAway(eve);
        ExpectNoWayInto(party, third);
        // Eva is still a member and a friend of both, yet she can bring back neither the one sent
        // away nor another account from the same address.
        Assert.False(AsksIntoParty(second, ewa));
        Assert.False(AsksIntoParty(second, eve));
        SendAway(eva);
        // The captain's own invitation does work, so being sent away is not final.
        Assert.True(AsksIntoParty(captain, eve));
        EnterParty(first, eve, party);

        void SendAway(string player)
        {
            // Nobody reads the answer, so the number is 0. What counts is that Presence no longer
            // shows the player in a party.
            captain.SendPackets([
                [DataType.Event, 0, PathOf(GameChannel.Team), new object?[] { TeamEvent.KickPlayer, player }],
            ]);
            Until(() => Server.Presence.PartyOf(player) is null);
        }
    }

    /// <summary>A program can leave thousands at the same moment, and all clients of the game server wait while they end.</summary>
    [Fact]
    public async Task PartiesThatEndTogetherDoNotEachWaitForTheDatabase()
    {
        var time = new JumpingTime();
        Time = time;
        var teams = new Teams(_ => null, Server);
        var players = Enumerable.Range(0, 3).Select(_ => new GameSession { AccountId = NewPlayer() }).ToList();
        var topics = players.ConvertAll(player =>
        {
            var name = teams.Found(player, places: 2);
            // Connect returns an action, and the player enters the party only by calling it.
            teams.Connect(player, name)();
            Server.ChatLog.Add(ChatLog.PartyTopic(name), player.PlayerId, "hello");
            teams.Forget(player);
            return ChatLog.PartyTopic(name);
        });
        // Two minutes later the forgotten players count as absent, so RemoveAbsent has three
        // parties to end.
        time.Ahead = TimeSpan.FromMinutes(2);
        // The transaction holds the database while RemoveAbsent runs on another thread. The
        // parties must vanish from Presence all the same; if each waited for the database first,
        // the wait inside would fail. The task is returned and not awaited here, since its work on
        // the chat log may need the transaction to end.
        var ending = Server.Database.Transaction(() =>
        {
            var ending = Task.Run(teams.RemoveAbsent);
            Until(() => players.TrueForAll(player => Server.Presence.PartyOf(player.PlayerId) is null));
            return ending;
        });
        await ending;
        Assert.All(topics, topic => Assert.Empty(Server.ChatLog.Read(topic)));
    }

    private Stranger EnterLobby(string player, string address = Home)
    {
        var stranger = LogInAtGameServer(player, address);
        stranger.SendPackets([
            [DataType.Connect, 0, PathOf(GameChannel.Lobby), ""],
        ]);
        Until(() => Server.Presence.IsOnline(player));
        return stranger;
    }

    private string FoundParty(Stranger founder, string player)
    {
        // Founding only yields a name. The founder has to enter with it like anybody else.
        var name = Ask(founder, GameChannel.Lobby, SceneEvent.TeamCreate, 3).List(3).Text(0);
        EnterParty(founder, player, name);
        return name;
    }

    private bool AsksIntoParty(Stranger member, string friend) =>
        Ask(member, GameChannel.Team, TeamEvent.InvitePlayer, friend).List(3).Flag(0);

    private void EnterParty(Stranger player, string playerId, string name)
    {
        GoToParty(player, name);
        Until(() => Server.Presence.PartyOf(playerId)?.Name == name);
    }

    /// <summary>
    /// Any error the player has ever heard ends this wait, so it is meant for one who has heard
    /// none before.
    /// </summary>
    private void ExpectNoWayInto(string party, Stranger player)
    {
        GoToParty(player, party);
        Until(() => player.HeardPackets.Any(packet => packet.Kind<DataType>(0) == DataType.Error));
    }

    private static void GoToParty(Stranger player, string name) =>
        player.SendPackets([
            [DataType.Connect, 0, PathOf(GameChannel.Team), $"/?token={name}"],
        ]);

    private Fields Ask(Stranger player, GameChannel channel, params object?[] request)
    {
        // The number goes up before each question, whoever asks, so within a test no answer can be
        // taken for that to another question.
        var number = ++_questions;
        player.SendPackets([
            [DataType.Event, number, PathOf(channel), request],
        ]);
        Until(() => player.HeardPackets.Any(packet => packet.Number(1) == number));
        return player.HeardPackets.Last(packet => packet.Number(1) == number);
    }
}
