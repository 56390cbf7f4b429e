namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

// What a node tells its page.
public partial class NodeHelper
{
    private Action<string, Action>? _registerRefresh;

    /// <summary>The key under which this node raises its actions; without one it raises nothing.</summary>
    public string eventKey = "";
    public string clickData = "";
    public SelectKey clickDataKey = SelectKey.None;
    public SceneObject? clickGame;

    /// <summary>The page that hears this node. It is handed down the tree.</summary>
    public BasePage? Page { get; private set; }

    /// <summary>What this node can raise as it is set up; tests compare it with what the page handles.</summary>
    public virtual IEnumerable<NodeAction> Actions => [];

    private BasePage? Listener => eventKey == "" ? null : Page;

    public void BindEvent(BasePage page) => Page = page;

    /// <summary>Connects another node to this node's page.</summary>
    public void BindEvent(NodeHelper node)
    {
        if (Page is null || node.Page == Page)
            return;
        if (debug)
            Trace("{0} BindEvent: {1}", node.SceneObject.Name);
        node.Page = Page;
        if (_registerRefresh is not null)
            node.OnRefresh(_registerRefresh);
        // It may have got a value before it had a page.
        if (!node.init)
            return;
        foreach (var below in node.child)
            node.BindEvent(below);
    }

    public void BindEvent(SceneObject obj)
    {
        if (obj.Get<NodeHelper>() is { } node)
            BindEvent(node);
    }

    public void OnRefresh(Action<string, Action> register)
    {
        _registerRefresh = register;
        if (childRefreshKey != "")
            register(childRefreshKey, AutoRefresh);
    }

    /// <summary>Raises the richest form of click that this node has values for and that the page handles.</summary>
    public void Click()
    {
        if (debug)
            Trace("{0} Click {1} {2} {3}", eventKey, clickData, key);
        if (Listener is not { } page)
            return;
        var takesText = page.HandlesClick<Action<string>>(eventKey);
        if (clickGame is not null && page.HandlesClick<Action<SceneObject>>(eventKey))
            page.Click(eventKey, clickGame);
        else if (allData && page.HandlesClick<Action<Json>>(eventKey))
            page.Click(eventKey, data);
        else if (key != "" && clickData != "" && page.HandlesClick<Action<string, string>>(eventKey))
            page.Click(eventKey, key, clickData);
        else if (key != "" && index >= 0 && page.HandlesClick<Action<string, int>>(eventKey))
            page.Click(eventKey, key, index);
        else if (key != "" && takesText)
            page.Click(eventKey, key);
        else if (clickData != "" && takesText)
            page.Click(eventKey, clickData);
        else if (index >= 0 && page.HandlesClick<Action<int>>(eventKey))
            page.Click(eventKey, index);
        else
            page.Click(eventKey);
    }

    public void Change(string value) => RaiseChange(value);

    public void Change(float value) => RaiseChange(value);

    public void Change(bool value) => RaiseChange(value);

    public void Change(int value) => RaiseChange(value);

    public void Change(Json value) => RaiseChange(value);

    /// <summary>Raises the event with this node's key, else with its index, else alone.</summary>
    public void Emit(UIEvent uiEvent)
    {
        if (debug)
            Trace("{0} Emit: {1} {2}", uiEvent, index);
        if (key != "")
            Emit(key, uiEvent);
        else if (index >= 0)
            Emit(index, uiEvent);
        else
            Listener?.Event(eventKey, uiEvent);
    }

    public void Emit(int position, UIEvent uiEvent) => Listener?.Event(eventKey, uiEvent, position);

    public void Emit(string text, UIEvent uiEvent) => Listener?.Event(eventKey, uiEvent, text);

    public void Log(string category, string value)
    {
        Page?.Log("UI", category, value);
        LogTools.Log("{0} {1} {2}", ["UI", category, value]);
    }

    /// <summary>Writes this node's settings and values to the log.</summary>
    public virtual void ViewLog()
    {
        Log("init", init.ToString());
        if (eventKey != "")
            Log("eventKey", eventKey);
        if (childRefreshKey != "")
            Log("refreshKey", childRefreshKey);
        if (!dataKey.IsEmpty())
            Log("dataKey", dataKey.ToString());
        if (!clickDataKey.IsEmpty())
            Log("clickDataKey", clickDataKey.ToString());
        if (!data.IsMissing)
            Log("allData", data.ToString());
        if (index >= 0)
            Log("index", $"{index}");
        if (key != "")
            Log("key", key);
        if (!dataKey.IsEmpty())
            Log("data", Pick(dataKey).ToString());
        if (!clickDataKey.IsEmpty())
            Log("clickData", Pick(clickDataKey).ToString());
    }

    /// <summary>A debug line; {0} is the node's name. Call it under <c>if (debug)</c>, which saves boxing the values.</summary>
    protected void Trace(string format, params object?[] values) => LogTools.Log(format, [SceneObject.Name, .. values]);

    /// <summary>A node with a key raises two changes for one edit: with the key, then with its index or alone.</summary>
    private void RaiseChange<T>(T value)
    {
        if (debug)
            Trace("{0} Change {1}: {2} {3}", typeof(T).Name, eventKey, value);
        if (Listener is not { } page)
            return;
        if (key != "")
            page.Change(eventKey, key, value);
        if (index == -1)
            page.Change(eventKey, value);
        else
            page.Change(eventKey, index, value);
    }
}
