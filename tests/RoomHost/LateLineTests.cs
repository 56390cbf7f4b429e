namespace Hexmarch.Tests;

using System.Text;
using Kiv.ClientServer;
using Kiv.Halvex.Network;

/// <summary>A room host whose centre answers late: a match must lack no frame when the line then breaks.</summary>
public sealed class LateLineTests : NetworkTest
{
    private readonly ScriptedServer _server;
    private readonly ServiceRoomManager _rooms = new();
    private readonly Vorlan _centre = new() { HasOneLink = true };
    private long _now = 1_000_000;

    public LateLineTests()
    {
        _server = Own(new ScriptedServer());
        var service = new ClientServerVorlanRoomService(_rooms);
        _centre.LocalTimestamp = () => _now;
        _centre.SetApp("hexmarch", "1", "");
        _centre.SwitchConnect($"ws://127.0.0.1:{_server.Port}");
        var connection = new NetworkListener();
        _centre.listener = connection;
        connection.Add(_centre);
        service.Attach(_centre, ServiceNumber.Rooms).Join();
        AtEnd(_centre.Close);
        Pumps.Add(() =>
        {
            _centre.Refresh();
            service.ProcessQueue();
            _centre.WriteQueue();
        });
        Open(VorlanType.Open);
    }

    [Fact]
    public void OnlyWhatWasSentWellBeforeAnAnsweredPingIsTakenForDelivered()
    {
        _now += 500;
        _rooms.SendMessageCallback!(ServiceMessage.Frame("the room", [1]));
        Until(() => TimesSent == 1);

        // The pong answers the ping of the start, which says nothing of the frame.
        _now += 4000;
        Answer();
        Break();
        Until(() => TimesSent == 2);

        Answer();
        _now += 2000;
        _centre.Ping(false);
        Answer();
        Break();
        _rooms.SendMessageCallback!(ServiceMessage.Frame("another room", [1]));
        // It may go twice, when it is sent in the moment of the return.
        Until(() => Sent("another room") > 0);
        Assert.Equal(2, TimesSent);
    }

    private int TimesSent => Sent("the room");

    private int Sent(string room) =>
        _server.Received.Count(message => Encoding.Latin1.GetString(message).Contains(room));

    private void Answer()
    {
        var answered = _server.Received.Count(IsPong);
        _server.Send([(byte)VorlanType.Pong << 1, 8, .. BitConverter.GetBytes(_now)]);
        Until(() => _server.Received.Count(IsPong) > answered);

        static bool IsPong(byte[] message) => message is [(byte)VorlanType.Pong << 1];
    }

    private void Break()
    {
        _centre.SimulateDisconnect();
        _now += 2000;
        Open(VorlanType.Reopen);
    }

    private void Open(VorlanType type)
    {
        var code = (byte)((int)type << 1);
        var asked = _server.Received.Count(message => message[0] == code);
        Until(() => _server.Received.Count(message => message[0] == code) > asked);
        _server.Send([code, 1, (byte)'S']);
        Until(() => _centre.IsConnected);
    }
}
