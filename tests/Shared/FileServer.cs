/*
 * Answers each request with the file of that path below a folder, or with 404, over a LocalServer
 * that lives as long as this object. Tests read the counter and can make chosen files fail.
 */
namespace Hexmarch.Tests;

using System.Net;

/// <summary>Serves a folder on this machine. Files named in <see cref="Broken"/> break off in the middle.</summary>
public sealed class FileServer : IDisposable
{
    private readonly string _folder;
    private readonly LocalServer _server;

    public FileServer(string folder)
    {
        _folder = folder;
        _server = new(Answer);
    }

    public string Address => _server.Address;
    public string? Broken { get; set; }
    public int Served { get; private set; }

    public void Dispose() => _server.Dispose();

    private async Task Answer(HttpListenerContext call)
    {
        // The leading slash is cut off, since Path.Combine would otherwise take the path as
        // absolute and drop the folder.
        var file = Path.Combine(_folder, call.Request.Url!.AbsolutePath[1..]);
        // Counts requests, including those that end in 404 or break off.
        Served++;
        if (!File.Exists(file))
        {
            call.Response.StatusCode = 404;
            call.Response.Close();
            return;
        }
        var bytes = await File.ReadAllBytesAsync(file);
        call.Response.ContentLength64 = bytes.Length;
        if (Broken is not null && file.Contains(Broken, StringComparison.Ordinal))
        {
            // The full length is already announced, so the client can tell that half is missing.
            await call.Response.OutputStream.WriteAsync(bytes.AsMemory(0, bytes.Length / 2));
            call.Response.Abort();
            return;
        }
        await call.Response.OutputStream.WriteAsync(bytes);
        call.Response.Close();
    }
}
