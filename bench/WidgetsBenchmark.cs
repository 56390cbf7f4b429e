/*
 * Binds a page of 150 rows from an inline template to a canvas and measures its frames. SetUp
 * fills the state before it binds the page, then runs 30 frames so that the work of the first ones
 * is not measured. AtRest is a whole frame with nothing changed, while the other two change a
 * price and bind again, without painting. They all use the same page, so a changed price stays for
 * the next call.
 */
using BenchmarkDotNet.Attributes;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;
using SkiaSharp;

/// <summary>What does a page with a list of 150 rows cost when one row has changed, and when nothing has?</summary>
[MemoryDiagnoser]
public class WidgetsBenchmark
{
    private const int Rows = 150;
    private const string Screen = """
        <screen>
          <page show="rows" title="BTN_DONE" event="page">
            <list class="fill" bind="rows">
              <item iconFrom="icon" group="Unit" titleFrom="name" noteFrom="note" selected="/chosen == #index" event="row">
                <cost bind="price" lacking="price > /gold" />
              </item>
            </list>
          </page>
        </screen>
        """;

    private readonly BasePage _page = new();
    /// <summary>
    /// Drawing calls on this canvas do nothing, but the surfaces from _makeSurface have real
    /// pixels.
    /// </summary>
    private readonly SKCanvas _screen = new SKNoDrawCanvas(1920, 1080);
    private readonly Func<SKSizeI, SKSurface> _makeSurface = size =>
        SKSurface.Create(new SKImageInfo(size.Width, size.Height));
    private Canvas _canvas = null!;
    private int _count;

    [GlobalSetup]
    public void SetUp()
    {
        LogTools.debug = false;
        Machine.DataFolder = Directory.CreateTempSubdirectory("hexmarch").FullName;
        Stage.Begin();
        GameCenter.Init();
        Display.SetSize(1920, 1080, fullScreen: false);
        _page.state["gold"] = 700;
        _page.state["rows"] = Json.List(Enumerable.Range(0, Rows).Select(Row));
        var root = Templates.Read("bench.xml", Screen).Clone();
        _canvas = root.Get<Canvas>()!;
        _page.BindNode(root.Get<NodeHelper>()!);
        for (var i = 0; i < 30; i++)
            AtRest();
    }

    [GlobalCleanup]
    public void CleanUp()
    {
        Stage.End();
        Directory.Delete(Machine.DataFolder, recursive: true);
    }

    /// <summary>The page's update, styles, layout and painting.</summary>
    [Benchmark(Baseline = true)]
    public void AtRest()
    {
        _page.Update();
        _canvas.Update();
        _canvas.Paint(_screen, _makeSurface);
    }

    [Benchmark]
    public void BindAgainWithOneRowChanged()
    {
        // The price runs from 1 to 499, then to 0, so it differs from the one before on each call.
        // It stays below the 700 gold, so this row never turns to lacking; of the others, those
        // from index 71 on, at 710, do.
        _page.state["rows"][3]["price"] = ++_count % 500;
        _page.RefreshUI();
        _page.Update();
    }

    [Benchmark]
    public void TheSameWithStylesAndLayout()
    {
        BindAgainWithOneRowChanged();
        _canvas.Update();
    }

    private static Json Row(int index) =>
        Json.Object()
            .With("icon", "archer")
            .With("name", $"Map {index}")
            .With("note", "Two players")
            .With("price", index * 10);
}
