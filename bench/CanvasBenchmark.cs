/*
 * Times updating and painting a canvas of 300 moving name plates onto a screen that discards what
 * is drawn. SetUp builds each plate from five child nodes and runs 60 frames, which keeps the cost
 * of the first ones out of the figures. Both benchmarks go through AllMove; the second changes one
 * text first.
 */
using System.Numerics;
using BenchmarkDotNet.Attributes;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using SkiaSharp;

/// <summary>
/// What does a frame cost the processor while 300 name plates move with their troops, and when a number changes on one?
/// </summary>
[MemoryDiagnoser]
public class CanvasBenchmark
{
    private const int Plates = 300;

    private readonly SceneObject[] _plates = new SceneObject[Plates];
    private readonly SKCanvas _screen = new SKNoDrawCanvas(1920, 1080);
    /// <summary>
    /// Paint gets real surfaces in memory from this, although _screen itself draws nothing.
    /// </summary>
    private readonly Func<SKSizeI, SKSurface> _makeSurface = size =>
        SKSurface.Create(new SKImageInfo(size.Width, size.Height));
    private Canvas _canvas = null!;
    private Text _number = null!;
    private int _frame;

    [GlobalSetup]
    public void SetUp()
    {
        Stage.Begin();
        var root = new SceneObject("canvas");
        root.Add<CanvasScaler>();
        _canvas = root.Add<Canvas>();
        for (var i = 0; i < Plates; i++)
        {
            var plate = _plates[i] = Node(root, new(150, 46), default);
            Node(plate, new(150, 46), default).Add<Image>().Radius = 23;
            var ring = Node(plate, new(38, 38), new(-52, 0)).Add<Image>();
            ring.Border = 5;
            ring.Fill = FillWay.Clockwise;
            ring.FillAmount = 0.4f;
            Node(plate, new(60, 30), new(-52, 0)).Add<Text>().Content = $"{i}";
            Node(plate, new(100, 26), new(20, 9)).Add<Text>().Content = $"部队 {i}";
            Node(plate, new(100, 18), new(20, -11)).Add<Text>().Content = "★★☆";
        }
        // Child 2 is the number, after the background and the ring, so a node added before it in
        // the loop would break this lookup.
        _number = _plates[7].Children[2].Get<Text>()!;
        for (var i = 0; i < 60; i++)
            AllMove();
    }

    private static SceneObject Node(SceneObject parent, Vector2 size, Vector2 at)
    {
        var one = new SceneObject("", parent);
        var rect = one.Add<RectNode>();
        rect.SizeDelta = size;
        rect.AnchoredPosition = at;
        return one;
    }

    [Benchmark(Baseline = true)]
    public void AllMove()
    {
        _frame++;
        // Sets 20 plates to a row and lets them drift by up to 49 and 29. In frame 60 plate 25
        // stands at 100 + 425 + 10 = 535 and 60 + 65 + 0 = 125.
        for (var i = 0; i < Plates; i++)
            _plates[i].Position = new(100 + i % 20 * 85 + _frame % 50, 60 + i / 20 * 65 + _frame % 30, 0);
        _canvas.Update();
        _canvas.Paint(_screen, _makeSurface);
    }

    [Benchmark]
    public void AllMoveAndOneNumberChanges()
    {
        // AllMove raises _frame by one, so the parity flips and successive calls set different
        // texts.
        _number.Content = _frame % 2 == 0 ? "12" : "13";
        AllMove();
    }
}
