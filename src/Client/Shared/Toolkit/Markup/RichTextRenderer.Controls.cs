/*
 * Makes the buttons, dropdowns, items and tab pages of the markup, each from the attributes and
 * children of its node. What the player does with them goes to Act, which checks it and passes it
 * on. MakeTabs calls back into MakeContainer, so a tab may hold any other markup, further tabs
 * included.
 */
namespace project.core.view;

using Hexmarch.Engine.Documents;
using project.core.view.richtext;

// The tags that become controls and widgets.
public sealed partial class RichTextRenderer
{
    private ActionButton MakeButton(RichNode node)
    {
        var button = new ActionButton { Class = "btn-confirm" };
        button.Caption.text = InlineText(node);
        // A link in the caption would swallow the button's click.
        button.Caption.IgnorePointer();
        // A missing arg reaches the handler as null, an empty one as an empty string.
        button.OnClick(() => Act(node.Attr("act"), node.Attrs.GetValueOrDefault("arg")));
        return button;
    }

    private CloseButton MakeClose()
    {
        var button = new CloseButton();
        button.OnClick(() => Act(RichTextActions.Close, null));
        // Not at once: the renderer may still be adding the siblings that it has to lie above.
        button.NextTick(button.BringToFront);
        return button;
    }

    private static Cost MakeCost(RichNode node)
    {
        var cost = new Cost();
        if (int.TryParse(node.Attr("count"), out var count))
            cost.SetCount(count);
        return cost;
    }

    private GameDropdown MakeDropdown(RichNode node)
    {
        var dropdown = new GameDropdown { choices = node.Attr("options").Split(',') };
        if (int.TryParse(node.Attr("index", "0"), out var index))
            dropdown.SetIndexWithoutNotify(index);
        // The argument is the chosen option's text, not its index. The starting index is set
        // before this subscription and without notice, so building reports no action.
        dropdown.OnValueChanged += _ => Act(node.Attr("act"), dropdown.value);
        return dropdown;
    }

    private Item MakeItem(RichNode node)
    {
        var item = new Item();
        item.SetData(
            node.Attr("type", "Data"),
            node.Attr("key"),
            int.TryParse(node.Attr("num"), out var number) ? number : 0
        );
        if (node.Attr("size") is { Length: > 0 } size)
            item.AddClass($"item-{size}");

        var slot = node.Attrs.GetValueOrDefault("slot");
        // An item without a slot, or a renderer without ClaimState, counts as 0: neither claimable
        // nor claimed. State 1 is only claimable, 2 only claimed.
        var state = string.IsNullOrEmpty(slot) ? 0 : ClaimState?.Invoke(slot) ?? 0;
        item.SetClaimable(state == 1);
        item.SetClaimed(state >= 2);

        if (node.Attr("act") is { Length: > 0 } act)
            item.OnClick(() => Act(act, node.Attrs.GetValueOrDefault("arg") ?? slot));
        return item;
    }

    private Element MakeTabs(RichNode node)
    {
        var container = new Element();
        var tabs = container.Append(new PageTabs());
        var bodies = new Dictionary<string, Element>();
        foreach (var tab in node.Children.Where(child => child.Tag == "tab"))
        {
            // Keys count up from tab0, so tabs with equal titles stay apart. The second tab
            // without a title shows "tab1".
            var key = $"tab{bodies.Count}";
            tabs.AddTab(key, tab.Attr("title", key), localize: false);
            bodies[key] = container.Append(MakeContainer(tab));
        }
        tabs.OnSelect = ShowBody;
        tabs.Select("tab0");
        ShowBody("tab0");
        return container;

        void ShowBody(string selected)
        {
            foreach (var (key, body) in bodies)
                body.IsDisplayed = key == selected;
        }
    }
}
