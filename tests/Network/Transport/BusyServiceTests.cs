namespace Hexmarch.Tests;

using System.Threading.Channels;
using Hexmarch.Servers;

/// <summary>One client keeps a service of the servers busy all the time. The others still get their turns.</summary>
public sealed class BusyServiceTests : ServerTest
{
    private const string Flood = "127.0.0.2",
        Player = "127.0.0.3";

    private static readonly Frame Request = new(1, []);

    [Fact]
    public void AFrameWaitsForNoMoreThanOneOfAFlood()
    {
        const int Frames = 50;
        using var service = new SlowService(Server);
        _ = service.Serve(new ScriptedLink(() => new(Request)) { Address = Flood });
        var frames = Channel.CreateUnbounded<Frame?>();
        _ = service.Serve(new ScriptedLink(() => frames.Reader.ReadAsync()) { Address = Player });
        Until(() => service.Count(Flood) > 0);
        var waits = new List<int>();
        for (var number = 1; number <= Frames; number++)
        {
            var before = service.Count(Flood);
            frames.Writer.TryWrite(Request);
            Assert.True(SpinWait.SpinUntil(() => service.Count(Player) == number, TimeSpan.FromSeconds(10)));
            waits.Add(service.FloodAtLastAnswer - before);
        }
        // On a busy machine this test itself has to wait now and then, so the longest tenth does not count.
        Assert.InRange(waits.Order().ElementAt(Frames * 9 / 10), 0, 3);
    }

    /// <summary>It works for some milliseconds on each frame of the flood.</summary>
    private sealed class SlowService(DevelopmentServer server) : SocketService<CentreSession>(server)
    {
        private int _flood,
            _player;

        public int FloodAtLastAnswer { get; private set; }

        public int Count(string address) => Volatile.Read(ref address == Flood ? ref _flood : ref _player);

        protected override bool HasBody(int code) => true;

        protected override void Receive(Link link, Frame frame)
        {
            if (link.Address == Flood)
            {
                Thread.Sleep(3);
                _flood++;
                return;
            }
            FloodAtLastAnswer = _flood;
            Volatile.Write(ref _player, _player + 1);
        }

        protected override void OnEnded(CentreSession session) { }
    }

    private sealed class ScriptedLink(Func<ValueTask<Frame?>> next) : Link("")
    {
        private volatile bool _isAborted;

        public override void OnPong(DateTimeOffset now) { }

        protected override ValueTask<Frame?> Read(Func<int, bool> hasBody, int longestBody) =>
            _isAborted ? new((Frame?)null) : next();

        protected override ValueTask Write(byte[] frame) => default;

        protected override void Abort() => _isAborted = true;
    }
}
