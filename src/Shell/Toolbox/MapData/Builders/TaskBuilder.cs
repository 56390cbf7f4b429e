namespace Kiv.MapData;

using System.Collections.Concurrent;

/// <summary>One task for whoever manages a map.</summary>
public sealed class TaskBuilder : MapRuleBuilder<TaskBuilder>
{
    /// <summary>By task id. Whoever hears that a task is done takes its callback out and runs it.</summary>
    public static readonly ConcurrentDictionary<string, Action> CallbackMap = [];

    private byte _task;
    private DuplexData? _content;
    private string _id = "";

    public TaskBuilder One(byte task, DuplexData data)
    {
        _task = task;
        _content = data;
        return this;
    }

    /// <summary>Gives the task an id, and keeps the callback under it.</summary>
    public TaskBuilder Callback(Action callback)
    {
        _id = Guid.NewGuid().ToString("N");
        return CallbackMap.TryAdd(_id, callback) ? this : throw new InvalidOperationException("task Callback fail");
    }

    // Each of the following ends the builder.

    public TaskContent Content() =>
        End(new TaskContent(Source, _task, _content ?? throw new InvalidOperationException("the task has no content")));

    /// <summary>Sends the task.</summary>
    public void Task(long time = 0, object?[]? param = null)
    {
        Executor.Task(MapNoId, Source?.Object(), _task, time, _content, param, _id);
        Release(this);
    }

    public EventBuilder ToEvent() => NewEvent().Task(this);

    protected override void Clear()
    {
        base.Clear();
        _task = 0;
        _content = null;
        _id = "";
    }
}
