/*
 * Turns a tree of RichNode into elements, by recursion: Render makes one element per node,
 * RenderBlock picks a label or a block, and containers call Render again for their children. The
 * parser's depth limit keeps that recursion short. Headings, paragraphs and list entries are
 * single labels, whose inline tags InlineTranslator writes into the text. Clicks from labels and
 * controls meet in Act, the only place that calls onAction.
 */
namespace project.core.view;

using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using project.core.view.richtext;

/// <summary>
/// Builds elements from parsed markup. Everything that can be clicked reports an action and its argument.
/// </summary>
public sealed partial class RichTextRenderer(Action<string, string?>? onAction)
{
    /// <summary>Answers for the slot of a reward: 1 is claimable, 2 or more is claimed.</summary>
    public Func<string, int>? ClaimState { get; set; }

    /// <summary>Replaces the container's content.</summary>
    public void Render(Element container, IEnumerable<RichNode> nodes)
    {
        container.Clear();
        // The line breaks and the indentation between tags are no paragraphs.
        foreach (var node in nodes.Where(node => node.Type != NodeType.Text || !string.IsNullOrWhiteSpace(node.Text)))
            container.Add(RenderBlock(node));
    }

    private Element RenderBlock(RichNode node)
    {
        // An inline or text node at this level becomes a paragraph of its own, so plain text
        // followed by a bold tag gives two labels. Text that should flow together belongs inside
        // one p.
        if (node.Type != NodeType.Block)
            return MakeLabel(InlineTranslator.Translate([node]), "rt-p");
        var element = MakeBlock(node);
        element.AddClass(node.Attr("class"));
        // The style comes last and so overrides what the maker set: an img with w 50 and a style
        // width of 80 ends up 80 wide.
        StyleApplier.Apply(element, node.Attr("style"));
        return element;
    }

    /// <summary>
    /// The last case takes p, and also li and tab when they stand outside their ul or tabs. Only
    /// inline content survives there, because InlineText drops nested blocks.
    /// </summary>
    private Element MakeBlock(RichNode node) =>
        node.Tag switch
        {
            "h" => MakeLabel(InlineText(node), $"rt-h{node.Attr("lv", "1")}"),
            "hr" => new Element { Class = "rt-hr" },
            "space" => MakeSpace(node),
            "ul" => MakeList(node),
            "row" or "col" => MakeGroup(node),
            "page" or "dialog" => MakeContainer(node),
            "img" => MakeImage(node),
            "btn" or "button" => MakeButton(node),
            "label" => MakeGameLabel(node),
            "cost" => MakeCost(node),
            "dropdown" => MakeDropdown(node),
            "switch" => new Switch(node.Attr("value") == "true", isOn => Act(node.Attr("act"), isOn ? "1" : "0")),
            "item" or "reward" => MakeItem(node),
            "tabs" => MakeTabs(node),
            "close" => MakeClose(),
            _ => MakeLabel(InlineText(node), "rt-p"),
        };

    private Label MakeLabel(string richText, string styleClass)
    {
        var label = new Label(richText) { Class = styleClass };
        label.On<LinkClicked>(link =>
        {
            // Splits at the first separator only, so an argument may contain more of them:
            // "toast|a|b" gives "toast" and "a|b". An id without a separator gives a null
            // argument.
            var parts = link.Id.Split(InlineTranslator.LinkSeparator, 2);
            Act(parts[0], parts.ElementAtOrDefault(1));
        });
        return label;
    }

    /// <summary>
    /// A non-empty loc wins over text, and text wins over the tag's content. A text attribute that
    /// is present but empty gives an empty label.
    /// </summary>
    private static GameLabel MakeGameLabel(RichNode node) =>
        node.Attr("loc") is { Length: > 0 } key
            ? new GameLabel(key, localize: true)
            : new GameLabel(node.Attr("text", InlineText(node)), localize: false);

    private static Element MakeSpace(RichNode node)
    {
        var height = StyleApplier.ReadNumber(node.Attr("h")) ?? 0;
        return new Element { Style = { Height = Math.Max(0, height) } };
    }

    private Element MakeList(RichNode node)
    {
        var list = new Element { Class = "rt-ul" };
        foreach (var entry in node.Children.Where(child => child.Tag == "li"))
            list.Add(MakeLabel($"• {InlineText(entry)}", "rt-li"));
        return list;
    }

    private Element MakeContainer(RichNode node)
    {
        var container = new Element();
        Render(container, node.Children);
        return container;
    }

    private Element MakeGroup(RichNode node)
    {
        var group = MakeContainer(node);
        group.AddClass(node.Tag == "row" ? "rt-row" : "rt-col");
        if (PositiveNumber(node, "gap") is { } gap)
        {
            foreach (var child in group.Children)
                child.Style.MarginRight = gap;
        }
        return group;
    }

    private void Act(string act, string? arg)
    {
        // The system would hand any other address to whatever program claims it.
        if (act == RichTextActions.OpenUrl && !App.IsWebLink(arg))
        {
            PlatformLog.Warning($"[RichText] refused a link that is not http or https: {arg}");
            return;
        }
        onAction?.Invoke(act, arg);
    }

    private static string InlineText(RichNode node) => InlineTranslator.Translate(node.Children);

    /// <summary>
    /// Null for a missing, unreadable, zero or negative value. "12.5" gives 12.5, "0" gives null.
    /// </summary>
    private static float? PositiveNumber(RichNode node, string attribute) =>
        StyleApplier.ReadNumber(node.Attr(attribute)) is > 0 and var number ? number : null;
}
