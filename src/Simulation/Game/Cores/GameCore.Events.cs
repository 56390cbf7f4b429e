namespace Game;

using System.Globalization;
using Core.Defines;
using Game.Defines;
using Hexmarch;

/// <summary>The scripted events of the map, each a JSON record, as the map editor writes them.</summary>
public partial class GameCore
{
    /// <summary>
    /// Anybody may write a map. Laying out a text of a million letters takes seconds, and one of many lines covers the battle.
    /// </summary>
    private const int LongestText = 300;

    private object?[]? _rawEvents;

    /// <summary>The event records, for the HUD's list. An event's id is its 1-based position.</summary>
    public object?[]? GetRawEvents() => _rawEvents;

    /// <summary>Call after the world is built, because events refer to its objects.</summary>
    public void RegisterEvents(object?[]? events)
    {
        if (events is not { Length: > 0 })
            return;
        _rawEvents = events;
        for (var i = 0; i < events.Length; i++)
        {
            // A damaged record is skipped without shifting the ids of the others.
            if (!Json.TryParse(TableValue.Text(events[i]), out var record) || !record.IsObject)
            {
                PlatformLog.Error($"[GameCore] event {i + 1} of the map is damaged and left out");
                continue;
            }
            GameModule.EventModule.Register(
                ReadEvent(i + 1, record),
                ResolveEntity(Logic, record["source"]),
                ResolveEntity(Logic, record["target"]),
                record["playerId"].Int
            );
        }
    }

    /// <summary>Resolves a {"type", "key", "position"} reference. Returns null if the object does not exist.</summary>
    public static CoreData? ResolveEntity(GameLogicModule logic, Json node)
    {
        var key = node["key"].Text;
        return node["type"].Int switch
        {
            DefineType.BuildByte => logic.FindBuild(node["position"].Text is { Length: > 0 } cell ? cell : key),
            DefineType.UnitByte => logic.FindUnit(key),
            DefineType.AreaByte => logic.FindArea(key),
            DefineType.AccountByte
                when int.TryParse(key, NumberStyles.Integer, CultureInfo.InvariantCulture, out var id) =>
                logic.FindAccount(id),
            _ => null,
        };
    }

    private static EventDefine ReadEvent(int id, Json record)
    {
        return new()
        {
            Id = id,
            TriggerType = (EventTriggerType)Byte("triggerType"),
            TimeMode = (TimeTriggerMode)Byte("timeMode"),
            TimeDelay = record["timeDelay"].Int,
            TimeAbsolute = record["timeAbsolute"].Int,
            RepeatCount = record["repeatCount"].Int,
            MessageKey = record["messageKey"].Text,
            MessageEvent =
                record["messageKey"].Text == "Occupy" ? MessageEvent.Occupy : (MessageEvent)Byte("messageEvent"),
            MessageEntityType = Byte("messageEntityType"),
            MessageEntityKey = record["messageEntityKey"].Text,
            MessageIdentity = record["messageIdentity"].Int,
            BindlingValue = record["bindlingValue"].Int,
            ConditionSource = (ConditionSourceType)Byte("conditionSource"),
            ConditionKey = record["conditionKey"].Text,
            ConditionEntityType = Byte("conditionEntityType"),
            ConditionEntityKey = record["conditionEntityKey"].Text,
            ConditionField = record["conditionField"].Text,
            ConditionCompare = (ConditionCompare)Byte("conditionCompare"),
            ConditionValue = record["conditionValue"].Int,
            ConditionCheckInterval = record["conditionCheckInterval"].Int,
            ActionType = (EventActionType)Byte("actionType"),
            ActionParams = record["actionParams"].IsList
                ? [.. record["actionParams"].Select(value => value.IsNumber ? (object)value.Int : value.Text)]
                : null,
            Group = record["group"].Int,
            Enabled = !record["enabled"].Exists || record["enabled"].Flag,
            Text = ForeignText.Shorten(record["text"].Text, LongestText),
        };

        byte Byte(string key) => unchecked((byte)record[key].Int);
    }
}
