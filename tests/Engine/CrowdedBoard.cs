/*
 * Builds a large scene from a few inactive patterns, each of which is cloned many times. The
 * constructor makes the patterns with Thing, and Put copies one to its square, gives it a material
 * and switches it on. Pieces that share an owner share the same Material object.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>
/// A board from above: 10,000 pieces of ground in 30 kinds, and 2,000 figures in 5 kinds and eight owners' colours.
/// </summary>
public sealed class CrowdedBoard
{
    public CrowdedBoard()
    {
        new SceneObject("camera") { LocalPosition = new(0, 150, 0), LocalAngles = new(90, 0, 0) }
            .Add<Camera>()
            .Far = 1000;
        var ground = Enumerable.Range(3, 30).Select(sides => Thing(new Prism { Sides = sides })).ToList();
        var figures = Enumerable.Range(0, 5).Select(i => Thing(new Box { Size = new(0.1f, 0.1f + i, 0.1f) })).ToList();
        for (var i = 0; i < 10_000; i++)
            Put(ground[i % 30], i, Owners[0]);
        // The kind changes with every figure and the owner after every five, so 40 figures in a
        // row show each pair once, and 2,000 show it 50 times.
        for (var i = 0; i < 2_000; i++)
            Figures.Add(Put(figures[i % 5], i, Owners[i / 5 % 8]));
    }

    public List<Material> Owners { get; } =
    [.. Enumerable.Range(0, 8).Select(i => new Material { Colour = new(i / 8f, 0, 0) })];

    public List<SceneObject> Figures { get; } = [];

    public static SceneObject Thing(Shape shape)
    {
        var thing = new SceneObject("thing") { Active = false };
        thing.Add<Model>().Shapes = [shape];
        return thing;
    }

    /// <summary>
    /// Fills rows of 100 around the middle: i = 1234 stands at x = 34 - 50 = -16 and z = 12 - 50 =
    /// -38. The copy is switched on last, when its material is set.
    /// </summary>
    public static SceneObject Put(SceneObject thing, int i, Material? owner)
    {
        var copy = thing.Clone(new Vector3(i % 100 - 50, 0, i / 100 - 50), Quaternion.Identity);
        copy.Get<Model>()!.Materials = [owner];
        copy.Active = true;
        return copy;
    }
}
