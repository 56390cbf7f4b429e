namespace Game.Managers;

using Hexmarch;

// Which attributes and items an operation changed, for the economy reports to the backend.
public sealed partial class GameSingleManager
{
    // The value of each id before its first change.
    private readonly OrderedDictionary<int, int> _trackBefore = [];
    private readonly OrderedDictionary<int, int> _itemTrackBefore = [];
    private bool _tracking;

    /// <summary>Runs the action and returns its change record.</summary>
    public Json Track(Action action)
    {
        BeginTrack();
        action();
        return EndTrack();
    }

    public void BeginTrack()
    {
        _trackBefore.Clear();
        _itemTrackBefore.Clear();
        _tracking = true;
    }

    /// <summary>
    /// The change record: {"attr": {id: [difference, new value]}, "item": {...}}, without empty sections.
    /// </summary>
    public Json EndTrack()
    {
        _tracking = false;
        var record = Json.Object();
        AddChanges(record, "attr", _trackBefore, GetUserAttr);
        AddChanges(record, "item", _itemTrackBefore, GetUserItem);
        return record;
    }

    private static void AddChanges(
        Json record,
        string section,
        OrderedDictionary<int, int> before,
        Func<int, int> current
    )
    {
        foreach (var (id, oldValue) in before)
        {
            var value = current(id);
            if (value != oldValue)
                record.ObjectAt(section)[$"{id}"] = Json.List([value - oldValue, value]);
        }
        before.Clear();
    }
}
