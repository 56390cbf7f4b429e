namespace Hexmarch;

/// <summary>
/// A value that template files may hold and that clones copy. Public fields of a component or record are saved without
/// it; private fields and properties need the mark. <c>[NonSerialized]</c> takes a public field out.
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class SavedAttribute : Attribute
{
    /// <summary>Clones use the very same list or record instead of a copy, for what never changes after loading.</summary>
    public bool Shared { get; init; }

    /// <summary>
    /// The list takes the elements that stand directly inside the component's element, each named by its class, for
    /// example the shapes of a model.
    /// </summary>
    public bool Inside { get; init; }
}

/// <summary>
/// A notice of a component, for example a button's click. Files wire it to a method of a component by name; these wires are
/// copied with the object, handlers added by code are not.
/// </summary>
public sealed class Signal
{
    private readonly List<Action> _handlers = [];

    public void Add(Action handler) => _handlers.Add(handler);
    public void Remove(Action handler) => _handlers.Remove(handler);

    public void Raise()
    {
        for (var i = 0; i < _handlers.Count; i++) _handlers[i]();
    }
}
