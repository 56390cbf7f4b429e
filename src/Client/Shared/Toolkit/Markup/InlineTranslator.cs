namespace project.core.view.richtext;

/// <summary>
/// Turns inline markup into the inline tags that a label reads. Blocks and icons inside it are dropped.
/// </summary>
public static class InlineTranslator
{
    /// <summary>Stands between the action and its argument in the id of a link.</summary>
    public const char LinkSeparator = '|';

    public static string Translate(IEnumerable<RichNode> children) => string.Concat(children.Select(Translate));

    private static string Translate(RichNode node) =>
        node switch
        {
            // The zero-width space keeps the label from reading the bracket as the start of a tag.
            { Type: NodeType.Text } => node.Text!.Replace("<", "<\u200b"),
            { Type: NodeType.Block } or { Tag: "icon" } => "",
            { Tag: "b" or "i" or "u" } => Wrap(node, node.Tag),
            { Tag: "size" } => Wrap(node, "size", $"={node.Attr("value", "24")}"),
            { Tag: "color" } => Wrap(node, "color", $"={node.Attr("value", "#ffffff")}"),
            { Tag: "a" } => Wrap(node, "link", $"=\"{LinkId(node)}\""),
            _ => Translate(node.Children),
        };

    private static string Wrap(RichNode node, string tag, string value = "") =>
        $"<{tag}{value}>{Translate(node.Children)}</{tag}>";

    private static string LinkId(RichNode link) =>
        link.Attr("arg") is { Length: > 0 } argument ? link.Attr("act") + LinkSeparator + argument : link.Attr("act");
}
