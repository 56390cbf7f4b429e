/*
 * Checks how text from outside is read: lenient markup into a tree, inline markup into label tags,
 * style strings into an element's style, and change notes into a summary and numbered lines. The
 * cases are pairs of input and expected text; for the tree, the two Describe methods call each
 * other to write it out on one line. No stage is needed, as nothing here runs over time.
 */
namespace Hexmarch.Tests;

using Hexmarch.Engine.Documents;
using project.core.view;
using project.core.view.richtext;

/// <summary>The texts that the toolkit reads: markup, its styles, and the notes of the change log.</summary>
public sealed class MarkupTests
{
    /// <summary>
    /// Known tags match in any case, while an unknown one stays as text. Closing an outer tag
    /// closes those inside it, and #root closes all of them. Entities are decoded once, and only in
    /// text. Of two equal attributes the later wins, and a tag ends at the first &gt; even within
    /// quotes.
    /// </summary>
    [Theory]
    [InlineData("", "")]
    [InlineData("a < b", "'a < b'")]
    [InlineData("<P>a</p>\n<p>b", "p('a') '\n' p('b')")]
    [InlineData("a< Blink x />b</blink>c", "'a<Blink x/>b' 'c'")]
    [InlineData("<row><p><b>a</ROW>b", "row(p(b('a'))) 'b'")]
    [InlineData("<row><p>a</#root>b", "row(p('a')) 'b'")]
    [InlineData("<p/>a<hr>b</hr>", "p() 'a' hr() 'b'")]
    [InlineData("&amp;lt; &lt;&gt; &quot;", "'&lt; <> &quot;'")]
    [InlineData("<img W=\"1\" w = x\"2\" bare src=\"&lt;\" h='3'>", "img[w=2,bare src=&lt;]()")]
    [InlineData("<btn act=\"a\" arg=\"x>y\">z", "btn[act=a]('y\">z')")]
    public void MarkupIsParsedLeniently(string markup, string tree) =>
        Assert.Equal(tree, Describe(RichTextParser.Parse(markup)));

    /// <summary>
    /// A size without a value becomes 24, and an empty arg leaves out the bar. An escaped &lt; gets
    /// a zero-width space behind it, so that the label does not read a tag there.
    /// </summary>
    [Theory]
    [InlineData("<b>a<i>b</i></b><u>&lt;u&gt;</u>", "<b>a<i>b</i></b><u><\u200bu></u>")]
    [InlineData("<size>a</size><color value=\"#f00\">b", "<size=24>a</size><color=#f00>b</color>")]
    [InlineData(
        "<a act=\"go\" arg=\"\">a</a><a act=\"go\" arg=\"x\">b</a>",
        "<link=\"go\">a</link><link=\"go|x\">b</link>"
    )]
    [InlineData("a<icon><b><p>dropped</p></b>", "a<b></b>")]
    public void InlineMarkupBecomesTheTagsOfALabel(string markup, string tags) =>
        Assert.Equal(tags, InlineTranslator.Translate(RichTextParser.Parse(markup)));

    [Fact]
    public void StylesAreAppliedInOrderAndWhatCannotBeReadChangesNothing()
    {
        using var log = PlatformLog.Capture();
        var element = new Element();
        // Later entries win only if they can be read: "abc%" leaves the 50% in place. Too large a
        // number is cut to 10,000, and #f008 doubles each digit. Only the unknown name gap is
        // logged, not the unreadable values.
        StyleApplier.Apply(
            element,
            "WIDTH : 50%;; width: abc%; height: NaN; top: 1e30; left: -Infinity; margin: -4px; margin-left: 9; padding: 1 2;"
                + "font-size: 1e1px; color: #f008; background-color: fff; flex-direction: Row; font-style: bold-italic; gap: 1; opacity:"
        );
        var style = element.Style;
        Assert.Equal(Length.Percent(50), style.Width);
        Assert.All(
            new object?[] { style.Height, style.Left, style.PaddingTop, style.BackgroundColor, style.Opacity },
            Assert.Null
        );
        Assert.Equal(10_000, style.Top?.Value);
        Assert.Equal(-4, style.MarginTop?.Value);
        Assert.Equal(9, style.MarginLeft?.Value);
        Assert.Equal(10, style.FontSize);
        Assert.Equal("#ff000088", style.Color.ToString());
        Assert.Equal(Direction.Column, style.FlexDirection);
        Assert.Equal(FontWeight.Bold, style.FontWeight);
        Assert.Equal(FontStyle.Italic, style.FontStyle);
        Assert.Equal(["[RichText] 不支持的 style 属性已跳过: gap"], log.Texts);
    }

    /// <summary>
    /// Numbers start again at 1 in the second section. A dash counts with or without spaces around
    /// it, an empty item is dropped, and plain lines stay unnumbered.
    /// </summary>
    [Theory]
    [InlineData("", "", "")]
    [InlineData("- Maps", "Maps", "1. Maps")]
    [InlineData("\n-\nx", "", "x")]
    [InlineData(
        "【New】\n- Maps\n - Cards\n\n【Fixes】\n-Replay\nThanks",
        "【New】 ...",
        "【New】\n1. Maps\n2. Cards\n\n【Fixes】\n1. Replay\nThanks"
    )]
    public void NotesOfAVersionAreSummarizedAndNumbered(string notes, string summary, string shown)
    {
        var entry = new ChangelogEntry("1.0", "", notes);
        Assert.Equal(summary, entry.Summarize());
        Assert.Equal(shown, entry.FormatContent());
    }

    private static string Describe(List<RichNode> nodes) => string.Join(' ', nodes.Select(Describe));

    private static string Describe(RichNode node)
    {
        if (node.Type == NodeType.Text)
            return $"'{node.Text}'";
        var attributes = string.Join(',', node.Attrs.Select(pair => $"{pair.Key}={pair.Value}"));
        return $"{node.Tag}{(attributes == "" ? "" : $"[{attributes}]")}({Describe(node.Children)})";
    }
}
