namespace project.game.view;

using Game.Defines;
using Hexmarch;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;

/// <summary>
/// The choices of the <see cref="EventDialog"/>, and the reader and writer of a map's event record. The match reads the
/// same record in <c>GameCore.RegisterEvents</c>.
/// </summary>
public sealed partial class EventDialogVM(Action onClose, Action onConfirm) : DialogVM(onClose, onConfirm)
{
    /// <summary>The modes of the dialog: an event of the whole map, or one of a building.</summary>
    public const int GlobalEvent = 0,
        CellEvent = 1;

    private const int LongestTime = int.MaxValue / 1000;

    public Observable<bool> IsTimeVisible { get; } = new(true);
    public Observable<bool> IsMessageVisible { get; } = new(false);
    public Observable<bool> IsConditionVisible { get; } = new(false);
    public Observable<bool> IsBindlingVisible { get; } = new(false);
    public Observable<bool> IsPositionVisible { get; } = new(true);
    public Observable<bool> IsActionParamsVisible { get; } = new(false);
    public Observable<bool> IsOnlyVisible { get; } = new(false);

    /// <summary>Those that can own a building.</summary>
    public IReadOnlyCollection<int> Sides { get; set; } = [.. Enumerable.Range(1, MapDraft.Seats)];

    public int TriggerType { get; private set; }

    /// <summary>The side that must own the building, from 1; 0 for none.</summary>
    public int BindlingValue { get; set; }

    /// <summary>1: the event acts on a building. 0: on a player.</summary>
    public int TargetMode { get; private set; }

    /// <summary>The event belongs to its building.</summary>
    public bool HasSource { get; private set; }
    public int EventTypeIndex { get; private set; }
    public string EventTypeKey { get; private set; } = "";
    public int SubTypeIndex { get; private set; }
    public string SubTypeKey { get; private set; } = "";
    public int MessageTypeIndex { get; private set; }
    public string MessageKey { get; private set; } = "";
    public string TargetPosition { get; set; } = "";
    public string EventText { get; set; } = "";

    /// <summary>Seconds of match time.</summary>
    public int TimeValue { get; set; }
    public int ConditionSourceIndex { get; set; }
    public int ConditionCompareIndex { get; set; }
    public int ConditionValue { get; set; }
    public string ActionParams { get; set; } = "0";
    public bool OnlyOnce { get; set; }

    /// <summary>What stands behind the seconds.</summary>
    public string TimeNote => ViewTools.L(OnlyOnce ? "EVENT_SECONDS" : "EVENT_SECONDS_APART");

    public string EventTypeDesc => FindKind(EventTypeKey) is { DescKey: not "" } kind ? ViewTools.L(kind.DescKey) : "";

    public void SetTriggerType(int selectorIndex)
    {
        ShowTrigger(Triggers.ElementAtOrDefault(selectorIndex)?.Code ?? 0);
        if (TriggerType == (int)EventTriggerType.Bindling && BindlingValue < 1)
            BindlingValue = 1;
    }

    public void SetEventType(int index)
    {
        EventTypeIndex = index;
        EventTypeKey = Kinds.ElementAtOrDefault(index)?.Key ?? "";
        IsActionParamsVisible.Value = HasParameter(EventTypeKey);
        SetSubType(0);
    }

    public void SetSubType(int index)
    {
        SubTypeIndex = index;
        SubTypeKey = SubTypes.ElementAtOrDefault(index)?.Key ?? "";
    }

    public void SetOwner(int index) => BindlingValue = Owners[index].Code;

    public void SetMessageType(int index)
    {
        MessageTypeIndex = index;
        MessageKey = MessageTypes.ElementAtOrDefault(index)?.Key ?? "";
    }

    public void SetTargetModeInternal(int mode)
    {
        TargetMode = mode;
        IsPositionVisible.Value = mode == 1;
        SetTriggerType(0);
        SetEventType(0);
    }

    public void ResetFields(int eventType)
    {
        HasSource = eventType == CellEvent;
        SetTargetModeInternal(TargetModeValues[0]);
        SetMessageType(0);
        EventText = TargetPosition = "";
        BindlingValue = TimeValue = 0;
        ConditionSourceIndex = ConditionCompareIndex = ConditionValue = 0;
        ActionParams = "0";
        OnlyOnce = true;
    }

    public void LoadEvent(Json evt, int eventType)
    {
        HasSource = eventType == CellEvent;
        EventText = evt["text"].Text;
        ShowTrigger(evt["triggerType"].Int);
        BindlingValue = evt["bindlingValue"].Int;
        OnlyOnce = !evt["repeatCount"].Exists || evt["repeatCount"].Int == 1;
        var isPeriodic = evt["timeMode"].Int == (int)TimeTriggerMode.Periodic;
        TimeValue = evt[isPeriodic ? "timeDelay" : "timeAbsolute"].Int / 1000;
        SetMessageType(IndexOf(MessageTypes, evt["messageKey"], evt["messageEvent"]));
        ConditionSourceIndex = IndexOf(Conditions, evt["conditionKey"], evt["conditionSource"]);
        ConditionCompareIndex = Math.Clamp(evt["conditionCompare"].Int, 0, CompareLabels.Length - 1);
        ConditionValue = evt["conditionValue"].Int;

        TargetMode = !HasSource || evt["source"]["position"].Text.Length > 0 ? 1 : 0;
        TargetPosition = evt["target"]["position"].Text;
        IsPositionVisible.Value = !HasSource || TargetPosition.Length > 0;

        (EventTypeKey, SubTypeKey, ActionParams) = ReadAction(evt);
        EventTypeIndex = IndexOf(Kinds, EventTypeKey);
        SubTypeIndex = IndexOf(SubTypes, SubTypeKey);
        IsActionParamsVisible.Value = HasParameter(EventTypeKey);
    }

    public Json CollectEvent()
    {
        var isMessage = TriggerType == (int)EventTriggerType.Message;
        var message = isMessage ? MessageTypes.ElementAtOrDefault(MessageTypeIndex) : null;
        var condition = Conditions.ElementAtOrDefault(ConditionSourceIndex);
        var action = Json.List([EventTypeKey, SubTypeKey]);
        if (ActionParams.Length > 0)
            action.Add(ActionParams);

        var time = Math.Clamp(TimeValue, 0, LongestTime) * 1000;
        var isPeriodic = TriggerType == (int)EventTriggerType.Time && !OnlyOnce && time > 0;
        var evt = Json.Object()
            .With("text", EventText)
            .With("triggerType", TriggerType)
            .With("timeMode", (int)(isPeriodic ? TimeTriggerMode.Periodic : TimeTriggerMode.OneShot))
            .With("timeDelay", isPeriodic ? time : 0)
            .With("timeAbsolute", isPeriodic ? 0 : time)
            .With("repeatCount", OnlyOnce ? 1 : 0)
            .With("messageKey", message?.Key ?? "")
            .With("messageEvent", message?.Code ?? 0)
            .With("messageEntityType", 0)
            .With("messageEntityKey", "")
            .With("messageIdentity", 0)
            .With("conditionKey", condition?.Key ?? "")
            .With("conditionSource", condition?.Code ?? 0)
            .With("conditionEntityType", 0)
            .With("conditionEntityKey", "")
            .With("conditionField", "")
            .With("conditionCompare", ConditionCompareIndex)
            .With("conditionValue", ConditionValue)
            .With("conditionCheckInterval", 0)
            .With("actionType", EventTypeKeyToActionType(EventTypeKey))
            .With("group", 0)
            .With("enabled", true)
            .With("bindlingValue", BindlingValue)
            .With("actionParams", action);
        if (TargetPosition.Length == 0)
            return evt;
        evt["target"] = BuildingAt(TargetPosition);
        if (HasSource)
            evt["source"] = BuildingAt(TargetPosition);
        return evt;
    }

    /// <summary>How an event names a building.</summary>
    public static Json BuildingAt(string position) =>
        Json.Object().With("type", DefaultTargetType).With("position", position);

    private void ShowTrigger(int trigger)
    {
        TriggerType = trigger;
        IsTimeVisible.Value = trigger == (int)EventTriggerType.Time;
        IsMessageVisible.Value = trigger == (int)EventTriggerType.Message;
        IsConditionVisible.Value = trigger == (int)EventTriggerType.Condition;
        IsBindlingVisible.Value = trigger == (int)EventTriggerType.Bindling;
        IsOnlyVisible.Value = true;
    }

    private static (string Kind, string SubType, string Parameter) ReadAction(Json evt)
    {
        var action = evt["actionParams"];
        if (action.IsList && action[0].Text.Length > 0)
            return (action[0].Text, action[1].Text, action[2].Exists ? action[2].Text : "0");

        // Older maps have a key for each of the three.
        var kind = evt.Has("actionKey") ? evt["actionKey"].Text : ActionTypeToEventTypeKey(evt["actionType"].Int);
        return (kind, evt["actionSubKey"].Text, action.Exists ? action.Text : "");
    }
}
