namespace Hexmarch.Servers;

using System.Net;
using Microsoft.AspNetCore.Http;

/// <summary>
/// Requests wait here instead of on a thread, since the matches of the centre need the threads too. Each address has one turn
/// at a time, so a flood keeps only its sender waiting.
/// </summary>
public sealed class Turns : IDisposable
{
    /// <summary>The database works for one at a time anyway.</summary>
    private const int AtOnce = 2;

    private readonly SemaphoreSlim _places = new(AtOnce);

    /// <summary>The latest request of each address that has any. It ends when that request is done.</summary>
    private readonly Dictionary<IPAddress, Task> _latest = [];

    public async Task<T> Take<T>(HttpContext http, Func<T> work)
    {
        var address = http.Connection.RemoteIpAddress ?? IPAddress.None;
        var done = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        Task? before;
        lock (_latest)
        {
            before = _latest.GetValueOrDefault(address);
            _latest[address] = done.Task;
        }
        try
        {
            await (before ?? Task.CompletedTask);
            await _places.WaitAsync();
            try
            {
                return work();
            }
            finally
            {
                _places.Release();
            }
        }
        finally
        {
            lock (_latest)
            {
                if (_latest[address] == done.Task)
                    _latest.Remove(address);
            }
            done.SetResult();
        }
    }

    public void Dispose() => _places.Dispose();
}
