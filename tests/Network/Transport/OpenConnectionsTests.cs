namespace Hexmarch.Tests;

using System.Net;
using System.Net.Sockets;
using Hexmarch.Servers;
using Microsoft.AspNetCore.Connections.Features;
using Microsoft.AspNetCore.Http;

/// <summary>What the connections of one address may take from all others.</summary>
public sealed class OpenConnectionsTests : NetworkTest
{
    /// <summary>The receive buffer of a client that takes in little of an answer before it reads.</summary>
    private const int LittleRoom = 4 << 10;

    private readonly TcpListener _listener = new(IPAddress.Loopback, 0);

    public OpenConnectionsTests()
    {
        _listener.Start();
        Own(_listener);
    }

    /// <summary>The end of a connection discards what is still on its way, and a school's line may be slow.</summary>
    [Fact]
    public async Task ConnectionsMakeNoRoomBeforeTheirClientHasReadTheAnswer()
    {
        const int Answer = 100_000;
        var time = new JumpingTime();
        var connections = Open(new() { ConnectionsOfAnAddress = 1 }, time);
        var slow = Call(LittleRoom);
        using var first = await connections.Accept(_listener.Server);
        var request = new DefaultHttpContext { Connection = { RemoteIpAddress = IPAddress.Loopback } };
        request.Features.Set<IConnectionSocketFeature>(new ConnectionOf(first!));
        await connections.Answer(request, () => first!.SendAsync(new byte[Answer]));
        time.Ahead = TimeSpan.FromSeconds(1);

        var next = connections.Accept(_listener.Server);
        Assert.Equal(0, Call().GetStream().Read(new byte[1]));
        slow.GetStream().ReadExactly(new byte[Answer]);
        Until(() => Call().Connected && next.Wait(100));
        using var second = await next;
    }

    /// <summary>Of thousands a second, all others would wait behind those that wait to be served.</summary>
    [Fact]
    public async Task ConnectionsBeyondTheLimitNeverWaitToBeServed()
    {
        var connections = Open(new() { ConnectionsOfAnAddress = 2 });
        List<TcpClient> clients = [.. Enumerable.Range(0, 10).Select(_ => Call())];
        using var first = await connections.Accept(_listener.Server);
        using var second = await connections.Accept(_listener.Server);
        var next = connections.Accept(_listener.Server);
        Until(() => clients.Count(client => client.Client.Poll(0, SelectMode.SelectRead)) == 8);
        Assert.False(next.IsCompleted);

        await connections.Serve(first!, () => Task.CompletedTask);
        Call();
        using var third = await next;
        Assert.NotNull(third);
        next = connections.Accept(_listener.Server);
        _listener.Stop();
        Assert.Null(await next);
    }

    /// <summary>Each would be served for a moment. Tens of thousands a second kept the processor busy, and nobody else could connect.</summary>
    [Fact]
    public async Task ConnectionsThatEndAtOnceAreServedOnlySoOften()
    {
        const int Flood = 200;
        var time = new JumpingTime();
        var connections = Open(new() { NewConnections = new(atOnce: 8, perSecond: 2) }, time);
        var served = 0;
        var serving = ServeAll();
        for (var i = 0; i < Flood; i++)
            CallUntilClosed();
        Assert.InRange(served, 2, Flood / 2);

        time.Ahead = TimeSpan.FromMinutes(1);
        var before = served;
        CallUntilClosed();
        Assert.Equal(before + 1, served);
        _listener.Stop();
        await serving;

        async Task ServeAll()
        {
            while (await connections.Accept(_listener.Server) is { } connection)
            {
                served++;
                await connections.Serve(connection, () => Task.CompletedTask);
                connection.Dispose();
            }
        }

        void CallUntilClosed()
        {
            var client = Call();
            Until(() => client.Client.Poll(0, SelectMode.SelectRead));
        }
    }

    /// <summary>The system would keep megabytes for each of hundreds, and has little memory for all connections of a computer.</summary>
    [Fact]
    public async Task LittleWaitsInTheSocketOfAClientThatReadsNothing()
    {
        var connections = Open(new());
        Call(LittleRoom);
        using var connection = await connections.Accept(_listener.Server);
        connection!.Blocking = false;

        var sent = 0;
        var error = SocketError.Success;
        while (error == SocketError.Success)
            sent += connection.Send(new byte[16 << 10], 0, 16 << 10, SocketFlags.None, out error);
        Assert.Equal(SocketError.WouldBlock, error);
        Assert.InRange(sent, 1, 512 << 10);
    }

    /// <summary>On a computer with 2 GB, the system takes hardly anything from any client when all connections keep more than 120 MB.</summary>
    [Fact]
    public async Task AllConnectionsOfAnAddressTogetherKeepLittle()
    {
        var connections = Open(new());
        var buffers = new List<int>();
        for (var i = 0; i < new SocketOptions().ConnectionsOfAnAddress; i++)
        {
            Call();
            var connection = Own((await connections.Accept(_listener.Server))!);
            buffers.Add(connection.SendBufferSize + connection.ReceiveBufferSize);
        }
        // Linux doubles what it is asked for.
        Assert.InRange(buffers[0], 256 << 10, 512 << 10);
        Assert.InRange(buffers.Sum(), 1 << 20, 80 << 20);
    }

    /// <summary>The system keeps it for minutes, and a program could end thousands of connections like that.</summary>
    [Fact]
    public async Task AConnectionCountsUntilItsClientHasReadTheAnswer()
    {
        var answer = new byte[100_000];
        var connections = Open(new() { ConnectionsOfAnAddress = 1 });
        var client = Call(LittleRoom);
        using var connection = await connections.Accept(_listener.Server);
        var serving = connections.Serve(connection!, () => connection!.SendAsync(answer));
        Assert.False(serving.IsCompleted);

        var refused = Call();
        var next = connections.Accept(_listener.Server);
        Until(() => refused.Client.Poll(0, SelectMode.SelectRead));
        client.GetStream().ReadExactly(answer);
        await serving;
        Call();
        using var accepted = await next;
        Assert.NotNull(accepted);
    }

    private static OpenConnections Open(SocketOptions options, TimeProvider? time = null)
    {
        time ??= TimeProvider.System;
        return new(options, new(time), time);
    }

    private TcpClient Call(int receiveBuffer = 64 << 10)
    {
        var client = Own(new TcpClient { ReceiveBufferSize = receiveBuffer, ReceiveTimeout = 10_000 });
        client.Connect((IPEndPoint)_listener.LocalEndpoint);
        return client;
    }

    private sealed record ConnectionOf(Socket Socket) : IConnectionSocketFeature;
}
