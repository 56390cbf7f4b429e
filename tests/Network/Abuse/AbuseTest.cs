/*
 * Gives tests of misbehaving clients their common steps: connecting to the centre or the game
 * server, opening a room and joining one. The helpers that change a room return after its answer
 * or notice has been heard, so a test can go on without waiting itself. A room made by Create is
 * joined through the text of the Create note its master received.
 */
namespace Hexmarch.Tests;

using System.Net.WebSockets;
using Hexmarch.Servers;
using Kiv.Halvex.Logic;
using MessagePack;
using RoomEvent = Hexmarch.Servers.RoomEvent;

/// <summary>A test of what a stranger's program can do to the others on the servers.</summary>
public abstract class AbuseTest : ServerTest
{
    protected const string Home = "127.0.0.1";

    /// <summary>
    /// The path is a single byte, so a channel number above 255 would lose its upper part.
    /// </summary>
    protected static byte[] PathOf(GameChannel channel) => [(byte)channel];

    /// <summary>Apart from all servers.</summary>
    protected static CentreSession PlayerAt(string address, int number)
    {
        var player = new CentreSession { PlayerId = $"{number}" };
        player.CarryOn(new WebSocketLink(new ClientWebSocket(), "") { Address = address });
        return player;
    }

    protected static byte[] Value(string text) => MessagePackSerializer.Serialize(text);

    protected Stranger NewStranger(string address = Home) =>
        new(Port, Server.Tokens.Issue(TokenKind.Centre, NewPlayer()), address);

    /// <summary>
    /// Without a given player a new one is made. The login packet is sent here, so a caller can go
    /// on to channels directly.
    /// </summary>
    protected Stranger LogInAtGameServer(string? player = null, string address = Home)
    {
        var stranger = Stranger.AtGameServer(Port, address);
        stranger.Ask([AuthEvent.Auth, Server.Tokens.Issue(TokenKind.Login, player ?? NewPlayer())]);
        return stranger;
    }

    /// <summary>A room whose master is a stranger too.</summary>
    protected Stranger Create(int places, string address = Home)
    {
        var master = NewStranger(address);
        master.Send(
            new RoomNote(RoomAct.Create, Data: Pack.Write([places, "1", Array.Empty<byte>(), Array.Empty<byte>()]))
        );
        // Enter reads the room's name from this note, so the master must not be handed out before
        // it has come.
        Until(() => master.HeardNotes(RoomEvent.Create).Any());
        return master;
    }

    protected Stranger Enter(Stranger master, string address = Home)
    {
        var stranger = NewStranger(address);
        stranger.Send(new RoomNote(RoomAct.Join, master.HeardNotes(RoomEvent.Create).First().Text, "{}"u8.ToArray()));
        // Any response ends the wait, whether or not it lets the stranger in.
        Until(() => stranger.HeardNotes(RoomEvent.JoinResponse).Any());
        return stranger;
    }

    protected Stranger Enter(Peer master)
    {
        var id = NewPlayer();
        var stranger = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, id));
        stranger.Send(new RoomNote(RoomAct.Join, master.Rooms.CurrentRoom!.identity!, "{}"u8.ToArray()));
        // This waits on the master's side, so the master knows of the stranger when the method
        // returns.
        UntilHeard(master, $"{id} joins");
        return stranger;
    }
}
