namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Kiv;

/// <summary>The territory overlay and the heat map, 24 by 16 cells each, side by side.</summary>
public class OverlayScene : TestScene
{
    private const int Columns = 24;
    private const int Rows = 16;

    private Forcemap _force = null!;
    private Heatmap _heat = null!;

    protected override void Build()
    {
        Resources.AddFolder(Machine.ContentFolder);
        SmallMap.Build(14, 6);
        var left = Sheet(-6);
        var right = Sheet(6);
        _force = left.SceneObject.Add<Forcemap>();
        _heat = right.SceneObject.Add<Heatmap>();
        _force.meshRenderer = left;
        _heat.meshRenderer = right;
        _force.SetData(
            Cells(
                (x, y) =>
                    (x, y) switch
                    {
                        (< 8, _) => 1,
                        (_, > 8) => 2,
                        (> 18, _) => 3,
                        _ => 0,
                    }
            )
        );
        _heat.SetData(Cells((x, y) => Math.Max(0, 100 - 12 * (int)Vector2.Distance(new(x, y), new(15, 9)))));
        SmallMap.Eye(new(0, 17, -7), 68).IsMain = true;
    }

    private static byte[][] Cells(Func<int, int, int> value) =>
        [
            .. Enumerable
                .Range(0, Columns)
                .Select(x => Enumerable.Range(0, Rows).Select(y => (byte)value(x, y)).ToArray()),
        ];

    private static SpriteRenderer Sheet(float x) =>
        new SceneObject("sheet")
        {
            LocalPosition = new(x, 0.1f, 0),
            LocalAngles = new(90, 0, 0),
            LocalScale = new(11, 7.4f, 1),
        }.Add<SpriteRenderer>();

    [Fact]
    public void TheFrontRunsWhereTheSidesMeetAndTheHeatIsWhereItWasPut()
    {
        Open(1200, 700);
        Assert.NotEqual(Forcemap.Status.None, _force.status);
        RunUntil(
            () => _force.status == Forcemap.Status.None && _heat.status == Heatmap.Status.None,
            "the pictures are finished",
            1
        );
        Assert.False(_heat.NeedRefresh());
        var seen = Screenshot("maps");
        var camera = Camera.Main!;

        Assert.True(On(-9.5f, 0) is var red && red.R > red.B + 0.2f, $"the first side is {red}");
        Assert.True(On(-4, 2.5f) is var blue && blue.B > blue.R + 0.2f, $"the second side is {blue}");
        Assert.True(On(7.1f, 0.5f) is var hot && hot.R > hot.B + 0.3f, $"the hot cell is {hot}");

        Colour On(float x, float z)
        {
            var point = camera.ToScreen(new(x, 0.1f, z));
            return seen.At(new(point.X, point.Y));
        }
    }
}
