namespace Hexmarch.Tests;

using System.Numerics;
using Kiv;

/// <summary>One small map seen by four cameras, each with its own layers.</summary>
public class CamerasScene : TestScene
{
    protected override void Build()
    {
        var tile = new SceneObject("tile") { Active = false };
        tile.Add<Model>().Shapes.Add(new Prism { Radius = 0.5f, Height = 0.2f, Position = new(0, -0.2f, 0), Paint = Paint.Of(new(0.5f, 0.7f, 0.35f)) });
        for (var x = -8; x <= 8; x++)
        for (var y = -6; y <= 6; y++)
        {
            var copy = tile.Clone(HexCube.FromOffset(new(x, y)).ToPosition(), Quaternion.Identity);
            copy.Active = true;
        }
        var house = new SceneObject("house");
        var model = house.Add<Model>();
        model.Shapes = [
            new Box { Size = new(0.6f, 0.4f, 0.5f), Paint = Paint.Of(new(0.9f, 0.85f, 0.7f)) },
            new Roof { Size = new(0.7f, 0.35f, 0.62f), Position = new(0, 0.4f, 0), Paint = Paint.Owner },
        ];
        model.Material = new() { Colour = new(0.8f, 0.25f, 0.2f) };
        var eye = new SceneObject("camera") { LocalPosition = new(0, 6, -7), LocalAngles = new(42, 0, 0) };
        eye.Add<Camera>().FieldOfView = 40;
    }

    [Fact]
    public void X()
    {
        Open();
        Screenshot("main");
    }
}
