namespace Hexmarch.Tests;

using Hexmarch.Backend;
using Hexmarch.Servers;
using Microsoft.AspNetCore.Http;

/// <summary>The development servers on loopback, for a game that a test plays. Start them before the game.</summary>
public sealed class TestServers : IDisposable
{
    private readonly DirectoryInfo _folder = Directory.CreateTempSubdirectory("hexmarch-servers");
    private readonly ManualResetEventSlim _hostIsReady = new();
    private volatile Func<HttpContext, RequestDelegate, Task>? _intercept;

    /// <param name="sharing">Servers whose accounts these have too, as the zones of one game do.</param>
    public TestServers(
        ServerSettings? settings = null,
        SocketOptions? sockets = null,
        TestServers? sharing = null,
        IReadOnlyList<ServerOptions.Zone>? zones = null
    ) =>
        Server = DevelopmentServer.Start(
            new((sharing ?? this)._folder.FullName)
            {
                Sockets = sockets ?? new(),
                Settings = settings ?? new(),
                Zones = zones ?? [new("1")],
                Intercept = (http, next) => _intercept is { } own ? own(http, next) : next(http),
            }
        );

    /// <inheritdoc cref="PatientServers.Sockets"/>
    public static SocketOptions Patient => PatientServers.Sockets;

    public DevelopmentServer Server { get; }
    public string Address => Server.Address;

    /// <summary>The game's own program as the host of ranked matches, once it has been started.</summary>
    public RoomHostProcess? RoomHost { get; private set; }

    public void StartRoomHost() =>
        RoomHost = new(
            Places.Built("src/Hexmarch", "Hexmarch"),
            Address,
            Server.ManagerToken,
            _folder.CreateSubdirectory("room host").FullName,
            (_, line) =>
            {
                if (line.Contains("Vorlan连接成功"))
                    _hostIsReady.Set();
            }
        );

    public void WaitForRoomHost() =>
        Assert.True(_hostIsReady.Wait(TimeSpan.FromMinutes(2)), "the room host has not connected");

    /// <summary>
    /// From now on, requests whose path holds this text get this answer instead of the servers'. The method may stand before it, as
    /// in "POST /store".
    /// </summary>
    public void Answer(string pathPart, RequestDelegate answer) => Intercept(pathPart, (http, _) => answer(http));

    public void Refuse(string pathPart, string message) =>
        Answer(pathPart, http => http.Response.WriteAsync($$"""{"status":400,"message":"{{message}}"}"""));

    public void Intercept(string pathPart, Func<HttpContext, RequestDelegate, Task> handle) =>
        _intercept = (http, next) =>
            $"{http.Request.Method} {http.Request.Path}".Contains(pathPart) ? handle(http, next) : next(http);

    /// <summary>From now on, requests whose path holds this text wait for this before they are answered.</summary>
    /// <returns>ends with the first of them</returns>
    public Task Hold(string pathPart, Task until)
    {
        var first = new TaskCompletionSource();
        Intercept(
            pathPart,
            async (http, next) =>
            {
                first.TrySetResult();
                await until;
                await next(http);
            }
        );
        return first.Task;
    }

    public void AnswerNormally() => _intercept = null;

    /// <summary>The answer to a login, with a code for the account.</summary>
    public Json LoginOf(Account account)
    {
        var code = PlayerCode.New();
        Server.Accounts.AddCode(account, code);
        return account.ToLoginRecord("").With("code", code);
    }

    /// <summary>The computer on which this game runs has had that answer before. A new computer has made the account.</summary>
    public static void LogInBefore(Json login)
    {
        KnownPlayers.Keep(login, KnownPlayers.CodeForNewPlayer());
        KnownPlayers.LogIn(login["userId"].Text);
    }

    /// <summary>Starts a game whose device has logged in to a new account before, and waits for its silent login.</summary>
    public Account StartWithAccount(GameDriver game, string name)
    {
        game.Launch();
        var account = Server.Accounts.SignInGuest(name);
        Server.Accounts.SetPreference(account, "nickName", name);
        LogInBefore(LoginOf(Server.Accounts.Find(account.Id)!));
        game.WaitForScene("Login");
        game.RunUntil(Game.Managers.GameSingleManager.single.IsLogin, "the silent login", seconds: 0);
        game.CloseNews();
        return account;
    }

    /// <summary>The same, and goes on to the menu, whose hints of the first visit the player has seen.</summary>
    public Account OpenMenuWithAccount(GameDriver game, string name)
    {
        var account = StartWithAccount(game, name);
        MenuSteps.SkipHints();
        game.JumpTo("Main");
        return account;
    }

    public void Dispose()
    {
        RoomHost?.Dispose();
        Server.Dispose();
        _folder.Delete(recursive: true);
    }
}
