namespace project.core.view.richtext;

public enum NodeType
{
    Block,
    Inline,
    Text,
}

/// <summary>A tag or a run of text of parsed markup.</summary>
public sealed class RichNode
{
    public NodeType Type { get; private init; }

    /// <summary>In lower case; null for a text.</summary>
    public string? Tag { get; private init; }

    /// <summary>Unescaped; null for a tag.</summary>
    public string? Text { get; private init; }

    /// <summary>Values as they were written, by their lower-case names.</summary>
    public Dictionary<string, string> Attrs { get; } = [];
    public List<RichNode> Children { get; } = [];

    public static RichNode MakeText(string text) => new() { Type = NodeType.Text, Text = text };

    public static RichNode MakeBlock(string tag) => new() { Type = NodeType.Block, Tag = tag };

    public static RichNode MakeInline(string tag) => new() { Type = NodeType.Inline, Tag = tag };

    /// <summary>An attribute that is present but empty does not give the fallback.</summary>
    public string Attr(string key, string fallback = "") => Attrs.GetValueOrDefault(key, fallback);
}
