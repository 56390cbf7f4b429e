/*
 * Checks how style sheets and templates are read and how their rules end up as sizes, colours and
 * transitions on elements. A test shows a page with a sheet, changes classes, names, inline values
 * or pointer state, and calls Step before it reads the result. Mistakes in a style sheet go to the
 * log while reading continues, whereas mistakes in a template are thrown. LogCapture therefore has
 * to be open before a sheet is read.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;

public class StyleTests : PanelTest
{
    [Fact]
    public void TheWeightierRuleWinsAndInlineValuesCanBeClearedBack()
    {
        var page = Show(
            """
            <Element name="list"><Label name="one" class="row big" /><Label name="two" class="row" /><Button name="three" /></Element>
            """,
            """
            :root { --wide: 50px; }
            #list .row { width: 40px; color: #ff0000; }
            .row { width: 20px; height: 20px; }
            .row.big { height: var(--wide); }
            Label { width: 10px; height: 10px; } /* a button is one, too */
            #list { color: #00ff00; font-size: 30px; }
            """
        );
        var one = page.Find("one")!;
        var two = page.Find("two")!;
        var three = page.Find("three")!;
        // For "one", "#list .row" outweighs the later width of 20, and ".row.big" gives 50 through
        // the variable. The Label rule comes last among the sizes, but a type weighs less than a
        // class, so its 10 reaches only the button.
        Assert.Equal((40, 50), (one.Width, one.Height));
        Assert.Equal((40, 20), (two.Width, two.Height));
        Assert.Equal((10, 10), (three.Width, three.Height));
        // Red is set on the row itself by "#list .row". The button's green and the font size of 30
        // are inherited from the list.
        Assert.Equal(
            (new Colour(1, 0, 0), new Colour(0, 1, 0), 30),
            (one.Computed.Color, three.Computed.Color, two.Computed.FontSize)
        );

        // Has the same selector as the rule with var(--wide), so equal weight: the sheet added
        // later wins, with 60 over 50.
        var later = Sheet(".row.big { height: 60px; }");
        page.AddStyleSheet(later);
        one.Style.Width = 5;
        Step();
        Assert.Equal((5, 60), (one.Width, one.Height));

        // With null the inline 5 gives way to the rules again. The new name of the list also
        // switches off "#list .row", so the width falls to the 20 of ".row" and not to 40. Without
        // "big" the height is 20, too.
        one.Style.Width = null;
        one.RemoveClass("big");
        page.Find("list")!.Name = "other";
        Step();
        Assert.Equal((20, 20), (one.Width, one.Height));
    }

    [Fact]
    public void StatesShowOnTheElementAndInsideIt()
    {
        var page = Show(
            """<Element name="card"><Element name="icon" /></Element>""",
            """
            #card { width: 100px; height: 100px; }
            #card:hover #icon { width: 30px; }
            #card:active { height: 90px; }
            #card:disabled { opacity: 0.5; }
            """
        );
        var card = page.Find("card")!;
        var icon = page.Find("icon")!;
        // The point lies inside the card of 100 by 100. Hovering the card widens the icon inside
        // it, and pressing changes the card itself.
        Panel.Move(0, new(50, 50));
        Panel.Down(0, new(50, 50));
        Step();
        Assert.Equal((30, 90), (icon.Width, card.Height));
        Panel.Up(0, new(50, 50));
        Panel.LeaveHover();
        // Disabling the page is enough for the card inside it to match ":disabled". The icon, no
        // longer given 30, fills the card's width again.
        page.IsEnabled = false;
        Step();
        Assert.Equal((100, 100, 0.5f), (icon.Width, card.Height, card.Computed.Opacity));
    }

    [Fact]
    public void AValueSetNowAndAnotherInTheNextTickGlide()
    {
        var page = Show(
            """<Element name="dialog" style="display: none"><Element name="panel" /></Element>""",
            "#panel { transition: scale 200ms linear; }"
        );
        var dialog = page.Find("dialog")!;
        var panel = page.Find("panel")!;
        for (var time = 0; time < 2; time++) // the second opening starts from what the first one left
        {
            dialog.IsDisplayed = true;
            panel.Style.Scale = new(0.6f);
            // Set in the same tick, the second value would simply replace 0.6 and there would be
            // nothing to glide from.
            panel.NextTick(() => panel.Style.Scale = Vector2.One);
            Step(seconds: 0.05f);
            Assert.Equal(0.6f, panel.Computed.Scale.X, 0.001f);
            Step(3, 0.05f);
            // Half of the way from 0.6 to 1 means 100 ms of the 200 have passed. The three steps
            // last 150 ms, so one of them goes by before the glide moves; two more complete it.
            Assert.Equal(0.8f, panel.Computed.Scale.X, 0.001f);
            Step(2, 0.05f);
            Assert.Equal(1, panel.Computed.Scale.X);
            dialog.IsDisplayed = false;
            Step();
        }
    }

    [Fact]
    public void ErrorsTellTheirLineAndTheNearestWord()
    {
        using var log = new LogCapture();
        var sheet = StyleSheet.Read(
            "styles/test.css",
            """
            /* two
               lines */
            .a { bakground-color: #fff; width: 10px; }
            .b { color: redd; width: var(--wide);
                 align-items: centre }
            .c:hoover { width: 1px; }
            """
        );
        // Compares the complete log in reading order, so a further message or a missing one fails,
        // too.
        Assert.Equal(
            [
                "styles/test.css:3: there is no property \"bakground-color\", did you mean \"background-color\"?",
                "styles/test.css:4: \"redd\" is no colour, write #rrggbb or #rrggbbaa",
                "styles/test.css:4: \"--wide\" is not set",
                "styles/test.css:5: \"centre\" is no align-items, did you mean \"center\"? (auto, stretch, start, center, end, space-between, space-around)",
                "styles/test.css:6: there is no state \":hoover\", did you mean \"Hover\"?",
            ],
            log.Texts
        );

        var page = new Element();
        page.AddStyleSheet(sheet);
        page.Add(new Element());
        page.Children[0].AddClass("a");
        Panel.Root.Add(page);
        Step();
        Assert.Equal(10, page.Children[0].Width); // the rest of the rule holds

        var error = Assert.Throws<TemplateException>(() =>
            DocumentTemplate.Read("documents/page.xml", "<Document>\n  <Lable />\n</Document>")
        );
        Assert.Equal("documents/page.xml:2: there is no Element \"Lable\", did you mean \"Label\"?", error.Message);
        error = Assert.Throws<TemplateException>(() =>
            DocumentTemplate
                .Read("documents/page.xml", "<Document>\n\n  <Label txet=\"a\" />\n</Document>")
                .CloneInto(page)
        );
        Assert.Equal("documents/page.xml:3: Label has no \"txet\", did you mean \"text\"?", error.Message);
        DocumentTemplate
            .Read("documents/page.xml", "<Document>\n  <Label name=\"title\" />\n</Document>")
            .CloneInto(page);
        error = Assert.Throws<TemplateException>(() => page.Part<Label>("titel"));
        Assert.Equal("documents/page.xml:1: there is no Label named \"titel\", did you mean \"title\"?", error.Message);
        Errors.Expect("styles/test.css");
    }

    [Fact]
    public void EveryStyleSheetOfTheGameIsWithoutErrors()
    {
        Resources.AddFolder(Path.Combine(Places.Root, "content"));
        using var log = new LogCapture();
        foreach (var name in Resources.NamesOf<StyleSheet>())
            Assert.NotNull(Resources.Load<StyleSheet>(name));
        // One check after the loop suffices, since the messages carry the path and line of the
        // sheet they came from.
        Assert.Empty(log.Texts);
    }
}
