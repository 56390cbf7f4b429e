namespace Core.Utils;

/// <summary>A delayed or repeating callback.</summary>
public sealed class TimerTask : IPoolable
{
    public int Id;
    public int RepeatCount;
    public int ExecutedCount;
    public float Delay;
    public float Interval;
    public float ElapsedTime;
    public Action? Callback;
    public Action<int>? CallbackWithCount;
    public bool IsPaused;
    public bool IsRemoved;

    public void OnSpawn()
    {
        Id = RepeatCount = ExecutedCount = 0;
        Delay = Interval = ElapsedTime = 0;
        IsPaused = IsRemoved = false;
        OnDespawn();
    }

    public void OnDespawn()
    {
        Callback = null;
        CallbackWithCount = null;
    }
}

/// <summary>
/// Runs timers in the time unit that the owner passes to <see cref="Update"/>. Callbacks may schedule and cancel
/// timers, including their own. A timer scheduled by a callback starts with the next update.
/// </summary>
public sealed class TimerManager
{
    /// <summary>One sequence for the process, so that a timer's id is never that of another list's.</summary>
    private static int _idCounter;

    private readonly List<TimerTask> _tasks = [];
    private readonly List<TimerTask> _pendingAdd = [];
    private readonly ObjectPool<TimerTask> _pool = new(initialSize: 8);
    private bool _isUpdating;

    public int Delay(float delay, Action callback) => Schedule(delay, 0, 1, callback);

    /// <summary>A count of 0 repeats for ever. An interval of 0 fires once per update.</summary>
    public int Loop(float interval, Action callback, int repeatCount = 0) =>
        Schedule(0, interval, repeatCount, callback);

    public int Loop(float interval, Action<int> callbackWithCount, int repeatCount = 0) =>
        Schedule(0, interval, repeatCount, null, callbackWithCount);

    public int Schedule(
        float delay,
        float interval,
        int repeatCount,
        Action? callback,
        Action<int>? callbackWithCount = null
    )
    {
        var task = _pool.Spawn();
        task.Id = Interlocked.Increment(ref _idCounter);
        task.Delay = delay;
        task.Interval = interval;
        task.RepeatCount = repeatCount;
        task.Callback = callback;
        task.CallbackWithCount = callbackWithCount;
        (_isUpdating ? _pendingAdd : _tasks).Add(task);
        return task.Id;
    }

    public void Cancel(int id)
    {
        if ((Find(id) ?? _pendingAdd.Find(task => task.Id == id)) is { } task)
            task.IsRemoved = true;
    }

    public void Pause(int id) => SetPaused(id, true);

    public void Resume(int id) => SetPaused(id, false);

    private TimerTask? Find(int id) => _tasks.Find(task => task.Id == id);

    private void SetPaused(int id, bool paused)
    {
        if (Find(id) is { } task)
            task.IsPaused = paused;
    }

    public void Update(float deltaTime)
    {
        _isUpdating = true;
        try
        {
            for (var i = _tasks.Count - 1; i >= 0; i--)
            {
                var task = _tasks[i];
                if (!task.IsRemoved && (task.IsPaused || Advance(task, deltaTime)))
                    continue;
                _tasks.RemoveAt(i);
                // Return the task only after its callbacks have run: one of them could reuse it.
                _pool.Despawn(task);
            }
        }
        finally
        {
            _isUpdating = false;
            _tasks.AddRange(_pendingAdd);
            _pendingAdd.Clear();
        }
    }

    /// <summary>Fires the task once for each elapsed interval. Returns false when it has finished.</summary>
    private static bool Advance(TimerTask task, float deltaTime)
    {
        task.ElapsedTime += deltaTime;
        if (task.Delay > 0)
        {
            if (task.ElapsedTime < task.Delay)
                return true;
            task.ElapsedTime -= task.Delay;
            task.Delay = 0;
        }
        while (task.ElapsedTime >= Math.Max(task.Interval, 0))
        {
            task.ExecutedCount++;
            task.Callback?.Invoke();
            task.CallbackWithCount?.Invoke(task.ExecutedCount);
            if (task.IsRemoved || task.RepeatCount > 0 && task.ExecutedCount >= task.RepeatCount)
                return false;
            if (task.Interval <= 0)
                return true;
            task.ElapsedTime -= task.Interval;
        }
        return true;
    }

    public void Clear()
    {
        foreach (var task in _pendingAdd)
            _pool.Despawn(task);
        _pendingAdd.Clear();
        if (_isUpdating)
        {
            foreach (var task in _tasks)
                task.IsRemoved = true;
            return;
        }
        foreach (var task in _tasks)
            _pool.Despawn(task);
        _tasks.Clear();
    }
}
