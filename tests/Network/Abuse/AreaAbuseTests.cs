/*
 * Checks that areas stay cheap and open when a client sends huge, numerous or many small requests.
 * Some tests go through a running server, with one visitor sending and another listening; others
 * call SyncAreas or SyncedObject directly to count traffic or memory. The last test uses the game
 * server's area channel, where visitors store values at numbered places and load them again.
 */
namespace Hexmarch.Tests;

using Hexmarch.Servers;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>What a stranger can do to an area and to what others have put there.</summary>
public sealed class AreaAbuseTests : AbuseTest
{
    /// <summary>
    /// The areas are added before a test body runs, because its visitors enter one right away.
    /// </summary>
    public AreaAbuseTests() => Server.AddAreas();

    /// <summary>Each message to an area is a write for everybody there, so many objects come in one.</summary>
    [Fact]
    public void AnAreaKeepsNoHugeObjectAndTellsOfManyAtOnce()
    {
        using var stranger = Visitor();
        using var player = Visitor();
        // The huge object goes first on the same connection. When the 200 small ones have arrived,
        // it would have shown up as well had it been passed on.
        Create(count: 1, size: 100_000);
        Create(count: 200, size: 10);
        Until(() => Objects().Length > 0);
        // One frame must carry the 200 objects together; a frame for each would already fail at
        // Assert.Single.
        Assert.Equal(200, Pack.Read(Assert.Single(Objects()).Body).Count);

        void Create(int count, int size)
        {
            object?[] request =
            [
                1,
                new byte[size],
                0,
                Array.Empty<object>(),
                Array.Empty<object>(),
                Array.Empty<object>(),
            ];
            stranger.Send(
                Service.ObjectSync.Frame(SyncEvent.Instance, Pack.Write([.. Enumerable.Repeat(request, count)]))
            );
        }

        Stranger Visitor()
        {
            var visitor = NewStranger();
            visitor.Send(Service.ObjectSync.Frame(SyncEvent.Switch, Pack.Write(["home"])));
            // Waiting for the answer makes sure that the visitor is in the area before anything is
            // created there.
            Until(() => visitor.Heard.Any(frame => IsOf(frame, SyncEvent.Switch)));
            return visitor;
        }

        Frame[] Objects() => [.. player.Heard.Where(frame => IsOf(frame, SyncEvent.Instance))];

        // An empty frame is built to get the code for an event, so the test need not know how
        // service and event are combined.
        static bool IsOf(Frame frame, SyncEvent what) => frame.Code == Service.ObjectSync.Frame(what, []).Code;
    }

    /// <summary>Each departure is a write for everybody who stays, and one program can have thousands of players who end together.</summary>
    [Fact]
    public void AnAreaHearsOnceOfAllWhoLeaveTogether()
    {
        var areas = new SyncAreas();
        List<CentreSession> players = [.. Enumerable.Range(0, 10).Select(number => PlayerAt("theirs", number))];
        foreach (var player in players)
            areas.Receive(player, (int)SyncEvent.Switch, Pack.Write(["home"]));
        // The owner "0" is the id of the first player, whose object goes when that player leaves.
        // The one without an owner stays and needs a new agent.
        var (own, shared) = (ObjectOf("0"), ObjectOf(""));
        areas.Receive(players[0], (int)SyncEvent.Instance, Pack.Write([own, shared]));

        // Of the players 0 to 9 the first eight leave, so 8 and 9 remain, and 8 is the one whose
        // traffic is measured.
        var heir = players[^2];
        var before = (heir.Sent, players[0].Sent);
        areas.Forget([.. players.SkipLast(2)]);
        // Those who are leaving together must not be told of one another's departure.
        Assert.Equal(before.Item2, players[0].Sent);
        // One frame for what is destroyed, and two that name the new agent of the rest.
        Assert.InRange(heir.Sent - before.Item1, 20, 60);

        static object?[] ObjectOf(string owner)
        {
            object[] none = [];
            return [1, Array.Empty<byte>(), 0, none, none, none, owner];
        }
    }

    /// <summary>Half a megabyte of small numbers could fill the servers' memory.</summary>
    [Fact]
    public void AnObjectOfAnAreaTakesLittleMoreMemoryThanItsBytes()
    {
        const int Objects = 2000;
        var numbers = Enumerable.Repeat(0, 1900).ToArray();
        var request = Pack.Write([1, Array.Empty<byte>(), 0, numbers, Array.Empty<int>(), Array.Empty<int>()]);
        var before = GC.GetTotalMemory(forceFullCollection: true);
        var objects = Enumerable.Range(1, Objects).Select(id => new SyncedObject(id, "ann", request)).ToList();
        // The limit is 100 MiB for 2000 objects, about 52 KB each. With 64-bit references, 1900
        // boxed numbers would take some 32 bytes apiece, nearly 61 KB, and fail. The lower bound
        // is open because the collector may free older memory in between.
        Assert.InRange(GC.GetTotalMemory(forceFullCollection: true) - before, long.MinValue, 100 << 20);
        // Without this the list could be collected before the second measurement, which would then
        // show too little.
        GC.KeepAlive(objects);
    }

    /// <summary>One frame with a thousand entries of a few bytes kept all matches waiting for 0.2 s.</summary>
    [Fact]
    public void AnEntryThatLeavesTheInfoOfAnObjectAsItIsDoesNotReadAllOfIt()
    {
        object?[] none = [];
        object?[] info = [Enumerable.Repeat(none, 1900).ToArray(), 1];
        var known = new SyncedObject(1, "ann", Pack.Write([1, Array.Empty<byte>(), 0, none, info, none]));
        // A null leaves the value at its position alone, so this entry changes just the second
        // value of the info, from 1 to 2.
        var entry = Pack.Write([1, QueueType.Info, 0, new object?[] { null, null, new object?[] { null, 2 } }]);
        // The first call makes the change and stays outside the measurement. The second finds the
        // 2 in place, and that is the case to be measured.
        known.Take(entry);
        var before = GC.GetAllocatedBytesForCurrentThread();
        known.Take(entry);
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 1, 20_000);
        info[1] = 2;
        // The long first list must have survived both entries byte for byte, with the second value
        // now 2.
        Assert.Equal(Pack.Write(info), ((RawValue)known.Describe(localId: 0)[4]!).Bytes);
    }

    /// <summary>The places of areas are kept until the server restarts, and there are a thousand.</summary>
    [Fact]
    public void WhoeverFillsAllPlacesKeepsNobodyOutOfThem()
    {
        const int EachStranger = 150;
        // The player stores 151 values, one more than a single stranger. The seven strangers share
        // another address and bring 1050 together, more than the places there are.
        using var player = Visitor();
        Store(player, place: 0);
        // More than any of the strangers.
        for (var other = 0; other < EachStranger; other++)
            Store(player, 10_000 + other);
        for (var guest = 1; guest <= 7; guest++)
        {
            using var stranger = Visitor("127.0.0.2");
            // Guests count from 1, so their places run from 150 to 1199 and do not touch 0 and 1,
            // which are checked at the end.
            for (var place = 0; place < EachStranger; place++)
                Store(stranger, guest * EachStranger + place);
            // Nothing is stored at -1, so the answer is empty. Waiting for it also shows that the
            // server has got through the edits sent before.
            Assert.Empty(Load(stranger, place: -1));
        }
        Store(player, place: 1);

        Assert.Equal([1], Load(player, place: 0));
        Assert.Equal([1], Load(player, place: 1));

        Stranger Visitor(string address = Home)
        {
            var visitor = LogInAtGameServer(address: address);
            visitor.SendPackets([
                [DataType.Connect, 0, Area, ""],
                [DataType.Event, 0, Area, new object?[] { AreaEvent.Join, "home" }],
            ]);
            return visitor;
        }

        static void Store(Stranger visitor, int place) =>
            visitor.SendPackets([
                [DataType.Event, 0, Area, new object?[] { AreaEvent.Edit, Place(place), new byte[] { 1 } }],
            ]);

        byte[] Load(Stranger visitor, int place)
        {
            const int Question = 2;
            // Earlier answers carry the same question number, so they are cleared away before a
            // new question is sent.
            visitor.Heard.Clear();
            visitor.SendPackets([
                [DataType.Event, Question, Area, new object?[] { AreaEvent.Load, Place(place) }],
            ]);
            Fields[] answers = [];
            // Edits are sent with 0 in this position, so the number picks out the answer to the
            // question.
            Until(() => (answers = [.. visitor.HeardPackets.Where(packet => packet.Number(1) == Question)]).Length > 0);
            return answers[0].List(3).Bytes(0);
        }

        static byte[] Place(int number) => BitConverter.GetBytes(number);
    }

    private static byte[] Area => [(byte)GameChannel.Area];
}
