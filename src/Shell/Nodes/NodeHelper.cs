namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>
/// The base of every data-bound node. The page's state flows down the tree: each node picks its value by its data key and
/// shows it in the <c>BindData</c> of its bind type. Clicks, changes and UI events flow up to the page.
/// </summary>
public partial class NodeHelper : Component, IPageRoot
{
    public bool debug;

    /// <summary>A value equal to the one shown is skipped, by helpers that look at this.</summary>
    public bool cache = true;

    /// <summary>A leaf does not collect the nodes below it as its children.</summary>
    public bool leaf = true;
    public SelectKey dataKey = SelectKey.None;

    /// <summary>The key under which the page can bind this node's children again.</summary>
    public string childRefreshKey = "";

    /// <summary>Seconds after which the children are bound again and again; 0 for never.</summary>
    public float childRefreshTime;

    /// <summary>Binds the root's object instead of the one that is handed down.</summary>
    public bool withRoot;

    /// <summary>Passes the object to the children whatever the bind type.</summary>
    public bool setChildren;
    public List<NodeHelper> child = [];

    /// <summary>The position in a list; -1 outside of one.</summary>
    public int index = -1;

    /// <summary>An index stays once it is set.</summary>
    public bool fixedIndex;

    /// <summary>Identifies the bound item.</summary>
    public string key = "";
    public SelectKey setKey = SelectKey.None;

    /// <summary>A key that is pushed from above replaces the present one.</summary>
    public bool refreshKey;

    /// <summary>An object node without a data key binds the whole object, and a click sends it.</summary>
    public bool allData;

    /// <summary>The object that was bound last.</summary>
    public Json data { get; protected set; } = Json.Missing;
    public NodeHelper? father { get; private set; }
    public NodeHelper? root { get; private set; }
    public bool init { get; private set; }

    public virtual BindDataType bindDataType => BindDataType.None;

    protected RectNode OwnRect => SceneObject.GetOrAdd<RectNode>();

    /// <summary>The object's group of animations, else its single one.</summary>
    protected IPlayable? OwnAnimation =>
        SceneObject.Get<AnimationManagerHelper>() ?? (IPlayable?)SceneObject.Get<AnimationHelper>();

    /// <summary>The node that stands for an object: its widget box, else its first node of the wanted class.</summary>
    public static NodeHelper? Of<T>(SceneObject obj)
        where T : NodeHelper => obj.Get<BoxHelper>() ?? (NodeHelper?)obj.Get<T>();

    /// <summary>Runs once, with the first value: collects the children and connects them to the page.</summary>
    public virtual void Init()
    {
        if (!leaf)
        {
            child.Clear();
            GetChild(SceneObject);
        }
        if (childRefreshTime > 0)
            CallLater(nameof(AutoRefresh), AutoRefresh, after: childRefreshTime, every: childRefreshTime);
        foreach (var node in child)
        {
            if (key != "")
                node.SetKey(key);
            BindEvent(node);
        }
        init = true;
    }

    /// <summary>Adds the nearest nodes below the object to the children. A widget box binds the other nodes of its object.</summary>
    public void GetChild(SceneObject parent)
    {
        if (debug)
            Trace("{0} GetChild: {1}", parent.Children.Count);
        foreach (var below in parent.Children)
        {
            if (debug)
                Trace("{0} child: {1}", below.Name);
            if (below.Get<BoxHelper>() is { } box)
                child.Add(box);
            else if (below.Get<NodeHelper>() is null)
                GetChild(below);
            else
                child.AddRange(below.GetAll<NodeHelper>());
        }
    }

    public void SetChild(List<NodeHelper> nodes)
    {
        child = nodes;
        leaf = true;
    }

    /// <summary>Binds an object: picks this node's values from it and passes it on. An array goes to <see cref="BindList"/>.</summary>
    public virtual void SetData(Json json)
    {
        if (debug)
            Trace("{0} SetData: {1} {2}", dataKey, json);
        EnsureInit();
        if (json.IsList)
        {
            BindList(json);
            return;
        }
        data = withRoot && root is not null ? root.data : json;
        if (!setKey.IsEmpty())
            PushKey(Pick(setKey).Text);

        var type = bindDataType;
        if (!dataKey.IsEmpty())
            BindValue(type, Pick(dataKey));
        else if (type == BindDataType.Object && allData)
            BindData(data);

        if (!clickDataKey.IsEmpty())
            clickData = Pick(clickDataKey).Text;
        if (type == BindDataType.All)
            BindData(data);
        if (type == BindDataType.None || setChildren)
            SetChildData(data);
    }

    /// <summary>Binds this node's object into the node of another scene object.</summary>
    public virtual void SetData(SceneObject obj) => obj.Get<NodeHelper>()?.SetData(data);

    public void SetData(string value)
    {
        BeforeValue(value);
        BindData(value);
    }

    public void SetData(float value)
    {
        BeforeValue(value);
        BindData(value);
    }

    public void SetData(bool value)
    {
        BeforeValue(value);
        BindData(value);
    }

    public void SetData(int value)
    {
        BeforeValue(value);
        BindData(value);
    }

    public void SetData(double value)
    {
        BeforeValue(value);
        BindData(value);
    }

    public virtual void BindData(string value) { }

    public virtual void BindData(float value) { }

    public virtual void BindData(bool value) { }

    public virtual void BindData(int value) { }

    public virtual void BindData(double value) { }

    /// <summary>Shows an object.</summary>
    public virtual void BindData(Json obj) { }

    /// <summary>Shows an array.</summary>
    public virtual void BindList(Json array) { }

    public virtual void AutoRefresh()
    {
        if (!data.IsMissing)
            SetChildData(data);
    }

    public Json GetData() => data;

    public Json GetAllData() => data;

    public void SetChildData(Json json) => SetChildData(json, child);

    /// <summary>A node that fails is logged; the others are still bound.</summary>
    public void SetChildData(Json json, List<NodeHelper> nodes)
    {
        if (debug)
            Trace("{0} SetChildData: {1} {2} {3}", json, index, key);
        for (var i = 0; i < nodes.Count; i++)
        {
            var node = nodes[i];
            try
            {
                if (index >= 0)
                    node.SetIndex(index);
                Adopt(node);
                node.SetData(json);
            }
            catch (Exception error)
            {
                PlatformLog.Error(error, $"binding \"{node.SceneObject.Path}\" failed");
                Log("ERROR", $"{node.SceneObject.Name}-{SceneObject.Name}-{dataKey}-{eventKey}");
            }
        }
    }

    public void SetKey(string value)
    {
        if (debug)
            Trace("{0} SetKey: {1}", value);
        if (key == "" || refreshKey)
            key = value;
    }

    public void SetIndex(int value)
    {
        if (debug)
            Trace("{0} SetIndex: {1}", value);
        if (index == -1 || !fixedIndex)
            index = value;
    }

    public void SetRoot(NodeHelper node)
    {
        if (debug)
            Trace("{0} SetRoot: {1}", node.SceneObject.Name);
        root = node;
    }

    public void SetFather(NodeHelper node)
    {
        if (debug)
            Trace("{0} SetFather: {1}", node.SceneObject.Name);
        father = node;
    }

    public void NameToKey() => key = SceneObject.Name;

    public void KeyToName() => SceneObject.Name = key;

    /// <summary>Marks every text below that has a text of its own as one to translate.</summary>
    public void Fix()
    {
        foreach (var node in child)
            node.Fix();
        if (SceneObject.Get<TextHelper>() is { } text && text.localText + text.disableText + text.originText != "")
            text.local = true;
    }

    /// <summary>The value at a key in the bound object; a key that begins with "/" reads the page's whole state.</summary>
    public Json Pick(SelectKey select) => Pick(select, data);

    public Json Pick(SelectKey select, Json from) =>
        select.Get(select.IsFromRoot && root is not null ? root.data : from);

    /// <summary>Binds a node that this one has made from a template, such as the row of a list.</summary>
    protected void BindItem(NodeHelper node, int position, Json element)
    {
        BindEvent(node);
        node.SetIndex(position);
        Adopt(node);
        node.SetData(element);
    }

    /// <summary>An array's element as a row gets it: an empty object in place of a missing one.</summary>
    protected static Json ElementAt(Json array, int position) =>
        array[position] is { Exists: true } element ? element : Json.Object();

    protected static void PassFlag(List<NodeHelper> nodes, bool flag)
    {
        foreach (var node in nodes)
            node.SetData(flag);
    }

    /// <summary>The sound of this type, else the clip.</summary>
    protected static void PlaySound(SoundType type, SoundClip? clip)
    {
        if (type != SoundType.None)
            GameCenter.single?.PlayEFF(type);
        else if (clip is not null)
            GameCenter.single?.PlayEFF(clip);
    }

    protected void EnsureInit()
    {
        if (!init)
            Init();
    }

    private void Adopt(NodeHelper node)
    {
        node.SetRoot(root ?? this);
        node.SetFather(this);
    }

    private void BeforeValue<T>(T value)
    {
        if (debug)
            Trace("{0} SetData: {1}", value);
        EnsureInit();
    }

    private void PushKey(string value)
    {
        key = value;
        if (key == "")
            return;
        foreach (var node in child)
            node.SetKey(key);
    }

    private void BindValue(BindDataType type, Json value)
    {
        if (debug)
            Trace("{0} GetData: {1}", value);
        switch (type)
        {
            case BindDataType.String:
                BindData(value.Text);
                break;
            case BindDataType.Float:
                BindData(value.Float);
                break;
            case BindDataType.Bool:
                BindData(value.Flag);
                break;
            case BindDataType.Int:
                BindData(value.Int);
                break;
            case BindDataType.Double:
                BindData(value.Number);
                break;
            case BindDataType.List:
                BindList(value.IsList ? value : Json.List());
                break;
            case BindDataType.Object:
                BindData(value.IsObject ? value : Json.Object());
                break;
        }
    }
}
