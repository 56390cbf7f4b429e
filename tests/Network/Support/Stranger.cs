namespace Hexmarch.Tests;

using System.Collections.Concurrent;
using System.Net.WebSockets;
using System.Text;
using Hexmarch.Servers;
using Kiv.Halvex.Network;

/// <summary>
/// A player with a program of his own, which knows the centre's protocol and none of the game's manners.
/// </summary>
public sealed class Stranger : IDisposable
{
    private readonly ClientWebSocket _socket = new();
    private readonly byte[] _buffer = new byte[1 << 20];

    /// <param name="token">Empty for one who does not say who he is.</param>
    public Stranger(int port, string token)
    {
        _socket.ConnectAsync(new($"ws://127.0.0.1:{port}/vorlan.socket"), default).Wait();
        Send(new Frame((int)VorlanType.Open, []));
        if (token != "")
            Authenticate(token);
        _ = Receive();
    }

    public ConcurrentQueue<Frame> Heard { get; } = [];

    public void Authenticate(string token) =>
        Send(new Frame((int)VorlanType.Auth, [(byte)Service.Rooms, .. Encoding.UTF8.GetBytes(token)]));

    public void Send(RoomNote note) => Send(Service.Rooms.Frame(note.Event, Pack.Write(["", note.ToBytes()])));

    public void Send(Frame frame) =>
        _socket.SendAsync(frame.ToBytes(), WebSocketMessageType.Binary, endOfMessage: true, default).Wait();

    public void Dispose() => _socket.Abort();

    private async Task Receive()
    {
        try
        {
            for (var length = 0; ; )
            {
                var piece = await _socket.ReceiveAsync(_buffer.AsMemory(length), default);
                length += piece.Count;
                if (piece.MessageType == WebSocketMessageType.Close)
                    return;
                if (!piece.EndOfMessage)
                    continue;
                using var message = new MemoryStream(_buffer, 0, length);
                if (await Frame.Read(message, _ => length > 1) is { } frame)
                    Heard.Enqueue(frame.Expanded());
                length = 0;
            }
        }
        catch (Exception error) when (error is WebSocketException or OperationCanceledException)
        {
            // The test has ended.
        }
    }
}
