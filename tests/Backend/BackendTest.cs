namespace Hexmarch.Tests;

using System.Collections;
using System.Collections.Concurrent;
using System.Net;
using Hexmarch.Backend;
using Hexmarch.Servers;
using Kiv;
using Kiv.Ashwyrm;
using Kiv.Network.IpRouting;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;

/// <summary>A request as it arrived at the server.</summary>
public sealed record SeenRequest(
    string Method,
    string Target,
    Dictionary<string, string> Headers,
    string Body,
    DateTime Time
)
{
    public string? Header(string name) => Headers.GetValueOrDefault(name);
}

/// <summary>
/// The real client, with the game's own settings, against development servers of its own on loopback.
/// </summary>
public abstract class BackendTest : IDisposable
{
    private readonly ConcurrentQueue<SeenRequest> _seen = new();
    private readonly ConcurrentQueue<RequestDelegate> _script = new();
    private readonly ConcurrentQueue<bool> _lostAnswers = new();

    protected BackendTest()
    {
        BackendHost.Current = Host;
        CacheTools.LoadData();
        WriteAllLogLevels(true);
        Ashwyrm.settings = GameSettings<AshwyrmSettings>();
        Aliyun.settings = GameSettings<AliyunSettings>();
        Manager.settings = GameSettings<ManagerSettings>();
        ZoneLatencyService.Settings = GameSettings<OfflineDataSettings>();
        IpRouterManager.Default.SetRetryConfig(maxRetries: 3, retryDelayMs: 0);
        Server = Start(new());
    }

    protected DataFolder Folder { get; } = new();
    protected TestHost Host { get; } = new();
    protected ShiftedTime Time { get; } = new();
    protected DevelopmentServer Server { get; private set; }
    protected SeenRequest[] Seen => [.. _seen];

    /// <summary>Of servers that are started after this is set.</summary>
    protected IReadOnlyList<ServerOptions.Zone> Zones { get; set; } = [new("1")];

    /// <summary>The timeouts of the centre and the game server.</summary>
    protected virtual SocketOptions Sockets => new();

    public void Dispose()
    {
        Server.Dispose();
        Auth.Logout();
        Api.cookies = null;
        Api.InitializeHttpClient();
        IpRouterManager.Default.ResetIpRouter();
        ZoneLatencyService.ClearMapping();
        ZoneLatencyService.IsInternalNetwork = false;
        BackendHost.Current = null;
        WriteAllLogLevels(false);
        Folder.Dispose();
        GC.SuppressFinalize(this);
    }

    /// <summary>Stops the servers and starts them again on the same data.</summary>
    protected void Restart(ServerSettings? settings = null, string? contentFolder = null)
    {
        Server.Dispose();
        Server = Start(settings ?? new(), contentFolder);
    }

    /// <summary>The next requests get these answers, one each, and do not reach the servers.</summary>
    protected void Script(params RequestDelegate[] answers) => Array.ForEach(answers, _script.Enqueue);

    protected static RequestDelegate Reply(string body, int status = 200, params string[] cookies) =>
        http =>
        {
            http.Response.StatusCode = status;
            http.Response.Headers.SetCookie = cookies;
            return http.Response.WriteAsync(body);
        };

    /// <summary>
    /// Breaks off in the middle of the answer. A drop before its first byte is repeated by the HTTP library itself.
    /// </summary>
    protected static Task Drop(HttpContext http)
    {
        // The server closes a connection whose answer ends short of its length.
        http.Response.ContentLength = 100;
        return http.Response.WriteAsync("""{"status":200,""");
    }

    /// <summary>The servers act on the next request, but the client never gets their answer.</summary>
    protected void LoseNextAnswer() => _lostAnswers.Enqueue(true);

    private static async Task ActAndDrop(HttpContext http, RequestDelegate servers)
    {
        var body = http.Response.Body;
        http.Response.Body = Stream.Null;
        await servers(http);
        http.Response.Body = body;
        await Drop(http);
    }

    /// <summary>Logs in with this player's code, which makes the account first if need be, and returns the player's id.</summary>
    protected string LogIn(string code = "ann")
    {
        Machine.DeviceId = $"the device of {code}";
        Server.Accounts.SignInGuest(code);
        var id = LogInWith(code);
        Server.Accounts.LoadUserData(Server.Accounts.Find(id)!, Auth.SessionToken);
        return id;
    }

    /// <summary>What the title does with the code of a known player, or with what a former version has left.</summary>
    protected string LogInWith(string code)
    {
        var (account, error) = Login(
            (success, fail) =>
                code.Length >= 32 ? Ashwyrm.Token(code, success, fail) : Ashwyrm.Code(code, success, fail)
        );
        Assert.Equal("", error);
        return account["userId"].Text;
    }

    protected (Json Account, string Error) Login(Func<Action<Json>, Action<string>, Task> flow) =>
        Answer<Json, string>(done => flow(account => done(account, ""), error => done(Json.Missing, error)));

    /// <summary>Waits for a callback, which must come on the main thread.</summary>
    protected T Answer<T>(Action<Action<T>> start)
    {
        var answers = new ConcurrentQueue<(T Value, bool OnMainThread)>();
        Host.Run(() => start(value => answers.Enqueue((value, Host.IsMainThread))), () => !answers.IsEmpty);
        var answer = Assert.Single(answers);
        Assert.True(answer.OnMainThread, "the callback ran on another thread");
        return answer.Value;
    }

    /// <summary>For a callback of two values; the second is usually the error text.</summary>
    protected (T Value, TSecond Detail) Answer<T, TSecond>(Action<Action<T, TSecond>> start) =>
        Answer<(T, TSecond)>(done => start((value, error) => done((value, error))));

    /// <summary>The value that a routine calls back with.</summary>
    protected T Result<T>(Func<Action<T>, IEnumerator> routine) => Answer<T>(done => Host.StartRoutine(routine(done)));

    protected T Await<T>(Func<Task<T>> start) =>
        Answer<Task<T>>(async done =>
            {
                var task = start();
                await ((Task)task).ConfigureAwait(
                    ConfigureAwaitOptions.ContinueOnCapturedContext | ConfigureAwaitOptions.SuppressThrowing
                );
                done(task);
            })
            .GetAwaiter()
            .GetResult();

    protected void Await(Func<Task> start) =>
        Await(async () =>
        {
            await start();
            return true;
        });

    /// <summary>The result of a request that must succeed.</summary>
    protected Json Fetch(Action<Action<Json, string>> request)
    {
        var (result, error) = Answer(request);
        Assert.Equal("", error);
        return result;
    }

    /// <summary>A change that must succeed.</summary>
    protected void Change(Action<Action<bool, string>> request) => Assert.Equal((true, ""), Answer(request));

    /// <summary>The error text of a change that must be refused.</summary>
    protected string Refused(Action<Action<bool, string>> request)
    {
        var (succeeded, error) = Answer(request);
        Assert.False(succeeded);
        return error;
    }

    protected static Json J(string text) => Json.Parse(text.Replace('\'', '"'));

    protected static void AssertJson(string expected, Json? actual) =>
        Assert.Equal(J(expected).ToString(), actual?.ToString());

    private static void WriteAllLogLevels(bool on)
    {
        foreach (var level in typeof(LogSettings).GetFields())
            level.SetValue(LogTools.settings, on);
    }

    private static T GameSettings<T>()
        where T : class =>
        SettingsFile.Read<T>(
            File.ReadAllBytes(Path.Combine(Places.Root, "content", "settings", $"{typeof(T).Name}.json"))
        );

    private DevelopmentServer Start(ServerSettings settings, string? contentFolder = null)
    {
        var server = DevelopmentServer.Start(
            new(Folder.At("servers"))
            {
                Settings = settings,
                ContentFolder = contentFolder ?? Machine.ContentFolder,
                Time = Time,
                Sockets = Sockets,
                Zones = Zones,
                Intercept = Intercept,
            }
        );
        Assert.Equal(IPAddress.Loopback, server.EndPoint.Address);
        ServerAddress.Use(server.Address);
        return server;
    }

    private async Task Intercept(HttpContext http, RequestDelegate servers)
    {
        http.Request.EnableBuffering();
        var body = await new StreamReader(http.Request.Body).ReadToEndAsync();
        http.Request.Body.Position = 0;
        var target = http.Features.GetRequiredFeature<IHttpRequestFeature>().RawTarget;
        var headers = http.Request.Headers.ToDictionary(
            header => header.Key,
            header => header.Value.ToString(),
            StringComparer.OrdinalIgnoreCase
        );
        _seen.Enqueue(new(http.Request.Method, target, headers, body, DateTime.UtcNow));
        if (_lostAnswers.TryDequeue(out _))
            await ActAndDrop(http, servers);
        else
            await (_script.TryDequeue(out var scripted) ? scripted : servers)(http);
    }

    /// <summary>The servers' clock, which a test may put forward.</summary>
    protected sealed class ShiftedTime : TimeProvider
    {
        public TimeSpan Shift { get; set; }

        public override DateTimeOffset GetUtcNow() => base.GetUtcNow() + Shift;
    }
}
