namespace Hexmarch.Servers;

using System.Net;
using System.Net.Sockets;
using Kiv.Halvex.Network;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Connections.Features;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Http;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Hosting;

/// <summary>
/// All development servers behind one port. <c>./serve</c> runs one; a test starts its own in process and disposes it.
/// A new service gets a property here and a line in <see cref="MapEndpoints"/>.
/// </summary>
public sealed class DevelopmentServer : IDisposable
{
    private const string CentrePath = "/vorlan.socket";
    private const string GameServerPath = "/dravin.socket";
    private const int LargestRequest = 6 << 20;

    /// <summary>What is read of a request while it waits for its turn.</summary>
    private const int LargestWaitingRequest = 64 << 10;

    /// <summary>
    /// Turns of all kinds can keep eight threads waiting for the database or the disk. With two cores there would be two, and more only after
    /// half a second, in which all matches stood still.
    /// </summary>
    private const int FewestThreads = 16;

    private readonly WebApplication _app;

    /// <summary>It opens no port: see <see cref="Start"/>.</summary>
    public DevelopmentServer(ServerOptions options)
    {
        Options = options;
        Spent = new(options.Time);
        Turns = new(restTime: options.Time);
        SlowTurns = new(atOnce: 1, restTime: options.Time);
        UploadTurns = new(atOnce: 1, restTime: options.Time, restFactor: 3);
        Directory.CreateDirectory(options.DataFolder);
        ManagerToken = Secrets.Keep(ManagerTokenIn(options.DataFolder));
        Copies = new(options.DataFolder, options.Time);
        // The database may be of a former version until it is opened.
        Copies.Tick();
        Database = new(Path.Combine(options.DataFolder, "servers.db"));
        FirstAnswers = new(options.Time);
        Tokens = new(Database);
        Accounts = new(Database, Tokens, Spent, options.Time);
        Storage = new(Path.Combine(options.DataFolder, "store"));
        Leaderboards = new(Database, options.Time);
        Maps = new(Database, Accounts, Storage, Leaderboards, Copies, options.Time);
        Orders = new(Database, Accounts, Spent, options);
        ChatLog = new(Database);
        Friendships = new(Database, Presence, ChatLog, options.Time);
        Connections = new(options.Sockets, Spent, options.Time);
        Centre = new(this);
        GameServer = new(this);
        _app = BuildApp();
    }

    public ServerOptions Options { get; }

    /// <summary>What room hosts and the operator's commands present. It can award trophies and remove players.</summary>
    public string ManagerToken { get; }
    public Allowances Spent { get; }
    public DailyCopies Copies { get; }
    public Database Database { get; }
    public OpenConnections Connections { get; }
    public Turns Turns { get; }

    /// <summary>
    /// For passwords and pages of the workshop, which strangers can make long. All other requests would wait behind them.
    /// </summary>
    public Turns SlowTurns { get; }

    /// <summary>
    /// For files. A map of a few KB can take 100 ms to check, and a class that opens the workshop would wait for one before each page.
    /// Nobody uploads much, so an address gets a quarter of the time.
    /// </summary>
    public Turns UploadTurns { get; }

    /// <summary>
    /// For each part of a stored file. It may have to come from the disk, and a thread waits meanwhile: hundreds of downloads would
    /// leave none for the matches.
    /// </summary>
    public Turns FileTurns { get; } = new();
    public FirstAnswers FirstAnswers { get; }

    /// <summary>Bodies of requests whose end or turn has not come yet.</summary>
    public HeldBytes UnansweredRequests { get; } = new();

    /// <summary>Answers to requests that their clients have not read yet.</summary>
    public HeldBytes UnreadAnswers { get; } = new();
    public Tokens Tokens { get; }
    public Accounts Accounts { get; }
    public ObjectStore Storage { get; }
    public Leaderboards Leaderboards { get; }
    public WorkshopMaps Maps { get; }
    public OrderBook Orders { get; }
    public Presence Presence { get; } = new();
    public ChatLog ChatLog { get; }
    public Friendships Friendships { get; }
    public Centre Centre { get; }
    public GameServer GameServer { get; }

    /// <summary>What players wrote in the feedback form, one message a line.</summary>
    public string FeedbackFile => Path.Combine(Options.DataFolder, "feedback.txt");

    /// <summary>Where it listens, with the port that it was given.</summary>
    public IPEndPoint EndPoint => new(Options.Listen.Address, new Uri(_app.Urls.First()).Port);

    /// <summary>"HOST:PORT" for a game on this machine.</summary>
    public string Address => AddressOf(EndPoint);

    /// <summary>The same for games on all computers that reach this one, in each of its networks.</summary>
    public IEnumerable<string> Addresses =>
        IsAnywhere(EndPoint)
            ? LocalAddresses
                .GetLocalIPAddresses()
                .Where(address => address.AddressFamily == AddressFamily.InterNetwork && !IPAddress.IsLoopback(address))
                .Select(address => $"{address}:{EndPoint.Port}")
                .DefaultIfEmpty(Address)
            : [Address];

    public static string ManagerTokenIn(string dataFolder) => Path.Combine(dataFolder, "manager-token");

    /// <summary>"HOST:PORT" for a program on this machine, when the servers listen there.</summary>
    public static string AddressOf(IPEndPoint listen) =>
        IsAnywhere(listen) ? $"{IPAddress.Loopback}:{listen.Port}" : $"{listen}";

    private static bool IsAnywhere(IPEndPoint listen) =>
        listen.Address.Equals(IPAddress.Any) || listen.Address.Equals(IPAddress.IPv6Any);

    /// <summary>Returns when requests are being answered. Safe on the game's main thread.</summary>
    public static DevelopmentServer Start(ServerOptions options)
    {
        ThreadPool.GetMinThreads(out var threads, out var forSockets);
        ThreadPool.SetMinThreads(Math.Max(threads, FewestThreads), forSockets);
        var server = new DevelopmentServer(options);
        try
        {
            server.Maps.TakeOverOldFiles();
            MatchMapSeeder.Seed(server);
            server.MapEndpoints(server._app);
            Task.Run(() => server._app.StartAsync()).GetAwaiter().GetResult();
            server.Centre.ListenForTcp();
            return server;
        }
        catch
        {
            server.Dispose();
            throw;
        }
    }

    public void Dispose()
    {
        Centre.Dispose();
        GameServer.Dispose();
        Task.Run(async () =>
            {
                await _app.StopAsync();
                await _app.DisposeAsync();
            })
            .GetAwaiter()
            .GetResult();
        Turns.Dispose();
        SlowTurns.Dispose();
        UploadTurns.Dispose();
        FileTurns.Dispose();
        Database.Dispose();
    }

    private void MapEndpoints(WebApplication app)
    {
        var api = new BackendRoutes(app, this);
        AccountEndpoints.Map(api, this);
        MenuEndpoints.Map(api, this);
        ShopEndpoints.Map(api, Orders);
        WorkshopEndpoints.Map(api, this);
        LeaderboardEndpoints.Map(api, this);
        SeasonEndpoints.Map(app, Leaderboards);
        ManagerEndpoints.Map(app, this);
        StorageEndpoints.Map(app, this);
        ZoneEndpoints.Map(app, this);
        app.MapGet(CentrePath, Centre.ServeWebSocket);
        app.MapGet(GameServerPath, GameServer.ServeWebSocket);
    }

    private WebApplication BuildApp()
    {
        // The empty builder reads no configuration files or environment variables, and logs nothing.
        var builder = WebApplication.CreateEmptyBuilder(new());
        builder.WebHost.UseKestrelCore();
        builder.WebHost.ConfigureKestrel(kestrel =>
        {
            kestrel.Listen(
                Options.Listen,
                endPoint =>
                {
                    endPoint.Use(next =>
                        connection =>
                            Connections.Serve(
                                connection.Features.Get<IConnectionSocketFeature>()!.Socket,
                                () => next(connection)
                            )
                    );
                    endPoint.Use(next =>
                        connection =>
                        {
                            connection.Transport = new PacedInput(
                                connection.Transport,
                                Connections.PaceOf(connection.RemoteEndPoint)
                            );
                            return next(connection);
                        }
                    );
                }
            );
            kestrel.Limits.MaxRequestBodySize = LargestRequest;
            kestrel.Limits.MaxRequestBufferSize = LargestWaitingRequest;
        });
        // Nothing is read ahead: what an address sends in thousands of small pieces comes together while it has to wait.
        builder.Services.AddSingleton<IConnectionListenerFactory>(
            new HttpListeners(Connections, new() { MaxReadBufferSize = 1 })
        );
        builder.Services.AddRoutingCore();
        builder.Services.AddSingleton<IHostLifetime, OwnerLifetime>();
        builder.Services.Configure<HostOptions>(host => host.ShutdownTimeout = TimeSpan.FromSeconds(1));

        var app = builder.Build();
        app.Use(LogFailures);
        app.Use(Connections.Answer);
        app.Use(
            (context, next) =>
            {
                var connection = context.Connection;
                connection.RemoteIpAddress = ClientAddress.Of(connection.RemoteIpAddress, connection.LocalIpAddress);
                return next(context);
            }
        );
        app.UseWebSockets();
        if (Options.Intercept is { } intercept)
            app.Use(intercept);
        app.Use(TakeTurn);
        return app;
    }

    /// <summary>
    /// Also for a path that nobody serves. The turn ends when the request first waits for something, such as the rest of its body;
    /// an endpoint that works after that takes another.
    /// </summary>
    private async Task TakeTurn(HttpContext context, RequestDelegate next)
    {
        // Sockets have turns of their own: whoever comes back to a match must not wait for the database, and a client that never
        // stops sending must not keep this one.
        var opensSocket =
            context.WebSockets.IsWebSocketRequest && context.Request.Path.Value is (CentrePath or GameServerPath);
        var rest = opensSocket ? next(context) : await Turns.Take(context, () => next(context));
        await rest;
    }

    private static async Task LogFailures(HttpContext context, RequestDelegate next)
    {
        try
        {
            await next(context);
        }
        catch (Exception error)
            when (error is not (BadHttpRequestException or ConnectionResetException)
                && !context.RequestAborted.IsCancellationRequested
            )
        {
            PlatformLog.Error(error, $"[Servers] {context.Request.Method} {context.Request.Path} failed");
            throw;
        }
    }

    /// <summary>The default lifetime would take over Ctrl+C of the whole process, also in a test.</summary>
    private sealed class OwnerLifetime : IHostLifetime
    {
        public Task WaitForStartAsync(CancellationToken cancellationToken) => Task.CompletedTask;

        public Task StopAsync(CancellationToken cancellationToken) => Task.CompletedTask;
    }
}
