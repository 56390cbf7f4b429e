/*
 * Checks the room manager and its runners without a real game. The test class is itself the logic
 * factory, and each Listening logic it creates writes its callbacks into one shared list, where
 * the manager's events land too, so a single comparison proves both content and order. The load
 * test uses Costs instead, which is factory and clock at once: time passes there only when a room
 * updates, so the scheduling results don't depend on the speed of the machine.
 */
namespace Hexmarch.Tests;

using Kiv.ClientServer;
using Kiv.Halvex.Core;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>What the room manager promises any game and any subscriber.</summary>
public sealed class RoomManagerTests : IGameRoomLogicFactory
{
    private readonly ServiceRoomManager _rooms = new();
    /// <summary>
    /// Shared by the logics, the runner events and the manager events; its order is the order in
    /// which they happened.
    /// </summary>
    private readonly List<string> _heard = [];

    public RoomManagerTests()
    {
        _rooms.SetGameLogicFactory(this);
        _rooms.SendMessageCallback = message => _heard.Add($"sent {(RoomType)message.Event}");
    }

    IGameRoomLogic IGameRoomLogicFactory.Create(string roomId, RoomInfo? roomInfo, byte[]? matchData) =>
        new Listening(_heard.Add);

    [Fact]
    public void ARoomsLifeIsAnnouncedOnceAndInOrder()
    {
        _rooms.OnRoomJoined += _ => _heard.Add("joined");
        // The runner's events are hooked up when the runner is created, since the start would
        // otherwise come before anyone listens.
        _rooms.OnRunnerCreated += runner =>
        {
            runner.OnGameStartedEvent += _ => _heard.Add("started");
            runner.OnGameEnded += _ => _heard.Add("ended");
        };
        _rooms.OnRoomMessage += (_, _, _) => _heard.Add("handed over");
        _rooms.OnRunnerDestroyed += _ => _heard.Add("runner gone");
        _rooms.OnRoomLeft += _ => _heard.Add("left");

        // Joining a second time, even with other match data, returns the same room and adds no
        // second "joined".
        Assert.Same(_rooms.JoinRoom("room", null, null), _rooms.JoinRoom("room", null, [1]));
        _rooms.StartRoom("room", null);
        _rooms.Dispatch("room", (byte)RoomType.Process, [1]);
        // No room has this id, so the message leaves no trace in the list.
        _rooms.Dispatch("another", (byte)RoomType.Process, [1]);
        _rooms.GetRunner("room")!.Stop();
        // The expected list holds no "update": a stopped runner is no longer advanced.
        _rooms.UpdateAll(1);
        _rooms.LeaveRoom("room");
        // Leaving again is harmless and announces nothing.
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
        // A reconnect of someone who was never added must not make them a player, and the null
        // room change below must not erase the record.
        runner.HandlePlayerReconnect("stranger");
        runner.HandleRoomChange(null);

        Assert.Equal(["anna", "ben"], room.GetAllClientIds());
        Assert.Equal(["ben"], room.GetConnectedClientIds());
        Assert.Same(record, room.RoomInfo);
    }

    [Fact]
    public void ARunnerThatIsNotStartedHearsItsPlayersOnly()
    {
        // This runner is made by hand and never started, so Update and Destroy stay silent in the
        // list. Of the two messages only the one before Destroy is heard.
        var runner = new ServiceRoomRunner(new("room", null, null), new Listening(_heard.Add), _rooms);
        runner.Update(1);
        runner.HandleMessage(null, (byte)RoomType.Process, [1]);
        runner.Destroy();
        runner.HandleMessage(null, (byte)RoomType.Process, [1]);
        Assert.Equal(["message"], _heard);
    }

    /// <summary>One address can have a hundred matches whose players order what takes longest.</summary>
    [Fact]
    public void ARoomNeverWaitsForManyThatCostMore()
    {
        var costs = new Costs();
        var rooms = new ServiceRoomManager { Time = costs };
        rooms.SetGameLogicFactory(costs);
        // Each of these updates costs 200 ticks of 0.1 ms, so 20 ms. All hundred in one round
        // would take 2 s, while the honest room needs 0.1 ms.
        for (var i = 0; i < 100; i++)
            rooms.JoinRoom($"{i}", null, [200]);
        rooms.JoinRoom("honest", null, [1]);
        // Until it is known what they cost.
        for (var i = 0; i < 100; i++)
            rooms.UpdateAll(0.06f);
        // Counts from the learning rounds are thrown away, so that the limits below judge only the
        // 200 measured ones.
        costs.Updates.Clear();
        for (var i = 0; i < 200; i++)
        {
            var before = costs.GetTimestamp();
            rooms.UpdateAll(0.06f);
            // At 20 ms each, no more than five costly rooms fit into the allowed 100 ms, so the
            // manager has to spread them over many rounds. The lower limit shows that some costly
            // room does run in each round.
            Assert.InRange(costs.GetElapsedTime(before).TotalMilliseconds, 1, 100);
        }
        Assert.InRange(costs.Updates["honest"], 190, 200);
        // The dictionary gains a key at a room's first update, so 101 keys mean that none of the
        // costly rooms starved either.
        Assert.Equal(101, costs.Updates.Count);

        // Their players can lose their lines together, and come back a minute later.
        var dear = rooms.GetAllRunners().FindAll(runner => runner.RoomId != "honest");
        dear.ForEach(runner => runner.Hold());
        // A thousand rounds of 0.06 s make the minute in which the held rooms wait.
        for (var i = 0; i < 1000; i++)
            rooms.UpdateAll(0.06f);
        dear.ForEach(runner => runner.OnGameStarted());
        costs.Updates.Clear();
        for (var i = 0; i < 20; i++)
            rooms.UpdateAll(0.06f);
        // No new learning phase is granted here: when all hundred return at once, the honest room
        // may not miss a single round.
        Assert.Equal(20, costs.Updates["honest"]);
    }

    /// <summary>Rooms whose data say how many tenths of a millisecond each update takes, by this clock.</summary>
    private sealed class Costs : TimeProvider, IGameRoomLogicFactory
    {
        /// <summary>
        /// Ticks of 0.1 ms, moved forward only by the updates of the rooms.
        /// </summary>
        private long _now;

        public Dictionary<string, int> Updates { get; } = [];
        public override long TimestampFrequency => 10_000;

        public override long GetTimestamp() => _now;

        public IGameRoomLogic Create(string roomId, RoomInfo? roomInfo, byte[]? matchData) =>
            new Listening(what =>
            {
                // Set-up, start and messages cost nothing on this clock; only updates do.
                if (what != "update")
                    return;
                _now += matchData![0];
                Updates[roomId] = Updates.GetValueOrDefault(roomId) + 1;
            });
    }

    /// <summary>
    /// Turns each callback that a test cares about into one word. Disconnects and leaving players
    /// are passed over in silence, so they never show up in an expected list.
    /// </summary>
    private sealed class Listening(Action<string> hear) : ServerCore
    {
        public override void SetRuntimeAction(RoomRuntimeAction action) { }

        public override void OnInitialize(string roomId, RoomInfo? roomInfo, byte[]? matchData) => hear("set up");

        public override void OnGameStart() => hear("start");

        public override void OnUpdate(float deltaTime) => hear("update");

        public override void OnPlayerMessage(string? playerId, byte eventType, byte[] data) => hear("message");

        public override void OnPlayerDisconnect(string playerId) { }

        public override void OnPlayerLeave(GamePlayer player) { }

        public override void OnDestroy() => hear("destroy");
    }
}
