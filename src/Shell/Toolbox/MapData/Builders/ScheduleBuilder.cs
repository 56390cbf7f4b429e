/*
 * Collects one timed rule and turns it into a record or sends it. Bind sets the target and timing,
 * and a logic method such as Once or Move stores a kind with its content through Use; their order
 * is free, but Content needs both. Schedule passes the builder itself to the executor, and
 * StandardExecutor reads it back through Content. Ending puts the instance in the pool, after
 * Clear has blanked it for the next user.
 */
namespace Kiv.MapData;

/// <summary>One timed rule on an object: bind it to the object, and choose its logic.</summary>
public sealed class ScheduleBuilder : MapRuleBuilder<ScheduleBuilder>
{
    private DefineData? _target;
    private string? _key;
    private long _time;
    private int _delay;
    private ScheduleLogic _logic;
    private SubmitData? _content;

    /// <summary>
    /// Not part of the record that Content gives: an executor reads it from the builder, before the
    /// release empties it.
    /// </summary>
    public object?[] Params { get; private set; } = [];

    private SubmitData LogicContent => _content ?? throw new InvalidOperationException("the schedule has no logic");

    /// <param name="key">The schedule's name on its object.</param>
    public ScheduleBuilder Bind(DefineData data, string key, long time, object?[]? param = null, int delay = 0)
    {
        _target = data;
        _key = key;
        _time = time;
        Params = param ?? [];
        _delay = delay;
        return this;
    }

    public ScheduleBuilder Bind(
        DataType dataType,
        object? id,
        string key,
        long time,
        object?[]? param = null,
        int delay = 0
    ) => Bind(new BaseData(dataType, id), key, time, param, delay);

    public ScheduleBuilder Once(EventBuilder builder) =>
        Use(ScheduleLogic.Once, new OnceScheduleContent(builder.Data()));

    public ScheduleBuilder Repeat(long repeat, EventBuilder builder, long endDelay = 0) =>
        Use(ScheduleLogic.Repeat, new RepeatScheduleContent(repeat, endDelay, builder.Data()));

    /// <summary>Repeats the builder's open update on every object of a type.</summary>
    public ScheduleBuilder Repeat(
        long repeat,
        DataType dataType,
        OperateBuilder builder,
        CheckBuilder? checkBuilder = null,
        long endDelay = 0
    )
    {
        var content = new RepeatEveryScheduleContent(repeat, endDelay, dataType, builder.DataOfUpdate());
        return Use(ScheduleLogic.RepeatEvery, content with { Checks = checkBuilder?.Data() });
    }

    public ScheduleBuilder Move(MoveScheduleContent content) => Use(ScheduleLogic.Move, content);

    public ScheduleBuilder Touch(TouchScheduleContent content) => Use(ScheduleLogic.Touch, content);

    public ScheduleBuilder Query(QueryScheduleContent content) => Use(ScheduleLogic.Query, content);

    // Each of the following ends the builder.

    public ScheduleContent Content()
    {
        // A missing target or logic throws before End runs, so a failed call leaves the builder
        // filled and out of the pool.
        var target = _target ?? throw new InvalidOperationException("the schedule is bound to no object");
        return End(new ScheduleContent(Source, target, _logic, _key, _time, LogicContent, _delay));
    }

    /// <summary>The record of the logic alone.</summary>
    public SubmitData Data() => End(LogicContent);

    /// <summary>Sends the schedule.</summary>
    public void Schedule()
    {
        // StandardExecutor calls Alloc, then Content, so the extra uses go from 0 to 1 and back
        // without clearing. The release below then pools the builder.
        Executor.Schedule(this);
        Release(this);
    }

    public EventBuilder ToEvent() => NewEvent().Schedule(this);

    protected override void Clear()
    {
        base.Clear();
        _target = null;
        _key = null;
        _time = _delay = 0;
        _logic = ScheduleLogic.None;
        _content = null;
        Params = [];
    }

    /// <summary>
    /// Sets kind and content together, so the kind that is sent matches its record. A second choice
    /// replaces the first.
    /// </summary>
    private ScheduleBuilder Use(ScheduleLogic logic, SubmitData content)
    {
        _logic = logic;
        _content = content;
        return this;
    }
}
