namespace Kiv.MapData;

using Core;
using Hexmarch;
using Kiv.Halvex.Logic;

/// <summary>
/// Hands out builders for a map, and sends their work to the server. A derived executor may run it elsewhere; a builder
/// that is passed in ends after the call, so read it with <c>Alloc().Content()</c>.
/// </summary>
public class StandardExecutor
{
    /// <summary>Unless it is set, the map that the cooperation client is on.</summary>
    public string? CurrentMapNoId
    {
        get => string.IsNullOrEmpty(field) ? CooperateConnect.MapNoId : field;
        set;
    }

    public byte[] NodeId(Vector2Int position) => SerializeByte.Vector2Byte(position);

    public byte[][] NodeIds(Vector2Int[] positions) => SerializeByte.Vector2Byte(positions);

    public CheckBuilder CheckBuilder() => MapData.CheckBuilder.Get();

    public OperateBuilder OperateBuilder() => MapData.OperateBuilder.Get(this);

    public ScheduleBuilder ScheduleBuilder() => MapData.ScheduleBuilder.Get(this);

    public TaskBuilder TaskBuilder() => MapData.TaskBuilder.Get(this);

    public EventBuilder EventBuilder() => MapData.EventBuilder.Get(this);

    public CheckBuilder C() => CheckBuilder();

    public OperateBuilder O() => OperateBuilder();

    public ScheduleBuilder S() => ScheduleBuilder();

    public TaskBuilder T() => TaskBuilder();

    public EventBuilder E() => EventBuilder();

    /// <summary>Seconds as milliseconds.</summary>
    public virtual long Delay(float delaySecond) => TimeTools.FormatTime(delaySecond);

    public virtual int DelaySecond(float delaySecond) => TimeTools.FormatSecond(delaySecond);

    public virtual void Operate(OperateBuilder builder, CheckBuilder? check, long delay)
    {
        var batch = builder.Alloc().Content();
        CooperateConnect.Operate(
            batch.MapNoId,
            batch.From?.Object(),
            batch.Target?.Object(),
            Positional.TwoArray(check?.Data()),
            Positional.Array(batch.Operates),
            delay,
            batch.Message?.Object()
        );
    }

    public virtual void Schedule(ScheduleBuilder builder)
    {
        var schedule = builder.Alloc().Content();
        CooperateConnect.AddSchedule(
            builder.MapNoId,
            schedule.From?.Object(),
            schedule.Target.Object(),
            schedule.Key ?? "",
            (byte)schedule.Schedule,
            schedule.Time,
            schedule.Content.Object(),
            builder.Params,
            schedule.Delay
        );
    }

    public virtual void Task(
        string? mapNoId,
        object?[]? from,
        byte task,
        long time,
        DuplexData? content,
        object?[]? param,
        string uuid
    ) => CooperateConnect.AddTask(mapNoId, from, task, time, content?.Object(), param, uuid);
}
