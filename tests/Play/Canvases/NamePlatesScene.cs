namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>
/// 300 troops that march in circles, each with a plate over its head: a name, a number, stars and a ring that fills.
/// </summary>
public class NamePlatesScene : CanvasScene
{
    private const int Count = 300;
    private static readonly Colour[] Sides =
    [
        new(0.36f, 0.62f, 0.86f),
        new(0.91f, 0.45f, 0.36f),
        new(0.42f, 0.72f, 0.39f),
        new(0.95f, 0.66f, 0.2f),
    ];

    private readonly List<(SceneObject Troop, Plate Plate)> _marching = [];
    private float _marched;
    private bool _halts;

    protected override void Build()
    {
        base.Build();
        _marching.Clear();
        _halts = false;
        new SceneObject("developer").Add<Developer>().scene = this;
        SmallMap.Build(16, 12);
        SmallMap.Eye(new(0, 15, -15), 45);
        var troop = SmallMap.Thing(
            "troop",
            new Prism
            {
                Sides = 8,
                Radius = 0.16f,
                Height = 0.45f,
                Paint = Paint.Owner,
            }
        );
        troop.Active = false;
        for (var i = 0; i < Count; i++)
        {
            var copy = troop.Clone();
            copy.Get<Model>()!.Material = new() { Colour = Sides[i % 4] };
            copy.Active = true;
            _marching.Add((copy, new(Canvas.SceneObject, i)));
        }
    }

    /// <summary>A plain box to stop the march, as developers have them.</summary>
    private sealed class Developer : Component
    {
        internal NamePlatesScene? scene;

        protected override void EachFrame()
        {
            DebugPanel.Area(10, 10, 200, 100);
            DebugPanel.Label($"{Count} troops");
            DebugPanel.Box($"{scene!._marched:0.0} s");
            if (DebugPanel.Button(scene._halts ? "march" : "halt"))
                scene._halts = !scene._halts;
        }
    }

    /// <summary>What stands over one troop.</summary>
    private sealed class Plate
    {
        private readonly Image _ring;

        public readonly SceneObject Root;
        public readonly Text Number;

        public Plate(SceneObject canvas, int index)
        {
            Root = Node(canvas, $"plate{index}", new(150, 46));
            Root.Layer = Layers.World;
            var body = Box(Root, "body", new(150, 46), default, new(0.17f, 0.13f, 0.1f, 0.72f), 23);
            body.TakesPointer = TakesPointer.Never;
            Box(Root, "side", new(38, 38), new(-52, 0), Sides[index % 4], 19).TakesPointer = TakesPointer.Never;
            _ring = Box(Root, "ring", new(38, 38), new(-52, 0), Colour.Clear, 19);
            _ring.Border = 5;
            _ring.BorderColour = Colour.White;
            _ring.Fill = FillWay.Clockwise;
            Number = Label(Root, $"{index % 90 + 9}", new(60, 30), new(-52, 0), 18, Colour.White);
            Number.Bold = true;
            Label(Root, $"部队 {index + 1}", new(100, 26), new(20, 9), 18, Colour.White).Bold = true;
            Label(Root, new string('★', index % 3 + 1), new(100, 18), new(20, -11), 14, new(1, 0.82f, 0.35f));
        }

        public float Filled
        {
            set => _ring.FillAmount = value;
        }
    }

    protected override void Frame(float seconds)
    {
        if (!_halts)
            _marched += seconds;
        var time = _marched;
        for (var i = 0; i < _marching.Count; i++)
        {
            var (troop, plate) = _marching[i];
            // Spread like the seeds of a sunflower, the outer ones slower.
            var radius = 0.75f * MathF.Sqrt(i + 1);
            var turn = i * 2.39996f + time * 0.5f / MathF.Sqrt(i + 4);
            troop.Position = new(MathF.Cos(turn) * radius * 1.2f, 0, MathF.Sin(turn) * radius);
            var seen = Camera.Main!.ToScreen(troop.Position + new Vector3(0, 0.75f, 0));
            plate.Root.Position = new(seen.X, seen.Y, 0);
            if (i % 10 == 0)
                plate.Filled = time / 3 % 1; // most of them are at rest inside
            else
                plate.Filled = i % 10 / 10f;
        }
        base.Frame(seconds);
    }

    [Theory]
    [InlineData(1920, 1080)]
    [InlineData(1280, 720)]
    [InlineData(900, 1400)]
    public void EveryPlateStandsOverItsTroopAtEveryWindowSize(int width, int height)
    {
        Open(width, height);
        Run(0.5f);
        var seen = Screenshot($"{width}");
        foreach (var (troop, plate) in _marching)
        {
            var above = Camera.Main!.ToScreen(troop.Position + new Vector3(0, 0.75f, 0));
            Assert.True(Vector2.Distance(new(above.X, above.Y), Middle(plate.Root)) < 0.1f);
        }
        // The last plate is drawn on top of all others.
        var last = _marching[^1].Plate.Root.Get<RectNode>()!;
        if (last.WorldPoint(default).X > 0)
            Assert.True(seen.Share(Sides[(Count - 1) % 4], last.WorldPoint(new(0.153f, 0.24f)), reach: 0) > 0);
        Assert.False(Overlays.PointerOverUi(Middle(_marching[^1].Plate.Root))); // plates do not block the map

        Click(new(100, height - 85)); // the developer's button
        var halted = Middle(_marching[0].Plate.Root);
        Run(0.2f);
        Assert.Equal(halted, Middle(_marching[0].Plate.Root));
    }
}
