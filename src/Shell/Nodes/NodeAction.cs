namespace Kiv;

/// <summary>What a node raises and a page handles under an event key: a click, a changed value or a UI event.</summary>
public readonly record struct NodeAction(NodeAction.Kinds Kind, UIEvent Event = UIEvent.None)
{
    public enum Kinds
    {
        Click,
        Change,
        Event,
    }

    public static readonly NodeAction Click = new(Kinds.Click);
    public static readonly NodeAction Change = new(Kinds.Change);

    public static implicit operator NodeAction(UIEvent uiEvent) => new(Kinds.Event, uiEvent);

    /// <summary>"click", "change", or the name of the UI event.</summary>
    public override string ToString() => Kind == Kinds.Event ? Event.ToString() : Kind.ToString().ToLowerInvariant();
}
