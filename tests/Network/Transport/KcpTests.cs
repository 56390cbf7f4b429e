/*
 * Runs the KCP conversation over a simulated bad line, and UDP links over real loopback sockets.
 * For the simulation, Pair joins two ends whose datagrams wait in _underWay, and RunUntil moves
 * _time on, delivers what is due and updates both ends, so minutes of traffic pass without real
 * waiting. The loopback tests use RecordingServers, whose Refresh is added to Pumps before Until
 * waits for a result.
 */
namespace Hexmarch.Tests;

using System.Net;
using Kiv.Halvex.Network;
using UdpClient = System.Net.Sockets.UdpClient;

public sealed class KcpTests : NetworkTest
{
    /// <summary>
    /// The fixed seed makes losses, copies and delays the same on each run.
    /// </summary>
    private readonly Random _random = new(3);
    /// <summary>
    /// Ordered by the time of arrival, so a later datagram with a shorter delay overtakes an
    /// earlier one.
    /// </summary>
    private readonly PriorityQueue<(Kcp To, byte[] Datagram), long> _underWay = new();
    /// <summary>
    /// Milliseconds of simulated time, read by the clocks of both ends and moved on in steps of 10.
    /// </summary>
    private long _time;

    [Theory]
    [InlineData(0, 0u)]
    [InlineData(10, 0u)]
    [InlineData(30, 0u)]
    [InlineData(10, uint.MaxValue - 2000)]
    public void MessagesArriveOnceAndInOrderOverABadLine(int lossPercent, uint clockAtStart)
    {
        var (sender, receiver) = Pair(lossPercent, clockAtStart);
        // A datagram of 1200 bytes less the 24 of the KCP header leaves 1176, so 1176 fills one
        // segment and 1177 needs a second.
        int[] lengths =
        [
            1,
            1176,
            1177,
            sender.LongestMessage,
            .. Enumerable.Range(0, 200).Select(_ => _random.Next(1, 3000)),
        ];
        foreach (var length in lengths)
            sender.Send(FrameTests.Noise(length));

        List<byte[]> received = [];
        // WaitSnd falls to 0 once everything is acknowledged. The receiver is emptied at the end
        // of each step, before that is checked again.
        RunUntil(() => sender.WaitSnd == 0, sender, receiver, () => received.AddRange(TakeAll(receiver)));
        Assert.Equal(lengths.Select(FrameTests.Noise), received);
    }

    [Fact]
    public void AReceiverThatDoesNotReadHoldsTheSenderBackAndThenGetsEverything()
    {
        var (sender, receiver) = Pair(lossPercent: 20, clockAtStart: 0);
        for (var index = 0; index < 1000; index++)
            sender.Send(BitConverter.GetBytes(index));
        RunUntil(() => _time > 600_000, sender, receiver);
        // The upper bound, 744, shows that the receiver took at least its window of 256; the lower
        // one shows that the sender did not push everything onto a reader that stands still.
        Assert.InRange(sender.WaitSnd, 400, 1000 - 256);

        // The window update is lost, so the sender has to probe for it.
        var received = TakeAll(receiver);
        receiver.Flush();
        _underWay.Clear();
        RunUntil(() => received.Count == 1000, sender, receiver, () => received.AddRange(TakeAll(receiver)));
        Assert.Equal(Enumerable.Range(0, 1000), received.Select(bytes => BitConverter.ToInt32(bytes)));
    }

    /// <summary>A game stands still while it loads, or its computer sleeps. Then everything is acknowledged late.</summary>
    [Fact]
    public void ALineIsNotTakenForSlowBecauseItsReceiverStoodStill()
    {
        const int LongestDelay = 2000;
        var (sender, receiver) = Pair(lossPercent: 5, clockAtStart: 0);
        var sent = new Queue<long>();
        for (var pause = 0; pause < 20; pause++)
        {
            // For 9 seconds only the sender runs. Its 45 messages stay under way, as nothing here
            // delivers datagrams or updates the receiver.
            for (var end = _time + 9000; _time < end; _time += 10)
                SendFrame();
            var awake = _time;
            RunUntil(() => _time > awake + 30_000, sender, receiver, Play);

            void Play()
            {
                SendFrame();
                // Messages arrive once and in order, so each one received belongs to the oldest
                // time still queued.
                TakeAll(receiver).ForEach(_ => sent.Dequeue());
                // The backlog of the pause has 2 seconds to drain. After that no message may stay
                // unread for longer, which would happen if late acknowledgements had stretched the
                // resend delay.
                if (_time > awake + LongestDelay && sent.TryPeek(out var oldest))
                    Assert.InRange(_time - oldest, 0, LongestDelay);
            }
        }

        void SendFrame()
        {
            // Time moves in tens, so this hits each multiple of 200 exactly. The update below runs
            // at every step regardless.
            if (_time % 200 == 0)
            {
                sender.Send([1]);
                sent.Enqueue(_time);
            }
            sender.Update();
        }
    }

    [Fact]
    public void ALinkKeepsWhatItsWindowCannotTakeAndCarriesFramesOfAnyLength()
    {
        var (near, far) = (Own(new RecordingServer()), Own(new RecordingServer()));
        near.Udp(0);
        far.Udp(0);
        Pumps.AddRange([near.Refresh, far.Refresh]);
        ProtocolConn? link = null;
        near.Connect(new(new(IPAddress.Loopback, far.UdpListener!.ActualPort)), opened => link = opened, Assert.Fail);
        Until(() => link is not null);

        // One very long body goes first, then 1000 short ones, so the comparison also shows that
        // none of them overtakes it.
        int[] lengths = [900_000, .. Enumerable.Range(1, 1000)];
        foreach (var length in lengths)
            near.Write(MessageWriter.Get(9, false, FrameTests.Noise(length)), ProtocolType.Speed, link!);
        Until(() => far.Frames.Count == lengths.Length);
        Assert.Equal(lengths.Select(FrameTests.Noise), far.Frames.Select(frame => frame.Body));
    }

    /// <summary>It used to block all that was said after it. A host pings every link, also one that is being made.</summary>
    [Fact]
    public async Task AWordOnALinkThatIsJustBeingMadeArrives()
    {
        const int Calls = 100;
        var (caller, host) = (Own(new RecordingServer()), Own(new RecordingServer()));
        caller.Udp(0);
        host.Udp(0);
        Pumps.AddRange([caller.Refresh, host.Refresh]);
        using var end = new CancellationTokenSource();
        // Greets from another thread, so that a write can meet a link at any stage of its making.
        var greeting = Task.Run(Greet);
        for (var call = 1; call <= Calls; call++)
        {
            ProtocolConn? link = null;
            caller.Connect(
                new(new(IPAddress.Loopback, host.UdpListener!.ActualPort)),
                made => link = made,
                Assert.Fail
            );
            Until(() => link is not null);
            caller.Write(MessageWriter.Get(9, false, [1]), ProtocolType.Speed, link!);
            // Each link is greeted once, so the total equals the number of calls so far.
            Until(() => caller.Frames.Count == call);
            host.UdpListener.RemoveSocket(new(IPAddress.Loopback, 0));
        }
        await end.CancelAsync();
        // Awaiting the task also brings up an exception thrown while greeting.
        await greeting;

        void Greet()
        {
            var greeted = new HashSet<ProtocolConn>();
            while (!end.IsCancellationRequested)
            {
                // Add returns true just the first time, which keeps a link from being greeted
                // twice.
                foreach (var link in host.Peers.Where(greeted.Add))
                    host.Write(MessageWriter.Get(9, false, [1]), ProtocolType.Speed, link);
            }
        }
    }

    [Fact]
    public void AReplacedLinkBeginsAnewWithTheOtherDevice()
    {
        using var first = new UdpClient(new IPEndPoint(IPAddress.Loopback, 0));
        using var second = new UdpClient(new IPEndPoint(IPAddress.Loopback, 0));
        var link = new UdpSocket((IPEndPoint)first.Client.LocalEndPoint!);
        AtEnd(link.Close);

        var ends = 0;
        var before = ConversationWith(first);
        link.Replace((IPEndPoint)second.Client.LocalEndPoint!);
        Assert.False(link.Connected);
        Assert.NotEqual(before, ConversationWith(second));
        // Replacing must neither send more to the first device nor report an end through the
        // callback.
        Assert.Equal((0, 0), (first.Available, ends));

        uint ConversationWith(UdpClient device)
        {
            link.Connect(() => { }, () => ends++, error => Assert.Fail(error.Message));
            link.Write([1], 1, () => { });
            Until(() => device.Available > 0);
            IPEndPoint? sender = null;
            return UdpServer.ReadUintAfter(device.Receive(ref sender), 0);
        }
    }

    [Fact]
    public void ATakenPortIsPassedOverAndAnUnansweredHandshakeFails()
    {
        var (first, second) = (Own(new RecordingServer()), Own(new RecordingServer()));
        first.Udp(0);
        var taken = first.UdpListener!.ActualPort;
        second.Udp(taken);
        // The port is still held by the first server, so the second has to settle on one of the
        // spare ports above it.
        Assert.InRange(second.UdpListener!.ActualPort, taken + 1, taken + UdpServer.SparePorts);

        // Once the first server is closed nobody answers on its port, and the short timeout keeps
        // the wait brief.
        first.CloseConnect();
        second.UdpListener.HandshakeTimeout = TimeSpan.FromMilliseconds(50);
        string? failure = null;
        second.Connect(new(new(IPAddress.Loopback, taken)), null, reason => failure = reason);
        Until(() => failure is not null);
        Assert.Equal("Connection timeout", failure);
    }

    internal static List<byte[]> TakeAll(Kcp receiver)
    {
        List<byte[]> messages = [];
        // A negative size means that no complete message is ready; zero would still count as a
        // message.
        while (receiver.PeekSize() is >= 0 and var length)
        {
            messages.Add(new byte[length]);
            receiver.Recv(messages[^1]);
        }
        return messages;
    }

    /// <summary>
    /// Other numbers in these tests hang on these settings: the 1200 limit in Carry, the lengths
    /// around 1176 and the window of 256.
    /// </summary>
    internal static Kcp Tuned(Kcp kcp)
    {
        kcp.NoDelay(noDelay: true, interval: 20, fastResend: 2, ignoreCongestion: false);
        kcp.SetMtu(1200);
        kcp.WndSize(256, 256);
        return kcp;
    }

    /// <summary>Two ends of a line that loses, doubles and reorders datagrams.</summary>
    private (Kcp, Kcp) Pair(int lossPercent, uint clockAtStart)
    {
        // The callbacks look up the other end through the array when they run, since it does not
        // exist yet when the first is made.
        var ends = new Kcp[2];
        ends[0] = Tuned(new(7, datagram => Carry(ends[1], datagram), Clock));
        ends[1] = Tuned(new(7, datagram => Carry(ends[0], datagram), Clock));
        return (ends[0], ends[1]);

        uint Clock() => (uint)(clockAtStart + _time);

        void Carry(Kcp to, ReadOnlySpan<byte> datagram)
        {
            Assert.InRange(datagram.Length, Kcp.HeaderLength, 1200);
            if (_random.Next(100) < lossPercent)
                return;
            // One datagram in twenty is doubled, and each copy draws its own delay of 5 to 59 ms.
            // The span must be copied, as it cannot be stored in the queue.
            for (var copies = _random.Next(20) == 0 ? 2 : 1; copies > 0; copies--)
                _underWay.Enqueue((to, datagram.ToArray()), _time + _random.Next(5, 60));
        }
    }

    /// <summary>
    /// Checks isDone before each step, then delivers, updates both ends and calls eachStep, all at
    /// the same _time. An hour of simulated time counts as stuck.
    /// </summary>
    private void RunUntil(Func<bool> isDone, Kcp sender, Kcp receiver, Action? eachStep = null)
    {
        for (; !isDone(); _time += 10)
        {
            Assert.True(_time < 3_600_000, "the conversation is stuck");
            while (_underWay.TryPeek(out _, out var due) && due <= _time)
            {
                var (to, datagram) = _underWay.Dequeue();
                Assert.True(to.Input(datagram));
            }
            sender.Update();
            receiver.Update();
            eachStep?.Invoke();
        }
    }
}
