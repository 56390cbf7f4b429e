namespace Kiv.MapData;

/// <summary>
/// A batch of operations on the objects of a map. They are listed in the order in which they are closed: an update is
/// closed by the next one or by the end, the other operations at once.
/// </summary>
public sealed partial class OperateBuilder : MapRuleBuilder<OperateBuilder>
{
    private readonly List<OperateData> _operations = [];
    private readonly List<UpdateOperateContent> _changes = [];
    private UpdateOperateData? _update;
    private DefineData? _target;
    private OperateMessage? _message;

    public static ResetOperateData ResetData(
        DefineData? from,
        DataType dataType,
        object? id,
        NamedValues? infos = null,
        Dictionary<string, DependItem>? dependents = null,
        IEnumerable<EventItem>? events = null,
        string? scene = null
    ) =>
        new()
        {
            From = from,
            Data = new BaseData(dataType, id),
            InfoKey = infos?.Keys,
            Infos = infos,
            Dependents = dependents ?? [],
            Events = events?.ToArray(),
            Scene = scene,
        };

    public OperateBuilder Target(DefineData? data)
    {
        _target = data;
        return this;
    }

    /// <summary>The message of the whole batch.</summary>
    public OperateBuilder SendMessage(
        DefineData? data,
        byte e,
        byte[]? position,
        SubmitData? content = null,
        object?[]? param = null
    )
    {
        _message = new(data, new(e, content, param), position);
        return this;
    }

    public OperateBuilder Reset(
        DefineData? from,
        DataType dataType,
        object? id,
        NamedValues? infos = null,
        Dictionary<string, DependItem>? dependents = null,
        IEnumerable<EventItem>? events = null,
        string? scene = null
    ) => Add(MapData.Operate.Reset, ResetData(from, dataType, id, infos, dependents, events, scene));

    public OperateBuilder Delete(DefineData? from, DataType dataType, object? id) =>
        Add(
            MapData.Operate.Delete,
            new DeleteOperateData
            {
                From = from,
                DataType = dataType,
                Id = id,
            }
        );

    public OperateBuilder Delete(DefineData data, CheckBuilder? check = null)
    {
        var type = data.GetDataType() ?? throw new ArgumentException("the object has no type", nameof(data));
        return Add(
            MapData.Operate.Delete,
            new DeleteOperateData
            {
                DataType = type,
                Id = data.GetId(),
                Checks = check,
            }
        );
    }

    /// <summary>Ends the event builder.</summary>
    public OperateBuilder Event(DefineData data, EventBuilder eventBuilder) =>
        Add(MapData.Operate.Event, eventBuilder.ToOperate() with { Data = data });

    /// <summary>Begins an update; the changes that follow belong to it. One without changes is left out.</summary>
    public OperateBuilder Update(DefineData data, DefineData? from = null, CheckBuilder? check = null)
    {
        CloseUpdate();
        _update = new()
        {
            From = from,
            Data = data,
            Checks = check,
        };
        return this;
    }

    public OperateBuilder UpdateMessage(byte e, SubmitData? content = null, object?[]? param = null)
    {
        var update = _update ?? throw new InvalidOperationException("a message needs Update before it");
        update.Message = new(e, content, param);
        return this;
    }

    /// <summary>Takes over the operations of another builder, which ends.</summary>
    public OperateBuilder Append(OperateBuilder other)
    {
        _operations.AddRange(other.Data());
        return this;
    }

    // Each of the following ends the builder.

    public OperateData[] Data() => End(CloseUpdate());

    /// <summary>The changes of the open update alone.</summary>
    public UpdateOperateContent[] DataOfUpdate() => End(_changes.ToArray());

    public OperateContent Content() => End(new OperateContent(MapNoId, Source, _target, CloseUpdate(), _message));

    /// <summary>Sends the batch.</summary>
    /// <param name="delay">Milliseconds.</param>
    public void Operate(long delay = 0, CheckBuilder? check = null)
    {
        if (string.IsNullOrEmpty(MapNoId))
            LogTools.Error("map empty");
        Executor.Operate(this, check, delay);
        Release(this);
    }

    public EventBuilder ToEvent() => NewEvent().Operate(this);

    protected override void Clear()
    {
        base.Clear();
        _operations.Clear();
        _changes.Clear();
        _update = null;
        _target = null;
        _message = null;
    }

    private OperateBuilder Add(Operate kind, SubmitData content)
    {
        _operations.Add(new(kind, content));
        return this;
    }

    /// <summary>Returns all operations.</summary>
    private OperateData[] CloseUpdate()
    {
        if (_update is not null && _changes.Count > 0)
        {
            _update.Operates = [.. _changes];
            Add(MapData.Operate.BatchUpdate, _update);
        }
        _update = null;
        _changes.Clear();
        return [.. _operations];
    }
}
