namespace Kiv;

using Hexmarch;

/// <summary>
/// The scripted events of a draft, as the event dialog writes them. The page refers to them by index.
/// </summary>
public sealed class MapEvents(MapDraft draft)
{
    /// <summary>The key under which an edited event carries its index.</summary>
    public const string IndexKey = "_index";

    private readonly List<Json> _eventList = [];

    public IReadOnlyList<Json> All => _eventList;

    /// <summary>Returns the event, or an empty default event when the value is not an object.</summary>
    public static Json CreateEventInfo(Json evt) =>
        evt.IsObject
            ? evt
            : Json.Object()
                .With("triggerType", 0)
                .With("timeMode", 0)
                .With("timeDelay", 0)
                .With("timeAbsolute", 0)
                .With("repeatCount", 0)
                .With("messageEvent", 0)
                .With("messageEntityType", 0)
                .With("messageEntityKey", "")
                .With("messageIdentity", 0)
                .With("conditionSource", 0)
                .With("conditionEntityType", 0)
                .With("conditionEntityKey", "")
                .With("conditionField", "")
                .With("conditionCompare", 0)
                .With("conditionValue", 0)
                .With("conditionCheckInterval", 0)
                .With("actionType", 0)
                .With("group", 0)
                .With("enabled", true);

    public Json GetEventListJSON() => Json.List(_eventList);

    public void AddEvent(Json evt)
    {
        _eventList.Add(CreateEventInfo(evt));
        draft.MarkChanged();
    }

    public void RemoveEvent(int index)
    {
        if (index >= 0 && index < _eventList.Count)
            _eventList.RemoveAt(index);
        draft.MarkChanged();
    }

    public void UpdateEvent(Json evt)
    {
        var index = evt[IndexKey].Int;
        evt.Remove(IndexKey);
        if (index >= 0 && index < _eventList.Count)
            _eventList[index] = evt;
        draft.MarkChanged();
    }

    public void ClearEvents() => _eventList.Clear();

    internal void LoadEventData(IEnumerable<Json> events) => _eventList.AddRange(events);

    /// <summary>Updates the events that refer to a moved building.</summary>
    internal void Follow(Vector2Int from, Vector2Int to)
    {
        foreach (var end in _eventList.SelectMany(evt => new[] { evt["source"], evt["target"] }))
        {
            if (RefersTo(end, from))
                end["position"] = MathTools.ToString(to);
        }
    }

    /// <summary>
    /// The building's own events go with it. Those of the map stay without a target, so that they do not happen to what is built
    /// there next.
    /// </summary>
    internal void Forget(Vector2Int cell)
    {
        _eventList.RemoveAll(evt => RefersTo(evt["source"], cell));
        foreach (var evt in _eventList.Where(evt => RefersTo(evt["target"], cell)))
            evt["target"]["position"] = "";
    }

    private static bool RefersTo(Json end, Vector2Int cell) => end["position"].Text == MathTools.ToString(cell);
}
