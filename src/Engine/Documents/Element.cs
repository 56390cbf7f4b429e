namespace Hexmarch.Engine.Documents;

/// <summary>
/// A node of a document's tree, with style classes, an inline style and events. Every control and every view is one.
/// </summary>
public partial class Element
{
    private readonly List<Element> _children = [];
    private readonly List<string> _classes = [];
    private List<StyleSheet>? _sheets;
    private string _name = "";
    private bool _isEnabled = true;

    public Element() => Style = new(this);

    /// <summary>The name by which templates and code find it.</summary>
    public string Name
    {
        get => _name;
        set
        {
            if (_name == value)
                return;
            _name = value;
            MarkStyle(Stale.Rules | Stale.RulesInside);
        }
    }

    public object? UserData { get; set; }

    /// <summary>The file of the document that was cloned into this element.</summary>
    internal string? ContentFile { get; set; }

    /// <summary>The inline style; it wins over the style sheets.</summary>
    public InlineStyle Style { get; }

    /// <summary>The computed style, as of the last frame.</summary>
    public ComputedStyle Computed { get; } = new();

    /// <summary>Whether presses reach this element. Its children decide for themselves.</summary>
    public bool TakesPointer { get; set; } = true;

    /// <summary>Shorthand for the display property: an element that is not displayed takes no room.</summary>
    public bool IsDisplayed
    {
        get => (Style.Display ?? Computed.Display) == DisplayStyle.Flex;
        set => Style.Display = value ? DisplayStyle.Flex : DisplayStyle.None;
    }

    /// <summary>A disabled element, and all inside it, takes no clicks and looks <c>:disabled</c>.</summary>
    public bool IsEnabled
    {
        get => _isEnabled && Parent?.IsEnabled != false;
        set
        {
            if (_isEnabled == value)
                return;
            _isEnabled = value;
            RefreshEnabled();
        }
    }

    public Element? Parent { get; private set; }

    /// <summary>The panel that shows it; null while it is detached.</summary>
    public Panel? Panel { get; private set; }

    /// <summary>Children are drawn in their order: the last one stands on top.</summary>
    public IReadOnlyList<Element> Children => Inside._children;

    /// <summary>Where added children go: the element itself, for a scroll view its content.</summary>
    public virtual Element Inside => this;

    /// <summary>The direct children, a control's own parts included.</summary>
    internal List<Element> Parts => _children;

    public void Add(Element child) => Insert(Children.Count, child);

    /// <summary>Inserts the child at this index, and removes it from its former parent.</summary>
    public void Insert(int index, Element child)
    {
        if (Inside != this)
            Inside.Insert(index, child);
        else
            InsertPart(index, child);
    }

    protected void AddPart(Element part) => InsertPart(_children.Count, part);

    private void InsertPart(int index, Element child)
    {
        if (IsInside(child))
            throw new InvalidOperationException($"{child} cannot stand inside itself");
        child.Remove();
        child.Parent = this;
        _children.Insert(Math.Clamp(index, 0, _children.Count), child);
        child.MarkStyle(Stale.Rules | Stale.RulesInside);
        child.MarkLayout();
        child.MarkPlace();
        child.RefreshEnabled();
        if (Panel is not null)
            child.Enter(Panel);
    }

    /// <summary>Takes the element out of its parent.</summary>
    public void Remove()
    {
        if (Parent is not { } parent)
            return;
        parent._children.Remove(this);
        parent.MarkLayout();
        Panel?.Damage(this);
        Parent = null;
        if (Panel is not null)
            Leave();
    }

    public void Clear()
    {
        while (Children.Count > 0)
            Children[^1].Remove();
    }

    public void BringToFront()
    {
        if (Parent is not { } parent || parent._children[^1] == this)
            return;
        parent._children.Remove(this);
        parent._children.Add(this);
        parent.MarkLayout();
        MarkPlace();
    }

    public int IndexOf(Element child) => Inside._children.IndexOf(child);

    /// <summary>Whether it is this element or one of its descendants.</summary>
    public bool IsInside(Element other)
    {
        for (var above = this; above is not null; above = above.Parent)
        {
            if (above == other)
                return true;
        }

        return false;
    }

    internal void Enter(Panel panel)
    {
        Panel = panel;
        panel.Joins(this);
        Send(new Attached(), bubbles: false);
        PassOn(panel);
    }

    private void Leave()
    {
        var panel = Panel!;
        Panel = null;
        panel.Leaves(this);
        Send(new Detached(), bubbles: false);
        PassOn(null);
    }

    /// <summary>The children enter the same panel, or leave it.</summary>
    private void PassOn(Panel? panel)
    {
        for (var i = 0; i < _children.Count && Panel == panel; i++)
        {
            var child = _children[i];
            if (child.Panel == panel)
                continue;
            if (panel is null)
                child.Leave();
            else
                child.Enter(panel);
            // A handler may have moved it, to the front for example.
            if (i >= _children.Count || _children[i] != child)
                i = -1;
        }
    }

    public IReadOnlyList<string> Classes => _classes;

    /// <summary>The initial style classes, like the attribute of the same name in a file.</summary>
    public string Class
    {
        init => AddClass(value);
    }

    public bool HasClass(string name) => _classes.Contains(name);

    /// <summary>Adds one or several classes, separated by spaces.</summary>
    public void AddClass(string names)
    {
        foreach (var name in names.Split(' ', StringSplitOptions.RemoveEmptyEntries))
            SetClass(name, true);
    }

    public void RemoveClass(string name) => SetClass(name, false);

    public void SetClass(string name, bool on)
    {
        if (_classes.Contains(name) == on)
            return;
        if (on)
            _classes.Add(name);
        else
            _classes.Remove(name);
        MarkRules(name, ElementState.None);
    }

    /// <summary>Style sheets that apply to this element and its descendants.</summary>
    public IReadOnlyList<StyleSheet> StyleSheets => _sheets ?? (IReadOnlyList<StyleSheet>)[];

    /// <summary>A sheet is added once. At equal specificity the later sheet wins.</summary>
    public void AddStyleSheet(StyleSheet sheet)
    {
        if (StyleSheets.Contains(sheet))
            return;
        (_sheets ??= []).Add(sheet);
        MarkStyle(Stale.Rules | Stale.RulesInside);
    }

    /// <summary>The style rules that match, in rising specificity.</summary>
    internal StyleRule[] Rules = [];

    /// <summary>Its style was computed while it was displayed; from then on changes may run transitions.</summary>
    internal bool HasStyle;
    internal ElementState State { get; private set; }

    internal void SetState(ElementState state, bool on)
    {
        var next = on ? State | state : State & ~state;
        if (next == State)
            return;
        State = next;
        MarkRules(null, state);
    }

    /// <summary>
    /// A class or a state has changed: other rules may match here, and in descendants if a sheet has such selectors.
    /// </summary>
    private void MarkRules(string? changedClass, ElementState changedState)
    {
        var reachesInside = false;
        for (var above = this; above is not null && !reachesInside; above = above.Parent)
        {
            for (var i = 0; i < above.StyleSheets.Count; i++)
                reachesInside |= above.StyleSheets[i].ReachesInside(this, changedClass, changedState);
        }
        MarkStyle(reachesInside ? Stale.Rules | Stale.RulesInside : Stale.Rules);
    }

    private void RefreshEnabled()
    {
        var disabled = !IsEnabled;
        if (disabled == ((State & ElementState.Disabled) != 0))
            return;
        SetState(ElementState.Disabled, disabled);
        foreach (var child in _children)
            child.RefreshEnabled();
    }

    internal bool IsA(string type)
    {
        for (var known = GetType(); known is not null; known = known.BaseType)
        {
            if (known.Name == type)
                return true;
        }

        return false;
    }

    /// <summary>The first descendant, top down, with this name, class and type; each may be left out.</summary>
    public T? Find<T>(string? name = null, string? withClass = null)
        where T : class
    {
        foreach (var child in _children)
        {
            if (child is T found && child.Fits(name, withClass))
                return found;
            if (child.Find<T>(name, withClass) is { } inner)
                return inner;
        }
        return null;
    }

    public Element? Find(string? name = null, string? withClass = null) => Find<Element>(name, withClass);

    /// <summary>
    /// The descendant with this name, which the document in this element must have. Without it, the error names the
    /// document's file and the part.
    /// </summary>
    public T Part<T>(string name)
        where T : class
    {
        if (Find<T>(name) is { } part)
            return part;
        var above = this;
        while (above is { ContentFile: null })
            above = above.Parent;
        var names = FindAll<T>().OfType<Element>().Select(element => element.Name).Where(known => known != "");
        throw new TemplateException(
            above?.ContentFile ?? GetType().Name,
            1,
            $"there is no {typeof(T).Name} named \"{name}\"{Spelling.Hint(name, names)}"
        );
    }

    public Element Part(string name) => Part<Element>(name);

    public List<T> FindAll<T>(string? name = null, string? withClass = null)
        where T : class
    {
        var found = new List<T>();
        Collect(this);
        return found;

        void Collect(Element element)
        {
            foreach (var child in element._children)
            {
                if (child is T one && child.Fits(name, withClass))
                    found.Add(one);
                Collect(child);
            }
        }
    }

    private bool Fits(string? name, string? withClass) =>
        (name is null || _name == name) && (withClass is null || HasClass(withClass));

    /// <summary>Reads the element's attributes from its document file. Subclasses read their own here.</summary>
    protected internal virtual void Read(ElementAttributes attributes)
    {
        Name = attributes.Text("name");
        AddClass(attributes.Text("class"));
        TakesPointer = attributes.Value("takes-pointer", TakesPointer);
        IsEnabled = attributes.Value("enabled", true);
        Style.Read(attributes.Text("style"));
    }

    public override string ToString() =>
        $"{GetType().Name}{(_name == "" ? "" : "#" + _name)}{string.Concat(_classes.Select(name => "." + name))}";
}
