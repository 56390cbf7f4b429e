namespace Hexmarch.Tests;

using System.Net;
using System.Net.Sockets;

/// <summary>Serves a folder on this machine. Files named in <see cref="Broken"/> break off in the middle.</summary>
public sealed class FileServer : IDisposable
{
    private readonly HttpListener _listener = new();

    public FileServer(string folder)
    {
        Folder = folder;
        using (var free = new TcpListener(IPAddress.Loopback, 0))
        {
            free.Start();
            Address = $"http://127.0.0.1:{((IPEndPoint)free.LocalEndpoint).Port}/";
        }
        _listener.Prefixes.Add(Address);
        _listener.Start();
        _ = Task.Run(Serve);
    }

    public string Folder { get; }
    public string Address { get; }
    public string? Broken { get; set; }
    public int Served { get; private set; }

    public void Dispose() => _listener.Close();

    private async Task Serve()
    {
        try
        {
            while (await _listener.GetContextAsync() is { } call)
            {
                var file = Path.Combine(Folder, call.Request.Url!.AbsolutePath[1..]);
                Served++;
                if (!File.Exists(file))
                {
                    call.Response.StatusCode = 404;
                    call.Response.Close();
                    continue;
                }
                var bytes = await File.ReadAllBytesAsync(file);
                call.Response.ContentLength64 = bytes.Length;
                if (Broken is not null && file.Contains(Broken, StringComparison.Ordinal))
                {
                    await call.Response.OutputStream.WriteAsync(bytes.AsMemory(0, bytes.Length / 2));
                    call.Response.Abort();
                    continue;
                }
                await call.Response.OutputStream.WriteAsync(bytes);
                call.Response.Close();
            }
        }
        catch (Exception e) when (e is HttpListenerException or ObjectDisposedException) { }
    }
}
