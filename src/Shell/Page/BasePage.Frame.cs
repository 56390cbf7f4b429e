namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>What the page does late in every frame.</summary>
public sealed partial class BasePage
{
    private readonly List<string> needRefreshChildList = [];
    private readonly Dictionary<string, Action> refreshMap = [];
    private readonly OrderedDictionary<string, Action> roundMap = [];
    private readonly List<Action> syncList = [];
    private readonly Lock syncLock = new();
    private bool needRefresh;

    /// <summary>The scaled time of the latest update, in seconds.</summary>
    public float time { get; private set; }

    /// <summary>Shows the whole state anew in this frame.</summary>
    public void RefreshUI() => needRefresh = true;

    /// <summary>Changes one member of the state and shows it. A scene's state comes only after its page's <c>OnInit</c>.</summary>
    public void Set(string key, Json value)
    {
        state[key] = value;
        RefreshUI();
    }

    /// <summary>Shows one part of the tree anew.</summary>
    public void RefreshChildUI(string key) => needRefreshChildList.Add(key);

    public void RefreshChildUI(NodeComponent component) => RefreshChildUI(component.GetKey());

    /// <summary>Calls back in every frame until it is cancelled.</summary>
    public void Round(string name, Action callback) => roundMap.Add(name, callback);

    /// <summary>Calls back after so many seconds, and again each time, until it is cancelled. It replaces a round of this name.</summary>
    public void Every(string name, float seconds, Action callback)
    {
        var dueTime = Stage.Clock.Time + seconds;
        roundMap[name] = () =>
        {
            if (Stage.Clock.Time <= dueTime)
                return;
            dueTime = Stage.Clock.Time + seconds;
            callback();
        };
    }

    public void CancelRound(string name) => roundMap.Remove(name);

    /// <summary>From any thread: the callback runs on the main thread with the next update.</summary>
    public void Sync(Action callback)
    {
        lock (syncLock)
            syncList.Add(callback);
    }

    public void Update()
    {
        time = Stage.Clock.Time;
        _isBeginning = false;
        if (needRefresh)
        {
            // The whole state is shown: no part needs it again.
            needRefresh = false;
            needRefreshChildList.Clear();
            Guard("showing the state", () => Root?.SetData(state));
        }
        if (needRefreshChildList.Count > 0)
        {
            var keys = needRefreshChildList.Distinct().ToArray();
            needRefreshChildList.Clear();
            foreach (var key in keys)
            {
                if (refreshMap.TryGetValue(key, out var refresh))
                    Guard("refreshing " + key, refresh);
            }
        }

        Action[] posted;
        lock (syncLock)
        {
            posted = syncList.Count > 0 ? [.. syncList] : [];
            syncList.Clear();
        }
        foreach (var callback in posted)
            Guard("a posted callback", callback);

        // A copy: rounds begin and cancel rounds. One that was cancelled in this frame is not called any more.
        if (roundMap.Count == 0)
            return;
        foreach (var (name, callback) in roundMap.ToArray())
        {
            if (roundMap.TryGetValue(name, out var present) && present == callback)
                Guard("the round " + name, callback);
        }
    }
}
