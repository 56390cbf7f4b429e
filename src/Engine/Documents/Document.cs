namespace Hexmarch.Engine.Documents;

/// <summary>
/// Shows a tree of elements. The root exists as soon as panel and template are set. It is attached while the object is
/// shown, and keeps its changes while hidden.
/// </summary>
public sealed class Document : Component
{
    private PanelSettings? _panel;
    private DocumentTemplate? _template;
    private float _order;

    /// <summary>
    /// Covers the whole panel and never takes the pointer itself. None before the document has a panel.
    /// </summary>
    public Element? Root { get; private set; }

    [Saved]
    public PanelSettings? Panel
    {
        get => _panel;
        set
        {
            if (_panel == value)
                return;
            Root?.Remove();
            _panel = value;
            if (value is null)
                return;
            if (Root is null)
                Build();
            Attach();
        }
    }

    /// <summary>The tree to show. Another template replaces it.</summary>
    [Saved]
    public DocumentTemplate? Template
    {
        get => _template;
        set
        {
            if (_template == value)
                return;
            _template = value;
            if (Root is null)
                return;
            Root.Clear();
            value?.CloneInto(Root);
        }
    }

    /// <summary>
    /// Documents of a higher order are drawn on top and get the pointer first; among equals, the later one.
    /// </summary>
    [Saved]
    public float Order
    {
        get => _order;
        set
        {
            if (_order == value)
                return;
            _order = value;
            if (Root?.Parent is not null)
                Attach();
        }
    }

    private void Build()
    {
        Root = new DocumentRoot(this) { Class = "document", TakesPointer = false };
        Root.Style.Position = Position.Absolute;
        Root.Style.Left = 0;
        Root.Style.Top = 0;
        Root.Style.Right = 0;
        Root.Style.Bottom = 0;
        _template?.CloneInto(Root);
    }

    private void Attach()
    {
        if (!IsShown || _panel is null)
            return;
        Root!.Remove();
        var all = _panel.Panel.Root;
        var place = 0;
        // Popups that are children of the panel's root stay above all documents.
        while (
            place < all.Children.Count && all.Children[place] is DocumentRoot other && other.Document._order <= _order
        )
        {
            place++;
        }

        all.Insert(place, Root);
    }

    protected override void WhenShown()
    {
        if (Root is not null)
            Attach();
    }

    protected override void WhenHidden() => Root?.Remove();

    private sealed class DocumentRoot(Document document) : Element
    {
        public Document Document => document;
    }
}
