namespace Hexmarch.Tests;

using System.Numerics;
using System.Runtime.CompilerServices;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using project.core.view;
using project.game.view;

/// <summary>
/// A full page with all of its chrome and a list that follows the pointer, under the announcement bar.
/// </summary>
public sealed class PagesScene : ViewScene
{
    private static readonly AnnouncementData[] News =
    [
        new("Season 1", "is open"),
        new("Workshop", "new maps\nthis week"),
    ];

    private SamplePage _page = null!;
    private AnnouncementBar _bar = null!;

    protected override DocumentTemplate DefaultView => GalleryView.Template();

    protected override void Build()
    {
        base.Build();
        _page = Root.Append(new SamplePage());
        _bar = Root.Append(new AnnouncementBar());
        _bar.Show(News);
        GalleryView.Offer("page", () => _page.Show(() => _page.Events.Add("closed")));
    }

    [Theory]
    [InlineData(Chinese)]
    [InlineData(English)]
    public void APageOpensOverAMovingBackgroundAndClosesByItsBackButton(string language)
    {
        Open(language);
        Click("page");
        Run(2);
        Click("REWARD_ACHIEVEMENT");
        Click("主线任务");
        var before = Look("page");
        Assert.True(_bar.HasClass("announcement-bar--page"));
        Saying("REWARD_ACHIEVEMENT", Shown("sidebar-item--selected"));
        Run(4);
        var after = Screenshot("page-later");
        var corner = Enumerable.Range(0, 150).Select(i => new Vector2(i, i)).ToList();
        Assert.All(corner, point => Assert.True(Seen.IsLike(after.At(point), new Colour(0.92f, 0.85f, 0.73f))));
        Assert.Contains(corner, point => before.At(point) != after.At(point));

        Click(Shown("page-back-btn"));
        Assert.Equal(["achievement", "main", "closed"], _page.Events);
        Settle();
        Assert.False(IsShown(_page));
        Assert.True(_bar.HasClass("announcement-bar--default"));
    }

    [Fact]
    public void PagesLieUnderTheBarTheBarUnderDialogsAndDialogsUnderToasts()
    {
        Open(Chinese);
        var second = Root.Append(new SamplePage());
        Toast.Error("保存失败");
        _page.Show();
        ConfirmDialog.Alert("提示", "已保存");
        second.Show();
        Element[] above = [_bar, Root.Find<ConfirmDialog>()!, Root.Find<Toast>()!];
        Assert.Equal([_page, second, .. above], Root.Children.Skip(1));
        _page.Show();
        Assert.Equal([second, _page, .. above], Root.Children.Skip(1));
        Look("stacked");
    }

    [Fact]
    public void AShowDuringTheExitFadeKeepsThePageAndASceneChangeEndsPageMode()
    {
        Open(Chinese);
        _page.Show();
        Settle();
        _page.Hide();
        Frames(3);
        _page.Show();
        Settle();
        Assert.True(IsShown(_page));
        Assert.Equal(1, Shown("page-panel").Computed.Opacity);
        Assert.True(_bar.HasClass("announcement-bar--page"));

        Scenes.Find<ViewRoot>()!.SceneObject.DestroyNow();
        Assert.True(new AnnouncementBar().HasClass("announcement-bar--default"));
    }

    [Fact]
    public void APageThatIsOpenWhenItsSceneClosesIsFreed()
    {
        Open(Chinese);
        var page = ShowPage();
        Settle();
        _page = null!;
        _bar = null!;
        var bundle = new BundleFile();
        bundle.Add("templates/Scenes/blank.xml", "<Scene />"u8.ToArray());
        Resources.AddBundle(bundle);

        Scenes.Open("blank");
        Frames(3);
        GC.Collect();
        Assert.False(page.IsAlive);

        // Not inlined, so that no local of the test keeps the page alive.
        [MethodImpl(MethodImplOptions.NoInlining)]
        static WeakReference ShowPage()
        {
            var page = Root.Append(new SamplePage());
            page.Show();
            return new(page);
        }
    }

    [Fact]
    public void ATapIsOneClickADragIsNoneAndTheWheelScrolls()
    {
        Open(Chinese, 1920, 1080); // one pixel is one unit
        _page.Show();
        Settle();
        var row = Middle(Saying("3"));
        Drag(row, row + new Vector2(0, 10));
        Assert.Equal(["row 3"], _page.Events);
        Assert.Equal(0, _page.List.Offset.Y);

        Drag(row, row + new Vector2(0, 11));
        Assert.Equal(11, _page.List.Offset.Y, 0.01f);
        Drag(row, row + new Vector2(0, 200), MouseButton.Right);
        Drag(row, row - new Vector2(200, 0));
        var button = Middle(_page.List.Children[3].Find<Button>()!);
        Drag(button, button + new Vector2(0, 20));
        Assert.Equal(11, _page.List.Offset.Y, 0.01f);
        Click(_page.List.Children[0].Find<Button>()!.Find<Label>()!);
        Assert.Equal(["row 3", "button 4"], _page.Events);

        MoveTo(row);
        Scroll(-2);
        Settle();
        Assert.Equal(211, _page.List.Offset.Y, 0.01f);
    }

    [Fact]
    public void AnnouncementsPassInTurnAtOneSpeed()
    {
        Open(Chinese);
        _bar.Show(News);
        _bar.Resume();
        Settle();
        var text = Saying("Season 1  is open");
        var start = text.WorldRect.Left;
        Run(1);
        Assert.Equal(60 * 2.4f, start - text.WorldRect.Left, 3f); // one step a frame
        Run(6);
        Assert.Equal("Workshop  new maps this week", text.Text);
        Run(7);
        Assert.Equal("Season 1  is open", text.Text);
    }

    private sealed class SamplePage : PageView
    {
        public SamplePage()
        {
            var panel = this.Append("page-panel");
            RegisterPanel(panel);
            panel.Add(new PageHeader("REWARD_TASK", Hide));
            var row = panel.Append(
                new Element
                {
                    Style =
                    {
                        FlexDirection = Direction.Row,
                        FlexGrow = 1,
                        MinHeight = 0,
                    },
                }
            );

            var sidebar = row.Append(new PageSidebar { OnSelect = Events.Add });
            sidebar.AddItem("task", "REWARD_TASK", "notify-icon");
            sidebar.AddItem("achievement", "REWARD_ACHIEVEMENT", "announcement-icon");
            sidebar.SetAutoFit(150, 26);
            sidebar.Select("task");
            sidebar.SetBadge("task", true);

            var column = row.Append(
                new Element
                {
                    Style =
                    {
                        FlexGrow = 1,
                        Padding = 32,
                        PaddingTop = 8,
                    },
                }
            );
            var tabs = column.Append(new PageTabs { OnSelect = Events.Add, Style = { MarginBottom = 20 } });
            tabs.SetTabs([("daily", "每日任务"), ("main", "主线任务")]);
            tabs.Select("daily");
            column.Add(List);
            ViewRoot.EnableDragScroll(List);
            for (var number = 1; number <= 30; number++)
                AddRow(number);
        }

        public List<string> Events { get; } = [];
        public ScrollView List { get; } = new();

        private void AddRow(int number)
        {
            var row = List.Append(new Element { Style = { MarginBottom = 12, MarginRight = 20 } }, "list-item card");
            row.Append(
                new GameLabel($"{number}") { Style = { FlexGrow = 1, AlignItems = Align.Start } },
                "list-item-primary"
            );
            row.OnClick(() => Events.Add($"row {number}"));
            var button = row.Append(new ActionButton("BTN_CONTINUE") { IsEnabled = number > 1 }, "btn-confirm");
            button.On<Click>(click =>
            {
                click.Stop();
                Events.Add($"button {number}");
            });
        }
    }
}
