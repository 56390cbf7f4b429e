/*
 * Makes scene objects out of primitive shapes, so a picture needs no saved map. Thing gives a
 * named object a Model that holds the shapes; Build and House start from it and then set material
 * and place. Eye puts a camera on an object of its own.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Kiv;

/// <summary>A little ground of hex cells and a few coloured things on it.</summary>
internal static class SmallMap
{
    public static void Build(int halfWidth = 8, int halfDepth = 6)
    {
        var ground = Thing(
            "ground",
            new Prism
            {
                Height = 0.3f,
                Radius = 0.5f,
                Position = new(0, -0.3f, 0),
                Paint = new(Colour.White, new(1, 0.4f)),
            }
        );
        // The pattern cell is switched off and its clones are switched on, so no extra prism lies
        // at the origin on top of the clone for cell (0, 0).
        ground.Active = false;
        ground.Get<Model>()!.Materials = [new() { Colour = new(0.55f, 0.72f, 0.4f) }];
        // Both ends count: the defaults give 17 columns by 13 rows, which is 221 clones.
        for (var x = -halfWidth; x <= halfWidth; x++)
        {
            for (var y = -halfDepth; y <= halfDepth; y++)
                ground.Clone(HexCube.FromOffset(new(x, y)).ToPosition(), Quaternion.Identity).Active = true;
        }
    }

    public static SceneObject House(Vector3 at, Colour roof)
    {
        var house = Thing(
            "house",
            new Box { Size = new(0.6f, 0.4f, 0.5f), Paint = Paint.Of(new(0.93f, 0.87f, 0.74f)) },
            new Roof
            {
                Size = new(0.74f, 0.36f, 0.64f),
                Position = new(0, 0.4f, 0),
                Paint = Paint.Owner,
            }
        );
        house.Position = at;
        house.Get<Model>()!.Material = new() { Colour = roof };
        return house;
    }

    public static SceneObject Thing(string name, params List<Shape> shapes)
    {
        var thing = new SceneObject(name);
        thing.Add<Model>().Shapes = shapes;
        return thing;
    }

    public static Camera Eye(Vector3 at, float pitch, float yaw = 0)
    {
        var camera = new SceneObject("camera") { LocalPosition = at, LocalAngles = new(pitch, yaw, 0) }.Add<Camera>();
        camera.FieldOfView = 40;
        return camera;
    }
}
