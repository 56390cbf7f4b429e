/*
 * Tests what guests, masters and unknown callers can do to waiting rooms: flooding them with news,
 * coming back after being sent away, guessing passwords, or holding several seats. Nearly all of
 * it runs against a live server, where the game clients of Host, Join and Connect record what they
 * hear as lines of text, while a Stranger sends notes or frames of his own making. After a flood
 * comes a harmless last message, and only when it has arrived are the lines counted. Ids of rooms
 * and players are read from the master's client or from the notes that the server sends.
 */
namespace Hexmarch.Tests;

using System.Text;
using Hexmarch.Servers;
using Kiv.Halvex.Network;
using RoomEvent = Hexmarch.Servers.RoomEvent;

/// <summary>What a stranger can do to those who wait in a room, or look for one.</summary>
public sealed class RoomAbuseTests : AbuseTest
{
    /// <summary>Each makes the master's game seat everybody anew.</summary>
    [Fact]
    public void AGuestCannotKeepTheMastersGameBusyWithNews()
    {
        var master = Host(places: 2);
        using var stranger = Enter(master);
        // The state changes with each note, so none of the thousand can be passed over as a
        // repetition.
        for (var news = 0; news < 1000; news++)
            stranger.Send(new RoomNote(RoomAct.Ready, State: news % 2 == 0));
        stranger.Send(new RoomNote(RoomAct.Chat, Data: Value("done")));
        Until(() => master.Heard.Any(line => line.Contains("says done")));
        // The chat line above has come through, so the notes before it are done with. Of the 1000
        // between 1 and 100 may reach the master.
        Assert.InRange(master.Heard.Count(line => line.Contains("ready")), 1, 100);
    }

    /// <summary>The master's game sends the whole room for each, and what the master writes waits behind that.</summary>
    [Theory]
    [InlineData(1 << 10, 20, 60)]
    [InlineData(24 << 10, 5, 25)]
    public void GuestsOfOneAddressHaveNoMoreNewsTogether(int bytesOfRoom, int least, int most)
    {
        // Eight places hold the master and seven guests, who send 15 notes each, 105 together. A
        // room of 1 KB lets 20 to 60 of them pass and one of 24 KB only 5 to 25, so the allowance
        // shrinks as the room grows.
        var master = Host(places: 8, new('x', bytesOfRoom));
        List<Stranger> guests = [];
        for (var guest = 0; guest < 7; guest++)
        {
            var stranger = Own(NewStranger("127.0.0.2"));
            guests.Add(stranger);
            stranger.Send(new RoomNote(RoomAct.Join, master.Rooms.CurrentRoom!.identity!, "{}"u8.ToArray()));
            for (var news = 0; news < 15; news++)
                stranger.Send(new RoomNote(RoomAct.Ready, State: news % 2 == 0));
            stranger.Send(new RoomNote(RoomAct.Chat, Data: Value($"done {guest}")));
        }
        // The guests have separate links, so the last line of one says nothing about the others.
        // Each has his own.
        Until(() => Enumerable.Range(0, 7).All(guest => master.Heard.Any(line => line.Contains($"says done {guest}"))));
        Assert.InRange(master.Heard.Count(line => line.Contains("ready")), least, most);
    }

    /// <summary>Each departure is a notice on the master's screen, and guest accounts are free.</summary>
    [Fact]
    public void GuestsOfOneAddressCannotComeAndGoWithoutEnd()
    {
        const int Guests = 80;
        var master = Host(places: 3);
        // The guests come one at a time, each with a new account but from the same address, and
        // leave before the next arrives.
        for (var guest = 0; guest < Guests; guest++)
        {
            using var stranger = NewStranger("127.0.0.2");
            stranger.Send(new RoomNote(RoomAct.Join, master.Rooms.CurrentRoom!.identity!, "{}"u8.ToArray()));
            Until(() => stranger.HeardNotes(RoomEvent.JoinResponse).Any());
            var answer = stranger.HeardNotes(RoomEvent.JoinResponse).First();
            // The limit on joins is the only reason for which a guest may be refused. A full room,
            // for instance, would fail the test.
            Assert.True(answer.State || answer.Text == RoomLimits.TooManyJoins);
            stranger.Send(new RoomNote(RoomAct.Leave));
        }
        // After the guests have used up their joins, a member who is not one of them must still
        // get in. He is the 1 in the lower bound, on top of the JoinsAtOnce that the guests get in
        // any case.
        Join(master);
        Assert.InRange(master.Heard.Count(line => line.EndsWith(" joins")), RoomLimits.JoinsAtOnce + 1, Guests - 5);
    }

    /// <summary>
    /// A program can do so hundreds of times a second, and a member's game hears only so much. So it would miss the host's words.
    /// </summary>
    [Fact]
    public void WhoeverReturnsToAWaitingRoomIsNoNewsToThoseWhoDidNotMissHim()
    {
        var master = Host(places: 2);
        var guest = Join(master);
        for (var visit = 1; visit <= 3; visit++)
        {
            Cut(guest);
            Mend(guest);
            // The number makes the wait look for one more reconnection each time, as the line from
            // an earlier visit is still in the list.
            UntilHeard(guest, "reconnect True", visit);
        }
        // The chat takes the same way to the master as news of the guest's return would, so once
        // it is there, the absence of that news means something.
        guest.Rooms.SendChat("here");
        UntilHeard(master, $"{guest.Id} says here");
        Assert.DoesNotContain($"{guest.Id}'s line works", master.Heard);
    }

    /// <summary>It would be kept for each player who is away, with all others that the master sends in a minute.</summary>
    [Theory]
    [InlineData(RoomAct.ChangeRoom, 100_000, 1)]
    [InlineData(RoomAct.ChangeRoom, 0, 100_000)]
    [InlineData(RoomAct.FromMaster, 0, 100_000)]
    [InlineData(RoomAct.Start, 0, 100_000)]
    [InlineData(RoomAct.End, 0, 100_000)]
    public void WhatAMasterSaysReachesNobodyWhenItIsHuge(RoomAct act, int lettersOfId, int bytes)
    {
        using var master = Create(places: 2);
        using var guest = Enter(master);
        master.Send(new RoomNote(act, new string('x', lettersOfId), new byte[bytes]));
        // A small change follows the huge note on the same link. When the guest hears it, the huge
        // one has been dealt with, and no frame above 1000 bytes may have reached him.
        master.Send(new RoomNote(RoomAct.ChangeRoom, Data: [2]));
        Until(() => guest.HeardNotes(RoomEvent.Change).Any(note => note.Data is [2]));
        Assert.DoesNotContain(guest.Heard, frame => frame.Body.Length > 1000);
    }

    /// <summary>The server keeps that farewell with the guest's session, and one address can have thousands of them.</summary>
    [Fact]
    public void AMasterAddsNothingToTheFarewellOfWhoeverIsSentAway()
    {
        using var master = Create(places: 2);
        using var guest = Enter(master);
        Until(() => master.HeardNotes(RoomEvent.Join).Any());
        // The master knows the guest only by the id in the Join note, and has to name that id to
        // send him away.
        var id = master.HeardNotes(RoomEvent.Join).First().ClientId;
        master.Send(new RoomNote(RoomAct.Kick, id, new byte[RoomLimits.Member]));
        Until(() => guest.HeardNotes(RoomEvent.Exit).Any());
        var farewell = guest.HeardNotes(RoomEvent.Exit).First();
        // The act and the id arrive as they were sent, but the data that the master attached is
        // gone.
        Assert.Equal((RoomAct.Kick, id, 0), (farewell.Act, farewell.ClientId, farewell.Size));
    }

    [Fact]
    public void WhoeverIsSentAwayFromARoomKeepsNoFriendOut()
    {
        const string Abroad = "127.0.0.2";
        var master = Host(places: 2);
        var (stranger, neighbour) = (NewPlayer(), NewPlayer());

        Assert.Equal("admitted", Join(stranger, Abroad));
        SendAway(stranger);
        // Three cases are shut out: the same player at the same address, the same player at
        // another one, and a new player at the old address.
        Assert.Equal("sent_away", Join(stranger, Abroad));
        Assert.Equal("sent_away", Join(stranger, "127.0.0.3"));
        Assert.Equal("sent_away", Join(NewPlayer(), Abroad));

        // The master's own address stays open.
        Assert.Equal("admitted", Join(neighbour, Home));
        SendAway(neighbour);
        // At the master's address only the player himself is shut out, and a new one from there is
        // admitted.
        Assert.Equal("sent_away", Join(neighbour, Home));
        var friend = NewPlayer();
        Assert.Equal("admitted", Join(friend, Home));

        void SendAway(string id)
        {
            master.Rooms.Kick(id);
            // The room has one place besides the master's, so the next visitor can be admitted
            // only after this one has left.
            UntilHeard(master, $"{id} leaves");
        }

        // Whoever is sent away has no link any more, which must not hide the address.
        string Join(string id, string address)
        {
            using var visitor = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, id), address);
            visitor.Send(new RoomNote(RoomAct.Join, master.Rooms.CurrentRoom!.identity!, "{}"u8.ToArray()));
            Until(() => visitor.HeardNotes(RoomEvent.JoinResponse).Any());
            var answer = visitor.HeardNotes(RoomEvent.JoinResponse).First();
            // A refusal gives its reason back as the result. After an admission the master must
            // have heard of it first, or a following Kick could come before his game knows the
            // player.
            if (!answer.State)
                return answer.Text;
            UntilHeard(master, $"{id} joins");
            return "admitted";
        }
    }

    [Fact]
    public void WhoeverWasSentAwayByMistakeMayComeBackAfterAMinute()
    {
        var time = new JumpingTime();
        var room = new Room("", time) { Places = 2, Data = [] };
        var player = new CentreSession { PlayerId = "100000" };
        // Admit gives the player's seat, and KeepOut takes that seat to remember whom to refuse.
        // At 30 seconds he is still kept out, at 61 no longer.
        room.KeepOut(room.Admit(player, []));
        time.Ahead = TimeSpan.FromSeconds(30);
        Assert.True(room.KeepsOut(player));
        time.Ahead = TimeSpan.FromSeconds(61);
        Assert.False(room.KeepsOut(player));
    }

    /// <summary>The list once told the password to everybody, and only the joiner's own game asked for it.</summary>
    [Fact]
    public void WhoeverDoesNotKnowARoomsPasswordNeitherReadsItNorGetsASeat()
    {
        const string Password = "448658";
        // The password stands at index 11 of the record, after "r" and ten empty fields.
        var record = Pack.Write(["r", .. new object?[10], Password, false, "normal"]);
        var master = Connect();
        master.Rooms.CreateRoom(record, 2, "1");
        UntilHeard(master, "admitted");
        // No reader must fall over what anybody may list.
        var other = Connect();
        other.Rooms.CreateRoom([0x9C, .. Enumerable.Repeat((byte)0x91, 60_000)], 2, "1");
        UntilHeard(other, "admitted");

        using var stranger = NewStranger("127.0.0.2");
        stranger.Send(new RoomNote(RoomAct.Find));
        Until(() => stranger.HeardNotes(RoomEvent.Discovery).Any());
        // Both rooms are listed, so the odd data of the second does not keep the first from being
        // read.
        Assert.Equal(2, Pack.Read(stranger.HeardNotes(RoomEvent.Discovery).First().Data!).List(0).Count);
        stranger.Send(new RoomNote(RoomAct.Join, master.Rooms.CurrentRoom!.identity!, "{}"u8.ToArray()));
        for (var guess = 100_000; guess < 100_015; guess++)
            Join(stranger, $"{guess}");
        // One join without a password and 15 guesses make 16 answers. The guesses run from 100000
        // to 100014 and never hit the password.
        Until(() => Answers(stranger).Count == 16);
        // Distinct keeps the order in which the answers came: first the guesses are wrong, then
        // there are too many. "admitted" must not be among them.
        Assert.Equal(["wrong_password", "too_many_passwords"], Answers(stranger).Distinct());
        // The bytes of each frame are searched, the list of rooms included, so the password would
        // be found wherever it was put.
        Assert.DoesNotContain(stranger.Heard, frame => frame.Body.AsSpan().IndexOf(Password.GetBytes()) >= 0);

        // An honest player may mistype it.
        var friend = Connect();
        ListRooms(friend);
        // The friend gets one wrong try and then the right one. The stranger's many guesses must
        // not count against him.
        foreach (var typed in (string[])["448685", Password])
        {
            friend.Rooms.Password = typed;
            friend.Rooms.Join(master.Rooms.CurrentRoom!.identity!, "1");
            UntilHeard(friend, typed == Password ? "admitted" : "refused: wrong_password");
        }
        // Once admitted, the friend does receive the whole record, password included.
        Assert.Equal(record, friend.Rooms.CurrentRoom!.data);
        UntilHeard(master, $"{friend.Id} joins");
        Assert.Single(master.Heard, line => line.EndsWith(" joins"));
        Assert.Equal(friend.Rooms.LocalClient.data, Assert.Single(master.Rooms.GetAllClient()).data);

        // Sends a join of the locked kind as a frame of its own, with the password packed next to
        // the player's data.
        void Join(Stranger joiner, string password) =>
            joiner.Send(
                new Frame(
                    Service.Rooms.Frame(RoomEvent.Join, []).Code,
                    Pack.Write([
                        "",
                        Pack.Write([
                            Pack.Write(["{}"u8.ToArray(), password]),
                            false,
                            master.Rooms.CurrentRoom!.identity,
                            (int)JoinSubType.Locked,
                        ]),
                    ])
                )
            );

        // Turns each answer into one word, "admitted" or the reason for the refusal, so that the
        // test can compare them in order.
        static List<string> Answers(Stranger joiner) =>
            [.. joiner.HeardNotes(RoomEvent.JoinResponse).Select(answer => answer.State ? "admitted" : answer.Text)];
    }

    /// <summary>The master could send away only one of the player's seats.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void APlayerHasOneSeatHoweverManyConnections(bool takesFormerSessionUp)
    {
        var master = Host(places: 4);
        var friend = Connect();
        var id = NewPlayer();
        var former = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, id));
        Join(former);
        UntilHeard(master, $"{id} joins");
        master.Rooms.StartRoom();
        // The player must have heard the start before his link is closed, so that he goes missing
        // from a running match and his seat waits for him.
        Until(() => former.HeardNotes(RoomEvent.Control).Any());
        former.Dispose();
        UntilHeard(master, $"{id}'s line is broken");

        using var second = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, id));
        Until(() => second.Heard.Any(frame => frame.Code == (int)VorlanType.Auth));
        // In one case the player has only the new connection. In the other he also takes his
        // former session up, and so has two at once.
        using var again = takesFormerSessionUp ? Stranger.Again(Port, former.Session!) : null;
        // Without a former session "again" is null and this is true at once. Otherwise it waits
        // until the session has been given.
        Until(() => again is not { Session: null });
        master.Rooms.EndRoom();
        Until(() => !ListRooms(friend)[0].running);
        Join(second);
        // Either a refusal or an answer to the join will do, as what matters is the number of
        // seats below.
        Until(() => second.Heard.Any(IsAnswer));
        // The two are the master and the player. A second seat for the same player would make
        // three.
        Assert.Equal(2, ListRooms(friend)[0].clients);

        static bool IsAnswer(Frame frame) =>
            frame.Code == (int)VorlanType.AuthError
            || frame.Code == Service.Rooms.Frame(RoomEvent.JoinResponse, []).Code;

        void Join(Stranger stranger) =>
            stranger.Send(new RoomNote(RoomAct.Join, master.Rooms.CurrentRoom!.identity!, "{}"u8.ToArray()));
    }

    [Fact]
    public void WhoeverDoesNotSayWhoTheyAreIsNotKeptInMind()
    {
        var peer = Connect();
        using var stranger = new Stranger(Port, token: "");
        // Both rooms are asked for before the stranger says who he is. After he has done so, only
        // the one of 1000 bytes comes into being, so the request of 60,000 was not kept.
        foreach (var size in (int[])[1000, 60_000])
        {
            var room = Pack.Write([2, "1", new byte[size], Array.Empty<byte>()]);
            stranger.Send(new RoomNote(RoomAct.Create, Data: room));
        }
        stranger.Authenticate(Server.Tokens.Issue(TokenKind.Centre, NewPlayer()));
        Until(() => stranger.HeardNotes(RoomEvent.Create).Any());
        Assert.Equal([1000], ListRooms(peer).Select(room => room.data!.Length));
    }

    [Fact]
    public void TheListOfRoomsIsMadeOnceForAllWhoAsk()
    {
        Sockets = Sockets with { RoomListAge = TimeSpan.FromHours(1) };
        var peer = Connect();
        // This first question makes the list while there is no room. For the next hour the same
        // list is given out, so the room hosted afterwards does not show.
        Assert.Empty(ListRooms(peer));
        Host(places: 2);
        Assert.Empty(ListRooms(peer));
    }
}
