namespace Kiv;

using Hexmarch;
using Hexmarch.Engine.Canvases;

/// <summary>
/// The node of every widget. It decides whether the widget is shown, switches its style classes, and binds the other nodes
/// of its object and the nodes below. What is hidden is not bound.
/// </summary>
public sealed class BoxHelper : NodeHelper
{
    private readonly List<NodeHelper> _siblings = [];
    private PopupHelper? _popup;
    private StyledBox? _box;
    private Json _outer = Json.Missing;
    private string _variant = "";

    /// <summary>Read in the object that is handed down; everything else is read inside the scope.</summary>
    public Condition? show;

    /// <summary>The object that this widget and all inside it read.</summary>
    public SelectKey scope = SelectKey.None;
    public Condition? enabled;
    public ClassRules? classes;

    /// <summary>The value here gives a class: "gold" gives "is-gold".</summary>
    public SelectKey variant = SelectKey.None;

    /// <summary>What stands inside is bound by somebody else: the rows of a list.</summary>
    public bool isClosed;

    public override void Init()
    {
        _box = SceneObject.Get<StyledBox>();
        _popup = SceneObject.Get<PopupHelper>();
        _siblings.AddRange(SceneObject.GetAll<NodeHelper>().Where(node => node != this));
        SetChild([.. _siblings]);
        if (!isClosed && _siblings.TrueForAll(node => node.leaf))
            GetChild(SceneObject);
        base.Init();
    }

    public override void SetData(Json json)
    {
        EnsureInit();
        _outer = json;
        if (show?.Holds(this, json) == false)
        {
            if (_popup is null)
                SceneObject.Active = false;
            else
                _popup.Hide();
            return;
        }
        data = scope.IsEmpty() ? json : Pick(scope, json);
        ShowState();
        SetChildData(data);
        if (show is null)
            return;
        if (_popup is null)
            SceneObject.Active = true;
        else
            _popup.Show();
    }

    public override void AutoRefresh()
    {
        if (!_outer.IsMissing)
            SetData(_outer);
    }

    /// <summary>A flag from another node goes to this object's nodes; a plain box wears the class "on" while it is true.</summary>
    public override void BindData(bool value)
    {
        if (_siblings.Count == 0)
            _box?.SetClass("on", value);
        PassFlag(_siblings, value);
    }

    public override void BindData(string value)
    {
        foreach (var node in _siblings)
            node.SetData(value);
    }

    public override void BindData(int value)
    {
        foreach (var node in _siblings)
            node.SetData(value);
    }

    public override void BindData(float value)
    {
        foreach (var node in _siblings)
            node.SetData(value);
    }

    private void ShowState()
    {
        if (enabled is not null)
            _box?.IsUsable = enabled.Holds(this, data);
        if (classes is not null)
        {
            foreach (var (name, condition) in classes.Rules)
                _box?.SetClass(name, condition.Holds(this, data));
        }

        if (variant.IsEmpty() || Pick(variant).Text == _variant)
            return;
        _box?.SetClass("is-" + _variant, false);
        _variant = Pick(variant).Text;
        _box?.SetClass("is-" + _variant, true);
    }
}
