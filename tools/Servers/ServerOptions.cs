namespace Hexmarch.Servers;

using System.Net;
using Microsoft.AspNetCore.Http;

/// <summary>How to start the servers. <paramref name="DataFolder"/> holds the database and the stored files.</summary>
public sealed record ServerOptions(string DataFolder)
{
    /// <summary>A free port on loopback unless set.</summary>
    public IPEndPoint Listen { get; init; } = new(IPAddress.Loopback, 0);

    public ServerSettings Settings { get; init; } = new();
    public SocketOptions Sockets { get; init; } = new();

    /// <summary>What the game can choose from. Only tests have several, since two servers share no accounts.</summary>
    public IReadOnlyList<Zone> Zones { get; init; } = [new("1")];

    /// <summary>The built content of the game, for its match maps and tables.</summary>
    public string ContentFolder { get; init; } = Machine.ContentFolder;

    public TimeProvider Time { get; init; } = TimeProvider.System;

    /// <summary>
    /// Sees every request before the servers do. Tests use it to record, delay, drop or answer requests.
    /// </summary>
    public Func<HttpContext, RequestDelegate, Task>? Intercept { get; init; }

    /// <summary><paramref name="Address"/> is "HOST:PORT" of the zone's centre; empty means this server.</summary>
    public sealed record Zone(string Id, string Address = "");
}
