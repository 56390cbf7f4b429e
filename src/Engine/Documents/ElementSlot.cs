namespace Hexmarch.Engine.Documents;

/// <summary>
/// A static reference to an element that does not keep a closed scene in memory: it is cleared when a scene closes and
/// the element is in no panel. Only for static fields, since a slot lives as long as the process.
/// </summary>
public sealed class ElementSlot<T>
    where T : Element
{
    public ElementSlot() =>
        Scenes.Closed += () =>
        {
            if (Value is { Panel: null })
                Value = null;
        };

    public T? Value { get; set; }
}
