namespace Hexmarch.Tests;

using System.Net.WebSockets;

/// <summary>The servers' end of a <see cref="SimulatedLink"/>, as the socket that they read.</summary>
/// <param name="send">Brings a frame to the player.</param>
/// <param name="end">Tells the player that the servers have ended the link.</param>
internal sealed class SimulatedServerEnd(Action<byte[]> send, Action end)
{
    private readonly Queue<byte[]> _frames = [];
    private int _position;
    private bool _hasEnded;
    private TaskCompletionSource _arrival = new();

    public void Take(byte[] frame)
    {
        _frames.Enqueue(frame);
        Wake();
    }

    public void End()
    {
        _hasEnded = true;
        Wake();
    }

    public void Send(byte[] frame) => send(frame);

    public WebSocket AsWebSocket() => new Socket(this);

    public Stream AsStream() => new TcpStream(this);

    public void ShutDown()
    {
        End();
        end();
    }

    /// <summary>Streams of the system would go on with another thread, if this one had a context.</summary>
    private void Wake()
    {
        var context = SynchronizationContext.Current;
        SynchronizationContext.SetSynchronizationContext(null);
        var arrival = _arrival;
        _arrival = new();
        arrival.SetResult();
        SynchronizationContext.SetSynchronizationContext(context);
    }

    /// <summary>Reads no further than to the end of a frame, and nothing at the end of the link.</summary>
    private async ValueTask<int> Read(Memory<byte> buffer)
    {
        while (_frames.Count == 0 && !_hasEnded)
            await _arrival.Task.ConfigureAwait(false);
        if (!_frames.TryPeek(out var frame))
            return 0;
        var piece = frame.AsMemory(_position);
        piece = piece[..Math.Min(piece.Length, buffer.Length)];
        piece.CopyTo(buffer);
        _position += piece.Length;
        if (_position == frame.Length)
        {
            _frames.Dequeue();
            _position = 0;
        }
        return piece.Length;
    }

    /// <summary>The rest of a memory stream is not used.</summary>
    private sealed class TcpStream(SimulatedServerEnd link) : MemoryStream
    {
        public override ValueTask<int> ReadAsync(Memory<byte> buffer, CancellationToken cancellationToken = default) =>
            link.Read(buffer);

        public override ValueTask WriteAsync(ReadOnlyMemory<byte> buffer, CancellationToken cancellationToken = default)
        {
            link.Send(buffer.ToArray());
            return default;
        }
    }

    private sealed class Socket(SimulatedServerEnd link) : WebSocket
    {
        public override WebSocketCloseStatus? CloseStatus => null;
        public override string? CloseStatusDescription => null;
        public override string? SubProtocol => null;
        public override WebSocketState State => WebSocketState.Open;

        public override async ValueTask<ValueWebSocketReceiveResult> ReceiveAsync(
            Memory<byte> buffer,
            CancellationToken cancellationToken
        )
        {
            var length = await link.Read(buffer);
            var kind = length == 0 ? WebSocketMessageType.Close : WebSocketMessageType.Binary;
            return new(length, kind, endOfMessage: link._position == 0);
        }

        public override Task SendAsync(
            ArraySegment<byte> buffer,
            WebSocketMessageType messageType,
            bool endOfMessage,
            CancellationToken cancellationToken
        )
        {
            link.Send([.. buffer]);
            return Task.CompletedTask;
        }

        public override void Abort() => link.ShutDown();

        public override Task CloseOutputAsync(
            WebSocketCloseStatus closeStatus,
            string? statusDescription,
            CancellationToken cancellationToken
        ) => Task.CompletedTask;

        public override Task CloseAsync(
            WebSocketCloseStatus closeStatus,
            string? statusDescription,
            CancellationToken cancellationToken
        ) => throw new NotSupportedException();

        public override Task<WebSocketReceiveResult> ReceiveAsync(
            ArraySegment<byte> buffer,
            CancellationToken cancellationToken
        ) => throw new NotSupportedException();

        public override void Dispose() { }
    }
}
