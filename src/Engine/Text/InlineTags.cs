namespace Hexmarch.Engine.Painting;

using System.Globalization;
using System.Text;

/// <summary>
/// Reads the tags that a label's text may carry: <c>&lt;b&gt; &lt;i&gt; &lt;u&gt; &lt;size=24&gt; &lt;color=#ffcc00&gt;
/// &lt;link="id"&gt;</c>, each closed by its name. What is no tag stays text, so "a &lt; b" needs no care.
/// </summary>
internal static class InlineTags
{
    /// <summary>The text without tags, and its style spans, each with its end index.</summary>
    public static (string Text, List<(int End, TextSpan Span)> Spans) Read(string markup, TextStyle style)
    {
        var spans = new List<(int, TextSpan)>();
        var text = new StringBuilder(markup.Length);
        var open = new Stack<(string Name, TextSpan Before)>();
        var span = new TextSpan(style);
        for (var i = 0; i < markup.Length; )
        {
            var end = markup[i] == '<' ? markup.IndexOf('>', i) : -1;
            if (end < 0 || Next(markup[(i + 1)..end], span, open) is not { } next)
            {
                text.Append(markup[i++]);
                continue;
            }
            spans.Add((text.Length, span));
            span = next;
            i = end + 1;
        }
        spans.Add((text.Length, span));
        return (text.ToString(), spans);
    }

    /// <summary>The style after a tag; null if it is no tag.</summary>
    private static TextSpan? Next(string tag, TextSpan span, Stack<(string Name, TextSpan Before)> open)
    {
        if (tag.StartsWith('/'))
        {
            if (open.All(tagged => tagged.Name != tag[1..]))
                return null;
            while (open.Pop() is var (name, before))
            {
                if (name == tag[1..])
                    return before;
            }
        }

        var parts = tag.Split('=', 2);
        var value = parts.Length > 1 ? parts[1].Trim('"') : "";
        TextSpan? next = parts[0] switch
        {
            "b" => span with { Style = span.Style with { Bold = true } },
            "i" => span with { Style = span.Style with { Italic = true } },
            "u" => span with { Style = span.Style with { Underline = true } },
            "link" => span with { Link = value },
            "color" when Colour.TryParse(value, out var colour) => span with { Colour = colour },
            "size" when float.TryParse(value, CultureInfo.InvariantCulture, out var size) && size is > 0 and < 1000 =>
                span with
                {
                    Style = span.Style with { Size = size },
                },
            _ => null,
        };
        if (next is not null)
            open.Push((parts[0], span));
        return next;
    }
}
