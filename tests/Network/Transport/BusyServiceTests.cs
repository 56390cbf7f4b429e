/*
 * Puts one service under load from one address and checks how long the others wait, counted in
 * frames, ticks or lost links rather than in time. A ScriptedLink plays a client: the service
 * reads frames from its delegate, and null ends the link. The nested services extend SocketService
 * and keep counts in their overrides, which the tests poll from their own thread with Until. Their
 * plain increments rely on those overrides not running at the same time. One test uses the
 * server's own Centre instead, and watches what its links hear.
 */
namespace Hexmarch.Tests;

using System.Collections.Concurrent;
using System.Text;
using System.Threading.Channels;
using Hexmarch.Servers;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>One client keeps a service of the servers busy all the time. The others still get their turns.</summary>
public sealed class BusyServiceTests : ServerTest
{
    /// <summary>
    /// SlowService picks its counter by these addresses. Flood has its own, and whatever comes from
    /// another address counts as the player's, the room host's frames included.
    /// </summary>
    private const string Flood = "127.0.0.2",
        Player = "127.0.0.3",
        RoomHost = "127.0.0.4";

    /// <summary>
    /// Code 1 is neither SlowService.Opening (0) nor SlowService.Question (2), so Receive goes on
    /// to the branch that looks at the address, and no session is needed.
    /// </summary>
    private static readonly Frame Request = new(1, []);

    [Fact]
    public void AFrameWaitsForNoMoreThanOneOfAFlood()
    {
        // With 50 waits the assertion looks at index 45 of the sorted list, so the four longest
        // may exceed the limit.
        const int Frames = 50;
        using var service = new SlowService(Server);
        // The delegate returns a completed ValueTask, so this link has its next frame ready
        // whenever the service reads, and never ends.
        _ = service.Serve(new ScriptedLink(() => new(Request)) { Address = Flood });
        var frames = Channel.CreateUnbounded<Frame?>();
        _ = service.Serve(new ScriptedLink(() => frames.Reader.ReadAsync()) { Address = Player });
        // The flood has to be under way first, or the early waits would be zero without proving
        // anything.
        Until(() => service.Count(Flood) > 0);
        var waits = new List<int>();
        // The next frame is written after the last one is answered, so the player has one frame
        // under way at most, and its count equals number once that frame is done.
        for (var number = 1; number <= Frames; number++)
        {
            var before = service.Count(Flood);
            frames.Writer.TryWrite(Request);
            Assert.True(SpinWait.SpinUntil(() => service.Count(Player) == number, TimeSpan.FromSeconds(10)));
            // FloodAtLastAnswer is copied while the player's frame is handled, so flood frames
            // done after it do not matter. With 12 done before the write and 14 at the answer, the
            // wait is 2.
            waits.Add(service.FloodAtLastAnswer - before);
        }
        // On a busy machine this test itself has to wait now and then, so the longest tenth does not count.
        Assert.InRange(waits.Order().ElementAt(Frames * 9 / 10), 0, 3);
    }

    /// <summary>A tick may have thousands of messages for somebody who has been away. A school has many frames meanwhile.</summary>
    [Fact]
    public void AllFramesOfAnAddressHaveTheirTurnsBehindALongTick()
    {
        // A tick lasts longer than the 50 ms pause of a link, so many of the 20 links have a frame
        // waiting when a tick ends.
        using var service = new SlowService(Server) { TickTime = TimeSpan.FromMilliseconds(80) };
        var waits = new ConcurrentQueue<int>();
        for (var number = 0; number < 20; number++)
        {
            // Declared inside the loop, so each link's Next captures its own variable. Null means
            // that no frame has been sent yet, and the first call has nothing to measure.
            int? sentAt = null;
            _ = service.Serve(new ScriptedLink(Next) { Address = Player });

            async ValueTask<Frame?> Next()
            {
                // Being asked for another frame is taken as the sign that the former one has had
                // its turn. The ticks finished since then are its wait.
                if (sentAt is { } tick)
                    waits.Enqueue(service.Ticks - tick);
                await Task.Delay(50);
                // Set after the pause, so that the link's own idle time is not counted as waiting.
                sentAt = service.Ticks;
                return Request;
            }
        }
        Until(() => waits.Count >= 200);
        // The index is computed before the queue is enumerated and the queue only grows, so it
        // stays in range. For 200 waits it is 180.
        Assert.InRange(waits.Order().ElementAt(waits.Count * 9 / 10), 0, 4);
    }

    /// <summary>What a client asks may be answered with much that everybody else waits for, again and again.</summary>
    [Fact]
    public void LongAnswersLeaveTheOthersManyFrames()
    {
        using var service = new SlowService(Server);
        // The opening must come first, because Receive asks a Question on behalf of the link's
        // session. Once this queue is empty, the link asks without end.
        Queue<Frame> opening = new([SlowService.Opening]);
        _ = service.Serve(
            new ScriptedLink(() => new(opening.TryDequeue(out var frame) ? frame : SlowService.Question))
            {
                Address = Flood,
            }
        );
        var frames = Channel.CreateUnbounded<Frame?>();
        _ = service.Serve(new ScriptedLink(() => frames.Reader.ReadAsync()) { Address = Player });
        Until(() => service.Count(Flood) > 0);
        // At most 50 of the flood's answers may pass while a hundred frames are handled, which is
        // one for every two frames on average.
        Assert.InRange(FloodDuringAHundred(frames, service), 0, 50);
    }

    /// <summary>It sends the frames of hundreds of matches, and would fall behind.</summary>
    [Fact]
    public void ARoomHostsFramesDoNotEachWaitForOneOfAFlood()
    {
        using var service = new SlowService(Server);
        _ = service.Serve(new ScriptedLink(() => new(Request)) { Address = Flood });
        var frames = Channel.CreateUnbounded<Frame?>();
        // Written before the link is served, so the room host has its session before any Request.
        frames.Writer.TryWrite(SlowService.Opening);
        _ = service.Serve(new ScriptedLink(() => frames.Reader.ReadAsync()) { Address = RoomHost });
        // The flood sends no opening, so the single session is the room host's.
        Until(() => service.Count(Flood) > 0 && service.SessionCount == 1);
        Assert.InRange(FloodDuringAHundred(frames, service), 0, 10);
    }

    /// <summary>A client's other link may get all that is kept for the client, each time.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void AFrameWaitsForNoMoreThanAFewLostLinks(bool areSilent)
    {
        const int Links = 50;
        if (areSilent)
            Sockets = Sockets with { SilentLink = TimeSpan.FromSeconds(2) };
        using var service = new SlowService(Server);
        // One task ends all the links. Without this option, SetResult could run the continuations
        // of all 50 on the test's thread, one after another.
        var end = new TaskCompletionSource<Frame?>(TaskCreationOptions.RunContinuationsAsynchronously);
        for (var number = 0; number < Links; number++)
        {
            Queue<Frame> said = new([SlowService.Opening]);
            // After its opening a link waits on the shared task. If areSilent is set, that task is
            // never completed, and the links have to be lost through SilentLink instead.
            var link = new ScriptedLink(() => said.TryDequeue(out var frame) ? new(frame) : new(end.Task))
            {
                Address = Flood,
            };
            _ = service.Serve(link);
        }
        // On a busy machine one of them alone would not always have a frame ready.
        for (var number = 0; number < 5; number++)
            _ = service.Serve(new ScriptedLink(() => new(Request)) { Address = Player });
        Until(() => service.SessionCount == Links && service.Count(Player) > 0);
        if (!areSilent)
            end.SetResult(null);
        Until(() => service.Lost == Links);
        // MostLostBetweenAnswers is updated when a player's frame is handled. One more answer is
        // needed, or the links lost after the latest one would be missing from the maximum.
        var answers = service.Count(Player);
        Until(() => service.Count(Player) > answers);
        Assert.InRange(service.MostLostBetweenAnswers, 1, 10);
    }

    /// <summary>Together they could take longer than a frame of a match.</summary>
    [Fact]
    public void WhatAClientSaysBeforeItsTokenIsNotDoneAtOnce()
    {
        const int Frames = 50;
        Server.AddAreas();
        var token = Server.Tokens.Issue(TokenKind.Centre, NewPlayer());
        var flood = Channel.CreateUnbounded<Frame?>();
        var player = Channel.CreateUnbounded<Frame?>();
        var entered = 0;
        // Stays at -1 until the pong is heard, so the wait below can tell "not yet" from a real
        // count.
        var enteredAtPong = -1;
        _ = Server.Centre.Serve(new ScriptedLink(() => player.Reader.ReadAsync(), OnPlayerHears) { Address = Player });
        _ = Server.Centre.Serve(new ScriptedLink(() => flood.Reader.ReadAsync(), OnFloodHears) { Address = Flood });
        player.Writer.TryWrite(new((int)VorlanType.Open, []));
        flood.Writer.TryWrite(new((int)VorlanType.Open, []));
        for (var number = 0; number < Frames; number++)
            flood.Writer.TryWrite(Service.ObjectSync.Frame(SyncEvent.Switch, Pack.Write(["area"])));
        // The token goes last, behind all 50 switches, so they are already queued when it is
        // accepted. Its body is the number of the service in one byte, then the token as UTF-8.
        flood.Writer.TryWrite(new((int)VorlanType.Auth, [(byte)Service.Rooms, .. Encoding.UTF8.GetBytes(token)]));
        Until(() => Volatile.Read(ref entered) == Frames && Volatile.Read(ref enteredAtPong) >= 0);
        // The ping is sent at the first switch, so at least 1 is certain. 50 would mean that the
        // pong had to wait for the whole flood.
        Assert.InRange(enteredAtPong, 1, Frames - 1);

        void OnFloodHears(int code)
        {
            // A code holds the service and its event together, and the division leaves the
            // service. Other frames that the flood hears are passed over.
            if (code / ServiceFrames.EventsOfAService != (int)Service.ObjectSync)
                return;
            // The ping leaves when the first switch is answered, while the others are still to be
            // done.
            if (Interlocked.Increment(ref entered) == 1)
                player.Writer.TryWrite(new((int)VorlanType.Ping, []));
            // Makes the 50 answers last at least half a second together, enough for a pong to come
            // between them.
            Thread.Sleep(10);
        }

        void OnPlayerHears(int code)
        {
            if (code == (int)VorlanType.Pong)
                Volatile.Write(ref enteredAtPong, Volatile.Read(ref entered));
        }
    }

    [Fact]
    public void RequestsKeepTheirOrderWhenTheirPlayerComesBackFromAnotherAddress()
    {
        using var service = new AskingService(Server);
        Say(Player, new(AskingService.OpenCode, []), new(1, []));
        // The first question must be in progress before the player comes back. By then SessionId
        // is set too, since the opening was handled ahead of the question.
        Until(() => service.Begun == 1);
        Say("127.0.0.4", new(AskingService.OpenCode, service.SessionId), new(2, []));
        Until(() => service.Answered.Count == 2);
        Assert.Equal([1, 2], service.Answered);

        void Say(string address, params Frame[] frames)
        {
            var left = new Queue<Frame>(frames);
            // Never completed, so a link that has said everything stays open in silence instead of
            // ending.
            var silence = new TaskCompletionSource<Frame?>();
            _ = service.Serve(
                new ScriptedLink(() => left.TryDequeue(out var next) ? new(next) : new(silence.Task))
                {
                    Address = address,
                }
            );
        }
    }

    /// <summary>One program can have tens of thousands of sessions, and everybody waits while they are counted.</summary>
    [Fact]
    public void WhatIsKeptForEachClientIsNotCountedAgainForEachThatLosesIt()
    {
        const int Clients = 200;
        // Room for the messages of ten clients, while TellAll leaves one for each of the 200.
        Sockets = Sockets with { UnreadBytes = 10 * KeepingService.Size };
        using var service = new KeepingService(Server);
        for (var number = 0; number < Clients; number++)
            Say(KeepingService.Opening);
        // All clients must be without a link before TellAll, so that what is sent to them has to
        // be kept.
        Until(() => service.Lost == Clients);
        // This link opens no session, so it is not among those that TellAll sends to.
        Say(KeepingService.TellAll);
        Until(() => service.SessionCount < 10);
        // One count of all clients makes 200. Counting the remaining ones again at each of some
        // 190 ends would make about 20,000, far above the limit of 2,000.
        Assert.InRange(service.CountedAtLastEnd, Clients, 10 * Clients);
        Assert.InRange(service.Ends, 1, Clients / 10);

        void Say(Frame frame)
        {
            // After its single frame the link reads null, which ends it at once.
            var left = new Queue<Frame>([frame]);
            _ = service.Serve(
                new ScriptedLink(() => new(left.TryDequeue(out var next) ? next : null)) { Address = Flood }
            );
        }
    }

    /// <summary>Sends a hundred frames at once, and returns how many of the flood are done before the last of them.</summary>
    private int FloodDuringAHundred(Channel<Frame?> frames, SlowService service)
    {
        var before = service.Count(Flood);
        for (var number = 0; number < 100; number++)
            frames.Writer.TryWrite(Request);
        // Compares with the total, so it needs a service that has not counted any player's frame
        // yet. An opening is not counted, because Receive returns before that.
        Until(() => service.Count(Player) == 100);
        return service.FloodAtLastAnswer - before;
    }

    /// <summary>It has something to say to all clients, and they have gone.</summary>
    private sealed class KeepingService(DevelopmentServer server) : SocketService<CountedSession>(server)
    {
        public const int Size = 1000;

        public static readonly Frame Opening = new(0, []),
            TellAll = new(1, []);

        private int _counted,
            _lost;

        /// <summary>Clients who have no link any more.</summary>
        public int Lost => Volatile.Read(ref _lost);

        public int CountedAtLastEnd { get; private set; }

        /// <summary>Those who end together count as one.</summary>
        public int Ends { get; private set; }

        protected override bool HasBody(int code) => true;

        protected override void Receive(Link link, Frame frame)
        {
            if (frame.Code == Opening.Code)
            {
                Open(link, "", openCode: 0, reopenCode: 1);
                return;
            }
            foreach (var session in Sessions)
            {
                // Attached when the message is sent, so reads of Unread from before that are not
                // counted.
                session.OnCount = () => _counted++;
                session.Send(new byte[Size]);
            }
        }

        protected override void OnCarrierLost(CountedSession session, Link lost) =>
            Volatile.Write(ref _lost, _lost + 1);

        protected override void OnEnded(IReadOnlyCollection<CountedSession> sessions)
        {
            // A copy, so sizes read after the last end do not disturb what the test checks.
            CountedAtLastEnd = _counted;
            Ends++;
        }
    }

    private sealed class CountedSession : Session
    {
        public Action? OnCount { get; set; }

        /// <summary>
        /// Reports each read to OnCount and then gives the real value, so the service behaves as it
        /// would without the count.
        /// </summary>
        public override long Unread
        {
            get
            {
                OnCount?.Invoke();
                return base.Unread;
            }
        }
    }

    /// <summary>Its first answer takes longer than the next one would.</summary>
    private sealed class AskingService(DevelopmentServer server) : SocketService<CentreSession>(server)
    {
        public const int OpenCode = 0;

        private volatile int _begun;
        private volatile string _sessionId = "";

        public int Begun => _begun;
        public string SessionId => _sessionId;
        public ConcurrentQueue<int> Answered { get; } = [];

        protected override bool HasBody(int code) => true;

        protected override void Receive(Link link, Frame frame)
        {
            // The text of an opening goes to Open: empty for somebody new, the known Id for the
            // player who returns. Other codes are questions, and their results are queued in the
            // order in which they are delivered.
            if (frame.Code == OpenCode)
                _sessionId = Open(link, frame.Text, OpenCode, OpenCode).Id;
            else
                Ask(SessionOf(link), () => Answer(frame.Code), Answered.Enqueue);
        }

        protected override void OnEnded(IReadOnlyCollection<CentreSession> sessions) { }

        private int Answer(int question)
        {
            // The first question waits until some answer is there, or half a second. If the second
            // could overtake it, 2 would be queued first and the test would see it. With the order
            // kept, the full time passes.
            if (Interlocked.Increment(ref _begun) == 1)
                SpinWait.SpinUntil(() => !Answered.IsEmpty, TimeSpan.FromSeconds(0.5));
            return question;
        }
    }

    /// <summary>It works for some milliseconds on each frame of the flood.</summary>
    private sealed class SlowService(DevelopmentServer server) : SocketService<CentreSession>(server)
    {
        private int _flood,
            _player;

        public static readonly Frame Opening = new(0, []),
            Question = new(2, []);

        private int _lost,
            _lostAtLastAnswer;

        public TimeSpan TickTime { get; init; }
        public int Ticks { get; private set; }
        public int FloodAtLastAnswer { get; private set; }
        public int MostLostBetweenAnswers { get; private set; }
        public int Lost => Volatile.Read(ref _lost);

        /// <summary>
        /// Reads the chosen field itself through a ref, not a copy, so a polling test sees new
        /// values.
        /// </summary>
        public int Count(string address) => Volatile.Read(ref address == Flood ? ref _flood : ref _player);

        protected override bool HasBody(int code) => true;

        /// <summary>
        /// In these tests, this answer is what sets the room host apart from the player.
        /// </summary>
        protected override bool IsTrusted(Link link) => link.Address == RoomHost;

        protected override void Receive(Link link, Frame frame)
        {
            if (frame.Code == Opening.Code)
            {
                Open(link, "", openCode: 0, reopenCode: 1);
                return;
            }
            if (frame.Code == Question.Code)
            {
                // The question itself costs nothing. The time is spent in the callback that takes
                // the answer.
                Ask(SessionOf(link), () => true, _ => WorkForFlood());
                return;
            }
            if (link.Address == Flood)
            {
                WorkForFlood();
                return;
            }
            // These values are stored before the volatile write of _player, so a test that sees
            // the new count also sees the values that belong to it.
            FloodAtLastAnswer = _flood;
            // If 7 links were lost at the last answer and 11 are now, this gap is 4. The largest
            // one is kept.
            MostLostBetweenAnswers = Math.Max(MostLostBetweenAnswers, _lost - _lostAtLastAnswer);
            _lostAtLastAnswer = _lost;
            Volatile.Write(ref _player, _player + 1);
        }

        private void WorkForFlood()
        {
            Thread.Sleep(3);
            // Raised after the sleep, so the count holds finished frames.
            _flood++;
        }

        protected override void OnTick()
        {
            // TickTime is zero unless a test sets it, and a tick then costs next to nothing. Ticks
            // goes up at the end, so a tick in progress is not counted.
            Thread.Sleep(TickTime);
            Ticks++;
        }

        protected override void OnCarrierLost(CentreSession session, Link lost)
        {
            // 50 losses in a row would hold the player up for half a second.
            Thread.Sleep(10);
            Volatile.Write(ref _lost, _lost + 1);
        }

        protected override void OnEnded(IReadOnlyCollection<CentreSession> sessions) { }
    }

    private sealed class ScriptedLink(Func<ValueTask<Frame?>> next, Action<int>? hears = null) : Link("")
    {
        private volatile bool _isAborted;

        public override void OnPong(DateTimeOffset now) { }

        /// <summary>
        /// Abort sets a flag, and the next Read turns it into the null that ends the link.
        /// </summary>
        protected override ValueTask<Frame?> Read(Func<int, bool> hasBody, int longestBody) =>
            _isAborted ? new((Frame?)null) : next();

        protected override ValueTask Write(byte[] frame)
        {
            // The first byte of a frame is twice its code, with the lowest bit as a flag, so
            // halving gives the code: 0x0C is code 6.
            hears?.Invoke(frame[0] / 2);
            return default;
        }

        protected override void Abort() => _isAborted = true;
    }
}
