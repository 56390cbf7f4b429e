namespace Hexmarch.Tests;

using Kiv.ClientServer;
using Kiv.Halvex.Core;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>What the room manager promises any game and any subscriber.</summary>
public sealed class RoomManagerTests : IGameRoomLogicFactory
{
    private readonly ServiceRoomManager _rooms = new();
    private readonly List<string> _heard = [];

    public RoomManagerTests()
    {
        _rooms.SetGameLogicFactory(this);
        _rooms.SendMessageCallback = message => _heard.Add($"sent {(RoomType)message.Event}");
    }

    IGameRoomLogic IGameRoomLogicFactory.Create(string roomId, RoomInfo? roomInfo, byte[]? matchData) =>
        new Listening(_heard);

    [Fact]
    public void ARoomsLifeIsAnnouncedOnceAndInOrder()
    {
        _rooms.OnRoomJoined += _ => _heard.Add("joined");
        _rooms.OnRunnerCreated += runner =>
        {
            runner.OnGameStartedEvent += _ => _heard.Add("started");
            runner.OnGameEnded += _ => _heard.Add("ended");
        };
        _rooms.OnRoomMessage += (_, _, _) => _heard.Add("handed over");
        _rooms.OnRunnerDestroyed += _ => _heard.Add("runner gone");
        _rooms.OnRoomLeft += _ => _heard.Add("left");

        Assert.Same(_rooms.JoinRoom("room", null, null), _rooms.JoinRoom("room", null, [1]));
        _rooms.StartRoom("room", null);
        _rooms.Dispatch("room", (byte)RoomType.Process, [1]);
        _rooms.Dispatch("another", (byte)RoomType.Process, [1]);
        _rooms.GetRunner("room")!.Stop();
        _rooms.UpdateAll(1);
        _rooms.LeaveRoom("room");
        _rooms.LeaveRoom("room");

        Assert.Equal(
            "joined, set up, sent Control, start, started, message, handed over, destroy, ended, runner gone, left",
            string.Join(", ", _heard)
        );
    }

    [Fact]
    public void ARoomKnowsWhichOfItsPlayersAreConnected()
    {
        var record = new RoomInfo();
        var room = _rooms.JoinRoom("room", record, null);
        var runner = _rooms.GetRunner("room")!;
        room.AddClient("anna");
        room.AddClient("ben");
        runner.HandlePlayerDisconnect("anna");
        runner.HandlePlayerReconnect("stranger");
        runner.HandleRoomChange(null);

        Assert.Equal(["anna", "ben"], room.GetAllClientIds());
        Assert.Equal(["ben"], room.GetConnectedClientIds());
        Assert.Same(record, room.RoomInfo);
    }

    private sealed class Listening(List<string> heard) : ServerCore
    {
        public override void SetRuntimeAction(RoomRuntimeAction action) { }

        public override void OnInitialize(string roomId, RoomInfo? roomInfo, byte[]? matchData) => heard.Add("set up");

        public override void OnGameStart() => heard.Add("start");

        public override void OnUpdate(float deltaTime) => heard.Add("update");

        public override void OnPlayerMessage(string? playerId, byte eventType, byte[] data) => heard.Add("message");

        public override void OnPlayerDisconnect(string playerId) { }

        public override void OnPlayerLeave(GamePlayer player) { }

        public override void OnDestroy() => heard.Add("destroy");
    }
}
