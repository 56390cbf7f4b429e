namespace Core;

using Game.Defines;
using global::Core.Defines;
using Hexmarch;
using Kiv;

/// <summary>
/// Runs the scripted events of a map: timers, message listeners and conditions. It uses game time, so events fire in
/// the same frame on every peer.
/// </summary>
public sealed class EventModule : ModuleBase
{
    /// <summary>
    /// The recursion limit: an action may send a message that fires another event, possibly in a cycle.
    /// </summary>
    private const int MaxNestedFirings = 64;

    /// <summary>
    /// Events may fire so often at once, and then so often in each frame. Anybody may write a map: two events that answer each
    /// other twice would go on for ever within the depth above, and showing a firing takes some milliseconds. Beyond this, timers
    /// and conditions wait for a later frame, and messages are missed.
    /// </summary>
    private const int MaxFirings = 100,
        FiringsAFrame = 10;

    [Inject]
    private readonly FrameModule? _frameModule = null;
    private readonly List<EventTask> _activeTasks = [];
    private readonly Dictionary<byte, List<EventTask>> _messageListeners = [];
    private readonly Queue<EventTask> _pendingAdd = [];
    private readonly Queue<int> _pendingRemove = [];
    private int _nextTaskId = 1;
    private int _depth;
    private int _firings;
    private bool _hasWarned;
    private IEventHandler? _handler;

    public override string Key => "Event";
    public override int Priority => 55;

    private int GameTime => _frameModule?.GameTime ?? 0;

    public override void OnInit()
    {
        Clear();
        _nextTaskId = 1;
    }

    public override void OnDestroy()
    {
        Clear();
        _handler = null;
    }

    public void BindHandler(IEventHandler? handler)
    {
        if (handler is null)
            LogTools.Error("EventModule.BindHandler: handler 不能为 null，事件系统依赖 IEventHandler 实现");
        else
            _handler = handler;
    }

    /// <summary>
    /// Registers an event from the next tick on. Returns its task id, or -1 if the event is disabled.
    /// </summary>
    public int Register(
        EventDefine? define,
        CoreData? source = null,
        CoreData? target = null,
        int playerId = 0,
        object?[]? customParams = null
    )
    {
        if (_handler is null)
        {
            LogTools.Error("EventModule.Register: handler 未绑定，请先调用 BindHandler()");
            return -1;
        }
        return define is { Enabled: true } ? Add(define, source, target, playerId, customParams) : -1;
    }

    /// <summary>Registers every enabled event of the group.</summary>
    public List<int> RegisterGroup(
        int group,
        IEnumerable<EventDefine>? defines,
        CoreData? source = null,
        CoreData? target = null,
        int playerId = 0,
        object?[]? customParams = null
    ) =>
        [
            .. (defines ?? [])
                .Where(define => define.Enabled && define.Group == group)
                .Select(define => Add(define, source, target, playerId, customParams)),
        ];

    public void Unregister(int taskId) => _pendingRemove.Enqueue(taskId);

    public void UnregisterGroup(int group)
    {
        foreach (var task in _activeTasks)
        {
            if (task.Define.Group == group)
                _pendingRemove.Enqueue(task.Id);
        }
    }

    /// <summary>The definitions of events that will not fire again.</summary>
    public HashSet<int> GetCompletedDefineIds() =>
        [.. _activeTasks.Where(task => !task.Active).Select(task => task.Define.Id)];

    /// <summary>Advances all events. The rule engine calls this every frame.</summary>
    public void Tick()
    {
        HandlePending();
        _firings = Math.Max(0, _firings - FiringsAFrame);
        var time = GameTime;
        foreach (var task in _activeTasks)
        {
            if (_firings >= MaxFirings)
                break;
            if (!task.Active)
                continue;
            try
            {
                if (task.Define.TriggerType == EventTriggerType.Time)
                    TickTimer(task, time);
                else if (task.Define.TriggerType is EventTriggerType.Condition or EventTriggerType.Bindling)
                    TickCondition(task, time);
            }
            catch (Exception e)
            {
                PlatformLog.Error(e, "EventModule.Tick Error");
            }
        }
    }

    /// <summary>Fires the events that listen for this message.</summary>
    public void HandleMessage(byte messageEvent, CoreData entity, EventMessage message)
    {
        if (!_messageListeners.TryGetValue(messageEvent, out var tasks))
            return;
        foreach (var task in tasks)
        {
            if (!task.Active || (task.SourceEntity is not null && task.SourceEntity != entity))
                continue;
            try
            {
                if (_handler?.MatchMessage(task, task.Define, entity, message) == true)
                    Fire(task, GameTime);
            }
            catch (Exception e)
            {
                PlatformLog.Error(e, "EventModule.HandleMessage Error");
            }
        }
    }

    /// <summary>Removals run first, so unregistering an event in the frame of its registration has no effect.</summary>
    private void HandlePending()
    {
        while (_pendingRemove.TryDequeue(out var id))
        {
            var index = _activeTasks.FindLastIndex(task => task.Id == id);
            if (index < 0)
                continue;
            if (_messageListeners.TryGetValue((byte)_activeTasks[index].Define.MessageEvent, out var listeners))
                listeners.Remove(_activeTasks[index]);
            _activeTasks.RemoveAt(index);
        }
        while (_pendingAdd.TryDequeue(out var task))
        {
            _activeTasks.Add(task);
            if (task.Define.TriggerType != EventTriggerType.Message)
                continue;
            var code = (byte)task.Define.MessageEvent;
            if (!_messageListeners.TryGetValue(code, out var listeners))
                _messageListeners[code] = listeners = [];
            listeners.Add(task);
        }
    }

    private void TickTimer(EventTask task, int time)
    {
        var define = task.Define;
        switch (define.TimeMode)
        {
            case TimeTriggerMode.OneShot when time >= define.TimeAbsolute && task.FireCount == 0:
            case TimeTriggerMode.Delay when time - task.StartTime >= define.TimeDelay && task.FireCount == 0:
                Fire(task, time);
                break;
            case TimeTriggerMode.Periodic when define.TimeDelay > 0:
                // Fires at most once per tick, however many periods have passed.
                var period = (time - task.StartTime) / define.TimeDelay;
                if (period == task.StepNumber)
                    break;
                task.StepNumber = period;
                Fire(task, time);
                break;
        }
    }

    /// <summary>Fires each time the condition becomes true.</summary>
    private void TickCondition(EventTask task, int time)
    {
        var interval = task.Define.ConditionCheckInterval;
        if (interval > 0 && time - task.LastCheckTime < interval)
            return;
        task.LastCheckTime = time;
        var wasMet = task.ConditionMet;
        task.ConditionMet = _handler?.EvaluateCondition(task, task.Define) == true;
        if (task.ConditionMet && !wasMet)
            Fire(task, time);
    }

    private void Fire(EventTask task, int time)
    {
        if (_depth >= MaxNestedFirings)
        {
            LogTools.Error(
                "EventModule: event {0} is ignored, {1} events have set each other off",
                [task.Define.Id, _depth]
            );
            return;
        }
        if (_firings >= MaxFirings)
        {
            if (!_hasWarned)
                LogTools.Error("EventModule: event {0} is ignored, there are too many at once", [task.Define.Id]);
            _hasWarned = true;
            return;
        }
        _firings++;
        task.LastFireTime = time;
        task.FireCount++;
        // Deactivate before the action, which may send the message that this event listens for.
        if (task.Define.RepeatCount > 0 && task.FireCount >= task.Define.RepeatCount)
            task.Active = false;
        _depth++;
        try
        {
            if (task.Define.Text is { Length: > 0 })
                _handler?.HandleText(task, task.Define);
            Execute(task);
        }
        finally
        {
            _depth--;
        }
    }

    private void Execute(EventTask task)
    {
        try
        {
            _handler?.ExecuteAction(task, task.Define, task.CustomParams ?? task.Define.ActionParams);
        }
        catch (Exception e)
        {
            PlatformLog.Error(e, "EventModule.ExecuteAction Error");
        }
    }

    private int Add(EventDefine define, CoreData? source, CoreData? target, int playerId, object?[]? customParams)
    {
        var task = new EventTask
        {
            Id = _nextTaskId++,
            Define = define,
            StartTime = GameTime,
            SourceEntity = source,
            TargetEntity = target,
            PlayerId = playerId,
            CustomParams = customParams,
        };
        _pendingAdd.Enqueue(task);
        return task.Id;
    }

    private void Clear()
    {
        _activeTasks.Clear();
        _messageListeners.Clear();
        _pendingAdd.Clear();
        _pendingRemove.Clear();
        _firings = 0;
        _hasWarned = false;
    }
}
