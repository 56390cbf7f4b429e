/*
 * Connects to a WebSocket server and turns each message into one frame for the owner. Connect
 * starts Run, which opens the socket and gathers the pieces of a message in one buffer until it is
 * complete. Parse then copies out the header and calls the owner, whose reads take the rest from
 * that buffer before the callback returns. Close only starts the goodbye: the receive loop ends
 * when the server closes too or the closing time is over, and Run then calls the close callback.
 */
namespace Kiv.Halvex.Network;

using System.Net;
using System.Net.WebSockets;

/// <summary>A link over a WebSocket: one frame in each binary message.</summary>
public sealed class WebSocketAgent : ProtocolConn
{
    /// <summary>Without this header, the server takes a new WebSocket for the end of all older links.</summary>
    public const string KeepLinksHeader = "keep-links";

    private const int SmallBuffer = 4096;
    private const int LongestMessage = FrameFormat.maxLengthBytes + FrameFormat.ClientCap;
    private static readonly TimeSpan HandshakeTime = TimeSpan.FromSeconds(5);

    /// <summary>The last frames, among them the goodbye, get so long to reach the server.</summary>
    private static readonly TimeSpan ClosingTime = TimeSpan.FromSeconds(1);

    private readonly Uri _address;
    private readonly ClientWebSocket _socket = new();
    private readonly CancellationTokenSource _abort = new();
    private byte[] _head = [];
    private Action? _message;
    private byte[] _received = new byte[SmallBuffer];
    private int _length,
        _position;
    private volatile bool _isOpen;
    private bool _isClosed;

    /// <param name="address">Dialled instead of the URL.</param>
    /// <param name="keepsLinks">The client has other links, which the server is to keep.</param>
    public WebSocketAgent(Uri url, Uri? address = null, bool keepsLinks = false)
    {
        _address = address ?? url;
        if (new[] { url, _address }.FirstOrDefault(uri => uri.Scheme is not ("ws" or "wss")) is { } other)
            throw new ArgumentException("Unsupported protocol: " + other.Scheme);
        if (keepsLinks)
            _socket.Options.SetRequestHeader(KeepLinksHeader, "1");
    }

    /// <summary>A proxy to connect through; the system's own when it is not set.</summary>
    public Uri? proxyUri { get; init; }

    public bool Available { get; set; }
    public bool Writing { get; set; }
    public bool Connected => _isOpen && !Volatile.Read(ref _isClosed);

    public void Connect(Action open, Action close, Action<Exception> error)
    {
        // Set here and not in the constructor, because an init property gets its value only after
        // the constructor has run.
        if (proxyUri is not null)
            _socket.Options.Proxy = new WebProxy(proxyUri);
        _ = Task.Run(() => Run(open, close, error));
    }

    public void Accept(ref byte[] head, Action message)
    {
        _head = head;
        _message = message;
    }

    public void Read(ref byte[] content, int length) => Take(length).CopyTo(content);

    public void Read(MemoryStream buffer, int length, Action finish)
    {
        buffer.Write(Take(length));
        finish();
    }

    public void Release() => _position = 0;

    public void Write(byte[] content, int length, Action callback)
    {
        if (Connected)
            _ = Send(content.AsMemory(0, length), callback);
    }

    public void Refresh() { }

    public void Close()
    {
        Available = false;
        if (Interlocked.Exchange(ref _isClosed, true))
            return;
        // An open link keeps a second for the goodbye and the server's answer, then the token
        // aborts the socket. A link that is still connecting is cancelled without delay.
        _abort.CancelAfter(_isOpen ? ClosingTime : TimeSpan.Zero);
        if (_isOpen)
            _ = SayGoodbye();
    }

    private async Task Run(Action open, Action close, Action<Exception> error)
    {
        try
        {
            await Open();
            _isOpen = true;
            open();
            await Receive();
        }
        catch (Exception failure) when (failure is InvalidDataException || (!_isOpen && !_isClosed))
        {
            // A link that fails before it opens, or receives data it cannot accept, is an error. A
            // connection that breaks later is only logged, as is a handshake that Close cuts
            // short.
            error(failure);
        }
        catch (Exception failure) when (IsLinkEnd(failure))
        {
            LogTools.Info("[ SOCKET ] websocket ended: {0}", [failure.Message]);
        }
        finally
        {
            _isOpen = false;
            _socket.Dispose();
            close();
        }
    }

    private async Task Open()
    {
        // Close and the time limit can both cancel the handshake. The filter below tells them
        // apart, so that only the limit becomes a TimeoutException.
        using var limit = CancellationTokenSource.CreateLinkedTokenSource(_abort.Token);
        limit.CancelAfter(HandshakeTime);
        try
        {
            await _socket.ConnectAsync(_address, limit.Token);
        }
        catch (OperationCanceledException) when (!_isClosed)
        {
            throw new TimeoutException($"{_address.Host} did not answer");
        }
    }

    private async Task Receive()
    {
        // One registration for the life of the link: a token for each read would be garbage for each message.
        await using var abort = _abort.Token.Register(_socket.Abort);
        while (true)
        {
            var piece = await _socket.ReceiveAsync(_received.AsMemory(_length), CancellationToken.None);
            if (piece.MessageType == WebSocketMessageType.Close)
                return;
            _length += piece.Count;
            if (piece.EndOfMessage)
                Parse();
            else if (_length == _received.Length)
                Grow();
        }
    }

    private void Grow()
    {
        if (_length > LongestMessage)
            throw new InvalidDataException($"a message is longer than {LongestMessage} bytes");
        // Doubles the buffer, from 4096 to 8192 and so on, up to one byte more than the longest
        // message. A message of exactly that length still fits, while one that fills the extra
        // byte without ending is refused.
        Array.Resize(ref _received, Math.Min(2 * _length, LongestMessage + 1));
    }

    /// <summary>
    /// A message shorter than the header is dropped and the link goes on. After Close, messages are
    /// ignored while the loop waits for the end.
    /// </summary>
    private void Parse()
    {
        _position = 0;
        if (_length < _head.Length)
        {
            LogTools.Error("[ SOCKET ] an empty message is dropped");
        }
        else if (Connected)
        {
            Take(_head.Length).CopyTo(_head);
            _message?.Invoke();
        }
        // The owner must have read the body by now: a later read finds no bytes left and throws.
        _length = 0;
        if (_received.Length > FrameFormat.LargestPooled)
            _received = new byte[SmallBuffer];
    }

    /// <summary>
    /// Returns a view into the receive buffer, which the next message overwrites, so callers copy
    /// it at once. When its exception passes through the message callback, Run reports it as an
    /// error.
    /// </summary>
    private ReadOnlySpan<byte> Take(int length)
    {
        if (length > _length - _position)
            throw new InvalidDataException($"[ SOCKET ] read:{_length} {_position} {length}");
        _position += length;
        return _received.AsSpan(_position - length, length);
    }

    /// <summary>
    /// A ClientWebSocket allows one send at a time, so the next write has to wait for the callback,
    /// and the frame's array must stay unchanged until then.
    /// </summary>
    private async ValueTask Send(ReadOnlyMemory<byte> frame, Action callback)
    {
        try
        {
            await _socket
                .SendAsync(frame, WebSocketMessageType.Binary, endOfMessage: true, CancellationToken.None)
                .ConfigureAwait(false);
        }
        catch (Exception failure) when (IsLinkEnd(failure))
        {
            // Ends the receive loop, which reports the close.
            _socket.Abort();
        }
        callback();
    }

    /// <summary>
    /// Closes only the sending side, so the receive loop can go on until the server's own close
    /// arrives.
    /// </summary>
    private async Task SayGoodbye()
    {
        try
        {
            await _socket
                .CloseOutputAsync(WebSocketCloseStatus.NormalClosure, null, _abort.Token)
                .ConfigureAwait(false);
        }
        catch (Exception failure) when (IsLinkEnd(failure))
        {
            _socket.Abort();
        }
    }

    private static bool IsLinkEnd(Exception failure) =>
        failure is WebSocketException or IOException or OperationCanceledException or ObjectDisposedException;
}
