namespace Hexmarch.Engine.Documents;

public partial class Element
{
    private List<(Type Kind, Action<ElementEvent> Call, Delegate Handler, bool Trickles)>? _handlers;

    /// <summary>Calls the handler for events of this kind here or inside.</summary>
    /// <param name="trickles">on the way down, before any element inside sees it</param>
    public void On<T>(Action<T> handler, bool trickles = false)
        where T : ElementEvent =>
        (_handlers ??= []).Add((typeof(T), happening => handler((T)happening), handler, trickles));

    public void Off<T>(Action<T> handler, bool trickles = false)
        where T : ElementEvent
    {
        var at = _handlers?.FindIndex(known => known.Handler.Equals(handler) && known.Trickles == trickles) ?? -1;
        // Copy on write: a dispatch in progress keeps the old list.
        if (at >= 0)
            _handlers = [.. _handlers!.Where((_, i) => i != at)];
    }

    /// <summary>Adds a click handler.</summary>
    public void OnClick(Action handler) => On<Click>(_ => handler());

    /// <summary>
    /// Dispatches an event to this element: down from the panel's root, then up again if the event bubbles.
    /// </summary>
    public void Send(ElementEvent happening, bool bubbles = true)
    {
        happening.Target = this;
        if (!bubbles)
        {
            RunHandlers(happening, trickles: true);
            RunHandlers(happening, trickles: false);
            return;
        }
        // The propagation path is fixed before the first handler runs: handlers may move or remove elements.
        var way = new List<Element>();
        for (var element = this; element is not null; element = element.Parent)
            way.Add(element);
        for (var i = way.Count - 1; i >= 0 && !happening.IsStopped; i--)
            way[i].RunHandlers(happening, trickles: true);
        for (var i = 0; i < way.Count && !happening.IsStopped; i++)
            way[i].RunHandlers(happening, trickles: false);
    }

    private void RunHandlers(ElementEvent happening, bool trickles)
    {
        if (_handlers is not { } handlers)
            return;
        happening.Current = this;
        var kind = happening.GetType();
        for (int i = 0, count = handlers.Count; i < count; i++)
        {
            var (wanted, call, _, early) = handlers[i];
            if (early != trickles || !wanted.IsAssignableFrom(kind))
                continue;
            try
            {
                call(happening);
            }
            catch (Exception error)
            {
                PlatformLog.Error(error, $"a handler of {this} failed ({kind.Name})");
            }
            if (happening.IsStoppedAtOnce)
                return;
        }
    }

    /// <summary>Whether it has a handler of its own for this kind of event.</summary>
    public bool Hears<T>()
        where T : ElementEvent
    {
        if (_handlers is null)
            return false;
        foreach (var handler in _handlers)
        {
            if (handler.Kind == typeof(T))
                return true;
        }

        return false;
    }
}
