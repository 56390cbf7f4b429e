namespace Hexmarch.Servers;

using System.Net.Sockets;
using System.Net.WebSockets;
using System.Threading.Channels;
using Kiv.Halvex.Network;

/// <summary>One socket to a client. Sending only queues, so it is safe under a lock.</summary>
/// <param name="host">The name by which the client has reached this machine.</param>
public abstract class Link(string host)
{
    // The sender's thread begins the write itself: a hop to another thread would double the relay's delay.
    private readonly Channel<byte[]> _outbox = Channel.CreateUnbounded<byte[]>(
        new() { SingleReader = true, AllowSynchronousContinuations = true }
    );
    private readonly TaskCompletionSource _closed = new(TaskCreationOptions.RunContinuationsAsynchronously);
    private long _backlog;

    public string Host => host;

    /// <summary>The size of what the client has not read yet.</summary>
    public long Backlog => Interlocked.Read(ref _backlog);

    /// <summary>Called for each frame that is sent.</summary>
    public Action? OnSend { get; set; }

    /// <summary>The client's.</summary>
    public string Address { get; init; } = "";
    public DateTimeOffset LastHeard { get; set; }

    /// <summary>
    /// What was sent before has arrived. Hearing the client does not prove that: its pings may have waited in a broken line too.
    /// </summary>
    public DateTimeOffset ArrivedUntil { get; protected set; }

    /// <summary>Pings on the client's other links since this one was last heard.</summary>
    public int MissedPings { get; set; }

    /// <summary>Null until the client has opened or resumed a session on this link.</summary>
    public Session? Session { get; set; }

    public void Send(Frame frame) => Send(frame.ToBytes());

    public void Send(byte[] frame)
    {
        OnSend?.Invoke();
        Interlocked.Add(ref _backlog, SizeOf(frame));
        _outbox.Writer.TryWrite(frame);
    }

    /// <summary>In memory, while it waits. A pong has ten bytes, and millions may wait.</summary>
    public static int SizeOf(byte[] frame) => frame.Length + RoomLimits.AroundAFrame;

    /// <summary>A pong is being sent.</summary>
    public abstract void OnPong(DateTimeOffset now);

    /// <summary>The client has answered the next pong.</summary>
    public virtual void OnPongAnswered() { }

    public void Close() => _closed.TrySetResult();

    /// <summary>Hands on each received frame, until the link ends.</summary>
    /// <param name="longestBody">Of the next frame. A longer one ends the link, since its beginning would fill the memory.</param>
    /// <param name="received">Returns how long to wait with the next frame.</param>
    public async Task Run(Func<int, bool> hasBody, Func<int> longestBody, Func<Frame, Task<TimeSpan>> received)
    {
        var ending = EndWhenClosed();
        var writing = WriteAll();
        try
        {
            while (await Read(hasBody, longestBody()) is { } frame)
            {
                if (await received(frame) is var pause && pause > TimeSpan.Zero)
                    await Task.Delay(pause);
            }
        }
        catch (Exception error) when (error is InvalidDataException or EndOfStreamException)
        {
            PlatformLog.Warning($"[Servers] a link is dropped: {error.Message}");
        }
        catch (Exception error) when (IsLinkEnd(error))
        {
            // Links break all the time; the session waits for the client to come back.
        }
        finally
        {
            Close();
            await ending;
            await writing;
        }
    }

    protected abstract ValueTask<Frame?> Read(Func<int, bool> hasBody, int longestBody);

    protected abstract ValueTask Write(byte[] frame);

    /// <summary>Ends the reads and writes that are under way.</summary>
    protected abstract void Abort();

    /// <summary>Tokens would make every read and write take a slower path.</summary>
    private async Task EndWhenClosed()
    {
        await _closed.Task;
        _outbox.Writer.TryComplete();
        Abort();
    }

    private async Task WriteAll()
    {
        try
        {
            while (await _outbox.Reader.WaitToReadAsync())
            {
                while (_outbox.Reader.TryRead(out var frame))
                {
                    await Write(frame);
                    Interlocked.Add(ref _backlog, -SizeOf(frame));
                }
            }
        }
        catch (Exception error) when (IsLinkEnd(error))
        {
            Close();
        }
        finally
        {
            // The client's last frame may still wait for its turn, and would keep all this in memory.
            _outbox.Writer.TryComplete();
            while (_outbox.Reader.TryRead(out _)) { }
        }
    }

    private static bool IsLinkEnd(Exception error) =>
        error
            is IOException
                or SocketException
                or WebSocketException
                or OperationCanceledException
                or ObjectDisposedException;
}

/// <summary>One frame in each binary message.</summary>
public sealed class WebSocketLink(WebSocket socket, string host) : Link(host)
{
    /// <summary>The client has opened it beside a link that lives.</summary>
    public bool KeepsLinks { get; init; }

    private readonly byte[] _piece = new byte[16 << 10];
    private readonly MemoryStream _message = new();
    private long _pongs,
        _answers;

    /// <summary>The pong whose answer is awaited.</summary>
    private (long Number, DateTimeOffset At)? _awaited;

    public override void OnPong(DateTimeOffset now)
    {
        _pongs++;
        _awaited ??= (_pongs, now);
    }

    public override void OnPongAnswered()
    {
        _answers++;
        if (_awaited is not { } pong || pong.Number > _answers)
            return;
        ArrivedUntil = pong.At;
        _awaited = null;
    }

    protected override async ValueTask<Frame?> Read(Func<int, bool> hasBody, int longestBody)
    {
        _message.SetLength(0);
        ValueWebSocketReceiveResult piece;
        do
        {
            piece = await socket.ReceiveAsync(_piece.AsMemory(), default);
            if (piece.MessageType == WebSocketMessageType.Close)
            {
                await socket.CloseOutputAsync(WebSocketCloseStatus.NormalClosure, null, default);
                return null;
            }
            _message.Write(_piece, 0, piece.Count);
            if (_message.Length > longestBody + _piece.Length)
                throw new InvalidDataException("a message is too long");
        } while (!piece.EndOfMessage);
        _message.Position = 0;
        return await Frame.Read(_message, hasBody) ?? throw new InvalidDataException("a message is empty");
    }

    protected override ValueTask Write(byte[] frame) =>
        socket.SendAsync(frame.AsMemory(), WebSocketMessageType.Binary, endOfMessage: true, default);

    protected override void Abort() => socket.Abort();
}

/// <param name="shutDown">Ends the stream in both directions. What was sent still arrives.</param>
public sealed class TcpLink(Stream stream, Action shutDown) : Link("")
{
    private static readonly TimeSpan ShortestPause = TimeSpan.FromSeconds(0.5),
        LongestPause = TimeSpan.FromSeconds(2);

    /// <summary>There and back, on a slow line.</summary>
    private static readonly TimeSpan InFlight = TimeSpan.FromSeconds(2.5);

    private readonly BufferedStream _input = new(stream);
    private DateTimeOffset _pongAt;

    /// <summary>
    /// A client answers no pongs here, but it pings once a second. Pings that come late, or all at once, have waited in a broken line, and
    /// the client may have given that up.
    /// </summary>
    public override void OnPong(DateTimeOffset now)
    {
        var pause = now - _pongAt;
        if (pause > ShortestPause && pause < LongestPause)
            ArrivedUntil = now - InFlight;
        _pongAt = now;
    }

    protected override ValueTask<Frame?> Read(Func<int, bool> hasBody, int longestBody) =>
        Frame.Read(_input, hasBody, longestBody);

    protected override ValueTask Write(byte[] frame) => stream.WriteAsync(frame);

    protected override void Abort()
    {
        try
        {
            shutDown();
        }
        catch (Exception error) when (error is ObjectDisposedException or SocketException)
        {
            // It has ended already.
        }
    }
}
