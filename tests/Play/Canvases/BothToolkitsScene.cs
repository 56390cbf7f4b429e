namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Hexmarch.Engine.Documents;

/// <summary>
/// A map, a canvas with a live minimap over it and a document over both: every press belongs to one of the three.
/// </summary>
public class BothToolkitsScene : CanvasScene
{
    private static readonly List<string> Taken = [];

    private Element _bar = null!;
    private Element _card = null!;
    private SceneObject _frame = null!;

    /// <summary>The map takes what no interface keeps.</summary>
    private sealed class Map : Component
    {
        protected override void EachFrame()
        {
            if (Controls.Pressed(MouseButton.Left) && !Overlays.PointerOverUi(Controls.MousePosition))
                Taken.Add("map");
        }
    }

    private sealed class MapFrame : Component, IPointerDown
    {
        public void OnPointerDown(PointerInfo pointer) => Taken.Add("canvas");
    }

    protected override void Build()
    {
        base.Build();
        Taken.Clear();
        SmallMap.Build();
        SmallMap.House(new(0, 0, 0), new(0.85f, 0.2f, 0.15f));
        SmallMap.House(new(3, 0, 2), new(0.2f, 0.4f, 0.85f));
        SmallMap.Eye(new(0, 7, -8), 42);
        var above = SmallMap.Eye(new(0, 20, 0), 90);
        above.Target = new(300, 220);
        above.FieldOfView = 36;
        new SceneObject("map").Add<Map>();

        _frame = Box(Canvas.SceneObject, "frame", new(336, 256), new(-740, 360), Paper, 22).SceneObject;
        _frame.Add<MapFrame>();
        var picture = Node(_frame, "minimap", new(304, 224)).Add<RawImage>();
        picture.Texture = above.Target;
        picture.IsLive = true;

        var panel = new SceneObject("panel").Add<PanelSettings>();
        var document = new SceneObject("document").Add<Document>();
        document.Panel = panel;
        document.Template = DocumentTemplate.Read(
            "BothToolkitsScene.xml",
            """
            <Document>
              <Element name="bar" style="position: absolute; left: 300px; right: 300px; bottom: 0; height: 90px; border-radius: 28px 28px 0 0; background-color: #fffaf0; flex-direction: row; justify-content: center; align-items: center">
                <Button name="go" class="btn-action btn-confirm" text="结束回合" style="height: 60px" />
              </Element>
              <Element name="card" class="card" style="position: absolute; left: 200px; top: 90px; width: 220px; height: 120px"><Label text="盖在小地图上" /></Element>
            </Document>
            """
        );
        document.Root!.AddStyleSheet(Resources.Load<StyleSheet>("theme")!);
        document.Root.On<PointerDown>(_ => Taken.Add("document"));
        _bar = document.Root.Find("bar")!;
        _card = document.Root.Find("card")!;
    }

    [Fact]
    public void AWindowMayCloseAndOpenAgain()
    {
        Open(1280, 720);
        Vector2[] places = [Middle(_frame), new(_card.WorldRect.MidX, 719 - _card.WorldRect.MidY), new(640, 405)];
        var before = Screenshot("first");
        GameWindow.Close();
        Frame(1); // the game goes on, as on a room host
        Assert.True(GameWindow.Open("Hexmarch", 1280, 720));
        var after = Screenshot("again");
        Assert.All(places, place => Assert.True(Seen.IsLike(before.At(place), after.At(place))));
    }

    [Fact]
    public void EveryPressBelongsToExactlyOneOfThem()
    {
        Open(1280, 720);
        Screenshot("all");
        var belongs = new Dictionary<string, int>();
        for (var x = 40; x < 1280; x += 120)
        {
            for (var y = 30; y < 720; y += 110)
            {
                var point = new Vector2(x, y);
                var fromTop = new Vector2(x, 719 - y);
                var expected = "map";
                if (_bar.WorldRect.Contains(fromTop.X, fromTop.Y) || _card.WorldRect.Contains(fromTop.X, fromTop.Y))
                    expected = "document";
                else if (_frame.Get<RectNode>()!.Contains(point))
                    expected = "canvas";
                Assert.Equal(expected != "map", Overlays.PointerOverUi(point));
                Click(point);
                Assert.Equal([expected], Taken);
                Taken.Clear();
                belongs[expected] = belongs.GetValueOrDefault(expected) + 1;
            }
        }

        Assert.True(belongs.Count == 3 && belongs.Values.Min() > 1);
    }
}
