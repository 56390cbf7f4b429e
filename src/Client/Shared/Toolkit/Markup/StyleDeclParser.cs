namespace project.core.view.richtext;

/// <summary>One declaration of a "style" attribute. The property's name is in lower case.</summary>
public readonly record struct StyleDecl(string Prop, string Value);

public static class StyleDeclParser
{
    /// <summary>The well-formed declarations, in written order.</summary>
    public static List<StyleDecl> Parse(string? style)
    {
        var declarations = new List<StyleDecl>();
        foreach (var piece in (style ?? "").Split(';'))
        {
            if (piece.Split(':', 2, StringSplitOptions.TrimEntries) is [{ Length: > 0 } name, { Length: > 0 } value])
                declarations.Add(new StyleDecl(name.ToLowerInvariant(), value));
        }
        return declarations;
    }
}
