namespace Hexmarch.Tests;

using Hexmarch.Servers;
using Kiv.Halvex.Network;
using MessagePack;

/// <summary>What a stranger's program can do to a room of the centre, and to those who have none.</summary>
public sealed class AbuseTests : ServerTest
{
    [Fact]
    public void AFloodOfChatReachesNobodyAndCostsNobodyTheEndOfTheMatch()
    {
        var master = Host(places: 3);
        var member = Join(master);
        using var stranger = Enter(master);
        master.Rooms.StartRoom();
        UntilHeard(member, "start");

        stranger.Send(new RoomNote(RoomAct.Chat, Data: Value(new string('x', 500_000))));
        Cut(member);
        for (var line = 0; line < 5000; line++)
            stranger.Send(new RoomNote(RoomAct.Chat, Data: Value($"line {line}")));
        // Everything before it has been served by then.
        stranger.Send(new RoomNote(RoomAct.FromMember, Data: Value("that is all")));
        Until(() => master.Heard.Any(line => line.Contains("that is all")));
        Assert.InRange(master.Heard.Count(line => line.Contains("says")), 1, 1000);
        Assert.DoesNotContain(master.Heard, line => line.Contains("xxx"));

        master.Rooms.EndRoom();
        ListRooms(master);
        Mend(member);
        Until(() => !member.Rooms.IsRunning());
    }

    [Fact]
    public void WhoeverDoesNotSayWhoTheyAreIsNotKeptInMind()
    {
        var peer = Connect();
        using var stranger = new Stranger(Port, token: "");
        foreach (var size in (int[])[1000, 60_000])
        {
            var room = Pack.Write([2, "1", new byte[size], Array.Empty<byte>()]);
            stranger.Send(new RoomNote(RoomAct.Create, Data: room));
        }
        stranger.Authenticate(Server.Tokens.Issue(TokenKind.Centre, NewPlayer()));
        Until(() => ListRooms(peer).Count > 0);
        Assert.Equal([1000], ListRooms(peer).Select(room => room.data!.Length));
    }

    [Fact]
    public void WhoeverSendsTooMuchIsReadSlowlyAndTheOthersAreNot()
    {
        const int Flood = 20_000;
        Sockets = Sockets with { BytesPerSecond = 200 << 10 };
        var peer = Connect();
        using var stranger = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, NewPlayer()));
        for (var ping = 0; ping < Flood; ping++)
            stranger.Send(new Frame((int)VorlanType.Ping, []));

        for (var round = 0; round < 10; round++)
            ListRooms(peer);
        Assert.InRange(stranger.Heard.Count, 1, Flood / 2);
    }

    private static byte[] Value(string text) => MessagePackSerializer.Serialize(text);

    private Stranger Enter(Peer master)
    {
        var id = NewPlayer();
        var stranger = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, id));
        stranger.Send(new RoomNote(RoomAct.Join, master.Rooms.CurrentRoom!.identity!, "{}"u8.ToArray()));
        UntilHeard(master, $"{id} joins");
        return stranger;
    }
}
