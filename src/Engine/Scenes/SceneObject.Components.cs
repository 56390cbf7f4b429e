namespace Hexmarch.Engine;

using Hexmarch.Engine.Canvases;

/// <summary>
/// Components are looked up by class, base class or interface: <c>Get</c> on the object itself, <c>Find</c> also in
/// everything below it, inactive objects included.
/// </summary>
public sealed partial class SceneObject
{
    /// <summary>An object may carry several components of one class.</summary>
    public T Add<T>()
        where T : Component => (T)Add(typeof(T));

    public Component Add(Type type)
    {
        var component = ComponentClass.Of(type).Make();
        Place(component);
        component.Settle();
        return component;
    }

    /// <summary>Takes a component off at once: it is hidden, destroyed and no longer found.</summary>
    public void Remove(Component component)
    {
        if (!Components.Remove(component))
            return;
        if (component == Rect)
            Rect = Get<RectNode>();
        MarkLayoutDirty();
        component.End();
    }

    public T? Get<T>()
        where T : class
    {
        foreach (var component in Components)
        {
            if (component is T found)
                return found;
        }

        return null;
    }

    public Component? Get(Type type)
    {
        foreach (var component in Components)
        {
            if (type.IsInstanceOfType(component))
                return component;
        }

        return null;
    }

    public T GetOrAdd<T>()
        where T : Component => Get<T>() ?? Add<T>();

    public Component GetOrAdd(Type type) => Get(type) ?? Add(type);

    public List<T> GetAll<T>()
        where T : class => [.. Components.OfType<T>()];

    /// <param name="shownOnly">Skips hidden branches. Most objects of a large battle are hidden or pooled.</param>
    public T? Find<T>(bool shownOnly = false)
        where T : class
    {
        if (shownOnly && !IsShown)
            return null;
        if (Get<T>() is { } own)
            return own;
        foreach (var child in Children)
        {
            if (child.Find<T>(shownOnly) is { } found)
                return found;
        }

        return null;
    }

    public List<T> FindAll<T>()
        where T : class
    {
        var found = new List<T>();
        FindAll(found);
        return found;
    }

    /// <summary>Adds to the given list, so that a frequent search need not allocate.</summary>
    public void FindAll<T>(List<T> found, bool shownOnly = false)
        where T : class
    {
        if (shownOnly && !IsShown)
            return;
        foreach (var component in Components)
        {
            if (component is T match)
                found.Add(match);
        }

        foreach (var child in Children)
            child.FindAll(found, shownOnly);
    }

    /// <summary>On the object or the nearest parent that has one.</summary>
    public T? FindAbove<T>()
        where T : class => Get<T>() ?? Parent?.FindAbove<T>();

    /// <summary>The component of each direct child that carries one.</summary>
    public List<T> GetFromChildren<T>()
        where T : class
    {
        var found = new List<T>();
        foreach (var child in Children)
        {
            if (child.Get<T>() is { } match)
                found.Add(match);
        }

        return found;
    }

    /// <summary>Calls the method of this name, without arguments, on every component that has one.</summary>
    public void Call(string method)
    {
        foreach (var component in Components)
            component.Class.FindMethod(method)?.Invoke(component);
    }

    private void Place(Component component)
    {
        component.SceneObject = this;
        Components.Add(component);
        Rect ??= component as RectNode;
        MarkLayoutDirty();
    }
}
