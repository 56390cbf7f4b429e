/*
 * Times a styled page of 400 cards, each made of five elements, in three situations. NewPage
 * builds the tree, and Show takes a panel through a whole frame and paints it on a surface in
 * memory. FirstTime does both on every call, while the other two benchmarks reuse the panel that
 * SetUp has already shown once.
 */
using BenchmarkDotNet.Attributes;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using SkiaSharp;

/// <summary>
/// What does a page of 2,000 elements cost when it is new, when one label changes, and when nothing does?
/// </summary>
[MemoryDiagnoser]
public class DocumentsBenchmark
{
    private const string Looks = """
        .page { position: absolute; left: 0; right: 0; top: 0; bottom: 0; font-size: 14px; }
        .grid { flex-direction: row; flex-wrap: wrap; gap: 4px; }
        .card { width: 92px; height: 44px; padding: 4px; border-radius: 6px; background-color: #fffaf0; border: 1px #e2cfae; }
        .card:hover { translate: 0 -2px; }
        .card .name { font-weight: bold; }
        """;

    /// <summary>
    /// Read once and shared by the pages, so FirstTime does not include parsing the style sheet.
    /// </summary>
    private readonly StyleSheet _sheet = StyleSheet.Read("bench.css", Looks);
    private readonly SKSurface _screen = SKSurface.Create(new SKImageInfo(1920, 1080));
    private Panel _panel = null!;
    private Label _label = null!;
    private int _count;

    [GlobalSetup]
    public void SetUp()
    {
        Stage.Begin();
        _panel = NewPage();
        // A card has three labels with the name first, so in document order index 999 = 333 * 3 is
        // the name on card 333.
        _label = _panel.Root.FindAll<Label>()[999];
        Show(_panel);
    }

    private Panel NewPage()
    {
        var panel = new Panel { Pixels = new(1920, 1080) };
        var page = new Element();
        page.AddClass("page");
        page.AddStyleSheet(_sheet);
        var grid = new Element();
        grid.AddClass("grid");
        page.Add(grid);
        for (var i = 0; i < 400; i++)
        {
            var card = new Element();
            card.AddClass("card");
            var row = new Element { Style = { FlexDirection = Direction.Row } };
            row.Add(new Label("等级"));
            row.Add(new Label($"{i}"));
            var name = new Label($"玩家 {i}");
            name.AddClass("name");
            card.Add(name);
            card.Add(row);
            grid.Add(card);
        }
        panel.Root.Add(page);
        return panel;
    }

    /// <summary>
    /// Paint comes last, after Update has brought the panel up to date. AtRest repeats the steps
    /// before it, so a step added here belongs there too.
    /// </summary>
    private void Show(Panel panel)
    {
        panel.Tick();
        panel.Animate();
        panel.Update();
        panel.Paint(_screen.Canvas);
    }

    [Benchmark(Baseline = true)]
    public void FirstTime() => Show(NewPage());

    [Benchmark]
    public void OneLabelChanges()
    {
        // The counter gives a different text on each call, so there is a real change to show. It
        // wraps after 999, which keeps the number to three digits at most.
        _label.Text = $"玩家 {_count++ % 1000}";
        Show(_panel);
    }

    /// <summary>Everything but putting the kept picture on the screen.</summary>
    [Benchmark]
    public void AtRest()
    {
        _panel.Tick();
        _panel.Animate();
        _panel.Update();
    }
}
