namespace Hexmarch.Tests;

using System.Net;

/// <summary>A web server on this machine, for as long as a test needs one.</summary>
public sealed class LocalServer : IDisposable
{
    private readonly HttpListener _listener = new();

    public LocalServer(Func<HttpListenerContext, Task> answer)
    {
        Address = $"http://127.0.0.1:{FreePort.Find()}/";
        _listener.Prefixes.Add(Address);
        _listener.Start();
        _ = Task.Run(() => Serve(answer));
    }

    public string Address { get; }

    public void Dispose() => _listener.Close();

    private async Task Serve(Func<HttpListenerContext, Task> answer)
    {
        try
        {
            while (true)
                await Answer(await _listener.GetContextAsync(), answer);
        }
        catch (Exception e) when (e is HttpListenerException or ObjectDisposedException) { }
    }

    private static async Task Answer(HttpListenerContext context, Func<HttpListenerContext, Task> answer)
    {
        try
        {
            await answer(context);
        }
        catch (HttpListenerException)
        {
            // The client has broken off. The next one is served all the same.
        }
    }
}
