namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Rendering;

/// <summary>The draw list, checked without a GPU.</summary>
public class DrawingTests : StageTest
{
    [Fact]
    public void CallsGrowWithKindsOfThingsAndNotWithTheirNumber()
    {
        new SceneObject("camera") { LocalPosition = new(0, 150, 0), LocalAngles = new(90, 0, 0) }
            .Add<Camera>()
            .Far = 1000;
        // 30 kinds of ground, 5 kinds of figures in eight colours, a banner in each colour's own blend mode.
        var ground = Enumerable.Range(3, 30).Select(sides => Thing(new Prism { Sides = sides })).ToList();
        var figures = Enumerable.Range(0, 5).Select(i => Thing(new Box { Size = new(0.1f, 0.1f + i, 0.1f) })).ToList();
        var owners = Enumerable.Range(0, 8).Select(i => new Material { Colour = new(i / 8f, 0, 0) }).ToList();
        for (var i = 0; i < 10_000; i++)
            Put(ground[i % 30], i, owners[0]);
        for (var i = 0; i < 2_000; i++)
            Put(figures[i % 5], i, owners[i / 5 % 8]);

        Frame();
        var calls = Renderer.DrawList.Calls.Count;
        Assert.InRange(calls, 35, 2 * 35 + 2);
        Assert.Equal(
            12_000,
            Renderer.DrawList.Calls.Skip(Renderer.DrawList.Passes[^1].FirstCall).Sum(call => call.Count)
        );

        // A steady frame leaves no garbage behind.
        for (var i = 0; i < 5; i++)
            Frame();
        var before = GC.GetAllocatedBytesForCurrentThread();
        for (var i = 0; i < 10; i++)
            Frame();
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);

        // Half of one owner's figures fade out: another kind of surface, so a few calls more.
        owners[3].Blend = BlendMode.Fade;
        Frame();
        Assert.InRange(Renderer.DrawList.Calls.Count, calls + 1, calls + 5);
    }

    [Fact]
    public void ACameraCloseToTheGroundHasAShadowMap()
    {
        var camera = new SceneObject("camera")
        {
            LocalPosition = new(0, 1, 0),
            LocalAngles = new(60, 0, 0),
        }.Add<Camera>();

        var sun = new ShadowView(new(0.6f, -0.8f, 0), camera);

        var underCamera = Vector3.Transform(Vector3.Zero, sun.ToScreen);
        Assert.InRange(underCamera.Length(), 0, 1);
    }

    [Fact]
    public void WhatIsHiddenBehindOrOnOtherLayersIsNotDrawn()
    {
        var camera = new SceneObject("camera").Add<Camera>();
        var thing = Thing(new Box());
        var before = Put(thing, 0, null);
        var behind = Put(thing, 0, null);
        var other = Put(thing, 0, null);
        before.Position = new(0, 0, 5);
        behind.Position = new(0, 0, -5);
        other.Position = new(1, 0, 5);
        other.Layer = 7;

        Assert.Equal(2, Count());
        camera.Sees = Layers.Mask(Layers.World);
        Assert.Equal(1, Count());
        behind.Position = new(-1, 0, 5);
        Assert.Equal(2, Count());
        other.Layer = Layers.World;
        Assert.Equal(3, Count());

        // A thing follows its present parent, and no longer its former one.
        var cart = new SceneObject("cart");
        other.SetParent(before, keepWorld: true);
        Assert.Equal(3, Count());
        other.SetParent(cart, keepWorld: true);
        Assert.Equal(3, Count());
        before.Position = new(0, 0, -50);
        Assert.Equal(2, Count());
        cart.Position = new(0, 0, -50);
        Assert.Equal(1, Count());

        before.Position = new(0, 0, 5);
        before.Active = false;
        Assert.Equal(1, Count());
        behind.DestroyNow();
        Assert.Equal(0, Count());
    }

    [Fact]
    public void AColourOfItsOwnStaysWithItsObjectAfterItWasCloned()
    {
        var marker = new SceneObject("marker").Add<SpriteRenderer>();
        marker.Colour = new(1, 0, 0);
        var copy = marker.SceneObject.Clone().Get<SpriteRenderer>()!;
        marker.Colour = new(0, 1, 0);
        copy.Material.Queue = 1;
        Assert.Equal(
            (new Colour(0, 1, 0), new Colour(1, 0, 0), -1),
            (marker.Colour, copy.Colour, marker.Material.Queue)
        );
    }

    private static int Count()
    {
        Frame();
        return Renderer.DrawList.Calls.Skip(Renderer.DrawList.Passes[^1].FirstCall).Sum(call => call.Count);
    }

    private static void Frame()
    {
        Stage.Step(1 / 60f);
        Renderer.BuildDrawList();
    }

    private static SceneObject Thing(Shape shape)
    {
        var thing = new SceneObject("thing") { Active = false };
        thing.Add<Model>().Shapes = [shape];
        return thing;
    }

    private static SceneObject Put(SceneObject thing, int i, Material? owner)
    {
        var copy = thing.Clone(new Vector3(i % 100 - 50, 0, i / 100 - 50), Quaternion.Identity);
        copy.Get<Model>()!.Materials = [owner];
        copy.Active = true;
        return copy;
    }

    /// <summary>Bodies are closed and seen from outside: every face looks away from the middle.</summary>
    [Fact]
    public void EveryFaceOfAShapeLooksOutwards()
    {
        Shape[] shapes =
        [
            new Box { Top = new(0.5f, 0.5f) },
            new Prism(),
            new Prism { Top = 0.2f },
            new Cylinder(),
            new Cone(),
            new Ball(),
            new Ball { IsRound = true },
            new Roof(),
            new Roof { Ridge = 0.4f },
            new Outline { Points = [new(-1, -1), new(-1, 1), new(1, 1), new(1, -1)] },
        ];
        foreach (var shape in shapes)
        {
            var mesh = Model.Bake([shape]);
            var middle = mesh.Bounds.Centre;
            for (var i = 0; i < mesh.Triangles.Count; i += 3)
            {
                var a = mesh.Positions[mesh.Triangles[i]];
                var b = mesh.Positions[mesh.Triangles[i + 1]];
                var c = mesh.Positions[mesh.Triangles[i + 2]];
                var face = Vector3.Cross(b - a, c - a);
                if (face.Length() < 1e-6f)
                    continue;
                Assert.True(
                    Vector3.Dot(face, (a + b + c) / 3 - middle) > 0,
                    $"{shape.GetType().Name}, triangle {i / 3}"
                );
                Assert.True(
                    Vector3.Dot(face, mesh.Normals[mesh.Triangles[i]]) > 0,
                    $"{shape.GetType().Name}, normal of triangle {i / 3}"
                );
            }
        }
    }
}
