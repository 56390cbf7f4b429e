namespace Hexmarch.Tests;

using System.Net;
using System.Net.Sockets;
using System.Security.Cryptography;

/// <summary>A TCP relay on loopback between a client and a server, which a test can cut.</summary>
public sealed class Line : IDisposable
{
    private readonly TcpListener _listener = new(IPAddress.Loopback, 0);
    private readonly List<Socket> _sockets = [];
    private readonly int _target;
    private volatile bool _isCut,
        _swallows,
        _swallowsRequests,
        _swallowsAnswers;
    private int _calls;
    private long _bytesUp,
        _bytesDown;

    public Line(int targetPort)
    {
        _target = targetPort;
        _listener.Start();
        Port = ((IPEndPoint)_listener.LocalEndpoint).Port;
        _ = Task.Run(Accept);
    }

    public int Port { get; }

    /// <summary>From which the server is called.</summary>
    public IPAddress Address { get; set; } = IPAddress.Loopback;

    /// <summary>One of its own for a player, since the servers give each address its share.</summary>
    public static IPAddress NewAddress() => new([127, .. RandomNumberGenerator.GetBytes(2), 1]);

    /// <summary>Connections that were attempted.</summary>
    public int Calls => _calls;
    public long BytesUp => Interlocked.Read(ref _bytesUp);
    public long BytesDown => Interlocked.Read(ref _bytesDown);

    /// <summary>Ends the connections and refuses new ones.</summary>
    public void Cut()
    {
        lock (_sockets)
        {
            _isCut = true;
            _sockets.ForEach(socket => socket.Dispose());
            _sockets.Clear();
        }
    }

    /// <summary>Loses all bytes, and neither side is told, nor that the other one has ended.</summary>
    public void Swallow() => _swallows = true;

    /// <summary>The same for what the server says, while it still hears the client.</summary>
    public void SwallowAnswers() => _swallowsAnswers = true;

    /// <summary>Loses what the client says, while it still hears the server.</summary>
    public void SwallowRequests() => _swallowsRequests = true;

    public void Mend() => _isCut = _swallows = _swallowsRequests = _swallowsAnswers = false;

    public void Dispose()
    {
        _listener.Dispose();
        Cut();
    }

    private async Task Accept()
    {
        try
        {
            while (true)
                _ = Relay(await _listener.AcceptSocketAsync());
        }
        catch (Exception error) when (error is SocketException or ObjectDisposedException) { }
    }

    private async Task Relay(Socket client)
    {
        using var near = client;
        using var far = new Socket(Address.AddressFamily, SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
        Interlocked.Increment(ref _calls);
        lock (_sockets)
        {
            if (_isCut)
                return;
            near.NoDelay = true;
            _sockets.AddRange([near, far]);
        }
        try
        {
            far.Bind(new IPEndPoint(Address, 0));
            await far.ConnectAsync(IPAddress.Loopback, _target);
            Task<bool>[] copies = [Copy(near, far, isUp: true), Copy(far, near, isUp: false)];
            if (await await Task.WhenAny(copies))
                await Task.WhenAll(copies);
        }
        catch (Exception error) when (error is SocketException or ObjectDisposedException) { }
    }

    /// <summary>Until one side ends. True when bytes were lost.</summary>
    private async Task<bool> Copy(Socket from, Socket to, bool isUp)
    {
        var buffer = new byte[16 << 10];
        var hasLostBytes = false;
        try
        {
            while (await from.ReceiveAsync(buffer.AsMemory()) is > 0 and var length)
            {
                Interlocked.Add(ref isUp ? ref _bytesUp : ref _bytesDown, length);
                hasLostBytes |= _swallows || (isUp ? _swallowsRequests : _swallowsAnswers);
                if (!hasLostBytes)
                    await to.SendAsync(buffer.AsMemory(0, length));
            }
        }
        catch (Exception error) when (error is SocketException or ObjectDisposedException) { }
        return hasLostBytes;
    }
}
