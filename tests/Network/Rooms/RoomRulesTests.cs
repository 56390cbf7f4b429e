namespace Hexmarch.Tests;

using System.Collections.Concurrent;
using Kiv.Halvex.Network;

/// <summary>
/// What a room does for its members, whoever runs it: a server, or the host's computer on the local network. Each scene is played on both,
/// so that no rule holds on one of them alone.
/// </summary>
public sealed class RoomRulesTests : ServerTest
{
    private const string Password = "448658";
    private static readonly byte[] LockedRoom = Wire.Encode<object?[]>(["r", .. new object?[10], Password]);

    private readonly SimulatedNetwork _network = new(new(1));
    private int _devices;

    public RoomRulesTests()
    {
        // In a waiting room, a member who is away for longer is news.
        Sockets = Sockets with
        {
            MasterAway = Soon,
        };
        Pumps.Add(() => _network.Pass(TimeSpan.FromMilliseconds(20)));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void ANewcomerKnowsWhoIsReadyAndWhoIsAway(bool isLocal)
    {
        var (anna, ben, carl) = (Open(isLocal), New(isLocal), New(isLocal));
        Enter(ben, anna);
        ben.Rooms.Ready();
        Until(() => anna.Rooms.GetAllClient()[0].isReady);
        ben.Cut();
        Until(() => anna.Heard.Contains($"{ben.Id}'s line is broken"));
        Enter(carl, anna);
        Until(() => carl.Heard.Contains($"{ben.Id}'s line is broken"));
        Assert.True(carl.Rooms.GetAllClient().Single(client => client.clientId == ben.Id).isReady);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void WhenTheHostsLineBreaksNobodyElseWasAway(bool isLocal)
    {
        var (anna, ben, carl) = (Open(isLocal), New(isLocal), New(isLocal));
        Enter(ben, anna);
        Enter(carl, anna);
        anna.Cut();
        Until(() => HasNews(ben) && HasNews(carl) && (!isLocal || anna.Heard.Count(IsBreak) == 2));
        anna.Mend();
        anna.Rooms.SendChat("back");
        Until(() => ben.Heard.Contains($"{anna.Id} says back") && carl.Heard.Contains($"{anna.Id} says back"));
        Assert.Single(ben.Heard, IsBreak);
        Assert.Single(carl.Heard, IsBreak);

        static bool HasNews(Member guest) => guest.Heard.Any(IsBreak);
        static bool IsBreak(string line) => line.EndsWith("line is broken");
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void WhoseGameWasStartedAnewHearsWhoHasLeftTheBattleAndWhoIsAway(bool isLocal)
    {
        var (anna, ben, carl, dora) = (Open(isLocal), New(isLocal), New(isLocal), New(isLocal));
        foreach (var guest in new[] { ben, carl, dora })
            Enter(guest, anna);
        anna.Rooms.StartRoom();
        Until(() => new[] { ben, carl, dora }.All(guest => guest.Rooms.IsRunning()));
        anna.Rooms.SendFrame(0, [1]);
        ben.Die();
        Until(() => anna.Heard.Contains($"{ben.Id}'s line is broken"));
        carl.Rooms.Leave();
        dora.Cut();
        Until(() => anna.Heard.Contains($"{dora.Id}'s line is broken") && anna.Heard.Contains($"{carl.Id} leaves"));
        ben.Return();
        Until(() => ben.Heard.Contains($"{carl.Id} leaves") && ben.Heard.Contains($"{dora.Id}'s line is broken"));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void WhoeverIsNotLetInReadsWhy(bool isLocal)
    {
        var (anna, ben) = (Open(isLocal, places: 2), New(isLocal));
        Assert.Equal("refused: wrong_password", Join(ben, anna, "448685"));
        Assert.Equal("admitted", Join(ben, anna));
        Assert.StartsWith("refused: ", Join(New(isLocal), anna));
        anna.Rooms.Kick(ben.Id);
        Until(() => ben.Heard.Contains("kicked") && anna.Rooms.CurrentRoom!.clients == 1);
        Assert.Equal("refused: sent_away", Join(ben, anna));
        anna.Rooms.StartRoom();
        // It comes back from a server behind the start.
        anna.Rooms.SendChat("begun");
        Until(() => anna.Rooms.IsRunning() && anna.Heard.Contains($"{anna.Id} says begun"));
        Assert.Equal("refused: running", Join(ben, anna));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void WhoeverHasWrittenMuchIsHeardAsReady(bool isLocal)
    {
        var (anna, ben) = (Open(isLocal), New(isLocal));
        Enter(ben, anna);
        for (var line = 0; line < 2 * RoomLimits.ChatAtOnce; line++)
            ben.Rooms.SendChat("hello");
        ben.Rooms.Ready();
        Until(() => anna.Heard.Contains($"{ben.Id} ready True"));
        Assert.InRange(anna.Heard.Count(line => line.Contains("says")), 30, 2 * RoomLimits.ChatAtOnce - 10);
    }

    private Member New(bool isLocal) =>
        isLocal
            ? Own(new LocalMember(this, new(_network, new([10, 77, 0, (byte)++_devices]))))
            : new OnlineMember(this);

    private Member Open(bool isLocal, int places = 4)
    {
        var host = New(isLocal);
        host.Rooms.CreateRoom(LockedRoom, places, "1");
        Until(() => host.Heard.Contains("admitted"));
        return host;
    }

    private void Enter(Member guest, Member host)
    {
        Assert.Equal("admitted", Join(guest, host));
        Until(() => host.Rooms.GetAllClient().Exists(client => client.clientId == guest.Id));
    }

    private string Join(Member guest, Member host, string password = Password)
    {
        var id = host.Rooms.CurrentRoom!.identity!;
        guest.Rooms.RequestAllRooms();
        Until(() => guest.Rooms.GetAllDiscoveredRooms().Exists(room => room.identity == id));
        guest.Heard.Clear();
        guest.Rooms.Password = password;
        guest.Rooms.Join(id, "1");
        Until(() => guest.Heard.Any(IsAnswer));
        return guest.Heard.First(IsAnswer);

        static bool IsAnswer(string line) => line == "admitted" || line.StartsWith("refused");
    }

    private abstract class Member
    {
        public abstract string Id { get; }
        public abstract RoomService Rooms { get; }
        public abstract ConcurrentQueue<string> Heard { get; }

        public abstract void Cut();

        public abstract void Mend();

        /// <summary>The game ends as by a crash.</summary>
        public abstract void Die();

        /// <summary>Its next start takes the seat in the battle.</summary>
        public abstract void Return();
    }

    private sealed class OnlineMember(RoomRulesTests test) : Member
    {
        private Peer _peer = test.Connect();
        private RoomInfo? _left;

        public override string Id => _peer.Id;
        public override RoomService Rooms => _peer.Rooms;
        public override ConcurrentQueue<string> Heard => _peer.Heard;

        public override void Cut() => test.Cut(_peer);

        public override void Mend() => test.Mend(_peer);

        public override void Die()
        {
            _left = Rooms.CurrentRoom;
            _peer.Centre.Abandon();
        }

        public override void Return()
        {
            _peer = test.Connect(test.NewPeer(Id));
            _peer.Rooms.ReturnTo(_left!, Id);
            _peer.Rooms.Rejoin();
        }
    }

    private sealed class LocalMember : Member, IDisposable
    {
        private const int Port = 8081;

        private readonly RoomRulesTests _test;
        private readonly SimulatedDevice _device;
        private P2PServer _host = null!;
        private P2PRoomService _rooms = null!;
        private (RoomInfo Room, LocalSeat Seat) _left;

        public LocalMember(RoomRulesTests test, SimulatedDevice device)
        {
            (_test, _device) = (test, device);
            Begin();
        }

        public override string Id { get; } = Guid.NewGuid().ToString("N");
        public override RoomService Rooms => _rooms;
        public override ConcurrentQueue<string> Heard { get; } = [];

        public override void Cut() => _device.IsMute = _device.IsDeaf = true;

        public override void Mend() => _device.IsMute = _device.IsDeaf = false;

        public override void Die()
        {
            _left = (_rooms.CurrentRoom!, _rooms.OwnSeat!);
            _device.CloseSockets();
            _test.Pumps.Remove(Pump);
        }

        public override void Return()
        {
            Begin();
            int? seconds = null;
            _rooms.AskForSeat(_left.Seat, Id, (left, _) => seconds = left);
            _test.Until(() => seconds > 0);
            _rooms.ReturnTo(_left.Room, Id, _left.Seat);
            _rooms.Rejoin();
        }

        public void Dispose() => _host.Close();

        private void Begin()
        {
            CombinedP2PListener events = new(() => _rooms);
            Peer.Listen(events, Heard);
            _host = new() { Stack = _device, LocalTimestamp = () => _device.Time.GetUtcNow().ToUnixTimeMilliseconds() };
            _rooms = new(events, _device);
            _rooms.Attach(_host, ServiceNumber.Rooms).LocalTimestamp = _host.LocalTimestamp;
            _rooms.Init(Id, []);
            _host.StartServer(Port, [Port]);
            _rooms.proxy!.Join();
            _test.Pumps.Add(Pump);
        }

        private void Pump()
        {
            _host.Refresh();
            _host.ReadQueue();
            _host.WriteQueue();
            if (_host.LocalTimestamp() - _host.LastPingTimestamp <= 1000)
                return;
            _host.BroadcastPing();
            _host.OnTimeout();
        }
    }
}
