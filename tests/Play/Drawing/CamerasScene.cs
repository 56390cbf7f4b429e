namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>
/// One map seen by four cameras at once, each with its own layers: the main view, a minimap from above, a magnifier and
/// the portrait of a house that stands nowhere on the map. A fifth lays their pictures over the window.
/// </summary>
public class CamerasScene : TestScene
{
    private const int Signs = 6;
    private const int Portraits = 9;
    private static readonly Colour Red = new(0.85f, 0.2f, 0.15f);
    private static readonly Colour Blue = new(0.2f, 0.4f, 0.85f);
    private static readonly Colour Gold = new(0.95f, 0.75f, 0.2f);

    private Camera _main = null!;
    private Camera _map = null!;
    private SceneObject _portrait = null!;

    protected override void Build()
    {
        SmallMap.Build();
        SmallMap.House(Vector3.Zero, Gold);
        SmallMap.House(new(0, 0, 4), Red);
        SmallMap.House(new(4, 0, 0), Blue);
        SmallMap
            .Thing(
                "sign",
                new Prism
                {
                    Sides = 4,
                    Radius = 0.9f,
                    Height = 0.1f,
                    Position = new(0, 1.2f, 0),
                    Paint = Paint.Of(new(1, 0, 1)),
                }
            )
            .Layer = Signs;
        _portrait = SmallMap.House(new(0, 0, 500), Red);
        _portrait.Layer = Portraits;

        _main = SmallMap.Eye(new(0, 7, -8), 42);
        _main.Sees = ~Layers.Mask(Signs, Portraits, Layers.Interface);
        _map = Into(new(220, 160), new(0, 20, 0), 90, Layers.Mask(Layers.World, Signs));
        _map.FieldOfView = 32;
        var magnifier = Into(new(200, 200), new(0, 7, -8), 41, Layers.Mask(Layers.World));
        magnifier.FieldOfView = 8;
        var portrait = Into(new(200, 200), new(0, 1.2f, 498), 25, Layers.Mask(Portraits));
        portrait.Backdrop = Backdrop.Colour;
        portrait.Background = Colour.Clear;

        var window = SmallMap.Eye(new(0, 0, -900), 0);
        window.IsOrthographic = true;
        window.HalfHeight = 360;
        window.Backdrop = Backdrop.Nothing;
        window.Depth = 10;
        window.Sees = Layers.Mask(Layers.Interface);
        Show(_map, new(-510, 260));
        Show(magnifier, new(-520, -240));
        Show(portrait, new(520, -240));
    }

    private static Camera Into(Vector2Int size, Vector3 at, float pitch, uint sees)
    {
        var camera = SmallMap.Eye(at, pitch);
        camera.Target = new(size.X, size.Y);
        camera.Sees = sees;
        return camera;
    }

    private static void Show(Camera camera, Vector2 at)
    {
        var frame = new SceneObject("picture") { LocalPosition = new(at, -800), Layer = Layers.Interface };
        frame.LocalScale = new(camera.Target!.Width, camera.Target.Height, 1);
        frame.Add<SpriteRenderer>().Sprite = camera.Target;
    }

    protected override void Frame(float seconds)
    {
        if (_portrait.Exists())
            _portrait.LocalAngles = new(0, Stage.Clock.Time * 40, 0);
        base.Frame(seconds);
    }

    [Fact]
    public void EachSeesItsLayersAndTheMapTheRightWayRound()
    {
        Open();
        var seen = Screenshot("all");

        var middle = _main.ToScreen(new(0, 0.6f, 0));
        var behind = _main.ToScreen(new(0, 0.6f, 4));
        var beside = _main.ToScreen(new(4, 0.6f, 0));
        Assert.True(behind.Y > middle.Y && behind.Z > middle.Z && beside.X > middle.X);
        Assert.True(Seen.IsOfHue(seen.At(behind.AsVector2()), Red));
        Assert.True(Seen.IsOfHue(seen.At(beside.AsVector2()), Blue));

        // The minimap's middle is 130, 620 from the bottom left; on it the sign hides the golden house.
        Vector2 OnMap(Vector3 place) => new Vector2(20, 540) + _map.ToScreen(place).AsVector2();
        Assert.True(Seen.IsOfHue(seen.At(OnMap(new(0, 0.6f, 4))), Red));
        Assert.True(Seen.IsOfHue(seen.At(OnMap(new(4, 0.6f, 0))), Blue));
        Assert.True(Seen.IsOfHue(seen.At(OnMap(Vector3.Zero)), new(1, 0, 1)));

        // Copied, blurred and saved as a file it still looks like that.
        var copy = new CameraPicture(220, 160);
        copy.Copy(_map.Target!);
        var blur = new Material { Shader = "blur" };
        blur.SetNumber("_Size", 1);
        var soft = new CameraPicture(220, 160);
        soft.Copy(copy, blur);
        var file = new Seen(Picture.Read(soft.Read().ToPng())!);
        Assert.True(Seen.IsOfHue(file.At(OnMap(new(0, 0.6f, 4)) - new Vector2(20, 540)), Red));
    }
}
