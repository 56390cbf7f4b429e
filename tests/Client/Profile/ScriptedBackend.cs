/*
 * Runs a local server, points the game at it and signs in a made-up player. Serve records each
 * request, waits if its path is held, and then sends the answer stored for the path's ending, or a
 * plain success if there is none. Tests set answers and read requests from their own thread while
 * Serve runs, hence the concurrent collections.
 */
namespace Hexmarch.Tests.Profile;

using System.Collections.Concurrent;
using System.Collections.Specialized;
using System.Net;
using System.Text;
using Kiv.Ashwyrm;

/// <summary>
/// A backend that keeps every request and answers as the test says. The player has an account while it runs.
/// </summary>
public sealed class ScriptedBackend : IDisposable
{
    private readonly LocalServer _server;
    private readonly ConcurrentQueue<Request> _requests = new();
    private readonly ConcurrentDictionary<string, Json> _answers = new();
    /// <summary>
    /// Starts open, so Wait returns at once until Hold closes it.
    /// </summary>
    private readonly ManualResetEventSlim _answering = new(initialState: true);
    private readonly IDisposable _address;
    private volatile string _heldPath = "";

    public ScriptedBackend()
    {
        _server = new(Serve);
        _address = new ServerConnection(new Uri(_server.Address).Authority);
        Auth.SessionToken = "token";
        Auth.UserId = "ann";
    }

    /// <summary>From now on such requests are taken, but answered only after <see cref="Release"/>.</summary>
    public void Hold(string pathEnd)
    {
        // The path is set before the gate closes, so a request that meets the closed gate is
        // compared with the new path.
        _heldPath = pathEnd;
        _answering.Reset();
    }

    public void Release() => _answering.Set();

    public List<Request> RequestsTo(string pathEnd) => [.. _requests.Where(request => request.Path.EndsWith(pathEnd))];

    /// <summary>
    /// Replaces an earlier answer or refusal for the same ending.
    /// </summary>
    public void Answer(string pathEnd, Json result) => _answers[pathEnd] = Success(result);

    public void Refuse(string pathEnd, string message) =>
        _answers[pathEnd] = Json.Object().With("status", 400).With("message", message);

    public void Dispose()
    {
        // Opens the gate first, or a held request would stay blocked in Serve while the server is
        // shut down.
        _answering.Set();
        _address.Dispose();
        _server.Dispose();
    }

    private static Json Success(Json result) => Json.Object().With("status", 200).With("result", result);

    private async Task Serve(HttpListenerContext context)
    {
        var path = context.Request.Url!.AbsolutePath.TrimEnd('/');
        Json.TryParse(await new StreamReader(context.Request.InputStream).ReadToEndAsync(), out var body);
        // Recorded before the wait, so a test can see a request that is still held.
        _requests.Enqueue(new(path, context.Request.QueryString, body));
        if (path.EndsWith(_heldPath))
            _answering.Wait();
        // When no ending matches, the default entry has a null value and the answer is a success
        // with true.
        var answer = _answers.FirstOrDefault(entry => path.EndsWith(entry.Key)).Value ?? Success(true);
        context.Response.Close(Encoding.UTF8.GetBytes(answer.ToString()), willBlock: true);
    }

    public sealed record Request(string Path, NameValueCollection Query, Json Body);
}
