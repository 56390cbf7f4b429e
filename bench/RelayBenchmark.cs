/*
 * Sends one message per call on two routes through the same server and waits until it has arrived.
 * One route is a running room with a master and a member; the other is a pair of plain web
 * sockets, joined by a handler that the server runs ahead of its own. Their difference is what the
 * room's handling adds to the transport.
 */
namespace Hexmarch.Bench;

using System.Net.WebSockets;
using BenchmarkDotNet.Attributes;
using Hexmarch.Servers;
using Hexmarch.Tests;
using Kiv;
using Microsoft.AspNetCore.Http;

/// <summary>
/// How long does a frame take from the master to a member, beside the same bytes through a bare relay?
/// </summary>
[MemoryDiagnoser]
public class RelayBenchmark
{
    private static readonly byte[] Commands = new byte[40];
    /// <summary>
    /// Packed beforehand, so that the baseline pays for the transport alone.
    /// </summary>
    private static readonly byte[] SameBytes = new Frame(0x48, Pack.Write([2, Pack.Write([1000, Commands])])).ToBytes();

    private readonly DirectoryInfo _folder = Directory.CreateTempSubdirectory("hexmarch");
    /// <summary>
    /// Holds the server's end of the receiver's connection, to which the relay passes what the
    /// sender sends.
    /// </summary>
    private readonly TaskCompletionSource<WebSocket> _bareTarget = new();
    private readonly ClientWebSocket _bareSender = new(),
        _bareReceiver = new();
    private DevelopmentServer _server = null!;
    private Peer _master = null!,
        _member = null!;
    private long _nextFrame;
    /// <summary>
    /// Raised by the receiving task and read by the benchmark's thread, hence the interlocked and
    /// volatile access.
    /// </summary>
    private int _bareArrivals;

    [GlobalSetup]
    public void Connect()
    {
        LogTools.debug = false;
        _server = DevelopmentServer.Start(new(_folder.FullName) { Intercept = BareRelay });
        // The receiver goes first, because the first socket that the relay accepts becomes its
        // target.
        _bareReceiver.ConnectAsync(new($"ws://{_server.Address}/receiver"), default).Wait();
        _bareSender.ConnectAsync(new($"ws://{_server.Address}/sender"), default).Wait();
        // Not awaited: it counts arrivals in the background for as long as the connection lasts.
        _ = Forward(_bareReceiver, _ => CountArrival());

        _master = NewPeer();
        _member = NewPeer();
        // Each step needs the result of the one before: the member can join only a room it has
        // discovered, and the start waits until both are in.
        _master.Rooms.CreateRoom([], 2, "1");
        Until(() => _master.Count("admitted") > 0);
        _member.Rooms.RequestAllRooms();
        Until(() => _member.Rooms.GetAllDiscoveredRooms().Count > 0);
        _member.Rooms.Join(_master.Rooms.CurrentRoom!.identity!, "1");
        Until(() => _master.Rooms.CurrentRoom.clients == 2);
        _master.Rooms.StartRoom();
        Until(_member.Rooms.IsRunning);
    }

    [GlobalCleanup]
    public void Close()
    {
        _master.Dispose();
        _member.Dispose();
        _bareSender.Dispose();
        _bareReceiver.Dispose();
        _server.Dispose();
        _folder.Delete(recursive: true);
    }

    [Benchmark(Baseline = true)]
    public void BareWebSocketRelay()
    {
        // Read before sending. Otherwise a quick arrival could already be in the count, and the
        // loop would wait for another that never comes.
        var before = Volatile.Read(ref _bareArrivals);
        _bareSender.SendAsync(SameBytes, WebSocketMessageType.Binary, true, default).Wait();
        while (Volatile.Read(ref _bareArrivals) == before)
            Thread.Yield();
    }

    [Benchmark]
    public void ThroughTheCentre()
    {
        _master.Rooms.SendFrame(_nextFrame++, Commands);
        _master.Pump();
        // Nothing is pumped in this loop, so Frames has to be filled from elsewhere. The member's
        // pump afterwards makes its handling part of the cost.
        while (!_member.Frames.TryDequeue(out _))
            Thread.Yield();
        _member.Pump();
    }

    private Peer NewPeer()
    {
        // A fresh identifier for each peer makes the two different guests.
        var id = _server.Accounts.SignInGuest(Guid.NewGuid().ToString()).Id;
        var peer = new Peer(id, _server.Tokens.Issue(TokenKind.Centre, id), _server.EndPoint.Port);
        peer.Proxy.Join();
        return peer;
    }

    /// <summary>
    /// Pumps both peers, since a condition may depend on what either receives. It has no time
    /// limit.
    /// </summary>
    private void Until(Func<bool> condition)
    {
        for (; !condition(); Thread.Sleep(1))
        {
            _master.Pump();
            _member.Pump();
        }
    }

    private ValueTask CountArrival()
    {
        Interlocked.Increment(ref _bareArrivals);
        return ValueTask.CompletedTask;
    }

    private async Task BareRelay(HttpContext context, RequestDelegate next)
    {
        if (context.Request.Path.Value is not ("/sender" or "/receiver"))
        {
            await next(context);
            return;
        }
        using var socket = await context.WebSockets.AcceptWebSocketAsync();
        // Only the first call has an effect. The sender's call changes nothing, and its handler
        // gets the receiver's socket from the next line.
        _bareTarget.TrySetResult(socket);
        var target = await _bareTarget.Task;
        // Waiting here keeps the request and its socket open. The receiver sends nothing, so its
        // own handler merely waits.
        await Forward(socket, message => target.SendAsync(message, WebSocketMessageType.Binary, true, default));
    }

    /// <summary>
    /// Passes on each piece received as a whole message, so a message must fit into the 4096 bytes
    /// to arrive as one. An empty one, such as a close, ends the loop.
    /// </summary>
    private static async Task Forward(WebSocket source, Func<ReadOnlyMemory<byte>, ValueTask> send)
    {
        var buffer = new byte[4096];
        try
        {
            while (await source.ReceiveAsync(buffer.AsMemory(), default) is { Count: > 0 } message)
                await send(buffer.AsMemory(0, message.Count));
        }
        catch (Exception error) when (error is WebSocketException or OperationCanceledException) { }
    }
}
