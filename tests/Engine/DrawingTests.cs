/*
 * Checks what the renderer would draw by reading its draw list, and checks the triangles of the
 * basic shapes. Frame advances the stage and then builds the list, so changes to objects must be
 * made before it. The list holds calls grouped into passes, and a call stands for as many things
 * as its Count says. The visibility tests look at the last pass only, through Count.
 */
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
        var crowd = new CrowdedBoard();

        Frame();
        var calls = Renderer.DrawList.Calls.Count;
        // At most 72 calls stand for the 12,000 things summed up below, so the things must share
        // calls.
        Assert.InRange(calls, 35, 2 * 35 + 2);
        Assert.Equal(
            12_000,
            Renderer.DrawList.Calls.Skip(Renderer.DrawList.Passes[^1].FirstCall).Sum(call => call.Count)
        );

        // A steady frame leaves no garbage behind.
        for (var i = 0; i < 5; i++)
            Frame();
        // The five frames before this let whatever is allocated only at first use be allocated
        // outside the measurement. The counter belongs to this thread and only grows, so a
        // collection in between cannot hide an allocation.
        var before = GC.GetAllocatedBytesForCurrentThread();
        for (var i = 0; i < 10; i++)
            Frame();
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);

        // Half of one owner's figures fade out: another kind of surface, so a few calls more.
        crowd.Owners[3].Blend = BlendMode.Fade;
        Frame();
        // At least one call more proves that fading figures are not drawn together with the opaque
        // ones.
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

        // The world's origin lies on the ground straight below the camera, which stands 1 above
        // it.
        var underCamera = Vector3.Transform(Vector3.Zero, sun.ToScreen);
        // A length of at most 1 keeps the coordinates between -1 and 1, inside the map. NaN, as a
        // map without any extent could give, sorts below 0 and fails as well.
        Assert.InRange(underCamera.Length(), 0, 1);
    }

    [Fact]
    public void WhatIsHiddenBehindOrOnOtherLayersIsNotDrawn()
    {
        var camera = new SceneObject("camera").Add<Camera>();
        var thing = CrowdedBoard.Thing(new Box());
        var before = CrowdedBoard.Put(thing, 0, null);
        var behind = CrowdedBoard.Put(thing, 0, null);
        var other = CrowdedBoard.Put(thing, 0, null);
        before.Position = new(0, 0, 5);
        behind.Position = new(0, 0, -5);
        other.Position = new(1, 0, 5);
        other.Layer = 7;

        // The camera stands at the origin and looks along +z, so z -5 is out of sight. At first it
        // also sees layer 7; the mask below takes "other" away and leaves one.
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
        // If "other" still followed its first parent it would vanish along with it, and the count
        // would be 1 instead of 2.
        before.Position = new(0, 0, -50);
        Assert.Equal(2, Count());
        cart.Position = new(0, 0, -50);
        Assert.Equal(1, Count());

        // Back in front of the camera, it would be counted if it were active. The one thing left
        // is "behind", which now stands in view.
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
        // Changing the original after the copy was made shows whether they share a colour;
        // changing the copy's queue tests the other direction.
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

    /// <summary>
    /// The step comes first, so the list is built from the state after the tick.
    /// </summary>
    private static void Frame()
    {
        Stage.Step(1 / 60f);
        Renderer.BuildDrawList();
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
                // The cross product points to the side from which the corners run in the order
                // that counts as outside, and its length is twice the triangle's area. Triangles
                // without area have no direction and are skipped.
                var face = Vector3.Cross(b - a, c - a);
                if (face.Length() < 1e-6f)
                    continue;
                // Compares with the way from the middle of the bounds to the triangle's centre.
                // This holds for bodies whose faces all look away from that middle, so a hollow
                // shape does not belong in the list.
                Assert.True(
                    Vector3.Dot(face, (a + b + c) / 3 - middle) > 0,
                    $"{shape.GetType().Name}, triangle {i / 3}"
                );
                // The stored normal lights the face while the order of corners decides which side
                // is seen, so the two must agree.
                Assert.True(
                    Vector3.Dot(face, mesh.Normals[mesh.Triangles[i]]) > 0,
                    $"{shape.GetType().Name}, normal of triangle {i / 3}"
                );
            }
        }
    }
}
