namespace Hexmarch.Tests;

using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;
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
    private NetworkStream? _tcp;

    /// <param name="token">Empty for one who does not say who he is.</param>
    /// <param name="address">The stranger's own.</param>
    public Stranger(int port, string token, string address = "127.0.0.1")
        : this(port, "vorlan.socket", new Frame((int)VorlanType.Open, []), address)
    {
        if (token != "")
            Authenticate(token);
    }

    private Stranger(int port, string path, Frame open, string address = "127.0.0.1")
    {
        var http = new SocketsHttpHandler
        {
            ConnectCallback = async (call, stop) =>
            {
                var link = new TcpClient(new IPEndPoint(IPAddress.Parse(address), 0)) { NoDelay = true };
                await link.ConnectAsync(IPAddress.Loopback, call.DnsEndPoint.Port, stop);
                return link.GetStream();
            },
        };
        _socket.ConnectAsync(new($"ws://127.0.0.1:{port}/{path}"), new HttpMessageInvoker(http), default).Wait();
        Send(open);
        _ = Receive();
    }

    public ConcurrentQueue<Frame> Heard { get; } = [];
    public bool IsClosed => _socket.State is not (WebSocketState.Open or WebSocketState.Connecting);

    /// <summary>The id under which the centre keeps this connection; null before it has said so.</summary>
    public string? Session =>
        Heard
            .Where(frame => (VorlanType)frame.Code is VorlanType.Open or VorlanType.Reopen)
            .Select(frame => frame.Text)
            .FirstOrDefault();

    /// <summary>What the game server has said, packet by packet.</summary>
    public IEnumerable<Fields> HeardPackets =>
        Heard
            .Where(frame => frame.Code == GameSession.PacketsCode)
            .Select(frame => Pack.Read(frame.Body))
            .SelectMany(packets => Enumerable.Range(0, packets.Count).Select(packets.List));

    /// <summary>What the centre has said of rooms.</summary>
    public IEnumerable<RoomNote> HeardNotes(RoomEvent what) =>
        Heard
            .Where(frame => frame.Code == Service.Rooms.Frame(what, []).Code)
            .Select(frame => RoomNote.Read(what, frame.Body));

    public void Authenticate(string token) =>
        Send(new Frame((int)VorlanType.Auth, [(byte)Service.Rooms, .. Encoding.UTF8.GetBytes(token)]));

    /// <summary>Takes up the session of a link that is gone, without saying again whose it is.</summary>
    public static Stranger Again(int port, string session) =>
        new(port, "vorlan.socket", new Frame((int)VorlanType.Reopen, session));

    /// <summary>Takes the TCP link that the centre offers, and speaks on that from now on. The WebSocket stays open.</summary>
    public void MoveToTcp(int port)
    {
        _tcp = new TcpClient("127.0.0.1", port) { NoDelay = true }.GetStream();
        Send(new Frame((int)VorlanType.Reopen, Session!));
        _ = ReceiveTcp(_tcp);
    }

    /// <summary>At the game server, with its root namespace connected.</summary>
    public static Stranger AtGameServer(int port, string address = "127.0.0.1")
    {
        var stranger = new Stranger(port, "dravin.socket", new Frame((int)DravinType.Open, []), address);
        stranger.SendPackets([
            [DataType.Connect, 0, Array.Empty<byte>(), ""],
        ]);
        return stranger;
    }

    /// <summary>Requests to the root namespace, all in one frame. Each asks for an answer.</summary>
    public void Ask(params object?[][] requests) =>
        SendPackets([.. requests.Select(request => new object?[] { DataType.Event, 1, Array.Empty<byte>(), request })]);

    public void SendPackets(object?[][] packets) => Send(new Frame(GameSession.PacketsCode, Pack.Write(packets)));

    public void Send(RoomNote note) => Send(Service.Rooms.Frame(note.Event, Pack.Write(["", note.ToBytes()])));

    public void Send(Frame frame)
    {
        if (_tcp is null)
            _socket.SendAsync(frame.ToBytes(), WebSocketMessageType.Binary, endOfMessage: true, default).Wait();
        else
            _tcp.Write(frame.ToBytes());
    }

    /// <summary>The beginning of a message that may never end.</summary>
    public void SendPart(byte[] bytes) =>
        _socket.SendAsync(bytes, WebSocketMessageType.Binary, endOfMessage: false, default).Wait();

    public void Dispose()
    {
        _socket.Abort();
        _tcp?.Dispose();
    }

    private async Task ReceiveTcp(NetworkStream link)
    {
        try
        {
            while (await Frame.Read(link, code => code != (int)VorlanType.Pong) is { } frame)
                Heard.Enqueue(frame.Expanded());
        }
        catch (Exception error) when (error is IOException or ObjectDisposedException)
        {
            // The test has ended.
        }
    }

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
