namespace Kiv;

using Hexmarch;

/// <summary>
/// What a scene's interface shows, as one data tree, and everybody who works on it: the page's controller, its
/// components, the handlers of the player's actions, of requests and of news. One page serves scene after scene; what
/// belongs to no single scene stays registered.
/// </summary>
public sealed partial class BasePage : IPageLog
{
    private readonly OrderedDictionary<string, NodeComponent> componentMap = [];
    private readonly HashSet<string> _globalKeys = [];
    private bool _registeringGlobal;

    /// <summary>A new scene binds its handlers, up to its first frame.</summary>
    private bool _isBeginning;
    private string taskKey = "";
    private Action? taskCb;
    private Action<string, string, string>? log;
    private Action<string>? error;

    public Json state = Json.Object();

    /// <summary>What the scene was opened with, and the scene before it.</summary>
    public Json param = Json.Missing;
    public string PrevScene = "";
    public IPageRoot? Root { get; private set; }
    public NodePage? rootPage { get; private set; }

    public void RegisterRootPage(NodePage page, Json data)
    {
        page.OnInit();
        rootPage = page;
        state = data;
    }

    public void RegisterComponent(NodeComponent component, Json data)
    {
        component.OnInit();
        state[component.GetKey()] = data;
        componentMap.Add(component.GetKey(), component);
    }

    /// <summary>
    /// For components that outlive scenes: the first registration counts, later ones only bring their state.
    /// </summary>
    public void RegisterGlobalComponent(NodeComponent component, Json data)
    {
        var key = component.GetKey();
        if (!componentMap.ContainsKey(key))
        {
            _registeringGlobal = true;
            try
            {
                component.OnInit();
            }
            finally
            {
                _registeringGlobal = false;
            }
            componentMap.Add(key, component);
        }
        state[key] = data;
        _globalKeys.Add(key);
    }

    public void BindNode(IPageRoot node)
    {
        LogTools.Process("BindNode");
        Root = node;
        node.BindEvent(this);
        node.OnRefresh((key, refresh) => refreshMap[key] = refresh);
        needRefresh = true;
    }

    /// <summary>Stores one pending task until it is triggered. A later one replaces it.</summary>
    public void StartTask(string key, Action callback)
    {
        taskKey = key;
        taskCb = callback;
    }

    public void StopTask(string key)
    {
        if (key != taskKey || taskCb is not { } callback)
            return;
        taskCb = null;
        callback();
    }

    /// <summary>The first handler stays.</summary>
    public void OnLog(Action<string, string, string> handler) => log ??= handler;

    public void Log(string type, string category, string value) => log?.Invoke(type, category, value);

    public void OnError(Action<string> handler) => error ??= handler;

    public void Error(string text) => error?.Invoke(text);

    /// <summary>The scene ends: what it registered goes.</summary>
    public void Destroy()
    {
        foreach (var (key, component) in componentMap.ToArray())
        {
            if (_globalKeys.Contains(key))
                continue;
            Guard("the end of " + key, component.OnDestroy);
            componentMap.Remove(key);
        }
        _isBeginning = true;
        actions.KeepGlobal();
        requests.KeepGlobal();
        messages.KeepGlobal();
        roundMap.Clear();
        refreshMap.Clear();
        lock (syncLock)
            syncList.Clear();
        var page = rootPage;
        rootPage = null;
        page?.OnDestroy();
    }

    private static void Guard(string what, Action action)
    {
        try
        {
            action();
        }
        catch (Exception e)
        {
            PlatformLog.Error(e, $"the page: {what} failed");
        }
    }

    /// <summary>Handlers by key. Those that a global component asks for are kept over scenes.</summary>
    private sealed class Registry<TKey, TEntry>(BasePage page)
        where TKey : notnull
        where TEntry : new()
    {
        private readonly Dictionary<TKey, TEntry> _entries = [];
        private readonly HashSet<TKey> _global = [];

        public TEntry this[TKey key]
        {
            get
            {
                if (page._registeringGlobal)
                    _global.Add(key);
                return _entries.TryGetValue(key, out var known) ? known : _entries[key] = new();
            }
        }

        public IEnumerable<KeyValuePair<TKey, TEntry>> Entries => _entries;

        public bool Has(TKey key) => _entries.ContainsKey(key);

        public bool IsGlobal(TKey key) => _global.Contains(key);

        public void KeepGlobal()
        {
            foreach (var key in _entries.Keys)
            {
                if (!_global.Contains(key))
                    _entries.Remove(key);
            }
        }
    }
}
