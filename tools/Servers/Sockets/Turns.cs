namespace Hexmarch.Servers;

using Microsoft.AspNetCore.Http;

/// <summary>
/// Requests and frames wait here instead of on a thread, since the matches of the centre need the threads too. Each address has
/// one turn at a time, whatever its number of connections, so a flood keeps only its sender waiting.
/// </summary>
/// <param name="atOnce">The database works for one at a time anyway.</param>
/// <param name="restTime">
/// With this clock, an address rests after each turn for as long as that took, so that no flood keeps a small computer busy all the time.
/// A school, whose players send hundreds of frames a second, would else wait for a long one of somebody else before each of them.
/// </param>
/// <param name="restFactor">It rests for so many times as long.</param>
public sealed class Turns(int atOnce = 2, TimeProvider? restTime = null, int restFactor = 1) : IDisposable
{
    /// <summary>
    /// Seconds, before the factor. The computer may have slept during a turn, and the matches of its address would wait as long again.
    /// </summary>
    private const double LongestRest = 0.1;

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
        var rest = TimeSpan.Zero;
        try
        {
            await (before ?? Task.CompletedTask);
            // The caller may have a turn of another kind, which must not last as long as this one.
            await Task.Yield();
            await _places.WaitAsync();
            var begin = restTime?.GetTimestamp();
            try
            {
                ObjectDisposedException.ThrowIf(_isClosed, this);
                return work();
            }
            finally
            {
                _places.Release();
                if (begin is { } time)
                {
                    var seconds = restTime!.GetElapsedTime(time).TotalSeconds;
                    rest = TimeSpan.FromSeconds(restFactor * Math.Min(seconds, LongestRest));
                }
            }
        }
        finally
        {
            _ = End(address, done, rest);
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

    private async Task End(string address, TaskCompletionSource turn, TimeSpan rest)
    {
        await Task.Delay(rest, restTime ?? TimeProvider.System);
        lock (_latest)
        {
            if (_latest[address] == turn.Task)
                _latest.Remove(address);
        }
        turn.SetResult();
    }
}
