/*
 * Puts the widgets on one page and tests them there. Opening the scene runs Build, which binds the
 * page to the model, gives the player two balances and adds further widgets in code. Build also
 * fills the dropdown and grid fields, so a test must call Open before it touches them. The tests
 * then drive the page by clicks, drags and changes of the model, and let frames pass before they
 * measure the outcome.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Game.Managers;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;
using project.core.view.elements;
using project.game.view;

/// <summary>The widgets, declared in a document or made in code, and the view root that shows them.</summary>
public sealed class WidgetsScene : ViewScene
{
    /// <summary>
    /// The tests find elements by the names written here, and the expected sizes depend on its
    /// widths. The two BindableVisibility elements share one path and differ in keep-layout, so a
    /// single change of the model shows both ways of hiding.
    /// </summary>
    private const string Page = """
        <Document>
          <Element name="table" style="flex: 1; padding: 60px; gap: 28px; align-items: start; background-color: #fffaf0">
            <Element name="row" class="rt-row" style="gap: 28px">
              <Item item-key="gold" item-number="9999" />
              <Item class="item-sm" item-key="trophy" item-number="1" />
              <Item class="item-ssm" item-type="Build" item-key="tower" />
              <Cost />
            </Element>
            <GameLabel name="fitted" loc-key="同步信息内容" auto-fit="true" fit-width="300" max-font-size="40" />
            <BindableVisibility name="gone" binding-visible-path="IsShown"><Label text="gives up its room" /></BindableVisibility>
            <BindableVisibility name="kept" binding-visible-path="IsShown" keep-layout="true"><Label text="keeps its room" /></BindableVisibility>
            <BindableRichText binding-content="Markup" />
            <ScrollView name="grid" style="width: 1000px" />
            <ScrollView name="strip" way="Horizontal" style="width: 600px" />
          </Element>
        </Document>
        """;

    private readonly Model _model = new();
    private GameDropdown _dropdown = null!;
    private FillGrid _grid = null!;

    protected override DocumentTemplate DefaultView => DocumentTemplate.Read("GalleryView.xml", Page);

    protected override void Build()
    {
        base.Build();
        CacheTools.LoadPlayer("gallery");
        // Against a price of 100 and 2 for each unit, 250 and 6 pay for two units (200 and 4). At
        // three units (300 and 6) the first balance falls short and the second is just enough.
        GameSingleManager.single.SetUserAttr(id: 1, 250);
        GameSingleManager.single.SetUserAttr(id: 2, 6);
        Root.Bind(_model, new ObjectProvider());
        Root.Find<Cost>()!.SetConsumes([new object[] { "user", 1, 100 }, new object[] { "user", 2, 2 }]);

        var row = Root.Find("row")!;
        row.Append(new Title()).SetData("champion", "title.champion");
        row.Add(new Switch(isOn: true));
        row.Add(new Switch(isOn: false));
        _dropdown = row.Append(
            new GameDropdown { choices = [.. Enumerable.Range(1, 10).Select(i => $"Choice {i}")], index = 0 }
        );

        var grid = Root.Find<ScrollView>("grid")!;
        var strip = Root.Find<ScrollView>("strip")!;
        _grid = new FillGrid(grid, minWidth: 300, spacing: 20);
        grid.Append("list-item");
        ViewRoot.EnableDragScrollHorizontal(strip);
        for (var i = 1; i <= 12; i++)
            strip.Append(new Item { Style = { MarginRight = 12 } }, "item-sm").SetData("Avatar", $"adult_{i}", i);
    }

    /// <summary>
    /// Counts 4 and 3 are both too dear, so only the first of them reports false. Emptying the
    /// price makes it payable and reports true, which leaves two reports for three changes.
    /// </summary>
    [Theory]
    [InlineData(Chinese)]
    [InlineData(English)]
    public void APriceMarksWhatCannotBePaidAndReportsOnlyChanges(string language)
    {
        Open(language);
        var cost = Root.Find<Cost>()!;
        var reports = new List<bool>();
        cost.OnAffordChanged = reports.Add;
        cost.SetCount(4);
        cost.SetCount(3);
        Look("all");
        Assert.Equal(["300", "+", "6"], ShownTexts(cost));
        Assert.Equal(Saying("300"), Assert.Single(AllShown("cost-text--insufficient")));
        Assert.All(cost.FindAll<IconView>(), icon => Assert.NotNull(icon.Style.BackgroundImage));
        Assert.Equal(["user", 2, 6], (object?[])cost.GetTotalConsumes()![1]!);
        Assert.True(cost.CanAffordCount(2));
        // In 32-bit arithmetic 100 times int.MaxValue would wrap round to -100, which a balance of
        // 250 covers, so a wrapped total would wrongly pass as affordable.
        Assert.False(cost.CanAffordCount(int.MaxValue));
        cost.SetConsumes([]);
        Assert.Equal([false, true], reports);
    }

    [Fact]
    public void LabelsFollowTheLanguageAndFitTheirWidth()
    {
        Open(Chinese);
        var fitted = Root.Find<GameLabel>("fitted")!;
        // Text set by hand takes the place of the key BTN_CONFIRM. It looks like a key itself, yet
        // must stay as written when RefreshAll translates the labels again.
        var literal = Root.Append(new GameLabel("BTN_CONFIRM") { text = "BTN_CLOSE" });
        // Less than the maximum of 40, so the label has shrunk to fit its width of 300.
        Assert.Equal(27, fitted.Inner.Computed.FontSize);

        GameCenter.single.ChangeLanguage(English);
        GameLabel.RefreshAll();
        Frames(1);
        Assert.Equal("Use your account's name and avatar?", fitted.text);
        Assert.InRange(fitted.Width, 250, 300);
        Assert.Equal("BTN_CLOSE", literal.text);
    }

    [Fact]
    public void BoundElementsFollowTheirModelAndListsFillAndFollowThePointer()
    {
        Open(Chinese, 1920, 1080);
        // The grid is 1000 wide. Three columns with two gaps of 20 leave (1000 - 40) / 3 = 320 for
        // each, while four would need at least 4 * 300 + 3 * 20 = 1260.
        Assert.Equal(3, _grid.Columns);
        Assert.Equal(320, Shown("list-item").Width);
        var strip = Root.Find<ScrollView>("strip")!;
        Drag(Middle(strip), Middle(strip) + new Vector2(-200, 30));
        // The offset grows against the drag, so -200 gives +200. The 30 across the strip are
        // dropped, because it scrolls horizontally.
        Assert.Equal(new Vector2(200, 0), strip.Offset);

        _model.IsShown.Value = false;
        _model.Markup.Value = "<p>changed</p>";
        Frames(1);
        Saying("changed", Root.Find<BindableRichText>());
        var kept = Root.Find("kept")!;
        Assert.False(IsShown(Root.Find("gone")!));
        Assert.True(kept.Height > 0);
        // The hidden element still takes up height, but a pointer over it must reach what lies
        // behind.
        Assert.False(Panel.Pick(Panel.FromScreen(Middle(kept)))!.IsInside(kept));
    }

    [Fact]
    public void ADropdownOpensWhereThereIsRoomAndNeverOutlivesItsField()
    {
        Open(Chinese);
        var chosen = new List<int>();
        _dropdown.OnValueChanged += chosen.Add;
        Click(_dropdown);
        Assert.Equal(_dropdown.WorldRect.Bottom, Shown("game-dropdown__popup").WorldRect.Top, 1f);
        MoveTo(Middle(Shown("game-dropdown__popup")));
        Scroll(-5);
        Look("dropdown");
        Click("Choice 10");
        Assert.Equal([9], chosen);

        // Moved down by 800, the field lacks room below it, so from here on the popup's bottom is
        // expected at the field's top.
        _dropdown.Style.Translate = (0, 800);
        Frames(1);
        // Remove has to come last. It takes the field out of its parent, and each round begins by
        // reaching through Parent to show the row again, which the third closer hides.
        Action[] closers =
        [
            ClickBeside,
            () => Click(_dropdown),
            () => _dropdown.Parent!.IsDisplayed = false,
            _dropdown.Remove,
        ];
        foreach (var close in closers)
        {
            _dropdown.Parent!.IsDisplayed = true;
            Frames(1);
            Click(_dropdown);
            Assert.Equal(_dropdown.WorldRect.Top, Shown("game-dropdown__popup").WorldRect.Bottom, 1f);
            close();
            Frames(2);
            Assert.Null(Panel.Root.Find(withClass: "game-dropdown__popup"));
        }
        _dropdown.choices = ["one", "two"];
        // Index 9 lies beyond the two new choices, so the last one becomes the value. Nobody
        // picked it, so no change is reported and the list stays [9].
        Assert.Equal("two", _dropdown.value);
        Assert.Equal([9], chosen);

        _dropdown.choices = ["one"];
        Root.Add(_dropdown);
        Frames(1);
        Click(_dropdown);
        Shown("game-dropdown__popup");
    }

    [Fact]
    public void TheRootCreatesViewsByClassAndTheTopmostOneGetsTheOverlays()
    {
        Open(Chinese, 1200, 900);
        Assert.Equal(1200f / 1920, Panel.Scale);
        var lower = Root;
        Assert.Null(ViewRoot.Show<LoginView>());
        Errors.Expect("未找到模板 LoginView");
        Assert.Null(ViewRoot.GetTemplate("CodeInputDialog"));

        var login = ViewRoot.Show<LoginView>(Resources.Load<DocumentTemplate>("LoginView"), sortOrder: 5)!;
        Assert.NotNull(ViewRoot.GetTemplate("CodeInputDialog"));
        Assert.NotEqual(lower, Root);
        login.SceneObject.Active = false;
        // Toggle finds the view inactive and wakes the same instance. The second Toggle below
        // finds it active and takes it away, after which Get returns null.
        ViewRoot.Toggle<LoginView>();
        Assert.True(ViewRoot.IsActive<LoginView>());
        Assert.Same(login, ViewRoot.Get<LoginView>());

        LoadingOverlay.Show();
        ViewRoot.Toggle<LoginView>();
        Assert.Null(ViewRoot.Get<LoginView>());
        Assert.False(SystemInput.dialogOpen);
        Assert.Equal(lower, Root);
        ViewRoot.HideAll();
        Assert.Null(ViewRoot.Get<GalleryView>());
        // Both views are gone by now, and a toast must still go through without throwing.
        Toast.Info("保存成功");
    }

    /// <summary>
    /// The page binds to these properties by name, so renaming one means changing its path in Page
    /// too.
    /// </summary>
    private sealed class Model
    {
        public Observable<bool> IsShown { get; } = new(true);
        public Observable<string> Markup { get; } = new("<h lv=\"2\">Bound markup</h>");
    }
}
