/*
 * Times single editor actions on a full map, each followed by a stage step of zero seconds where
 * the board has to catch up. FillTheBoard opens a window, lays the ground and sea, and adds
 * houses, roads and decorations through the same draft and strokes that the benchmarks use. The
 * draft lives on between calls, so the actions either undo themselves or alternate between two
 * states, which keeps the map about the same however often they run.
 */
using BenchmarkDotNet.Attributes;
using Game.Defines;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;

/// <summary>
/// How long does the editor take on a full map of 100 by 100 cells? Each stroke is one frame's work, with the sea's
/// shores. The save includes the thumbnail, so it needs a screen.
/// </summary>
public class EditorBenchmark
{
    private const int Half = 50;

    private readonly string _folder = Directory.CreateTempSubdirectory("hexmarch").FullName;
    private MapDraft _draft = null!;
    private Strokes _strokes = null!;
    private Camera _camera = null!;
    private int _turn;

    [GlobalSetup]
    public void FillTheBoard()
    {
        if (!GameWindow.Open("Editor", 64, 64))
            throw new InvalidOperationException("this benchmark needs a screen: run it under xvfb-run");
        Stage.Begin();
        Palette.Use();
        var painter = new BoardPainter(121, 121);
        var span = Enumerable.Range(-Half, 2 * Half).ToList();
        painter.Lay("Landforms-grass", [.. span.SelectMany(x => span.Select(y => new Vector2Int(x, y)))]);
        Templates.Find("Terrain/sea")!.Clone(painter.Board.SceneObject);
        _draft = new(painter.Board);
        _strokes = new(_draft);

        // 120 houses on twelve roads, and a decoration on every fourth cell or so.
        for (var x = -44; x < Half; x += 8)
        {
            for (var y = -45; y < Half; y += 10)
            {
                // A house is entered twice, as an item on the board and as an element in the
                // draft's list.
                _draft.AddItem(Brushes.TemplateOf(Element("house"))!, new(x, y));
                _draft.Elements.AddElement(new(x, y), MapElements.CreateElementInfo(Element("house")));
            }
            Draw(new(x, -45), new(x, 45));
        }
        var beautifier = new Beautifier(_draft);
        // The beautifier works in small steps, so the set-up drives it until it reports that it
        // has stopped.
        for (beautifier.Start(blocksPerTry: 3); beautifier.IsRunning; )
            beautifier.Step();

        // Looks down on the board and stays disabled; SaveWithThumbnail calls on it directly.
        _camera = new SceneObject("camera") { Angles = new(90, 0, 0) }.Add<Camera>();
        _camera.IsEnabled = false;
    }

    [GlobalCleanup]
    public void Close()
    {
        Stage.End();
        GameWindow.Close();
        Directory.Delete(_folder, recursive: true);
    }

    [Benchmark(Baseline = true)]
    public void AnIdleFrame() => Stage.Step(0);

    [Benchmark]
    public void PaintAnotherGround()
    {
        // The turn changes parity on each call, so sand and snow alternate and the cell never gets
        // the ground it already has from the call before.
        _draft.PaintLand(Brushes.TemplateOf(Element(++_turn % 2 == 0 ? "sand" : "snow"))!, default);
        Stage.Step(0);
    }

    [Benchmark(OperationsPerInvoke = 2)]
    public void PaintAndEraseLand()
    {
        // The land ends at 49, so the cell at 51 lies off the coast with a gap between. Painting
        // and erasing take a frame each, hence two operations per call.
        _draft.PaintLand(Brushes.TemplateOf(Element("grass"))!, new(Half + 1, 0));
        Stage.Step(0);
        _draft.Erase("Landforms", new(Half + 1, 0));
        Stage.Step(0);
    }

    [Benchmark]
    public void RaiseOrLower()
    {
        // Goes up on odd turns and down on even ones, so the height is back where it was after two
        // calls.
        _draft.ChangeHeight(default, ++_turn % 2 == 0 ? -1 : 1);
        Stage.Step(0);
    }

    /// <summary>Every cell turns from ground to road; making them ground again is part of the figure.</summary>
    [Benchmark]
    public void DrawARoadOfTenCells()
    {
        // Column 0 is free of the set-up's roads, whose nearest columns are -4 and 4, so clearing
        // these ten cells takes nothing else away.
        Draw(new(0, 10), new(0, 19));
        for (var y = 10; y < 20; y++)
            _draft.Terrain.ClearRoadToEmpty(new(0, 0, y));
        Stage.Step(0);
    }

    [Benchmark]
    public void SaveWithThumbnail()
    {
        _camera.SaveThumb(_draft, Path.Combine(_folder, "map.png"));
        MapFile.Save(_draft, Json.Object(), Path.Combine(_folder, "map"));
    }

    /// <summary>
    /// Searches the list from the front and throws if the key is missing. Strokes that call it
    /// include this search in their time.
    /// </summary>
    private static DefineElement Element(string key) =>
        GameCoreManager.single.GetElementList().First(element => element.Key == key);

    private void Draw(Vector2Int from, Vector2Int to) =>
        _strokes.Build(Element("road"), _strokes.Plan("road", from, to).Path);
}
