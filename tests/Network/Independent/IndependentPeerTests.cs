/*
 * Checks our KCP, Snappy framing and WebSocket code against programs built on other
 * implementations, so that a mistake which our two sides share still shows. Each test starts a
 * peer, in Go or Python, as a child process and reads what it prints: PortOf waits for its port,
 * and Said for its later lines. The Go peer is built by BuildGoPeer for each test that needs it.
 * In the WebSocket tests both roles are swapped once: their centre with our player, then our
 * centre with their player.
 */
namespace Hexmarch.Tests;

using System.Net;
using System.Net.Sockets;
using Hexmarch.Servers;
using Kiv.Halvex.Network;

/// <summary>Our protocols against implementations from Debian, which <c>./test --long</c> installs.</summary>
public sealed class IndependentPeerTests : ServerTest
{
    private const string Python = "/usr/bin/python3";
    private static readonly string Here = Path.Combine(Places.Root, "tests", "Network", "Independent");

    [LongFact]
    public void KcpMessagesComeBackThroughALossyEcho()
    {
        var port = PortOf(Own(new ChildProcess(BuildGoPeer(Own(new DataFolder())), "kcp")));
        using var socket = new UdpClient(new IPEndPoint(IPAddress.Loopback, 0));
        socket.Connect(IPAddress.Loopback, port);
        var kcp = KcpTests.Tuned(new(7, datagram => socket.Send(datagram), () => (uint)Environment.TickCount));
        // From a single byte to the longest message that is allowed, then a hundred lengths from
        // 37 to 3,700 bytes.
        int[] lengths = [1, 1176, 1177, kcp.LongestMessage, .. Enumerable.Range(1, 100).Select(index => 37 * index)];
        foreach (var length in lengths)
            kcp.Send(FrameTests.Noise(length));

        List<byte[]> echoed = [];
        Until(() =>
        {
            // Takes in what has come, then flushes, which also sends lost parts again. Without
            // that repetition one lost datagram would stop the echo for good.
            for (IPEndPoint? sender = null; socket.Available > 0; )
                Assert.True(kcp.Input(socket.Receive(ref sender)));
            kcp.Flush();
            echoed.AddRange(KcpTests.TakeAll(kcp));
            // An empty send queue means that the peer has confirmed everything, not merely echoed
            // it.
            return echoed.Count == lengths.Length && kcp.WaitSnd == 0;
        });
        // Compares contents and order. This works because Noise gives the same bytes for the same
        // length.
        Assert.Equal(lengths.Select(FrameTests.Noise), echoed);
    }

    [LongFact]
    public void SnappyFramingIsUnderstoodBothWaysByClientAndServer()
    {
        var folder = Own(new DataFolder());
        var peer = BuildGoPeer(folder);
        // Noise that hardly shrinks, then zeros that shrink well. Together they are 220,000 bytes,
        // and a chunk of the format holds at most 65,536 plain bytes, so at least four chunks are
        // needed.
        byte[] plain = [.. FrameTests.Noise(70_000), .. new byte[150_000]];
        foreach (var frame in new[] { FrameTests.Build(5, compress: true, plain), new Frame(5, plain).ToBytes() })
            Assert.Equal(plain, Convert("unpack", ScriptedServer.Cut(frame).Body));

        var packed = Convert("pack", plain);
        Assert.Equal(plain, new Frame(5, packed, IsCompressed: true).Expanded().Body);
        var listener = Own(new RecordingServer());
        listener.Tcp(0);
        var theirs = FrameTests.Build(5, compress: false, packed);
        // The body is already packed by the peer. Setting the lowest bit marks it as compressed
        // without compressing it a second time.
        theirs[0] |= 1;
        using var client = new TcpClient();
        client.Connect(IPAddress.Loopback, listener.TcpListener!.LocalEndPoint.Port);
        client.GetStream().Write(theirs);
        Until(() => !listener.Frames.IsEmpty);
        Assert.Equal(plain, listener.Frames.Single().Body);

        byte[] Convert(string how, byte[] input)
        {
            File.WriteAllBytes(folder.At("in"), input);
            Run(peer, how, folder.At("in"), folder.At("out"));
            return File.ReadAllBytes(folder.At("out"));
        }
    }

    [LongFact]
    public void OurClientTalksToTheirWebSocketServer()
    {
        var centre = Own(new ChildProcess(Python, Path.Combine(Here, "peer.py"), "centre"));
        var peer = Own(new Peer("anna", "key", PortOf(centre)));
        Pumps.Add(peer.Pump);
        peer.Proxy.Join();
        peer.Rooms.CreateRoom("map".GetBytes(), 300, "1.2");
        Until(() => peer.Frames.Count == 3 && centre.Said("created") is not null);
        Assert.Equal("""anna [300, '1.2', b'map', b'{"name":"anna"}']""", centre.Said("created"));
        // The last number needs more than 32 bits, so a frame index cut to an int on the way would
        // show.
        Assert.Equal([0, 300, 1L << 40], peer.Frames);
        Assert.Equal("room", peer.Rooms.CurrentRoom!.identity);
    }

    [LongFact]
    public void TheirWebSocketClientTalksToOurCentre()
    {
        var master = Host(places: 2);
        var id = NewPlayer();
        var player = Own(
            new ChildProcess(
                Python,
                Path.Combine(Here, "peer.py"),
                "player",
                Server.Address,
                Server.Tokens.Issue(TokenKind.Centre, id)
            )
        );
        Until(() => player.Said("listed") is not null);
        Assert.Equal("[2, 1, False, '1', b'map']", player.Said("listed"));
        UntilHeard(master, $"{id} says 你好");
    }

    private int PortOf(ChildProcess server)
    {
        // The child chooses its port itself and prints it once it can be reached.
        Until(() => server.Said("port") is not null);
        return int.Parse(server.Said("port")!);
    }

    /// <summary>From Debian's source packages, without a download.</summary>
    private static string BuildGoPeer(DataFolder folder)
    {
        // The cache outlives the test's folder, so later runs need not compile the packages again.
        var cache = Path.Combine(Places.Root, "out", "go-cache");
        // With modules off, Go looks for packages under GOPATH alone, which is where Debian
        // installs their sources. Without cgo no C compiler is needed.
        Run(
            "env",
            "GO111MODULE=off",
            "GOPATH=/usr/share/gocode",
            "CGO_ENABLED=0",
            $"GOCACHE={cache}",
            "go",
            "build",
            "-o",
            folder.At("peer"),
            Path.Combine(Here, "peer.go")
        );
        return folder.At("peer");
    }

    private static void Run(string program, params string[] arguments)
    {
        using var child = new ChildProcess(program, arguments);
        // The child's own text becomes the message of a failure.
        Assert.True(child.Succeeds(), child.ToString());
    }
}
