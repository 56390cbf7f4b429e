namespace Hexmarch.Servers;

using System.Net;
using System.Net.Sockets;
using System.Runtime.InteropServices;
using Microsoft.AspNetCore.Connections.Features;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;
using Microsoft.AspNetCore.Server.Kestrel.Transport.Sockets;

/// <summary>
/// The connections to the servers. At the limit of its process for open files the whole program would end, and all matches
/// with it.
/// </summary>
public sealed class OpenConnections(SocketOptions limits, Allowances spent, TimeProvider time)
{
    /// <summary>
    /// Bytes that the system keeps in each direction for a client which reads slowly, or is read slowly; it doubles them. By itself it lets
    /// them grow to many megabytes, and when all connections of a computer together have a tenth of its memory, it takes hardly anything
    /// from any client.
    /// </summary>
    private const int LargestBuffer = 128 << 10;

    /// <summary>Each connection gets what this leaves for all that its address has by then, so the last of hundreds get little.</summary>
    private const int BuffersOfAnAddress = 4 << 20;

    /// <summary>For so long a connection keeps its place after an answer, whose end may still be on its way.</summary>
    private static readonly TimeSpan ShortestRest = TimeSpan.FromSeconds(0.2);

    /// <summary>The last frame of a link that ends.</summary>
    private const int LittleKept = 4 << 10;

    private readonly Lock _lock = new();

    /// <summary>By address, the latest last. While a connection waits for its next request, with the time of the last answer.</summary>
    private readonly Dictionary<IPAddress, OrderedDictionary<Socket, DateTimeOffset?>> _open = [];

    /// <summary>The addresses of which the log says that they have had too many connections.</summary>
    private readonly HashSet<IPAddress> _full = [];

    /// <summary>Opens a port. When that fails, the operator reads which address it is.</summary>
    public static Socket Listen(EndPoint address)
    {
        try
        {
            var listener = SocketTransportOptions.CreateDefaultBoundListenSocket(address);
            listener.Listen();
            return listener;
        }
        catch (SocketException error)
        {
            throw new IOException($"{error.Message} ({address})", error);
        }
    }

    /// <summary>
    /// The next connection, for <see cref="Serve"/>; null when the listener has been closed. Those of an address that has too many end
    /// here: a program that makes thousands a second would else keep everybody waiting behind them.
    /// </summary>
    public async Task<Socket?> Accept(Socket listener)
    {
        while (true)
        {
            try
            {
                var connection = await listener.AcceptAsync();
                if (TryAdd(AddressOf(connection.RemoteEndPoint), connection))
                    return connection;
                connection.Dispose();
            }
            catch (Exception error)
                when (error
                        is ObjectDisposedException
                            or SocketException { SocketErrorCode: SocketError.OperationAborted }
                )
            {
                return null;
            }
            catch (SocketException)
            {
                // The client has gone already. The next ones have not.
            }
        }
    }

    public async Task Serve(Socket connection, Func<Task> serve)
    {
        var address = AddressOf(connection.RemoteEndPoint);
        try
        {
            await serve();
            await UntilRead(connection);
        }
        finally
        {
            lock (_lock)
                Remove(address, connection);
        }
    }

    /// <summary>
    /// Answers a request. Until the next one, a new connection of the address may take the place of this one: a game keeps six for some
    /// seconds after it has opened its menu, and sixty games behind one address would else keep each other out.
    /// </summary>
    public async Task Answer(HttpContext request, Func<Task> answer)
    {
        var address = ClientAddress.Of(request.Connection.RemoteIpAddress);
        var connection = request.Features.GetRequiredFeature<IConnectionSocketFeature>().Socket;
        SetRest(address, connection, since: null);
        await answer();
        SetRest(address, connection, time.GetUtcNow());
    }

    /// <summary>Gets how many bytes the client has sent, and returns how long to wait with the next.</summary>
    public Func<long, TimeSpan> PaceOf(EndPoint? client)
    {
        var address = $"{AddressOf(client)}";
        return bytes => spent.Spend(limits.TrafficOfAnAddress, address, bytes);
    }

    /// <summary>
    /// The system keeps the rest of an answer for minutes after the connection has ended. A program could end thousands like that, so they
    /// count until then, and what is not read within a minute is discarded.
    /// </summary>
    private static async Task UntilRead(Socket connection)
    {
        for (var wait = 0; KeptFor(connection) > LittleKept; wait++)
        {
            if (wait == 600)
                connection.Close(timeout: 0);
            await Task.Delay(100);
        }
    }

    /// <summary>Bytes that the system keeps for the client; 0 when the connection has been closed here. Only Linux says it.</summary>
    private static int KeptFor(Socket connection)
    {
        const int SocketLevel = 1,
            MemoryInfo = 55,
            SendQueue = 5;
        if (!OperatingSystem.IsLinux())
            return 0;
        var memory = new int[9];
        try
        {
            connection.GetRawSocketOption(SocketLevel, MemoryInfo, MemoryMarshal.AsBytes(memory.AsSpan()));
        }
        catch (Exception error) when (error is ObjectDisposedException or SocketException)
        {
            return 0;
        }
        return memory[SendQueue];
    }

    private static IPAddress AddressOf(EndPoint? client) => ClientAddress.Of((client as IPEndPoint)?.Address);

    private bool TryAdd(IPAddress address, Socket connection)
    {
        lock (_lock)
        {
            var others = _open.GetValueOrDefault(address)?.Count ?? 0;
            var isFull = others >= limits.ConnectionsOfAnAddress;
            if (isFull && _open[address].Values.All(restsSince => restsSince is null))
            {
                if (_full.Add(address))
                    PlatformLog.Warning($"[Servers] {address} has {others} connections, and gets no more");
                return false;
            }
            // First, since each look through hundreds that rest would keep everybody's new connections waiting.
            if (!spent.Take(limits.NewConnections, $"{address}") || (isFull && !EndResting(address)))
                return false;
            connection.NoDelay = true;
            var buffer = Math.Min(LargestBuffer, BuffersOfAnAddress / (others + 1));
            connection.SendBufferSize = buffer;
            connection.ReceiveBufferSize = buffer;
            if (_open.Values.Sum(connections => connections.Count) >= limits.Connections)
                MakeRoom();
            if (!_open.TryGetValue(address, out var own))
                _open[address] = own = [];
            own.Add(connection, null);
            return true;
        }
    }

    /// <summary>The address with the most connections loses its latest one, so that nobody can keep the others out.</summary>
    private void MakeRoom()
    {
        var (address, connections) = _open.MaxBy(entry => entry.Value.Count);
        var latest = connections.GetAt(connections.Count - 1).Key;
        Remove(address, latest);
        latest.Dispose();
    }

    /// <summary>
    /// Ends the one that has waited for its next request for longest. Its client must have read the last answer, since the end would discard
    /// the rest. False when there is none.
    /// </summary>
    private bool EndResting(IPAddress address)
    {
        var latest = time.GetUtcNow() - ShortestRest;
        var connection = _open[address]
            .Where(entry => entry.Value <= latest)
            .OrderBy(entry => entry.Value)
            .Select(entry => entry.Key)
            .FirstOrDefault(connection => KeptFor(connection) == 0);
        if (connection is null)
            return false;
        Remove(address, connection);
        connection.Dispose();
        return true;
    }

    private void SetRest(IPAddress address, Socket connection, DateTimeOffset? since)
    {
        lock (_lock)
        {
            if (_open.TryGetValue(address, out var connections) && connections.ContainsKey(connection))
                connections[connection] = since;
        }
    }

    private void Remove(IPAddress address, Socket connection)
    {
        if (_open.TryGetValue(address, out var connections) && connections.Remove(connection) && connections.Count == 0)
            _open.Remove(address);
    }
}
