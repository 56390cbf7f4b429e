/*
 * Accepts WebSocket clients, queues what they send and lets the test send raw bytes or frames.
 * Each new connection replaces the socket that Send uses, while the Receive loops of earlier ones
 * go on filling the same queue. A client must have connected before the first Send.
 */
namespace Hexmarch.Tests;

using System.Collections.Concurrent;
using System.Net;
using System.Net.WebSockets;
using Hexmarch.Servers;
using Kiv.Halvex.Network;

/// <summary>A WebSocket server that says only what the test tells it to, to its latest client.</summary>
public sealed class ScriptedServer : IDisposable
{
    private readonly LocalServer _server;
    private volatile WebSocket? _socket;
    private int _extraLinks;

    public ScriptedServer() =>
        _server = new(async context =>
        {
            if (context.Request.Headers[WebSocketAgent.KeepLinksHeader] is not null)
                Interlocked.Increment(ref _extraLinks);
            var socket = (await context.AcceptWebSocketAsync(null)).WebSocket;
            _socket = socket;
            // Not awaited: the loop reads on after the handler has returned.
            _ = Receive(socket);
        });

    public int Port => new Uri(_server.Address).Port;

    /// <summary>How often the client has opened a link beside another one.</summary>
    public int ExtraLinks => _extraLinks;

    /// <summary>The client's messages, oldest first.</summary>
    public ConcurrentQueue<byte[]> Received { get; } = [];

    public static Frame Decode(byte[] message) => Cut(message).Expanded();

    /// <summary>
    /// Leaves the frame as it was read, where Decode also expands it.
    /// </summary>
    public static Frame Cut(byte[] message) =>
        Frame.Read(new MemoryStream(message), _ => message.Length > 1).AsTask().Result!.Value;

    /// <summary>
    /// Blocks until the message is sent, so calls from one thread keep their order and a failure
    /// surfaces in the test.
    /// </summary>
    public void Send(byte[] message) => _socket!.SendAsync(message, WebSocketMessageType.Binary, true, default).Wait();

    public void Send(int code, params object?[] values) => Send(new Frame(code, Pack.Write(values)).ToBytes());

    public void Dispose()
    {
        // Makes a pending ReceiveAsync throw, which ends the loop in Receive.
        _socket?.Abort();
        _server.Dispose();
    }

    private async Task Receive(WebSocket socket)
    {
        // A whole message has to fit into these 65,536 bytes.
        var buffer = new byte[1 << 16];
        try
        {
            for (var length = 0; ; )
            {
                // Appends behind the pieces already read: after 100 bytes, a last piece of 50
                // lands at offset 100 and 150 bytes are queued.
                var piece = await socket.ReceiveAsync(buffer.AsMemory(length), default);
                if (piece.MessageType == WebSocketMessageType.Close)
                    return;
                length += piece.Count;
                if (!piece.EndOfMessage)
                    continue;
                // The range makes a copy, so reusing the buffer leaves queued messages unchanged.
                Received.Enqueue(buffer[..length]);
                length = 0;
            }
        }
        catch (Exception error)
            when (error
                    is WebSocketException
                        or HttpListenerException
                        or OperationCanceledException
                        or ObjectDisposedException
            ) { }
    }
}
