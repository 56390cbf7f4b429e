/*
 * Builds a menu page from markup and fills its sidebar, tabs and card grid in code. A click on a
 * card calls OpenDialog with the card's name, and the dialog's go button calls Say, which shows a
 * message for a while. Both are added to the root after the page and so lie over it. The test
 * walks this path in three window sizes and checks the number of columns, the growth of the dialog
 * and colours in the screenshot.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;

/// <summary>
/// A page as the menus have them: header, sidebar, tabs and cards that wrap; a dialog that springs up over it, and a
/// message.
/// </summary>
public class MenuPageScene : DocumentScene
{
    /// <summary>
    /// Eight cards make two full rows of four or four full rows of two, the two layouts that the
    /// test expects.
    /// </summary>
    private static readonly (string Icon, string Name, string Text, string Colour)[] Cards =
    [
        ("castle", "城堡", "守住城门，等待援军", "#f2b8a0"),
        ("battle", "对决", "1v1 排位赛", "#f7d08a"),
        ("map", "远征", "穿越三座山谷", "#b8d8a8"),
        ("catapult", "攻城", "投石机已就绪", "#a8d0e6"),
        ("archer", "游侠", "每回合多一次射击", "#d9c3e8"),
        ("shield", "坚守", "Hold the line", "#f2b8a0"),
        ("fire", "烈焰", "燃烧五秒 ★★☆", "#f7a98b"),
        ("crown", "王冠", "【传说】限时活动", "#f7d08a"),
    ];

    protected override string Page =>
        """
            <Document>
              <Element name="table" style="position: absolute; left: 0; right: 0; top: 0; bottom: 0; background-color: #f3e6cf">
                <Element class="page-header">
                  <Button class="page-back-btn"><Element class="page-back-icon" takes-pointer="false" /></Button>
                  <Label class="page-back-title" text="选择地图" />
                  <Element style="flex-grow: 1" />
                  <Element class="purse"><Element class="purse-icon" /><Label text="12,480" /></Element>
                </Element>
                <Element style="flex-direction: row; flex: 1">
                  <Element name="sidebar" class="page-sidebar" />
                  <Element style="flex: 1; padding: 8px 0 0 32px">
                    <Element name="tabs" class="page-tabs" />
                    <ScrollView name="scroll" style="flex: 1; margin: 20px 0 0 0"><Element name="grid" class="grid" /></ScrollView>
                  </Element>
                </Element>
              </Element>
            </Document>
            """;

    /// <summary>
    /// Cards start at 330 units and grow to at most 420 to fill their line. With gaps of 24, four
    /// of them need at least 4 × 330 + 3 × 24 = 1392 units and five need 1746, which decides how
    /// many stand side by side.
    /// </summary>
    private const string Looks = """
        @import "palette";
        .purse { flex-direction: row; align-items: center; gap: 12px; height: 56px; padding: 0 26px 0 18px; border-radius: 28px; background-color: var(--paper); font-weight: bold; box-shadow: 0 2px 8px #5b3a1c22; }
        .purse-icon { width: 34px; height: 34px; background-image: url("icons/Interface/coins"); background-tint: var(--gold-deep); }
        .grid { flex-direction: row; flex-wrap: wrap; gap: 24px; padding: 8px 40px 40px 8px; align-content: flex-start; }
        .map-card { width: 330px; flex-grow: 1; max-width: 420px; padding: 14px; }
        .map-picture { height: 170px; border-radius: 12px; justify-content: center; align-items: center; }
        .map-icon { width: 108px; height: 108px; background-tint: #fffffff0; }
        .map-name { font-size: 30px; font-weight: bold; margin: 14px 8px 0 8px; }
        .map-text { font-size: 22px; color: var(--ink-soft); margin: 2px 8px 6px 8px; }
        """;

    protected override void Build()
    {
        base.Build();
        Root.AddStyleSheet(StyleSheet.Read("MenuPageScene.css", Looks));
        foreach (
            var (icon, text) in new[]
            {
                ("map", "单人战役"),
                ("battle", "排位赛"),
                ("trophy", "排行榜"),
                ("shop", "商店"),
            }
        )
        {
            AddChoice(Root.Find("sidebar")!, "sidebar-item", text, icon);
        }

        foreach (var text in new[] { "全部", "新手", "进阶", "大师" })
            AddChoice(Root.Find("tabs")!, "page-tab", text, null);
        foreach (var (icon, name, text, colour) in Cards)
            Root.Find("grid")!.Add(Card(icon, name, text, colour));
    }

    /// <summary>
    /// The class names are all built from look: "sidebar-item" gives "sidebar-item-icon",
    /// "sidebar-item-text" and "sidebar-item--selected", so the style sheet has to name them alike.
    /// Without an icon, as for the tabs, the slider is left out too.
    /// </summary>
    private static void AddChoice(Element row, string look, string text, string? icon)
    {
        var choice = new Element { Class = look };
        if (icon is not null)
        {
            choice.Add(new Element { Class = look + "-slider" });
            choice.Add(
                new Element
                {
                    Class = look + "-icon",
                    Style = { BackgroundImage = Resources.Load<Texture>($"icons/Interface/{icon}") },
                }
            );
        }
        choice.Add(new Label(text) { Class = look + "-text" });
        // Asked before the choice joins the row, so the count is zero for the first one alone,
        // which starts out selected. After the Add it would be zero for none.
        choice.SetClass(look + "--selected", row.Children.Count == 0);
        choice.OnClick(() =>
        {
            // Goes through the row as it is at the click, including choices added later, and so
            // leaves exactly one selected.
            foreach (var other in row.Children)
                other.SetClass(look + "--selected", other == choice);
        });
        row.Add(choice);
    }

    private Element Card(string icon, string name, string text, string colour)
    {
        Colour.TryParse(colour, out var paint);
        var picture = new Element { Class = "map-picture", Style = { BackgroundColor = paint } };
        picture.Add(
            new Element
            {
                Class = "map-icon",
                Style = { BackgroundImage = Resources.Load<Texture>($"icons/Interface/{icon}") },
            }
        );
        var card = new Element { Class = "card map-card" };
        card.Add(picture);
        card.Add(new Label(name) { Class = "map-name" });
        card.Add(new Label(text) { Class = "map-text" });
        card.OnClick(() => OpenDialog(name));
        return card;
    }

    private void OpenDialog(string map)
    {
        var dialog = new Element { Name = "dialog" };
        // Absolute with all four edges at zero, the dialog spans the root without pushing the page
        // about, and its alignment centres the panel.
        dialog.Style.Position = Position.Absolute;
        dialog.Style.Left = 0;
        dialog.Style.Top = 0;
        dialog.Style.Right = 0;
        dialog.Style.Bottom = 0;
        dialog.Style.AlignItems = Align.Center;
        dialog.Style.JustifyContent = Justify.Center;
        // The body's tags for bold and colour are escaped because they stand inside an XML
        // attribute; the label receives them as real tags.
        DocumentTemplate
            .Read(
                "Dialog.xml",
                """
                <Document>
                  <Element name="mask" class="dialog-mask" />
                  <Element name="panel" class="dialog-panel">
                    <Element class="dialog-header"><Label name="title" class="dialog-title" /></Element>
                    <Element class="dialog-title-line" />
                    <Label class="dialog-body" style="max-width: 720px" text="守军只有&lt;b&gt;三十人&lt;/b&gt;，但城墙很高。带上&lt;color=#d65745&gt;投石机&lt;/color&gt;，在日落之前攻下城门；援军会在第十回合到达。" />
                    <Element class="dialog-actions">
                      <Button class="btn-action btn-cancel" text="再想想" />
                      <Button name="go" class="btn-action btn-confirm" text="出发" />
                    </Element>
                    <Button name="close" class="btn-close"><Element class="btn-close-icon" takes-pointer="false" /></Button>
                  </Element>
                </Document>
                """
            )
            .CloneInto(dialog);
        // The template leaves the title empty, so it can be filled only after the cloning. The
        // search starts at the dialog and cannot hit an element of the page.
        dialog.Find<Label>("title")!.Text = map;
        Root.Add(dialog);

        var mask = dialog.Find("mask")!;
        var panel = dialog.Find("panel")!;
        // The panel has to spend a tick at 0.6 before it is set to full size. Were both set at
        // once, only the last value would count and there would be nothing to grow from.
        panel.Style.Scale = new(0.6f);
        // One animation sets both opacities, so the mask and the panel appear in step within 200
        // ms.
        panel.Animate(0, 1, 200, part => panel.Style.Opacity = mask.Style.Opacity = part);
        panel.NextTick(() => panel.Style.Scale = Vector2.One);
        dialog.Find("close")!.OnClick(dialog.Remove);
        // The dialog stays open here; the test relies on it when it looks for the button again
        // after the click.
        dialog.Find("go")!.OnClick(() => Say("投石机已经上路"));
    }

    /// <summary>
    /// No part of the message takes the pointer, so what lies beneath can still be clicked. Both
    /// times count from now: it fades in for 300 ms, stands for about 2200 more and then goes
    /// without fading.
    /// </summary>
    private void Say(string text)
    {
        var toast = new Element { Class = "toast-container", TakesPointer = false };
        var bubble = new Element { Class = "toast", TakesPointer = false };
        bubble.Add(new Label(text) { TakesPointer = false });
        toast.Add(bubble);
        Root.Add(toast);
        toast.Animate(0, 1, 300, part => toast.Style.Opacity = part);
        toast.After(2500, toast.Remove);
    }

    /// <summary>
    /// 1280 x 720 has the proportions of 1920 x 1080, and the page shrinks with the window, so it
    /// keeps four columns; the upright window has room for two.
    /// </summary>
    [Theory]
    [InlineData(1920, 1080, 4)]
    [InlineData(1280, 720, 4)]
    [InlineData(1080, 1920, 2)]
    public void ADialogSpringsUpOverThePageAndAMessageOverBoth(int width, int height, int columns)
    {
        Open(width, height);
        Screenshot($"page-{width}");
        var cards = Root.Find("grid")!.Children;
        // Cards on the first line share their top edge, so counting those level with the first
        // card gives the columns.
        Assert.Equal(columns, cards.Count(card => card.WorldRect.Top == cards[0].WorldRect.Top));

        Click(Middle(cards[1]));
        // Three frames in, the panel is still growing, which gives a width to compare with the
        // final one.
        Frames(3);
        Screenshot($"opening-{width}");
        var panel = Root.Find("panel")!;
        var opening = panel.WorldRect.Width;
        Run(0.5f);
        Assert.True(panel.WorldRect.Width > opening);
        Assert.True(Vector2.Distance(Middle(Root), Middle(panel)) < 0.5f);

        Click(Middle(Root.Find("go")!));
        // Longer than the 300 ms of the fade and well short of the 2500 ms after which the message
        // goes.
        Run(0.4f);
        var seen = Screenshot($"dialog-{width}");
        // Looks 16 pixels below the button's middle, clear of its text, and wants nine tenths of
        // that patch in the button's colour.
        Assert.True(
            seen.Share(Colour.FromBytes(0xf8, 0xa6, 0x3a), Middle(Root.Find("go")!) - new Vector2(0, 16), reach: 3)
                > 0.9f
        );
        // Likewise 20 pixels above the middle of the message, where its dark ground shows and not
        // the letters.
        Assert.True(seen.At(Middle(Root.Find(withClass: "toast")!) + new Vector2(0, 20)).R < 0.3f);
    }
}
