namespace Hexmarch.Engine;

/// <summary>
/// A node of the scene graph: a name, a parent, a transform and components. An object is shown while it and all its
/// parents are active and it is in a scene; a template is in none. Everything but the hooks works on objects that were
/// never shown.
/// </summary>
public sealed partial class SceneObject
{
    private static int _count;
    private bool _active = true;
    private Scene? _scene;

    /// <summary>A new object, at the end of its parent's children or, without a parent, of the scene's roots.</summary>
    public SceneObject(string name = "", SceneObject? parent = null)
        : this(name)
    {
        Join(parent);
        Refresh();
    }

    private SceneObject(string name) => Name = name;

    /// <summary>An object that is in no scene yet.</summary>
    internal static SceneObject Detached(string name) => new(name);

    public string Name { get; set; }

    /// <summary>No two objects of the process share it.</summary>
    public int Number { get; } = Interlocked.Increment(ref _count);

    /// <summary>0 to 31; cameras and the pointer choose by it, see <see cref="Layers"/>.</summary>
    public int Layer
    {
        get;
        set
        {
            field = value;
            for (var slot = FirstSlot; slot is not null; slot = slot.NextOfObject)
                slot.Batch?.AddLayer(value);
            MarkInstancesDirty();
        }
    }
    public SceneObject? Parent { get; private set; }
    public LiveList<SceneObject> Children { get; } = new();
    public LiveList<Component> Components { get; } = new();

    /// <summary>Adds a child to a tree that is not in a scene yet.</summary>
    internal SceneObject Append(SceneObject child)
    {
        child.Parent = this;
        Children.Add(child);
        child.Touch();
        return child;
    }

    /// <summary>The object's own active flag; <see cref="IsShown"/> also depends on its parents.</summary>
    public bool Active
    {
        get => _active;
        set
        {
            if (_active == value)
                return;
            _active = value;
            Parent?.MarkLayoutDirty();
            Refresh();
        }
    }

    public bool IsShown { get; private set; }

    /// <summary>Destroyed: it has no parent and no search finds it.</summary>
    public bool IsGone { get; private set; }

    /// <summary>The names from the root down, for messages.</summary>
    public string Path => Parent is null ? Name : Parent.Path + "/" + Name;

    /// <summary>
    /// Puts the object last among the parent's children (which draws it on top), or makes it a root of the scene. It
    /// keeps its local placement, or its placement in the world.
    /// </summary>
    public void SetParent(SceneObject? parent, bool keepWorld = false)
    {
        if (parent?.IsInside(this) == true)
            throw new ArgumentException($"\"{Name}\" cannot stand below itself");
        if (IsGone)
            return;
        var placement = keepWorld ? new WorldPlacement(this) : default;
        var scene = Home;
        Leave();
        Join(parent, scene);
        if (keepWorld)
            placement.ApplyTo(this);
        Refresh();
    }

    /// <summary>Whether it is this object or one of its descendants.</summary>
    public bool IsInside(SceneObject other)
    {
        for (var above = this; above is not null; above = above.Parent)
        {
            if (above == other)
                return true;
        }

        return false;
    }

    /// <summary>The sibling index, or the index among the scene's roots.</summary>
    public int Index
    {
        get => Siblings?.IndexOf(this) ?? 0;
        set
        {
            if (Siblings is not { } siblings)
                return;
            siblings.Remove(this);
            siblings.Insert(Math.Clamp(value, 0, siblings.Count), this);
            Parent?.MarkLayoutDirty();
        }
    }

    public override string ToString() => Name;

    private LiveList<SceneObject>? Siblings => Parent?.Children ?? _scene?.Roots;

    /// <summary>The scene that it is in; null for a template.</summary>
    private Scene? Home => Parent is null ? _scene : Parent.Home;

    private void Leave()
    {
        Siblings?.Remove(this);
        Parent?.MarkLayoutDirty();
        StopDependingOnParent();
        Parent = null;
        _scene = null;
    }

    private void Join(SceneObject? parent, Scene? scene = null)
    {
        Parent = parent;
        _scene = parent is null ? scene ?? Scenes.Present : null;
        Siblings!.Add(this);
        IsLayoutDirty = true;
        Touch();
        if (parent is not { IsGone: true })
            return;
        MarkGone();
        Stage.Leaving.Add(this);
    }

    /// <summary>Updates the shown flags first, and then runs the hooks of all that changed, parents first.</summary>
    internal void Refresh()
    {
        var first = Stage.Changed.Count;
        Mark(Parent?.IsShown ?? _scene is { IsOpen: true });
        RunHooksFrom(first);
    }

    internal static void Refresh(LiveList<SceneObject> roots)
    {
        var first = Stage.Changed.Count;
        foreach (var root in roots)
            root.Mark(parentShown: true);
        RunHooksFrom(first);
    }

    /// <summary>
    /// If a hook activates further objects, their hooks run in a nested call, from the end of the same list.
    /// </summary>
    private static void RunHooksFrom(int first)
    {
        var changed = Stage.Changed;
        var end = changed.Count;
        for (var i = first; i < end; i++)
            changed[i].Settle();
        changed.RemoveRange(first, end - first);
    }

    private void Mark(bool parentShown)
    {
        var shown = parentShown && _active && !IsGone;
        if (shown == IsShown)
            return;
        IsShown = shown;
        foreach (var component in Components)
            Stage.Changed.Add(component);
        foreach (var child in Children)
            child.Mark(shown);
    }
}
