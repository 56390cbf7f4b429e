namespace Game.Scripts;

using System.Net;
using System.Text;
using Hexmarch;

public interface IBattleDataProvider
{
    /// <summary>The JSON text for one of <see cref="BattleMonitorServer.Paths"/>.</summary>
    string GetData(string path);
}

/// <summary>
/// A read-only HTTP service for watching a match from outside. <see cref="Tick"/> takes snapshots on the thread that updates
/// the match, and requests are answered from the last one, so the listener's thread never touches the match.
/// </summary>
public sealed class BattleMonitorServer
{
    public static readonly IReadOnlyList<string> Paths = ["status", "state", "players", "units", "builds", "areas"];

    private const string Api = "api/";
    private const string EveryHost = "+",
        EveryFreeHost = "*";

    private volatile Dictionary<string, string> _cache = [];
    private HttpListener? _listener;
    private IBattleDataProvider? _provider;
    private int _port;
    private int _frameCounter;

    /// <summary>Calls of <see cref="Tick"/> for each snapshot.</summary>
    public int SnapshotInterval { get; set; } = 5;

    public bool IsRunning => _listener is not null;

    /// <param name="host">"+" answers on every address of the machine.</param>
    public void Start(int port, IBattleDataProvider provider, string host = EveryHost)
    {
        if (IsRunning)
            return;
        var listener = Listen(host, port);
        _listener = listener;
        _provider = provider;
        _port = port;
        _cache = [];
        new Thread(() => ListenLoop(listener)) { IsBackground = true, Name = "battle monitor" }.Start();
    }

    public void Stop()
    {
        _listener?.Close();
        _listener = null;
        _provider = null;
    }

    public void Tick()
    {
        if (_provider is not { } provider || ++_frameCounter < SnapshotInterval)
            return;
        _frameCounter = 0;
        _cache = Paths.ToDictionary(path => path, path => Collect(provider, path));
    }

    private static string Collect(IBattleDataProvider provider, string path)
    {
        try
        {
            return provider.GetData(path);
        }
        catch (Exception error)
        {
            PlatformLog.Error(error, $"the battle monitor cannot collect \"{path}\"");
            return ErrorDocument(error.Message);
        }
    }

    private static HttpListener Listen(string host, int port)
    {
        var listener = new HttpListener { Prefixes = { $"http://{host}:{port}/" } };
        try
        {
            listener.Start();
            return listener;
        }
        catch (HttpListenerException) when (host == EveryHost)
        {
            // Another listener has every host name. This one answers to those that it leaves.
            return Listen(EveryFreeHost, port);
        }
    }

    private void ListenLoop(HttpListener listener)
    {
        while (listener.IsListening)
        {
            try
            {
                HandleRequest(listener.GetContext());
            }
            catch (Exception error) when (error is HttpListenerException or IOException or InvalidOperationException)
            {
                // The caller hung up, or the monitor was stopped.
            }
        }
    }

    private void HandleRequest(HttpListenerContext context)
    {
        var body = Find(context.Request.Url!.AbsolutePath.TrimStart('/').ToLowerInvariant());
        var response = context.Response;
        response.StatusCode = body is null ? 404 : 200;
        response.ContentType = "application/json; charset=utf-8";
        response.Headers["Access-Control-Allow-Origin"] = "*";
        response.Close(Encoding.UTF8.GetBytes(body ?? ErrorDocument("not found")), willBlock: true);
    }

    private string? Find(string path)
    {
        if (path != "")
            return path.StartsWith(Api, StringComparison.Ordinal) ? _cache.GetValueOrDefault(path[Api.Length..]) : null;
        var endpoints = Json.List(Paths.Select(name => (Json)$"/{Api}{name}"));
        return Json.Object()
            .With("service", "BattleMonitor")
            .With("port", _port)
            .With("endpoints", endpoints)
            .ToString();
    }

    private static string ErrorDocument(string message) => Json.Object().With("error", message).ToString();
}
