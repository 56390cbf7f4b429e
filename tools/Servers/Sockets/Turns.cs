namespace Hexmarch.Servers;

using Microsoft.AspNetCore.Http;

/// <summary>
/// Requests and frames wait here instead of on a thread, since the matches of the centre need the threads too. Each address has
/// one turn at a time, whatever its number of connections, so a flood keeps only its sender waiting.
/// </summary>
/// <param name="atOnce">The database works for one at a time anyway.</param>
public sealed class Turns(int atOnce = 2) : IDisposable
{
    private readonly SemaphoreSlim _places = new(atOnce);

    /// <summary>The latest work of each address that has any. It ends when that work is done.</summary>
    private readonly Dictionary<string, Task> _latest = [];
    private volatile bool _isClosed;

    public Task<T> Take<T>(HttpContext http, Func<T> work) => Take($"{http.Connection.RemoteIpAddress}", work);

    public Task Take(string address, Action work) =>
        Take(
            address,
            () =>
            {
                work();
                return true;
            }
        );

    public async Task<T> Take<T>(string address, Func<T> work)
    {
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
            // The caller may have a turn of another kind, which must not last as long as this one.
            await Task.Yield();
            await _places.WaitAsync();
            try
            {
                ObjectDisposedException.ThrowIf(_isClosed, this);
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

    /// <summary>Returns when no work is under way. None begins afterwards, since what it needs is closed next.</summary>
    public void Dispose()
    {
        _isClosed = true;
        for (var place = 0; place < atOnce; place++)
            _places.Wait();
        _places.Release(atOnce);
    }
}
