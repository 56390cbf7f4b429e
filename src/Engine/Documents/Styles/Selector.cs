namespace Hexmarch.Engine.Documents;

/// <summary>States of an element that a style sheet can ask for.</summary>
[Flags]
internal enum ElementState : byte
{
    None = 0,
    Hover = 1,
    Active = 2,
    Disabled = 4,
    Focus = 8,
}

/// <summary>A compound selector, for example "Button.big:hover": one element must match all of it.</summary>
internal sealed record SelectorPart(string? Type, string? Name, string[] Classes, ElementState States)
{
    public bool Matches(Element element) => (element.State & States) == States && MatchesAtRest(element);

    /// <summary>Whether it could match in another state.</summary>
    public bool MatchesAtRest(Element element)
    {
        if (Name is not null && element.Name != Name)
            return false;
        if (Type is not null && !element.IsA(Type))
            return false;
        foreach (var name in Classes)
        {
            if (!element.HasClass(name))
                return false;
        }

        return true;
    }
}

/// <summary>
/// "Panel .row:hover Label": the last part matches the element itself, the others its ancestors, in order.
/// </summary>
internal sealed record Selector(SelectorPart[] Parts)
{
    public SelectorPart Last => Parts[^1];

    /// <summary>CSS specificity: names weigh more than classes and states, these more than types.</summary>
    public int Weight { get; } =
        Parts.Sum(part =>
            (part.Name is null ? 0 : 10000)
            + 100 * (part.Classes.Length + int.PopCount((int)part.States))
            + (part.Type is null ? 0 : 1)
        );

    public bool Matches(Element element)
    {
        if (!Last.Matches(element))
            return false;
        // The nearest fitting ancestor is always a good choice: it leaves the most room for the parts before it.
        var above = element.Parent;
        for (var i = Parts.Length - 2; i >= 0; i--)
        {
            while (above is not null && !Parts[i].Matches(above))
                above = above.Parent;
            if (above is null)
                return false;
            above = above.Parent;
        }
        return true;
    }
}
