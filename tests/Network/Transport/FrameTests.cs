/*
 * Checks how frames are laid out, cut from a stream or datagram, capped and queued, and how
 * records turn into MessagePack bytes and back. Build lets a MessageWriter make a whole frame, and
 * Noise yields the same bytes for the same length, so expected bodies can be made again instead of
 * kept. The TCP tests take a RecordingServer and a bare socket from ConnectOverTcp, send bytes,
 * and wait with Until or UntilLogged before they look at what the server has queued.
 */
namespace Hexmarch.Tests;

using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;
using Hexmarch.Servers;
using Kiv.Halvex.Network;
using ProtocolType = Kiv.Halvex.Network.ProtocolType;

public sealed class FrameTests : NetworkTest
{
    /// <summary>
    /// The first byte is twice the code, plus one for a compressed body, so code 5 gives 0A. The
    /// length follows in digits of seven bits, lowest first, with the high bit set while more
    /// follow: 300 is 2 * 128 + 44, hence AC 02. An empty body has no length byte.
    /// </summary>
    [Theory]
    [InlineData(0, "0A")]
    [InlineData(1, "0A 01")]
    [InlineData(127, "0A 7F")]
    [InlineData(128, "0A 80 01")]
    [InlineData(300, "0A AC 02")]
    [InlineData(16_384, "0A 80 80 01")]
    [InlineData(2_097_152, "0A 80 80 80 01")]
    public void AFrameIsHeaderLengthAndBody(int length, string head)
    {
        var body = Noise(length);
        Assert.Equal([.. Hex(head), .. body], Build(5, compress: false, body));
    }

    [Fact]
    public void FramesAreCutFromAStreamThatArrivesInAnyPieces()
    {
        var (listener, socket) = ConnectOverTcp();
        byte[] repetitive = [.. Enumerable.Repeat((byte)7, 200_000)];
        // The fourth entry is code 4 with length 1: the digits 81 80 80 80 add up to 1, and the
        // next byte, 2A, is already the body, 42.
        byte[] stream =
        [
            .. Build(2, compress: false, Noise(1025)),
            .. Hex("02"), // has no body
            .. Hex("06 00"), // announces none, and is skipped
            .. Hex("08 81 80 80 80 2A"), // the fourth digit ends the length
            .. Build(5, compress: true, repetitive),
            .. new Frame(6, Noise(70_000)).ToBytes(),
        ];
        // Pieces of 1 to 699 bytes cut through headers, lengths and bodies, and the fixed seed
        // repeats the same cuts. Send may take less than it is offered, so the rest moves on by
        // what it returns.
        var random = new Random(1);
        for (var rest = stream.AsMemory(); !rest.IsEmpty; )
            rest = rest[socket.Send(rest.Span[..Math.Min(rest.Length, random.Next(1, 700))])..];

        Until(() => listener.Frames.Count == 5);
        Assert.Equal([2, 1, 4, 5, 6], listener.Frames.Select(frame => (int)frame.Code));
        Assert.Equal([Noise(1025), null, [42], repetitive, Noise(70_000)], listener.Frames.Select(frame => frame.Body));
    }

    /// <summary>
    /// The first length is 1 + 64 * 16,384 = 1,048,577. In the other rows the outer length matches
    /// the bytes that follow, so the refusal has to come from the compressed body: 0F announces 15
    /// bytes and 15 are there, but the block inside announces 9 and has one.
    /// </summary>
    [Theory]
    [InlineData("a body above the cap", "04 81 80 40", "longer than")]
    [InlineData("a block that announces 2 GB", "05 17 FF060000734E61507059 00090000 00000000 FFFFFFFF07", "announces")]
    [InlineData("a stream that is cut off", "05 0F FF060000734E61507059 00090000 00", "cut off")]
    [InlineData("a wrong checksum", "05 13 FF060000734E61507059 01050000 00000000 41", "Accept Error")]
    public void AListenerDropsALinkThatSends(string what, string bytes, string reason)
    {
        var (listener, socket) = ConnectOverTcp();
        socket.Send(Hex(bytes));
        UntilLogged(reason);
        Until(() => listener.Peers.Count == 0, $"the end of the link that sent {what}");
        Assert.Empty(listener.Frames);
    }

    [Fact]
    public void ASmallBodyMayNotExpandBeyondTheCap()
    {
        var (listener, socket) = ConnectOverTcp();
        // The first body expands to exactly the cap and must arrive; one byte more is refused.
        socket.Send(Build(2, compress: true, new byte[FrameFormat.ListenerCap]));
        socket.Send(Build(2, compress: true, new byte[FrameFormat.ListenerCap + 1]));
        UntilLogged("expands to more than");
        Assert.Single(listener.Frames);
    }

    [Fact]
    public void ALongQueueLeavesInOrderFromSeveralThreads()
    {
        const int Each = 30_000;
        var (listener, socket) = ConnectOverTcp();
        var link = listener.Peers.Single();
        // Nobody reads yet, so most of it queues up and is then written in one go.
        Parallel.For(
            0,
            4,
            thread =>
            {
                for (var index = 0; index < Each; index++)
                {
                    listener.Write(
                        MessageWriter.Get((byte)thread, false, [.. BitConverter.GetBytes(index), .. new byte[96]]),
                        ProtocolType.Default,
                        link
                    );
                }
            }
        );

        using var input = new BufferedStream(new NetworkStream(socket));
        var next = new int[4];
        // One header byte, one length byte and a body of 4 + 96 bytes make 102.
        var frame = new byte[102];
        for (var count = 0; count < 4 * Each; count++)
        {
            input.ReadExactly(frame);
            // Threads may interleave, so order is checked per thread: the header is twice the
            // thread's number, and the index starts behind the two leading bytes.
            Assert.Equal(next[frame[0] / 2]++, BitConverter.ToInt32(frame, 2));
        }
    }

    [Theory]
    [InlineData("8E 02 41 42", "AB")]
    [InlineData("8E 03 41 42", null)]
    [InlineData("8E 80", null)]
    [InlineData("8E", null)]
    public void ADatagramHasABodyOnlyWhenItIsComplete(string datagram, string? body)
    {
        // 8E is twice 0x47, so the code survives even when the length is missing, unfinished or
        // larger than what follows. The body then reads as null.
        var message = MessageReader.FromDatagram(null, Hex(datagram))!;
        Assert.Equal((0x47, body), (message.code, message.ReadString()));
        Assert.Null(message.ReadBytes());
        message.Close();
    }

    [Fact]
    public void RecordsArePositionalAndTolerant()
    {
        Assert.Equal(Hex("94 C400 C2 A0 00"), Wire.Encode(new RoomMessage()));
        Assert.Equal(Hex("93 A161 A176 A174"), Wire.Encode(new AppPacket("a", "v", "t")));
        // Values held as object keep the width of their type here: the byte 5 becomes CC05 and the
        // int 1 takes five bytes. EncodeShort, tested below, shortens them.
        Assert.Equal(
            Hex("94 02 07 C40103 92 CC05 D200000001"),
            Wire.Encode(
                new NsData
                {
                    type = DataType.Event,
                    id = 7,
                    nsp = [3],
                    data = new object[] { (byte)5, 1 },
                }
            )
        );

        // Three elements fill the first three members, and those left out keep their defaults.
        var shorter = Wire.Require<RoomInfo>(Pack.Write(["room", 4, 2]));
        Assert.Equal(
            ("room", 4, 2, false, null, null),
            (shorter.identity, shorter.number, shorter.clients, shorter.running, shorter.appVersion, shorter.data)
        );
        // Nil becomes an empty array or text, and the two surplus elements are passed over.
        var longer = Wire.Require<RoomMessage>(Pack.Write([null, true, null, 3, "more", new[] { 1, 2 }]));
        Assert.Equal((0, true, "", 3), (longer.data.Length, longer.state, longer.clientId, longer.subType));
        Assert.Null(Wire.Decode<RoomMessage>(Hex("C0")));

        var envelope = new P2PPacket(1, Pack.Write(["call", 7]));
        Assert.Equal(["call", "7"], envelope.Array()!.Select(Items.TextOf));
        Assert.Equal("7", new P2PPacket(1, Hex("07")).String());
    }

    /// <summary>
    /// The type of a whole number does not matter, its value does: 300 needs CD and two bytes, 1u
    /// fits in one. A float keeps its four bytes, a byte array stays binary, and other arrays are
    /// shortened element by element.
    /// </summary>
    [Theory]
    [InlineData(1u, "01")]
    [InlineData(-1L, "FF")]
    [InlineData((byte)200, "CC C8")]
    [InlineData(300, "CD 012C")]
    [InlineData(ulong.MaxValue, "CF FFFFFFFFFFFFFFFF")]
    [InlineData(1f, "CA 3F800000")]
    [InlineData(null, "C0")]
    [InlineData(new byte[] { 1, 2 }, "C402 0102")]
    [InlineData(new ushort[] { 1, 2 }, "92 01 02")]
    [InlineData(new object[] { 5, new object[] { 6L, "a" } }, "92 05 92 06 A161")]
    public void WholeNumbersOfAnArrayTakeTheirShortestForm(object? value, string bytes) =>
        Assert.Equal(Hex("91" + bytes), Wire.EncodeShort([value]));

    [Theory]
    [InlineData("91", 100_000)]
    [InlineData("DD 00010000", 30_000)]
    public void NestedHeadersCostNeitherStackNorMemory(string header, int times)
    {
        var bytes = Hex(string.Concat(Enumerable.Repeat(header, times)));
        // A first call lets one-time setup allocate before the count begins.
        Wire.Decode<object>(Hex("90"));
        var before = GC.GetAllocatedBytesForCurrentThread();
        // Each header is the first element of the one before. DD 00010000 announces 65,536
        // elements, so reserving room for even one such array would exceed the limit below, which
        // covers both readers together.
        Assert.Throws<InvalidDataException>(() => Wire.Decode<object>(bytes));
        Assert.Throws<InvalidDataException>(() => Pack.Read(bytes));
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 200_000);
    }

    /// <summary>For each that the serializer itself refuses, the runtime keeps 3 KB, so nobody may send it thousands.</summary>
    [Theory]
    [InlineData("90")]
    [InlineData("80")]
    [InlineData("C401 01")]
    public void AnOddKeyOfAMapIsRefusedBeforeTheSerializerReadsIt(string key)
    {
        var error = Assert.Throws<InvalidDataException>(() => Wire.Decode<object?[]>(Hex($"91 82 01 90 {key} 90")));
        // An inner exception would mean that the serializer had already thrown.
        Assert.Null(error.InnerException);
        // The same bytes are welcome as values, so only their place as a key is refused.
        var map = Assert.IsType<Dictionary<object, object?>>(
            Wire.Decode<object?[]>(Hex($"91 82 01 {key} 02 {key}"))![0]
        );
        Assert.Equal(2, map.Count);
    }

    internal static byte[] Build(byte code, bool compress, byte[] body)
    {
        var writer = MessageWriter.Get(code, compress, body);
        Assert.True(writer.TryBuild(out var frame, out var length));
        // The buffer may be longer than the frame. The range makes a new array, taken before the
        // writer is closed.
        var copy = frame[..length];
        writer.Close();
        return copy;
    }

    /// <summary>
    /// The length is also the seed, so callers can compare bodies by length alone.
    /// </summary>
    internal static byte[] Noise(int length)
    {
        var bytes = new byte[length];
        new Random(length).NextBytes(bytes);
        return bytes;
    }

    private (RecordingServer, Socket) ConnectOverTcp()
    {
        var listener = Own(new RecordingServer());
        listener.Tcp(0);
        var socket = Own(new Socket(SocketType.Stream, System.Net.Sockets.ProtocolType.Tcp) { NoDelay = true });
        socket.Connect(IPAddress.Loopback, listener.TcpListener!.LocalEndPoint.Port);
        // Connect can return before the server has listed the link, and callers rely on exactly
        // one peer.
        Until(() => listener.Peers.Count == 1);
        return (listener, socket);
    }
}

/// <summary>A listener that keeps what it receives. It has no discovery ports, so it never broadcasts.</summary>
internal sealed class RecordingServer : Server, IDisposable
{
    public RecordingServer() => discoveryPorts = [];

    public ConcurrentQueue<(byte Code, byte[]? Body)> Frames { get; } = [];

    public void Dispose() => CloseConnect();

    /// <summary>
    /// Code 1 is a whole frame without a length or body, which is why a lone 02 is cut off
    /// correctly.
    /// </summary>
    protected override bool NeedReadContinue(ProtocolType protocolType, byte code) => code != 1;

    protected override void OnAccept(ProtocolConn conn, ProtocolType protocolType, MessageReader message) =>
        Frames.Enqueue((message.code, message.ReadBytes()));

    protected override void OnClose(ProtocolConn conn, ProtocolType protocolType) { }
}
