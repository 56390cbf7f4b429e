namespace Kiv.MapData;

/// <summary>An event bundle: work that the server does when an event occurs. The builders given to it end.</summary>
public sealed class EventBuilder : MapRuleBuilder<EventBuilder>
{
    private SubmitData? _content;
    private EventMode _mode;
    private byte _event;

    private EventContent Events =>
        _content as EventContent ?? throw new InvalidOperationException("EventBuilder need EventMode: add Event");

    public EventBuilder Operate(OperateBuilder builder, CheckBuilder? check = null) =>
        Hold(EventMode.Operate, builder.Content() with { Checks = check?.Data() });

    public EventBuilder Schedule(ScheduleBuilder builder, CheckBuilder? check = null) =>
        Hold(EventMode.Schedule, builder.Content() with { Checks = check?.Data() });

    public EventBuilder Task(TaskBuilder builder, CheckBuilder? check = null) =>
        Hold(EventMode.Task, builder.Content() with { Checks = check?.Data() });

    /// <summary>The work is to raise further events, which AddEvent names.</summary>
    public EventBuilder Event(CheckBuilder? check = null) =>
        Hold(EventMode.Event, new EventContent { Checks = check?.Data() });

    /// <summary>The event that the bundle waits for.</summary>
    public EventBuilder Bind(byte e)
    {
        _event = e;
        return this;
    }

    public EventBuilder AddEvent(byte e)
    {
        Events.Current.Add(e);
        return this;
    }

    /// <summary>An event on another object; more can be added to the result.</summary>
    public EventBody AddEvent(DataType dataType, object? id, byte e)
    {
        var body = new EventBody(new BaseData(dataType, id)).AddEvent(e);
        Events.Events.Add(body);
        return body;
    }

    // Each of the following ends the builder.

    public EventData Data() => End(new EventData(_mode, _content, _event));

    public EventItem Item() => End(new EventItem(_event, _mode, Positional.Packed(_content)));

    /// <summary>The caller sets its object.</summary>
    public EventOperateData ToOperate() => End(new EventOperateData(null, _event, _mode, Positional.Packed(_content)));

    protected override void Clear()
    {
        base.Clear();
        _content = null;
        _mode = EventMode.Node;
        _event = 0;
    }

    private EventBuilder Hold(EventMode mode, SubmitData content)
    {
        _mode = mode;
        _content = content;
        return this;
    }
}
