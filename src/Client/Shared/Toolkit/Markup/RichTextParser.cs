namespace project.core.view.richtext;

using System.Text;

/// <summary>
/// Parses the markup of campaign texts. It never fails: unknown tags stay text, stray closing tags vanish, and unclosed
/// tags run to the end.
/// </summary>
public sealed class RichTextParser
{
    /// <summary>
    /// Rendering and layout recurse, and markup comes from a server: tags below this depth take no children.
    /// </summary>
    public const int MaxDepth = 32;

    private static readonly HashSet<string> BlockTags =
    [
        .. "p h img btn hr ul li row col space reward button cost dropdown item label switch".Split(' '),
        .. "close tabs tab page dialog".Split(' '),
    ];
    private static readonly HashSet<string> InlineTags = [.. "b i u color size icon a".Split(' ')];
    private static readonly HashSet<string> VoidTags =
    [
        .. "img hr space icon reward item cost dropdown switch close".Split(' '),
    ];

    /// <summary>The nodes that are open, the root first.</summary>
    private readonly List<RichNode> _open = [RichNode.MakeBlock("#root")];
    private readonly StringBuilder _text = new();

    private RichTextParser() { }

    public static List<RichNode> Parse(string? markup) => new RichTextParser().Read(markup);

    private List<RichNode> Read(ReadOnlySpan<char> rest)
    {
        while (true)
        {
            var start = rest.IndexOf('<');
            var length = start < 0 ? -1 : rest[start..].IndexOf('>');
            if (length < 0)
                break;
            _text.Append(rest[..start]);
            ReadTag(rest.Slice(start + 1, length - 1).Trim().ToString());
            rest = rest[(start + length + 1)..];
        }
        _text.Append(rest);
        Flush();
        return _open[0].Children;
    }

    private void ReadTag(string raw)
    {
        if (raw.StartsWith('/'))
        {
            Close(raw[1..].Trim().ToLowerInvariant());
            return;
        }
        var selfClosing = raw.EndsWith('/');
        var inside = selfClosing ? raw[..^1].TrimEnd() : raw;
        var nameLength = inside.TakeWhile(letter => !char.IsWhiteSpace(letter)).Count();
        var name = inside[..nameLength].ToLowerInvariant();
        if (!BlockTags.Contains(name) && !InlineTags.Contains(name))
        {
            _text.Append('<').Append(inside).Append(selfClosing ? "/>" : ">");
            return;
        }

        Flush();
        var node = BlockTags.Contains(name) ? RichNode.MakeBlock(name) : RichNode.MakeInline(name);
        ReadAttributes(inside.AsSpan(nameLength), node.Attrs);
        _open[^1].Children.Add(node);
        var takesChildren = !selfClosing && !VoidTags.Contains(name);
        if (takesChildren && _open.Count <= MaxDepth)
            _open.Add(node);
    }

    /// <summary>Closes the innermost node of this name, and every node that was opened after it.</summary>
    private void Close(string name)
    {
        Flush();
        var index = _open.FindLastIndex(node => node.Tag == name);
        if (index >= 0)
        {
            var kept = Math.Max(1, index);
            _open.RemoveRange(kept, _open.Count - kept);
        }
    }

    private void Flush()
    {
        if (_text.Length == 0)
            return;
        // The ampersand last, so that "&amp;lt;" becomes "&lt;".
        var text = _text.ToString().Replace("&lt;", "<").Replace("&gt;", ">").Replace("&amp;", "&");
        _open[^1].Children.Add(RichNode.MakeText(text));
        _text.Clear();
    }

    /// <summary>Reads <c>name="value"</c> pairs up to the first incomplete one.</summary>
    private static void ReadAttributes(ReadOnlySpan<char> rest, Dictionary<string, string> attributes)
    {
        while (
            TakeUntil(ref rest, '=', out var name)
            && TakeUntil(ref rest, '"', out _)
            && TakeUntil(ref rest, '"', out var value)
        )
        {
            if (!name.IsWhiteSpace())
                attributes[name.Trim().ToString().ToLowerInvariant()] = value.ToString();
        }
    }

    private static bool TakeUntil(scoped ref ReadOnlySpan<char> rest, char mark, out ReadOnlySpan<char> taken)
    {
        var index = rest.IndexOf(mark);
        taken = rest[..Math.Max(0, index)];
        rest = rest[(index + 1)..];
        return index >= 0;
    }
}
