/*
 * Carries frames over a TCP connection that this side dials or that a listener has accepted.
 * Connect starts a thread that reads a header, calls the owner's message callback and then waits
 * for Release before it reads the next header. The owner's reads take length and body from the
 * same stream, so they belong between that callback and Release. Writes go to the socket beside
 * this, and a failure on either path passes through Fail to Close.
 */
namespace Kiv.Halvex.Network;

using System.Net;
using System.Net.Sockets;

/// <summary>
/// A link over TCP. It receives on a thread of its own: the owner's reads of length digits block, and must not hold a
/// thread of the pool.
/// </summary>
public sealed class TcpSocket : ProtocolConn
{
    private const int ChunkLength = 1024;
    private const int SendTimeout = 5000;

    private readonly IPEndPoint? _target;
    private readonly Socket _socket;
    private readonly byte[] _chunk = new byte[ChunkLength];
    /// <summary>
    /// Holds the receive thread between two frames. A Release that comes while the message callback
    /// still runs is counted, so the wait after it returns at once.
    /// </summary>
    private readonly SemaphoreSlim _released = new(0);
    private Stream _input = Stream.Null;
    private byte[] _head = [];
    private Action? _message,
        _close;
    private Action<Exception>? _error;
    private volatile bool _isOpen,
        _isClosed;

    public TcpSocket(IPEndPoint point)
    {
        _target = point;
        _socket = new(point.AddressFamily, SocketType.Stream, System.Net.Sockets.ProtocolType.Tcp)
        {
            SendTimeout = SendTimeout,
        };
    }

    /// <summary>A connection that a listener has accepted.</summary>
    public TcpSocket(Socket accepted)
    {
        _socket = accepted;
        _isOpen = true;
    }

    public bool Available { get; set; }
    public bool Writing { get; set; }
    public bool Connected => _isOpen && !_isClosed;

    public static TcpServer Listen(IPEndPoint point, Action<ProtocolConn> accept) => new(point, accept);

    public void Connect(Action open, Action close, Action<Exception> error)
    {
        _close = close;
        _error = error;
        new Thread(() => Run(open)) { IsBackground = true, Name = "TCP link" }.Start();
    }

    public void Accept(ref byte[] head, Action message)
    {
        _head = head;
        _message = message;
    }

    public void Read(ref byte[] content, int length) => Fill(content.AsSpan(0, length));

    /// <summary>
    /// Copies the body in chunks: a length of 2500 takes reads of 1024, 1024 and 452 bytes. It
    /// blocks until they have come, and finish runs before this returns.
    /// </summary>
    public void Read(MemoryStream buffer, int length, Action finish)
    {
        for (var left = length; left > 0; left -= ChunkLength)
        {
            var chunk = _chunk.AsSpan(0, Math.Min(left, ChunkLength));
            Fill(chunk);
            buffer.Write(chunk);
        }
        finish();
    }

    public void Release() => _released.Release();

    public void Write(byte[] content, int length, Action callback)
    {
        if (Connected)
            _ = Send(content.AsMemory(0, length), callback);
    }

    public void Refresh() { }

    public void Close()
    {
        Available = false;
        // Set before the thread is woken and the socket shut down, so that the loop ends and the
        // failures this causes are not reported as errors.
        _isClosed = true;
        _released.Release();
        try
        {
            // Disposing alone, under a blocked read, resets the connection and loses what was just sent.
            if (_isOpen)
                _socket.Shutdown(SocketShutdown.Both);
        }
        catch (Exception failure) when (failure is SocketException or ObjectDisposedException)
        {
            _isOpen = false;
        }
        _socket.Dispose();
        Interlocked.Exchange(ref _close, null)?.Invoke();
    }

    private void Run(Action open)
    {
        try
        {
            if (_target is not null)
                _socket.Connect(_target);
            _socket.NoDelay = true;
            _input = new BufferedStream(new NetworkStream(_socket));
            _isOpen = true;
            open();
            while (!_isClosed)
            {
                // Fewer bytes than a header mean that the stream has ended, also when the other
                // side closed between two frames.
                if (_input.ReadAtLeast(_head, _head.Length, throwOnEndOfStream: false) < _head.Length)
                    throw new IOException("Tcp Accept Head error");
                _message?.Invoke();
                _released.Wait();
            }
        }
        catch (Exception failure)
        {
            Fail(failure);
        }
    }

    /// <summary>
    /// Both the end of the stream and a closed socket reach the caller as an IOException.
    /// </summary>
    private void Fill(Span<byte> target)
    {
        try
        {
            _input.ReadExactly(target);
        }
        catch (ObjectDisposedException closed)
        {
            throw new IOException("the link was closed inside a frame", closed);
        }
    }

    private async ValueTask Send(ReadOnlyMemory<byte> frame, Action callback)
    {
        try
        {
            // The socket may take only part of the frame: after 1000 of 3000 bytes, the loop goes
            // on with the other 2000.
            while (!frame.IsEmpty)
                frame = frame[await _socket.SendAsync(frame).ConfigureAwait(false)..];
        }
        catch (Exception failure) when (failure is SocketException or ObjectDisposedException)
        {
            Fail(failure);
        }
        callback();
    }

    private void Fail(Exception failure)
    {
        if (!_isClosed)
            _error?.Invoke(failure);
        Close();
    }
}
