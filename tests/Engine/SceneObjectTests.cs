/*
 * Pins down how scene objects live: the order of their hooks, changes to a child list during a
 * walk, what is left of a destroyed object, and how exactly angles read back. The first three
 * tests write to the shared list Seen, through Teller components or directly. Told returns that
 * list and empties it, so an assertion covers what happened since the previous one.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;

public class SceneObjectTests : StageTest
{
    [Fact]
    public void HooksFollowWhatIsShownAndAnErrorStopsNobody()
    {
        using var log = new LogCapture();
        var root = new SceneObject("root") { Active = false };
        // This Teller records its call and then throws, so "root created" still appears below
        // although the hook fails.
        root.Add<Teller>().fails = "created";
        var child = new SceneObject("child", root);
        var teller = child.Add<Teller>();
        Step();
        // The inactive root holds back the hooks of its active child too, even over a whole step.
        Assert.Empty(Told());

        root.Active = true;
        // Activation runs the hooks at once, without a step, and parent before child. The failed
        // "created" keeps neither "root shown" nor the child from following.
        Assert.Equal(["root created", "root shown", "child created", "child shown"], Told());
        Assert.Contains("Teller of \"root\" failed", log.Texts.Single());
        Step();
        // A step works in phases: both objects are started before either gets its frame call, and
        // the late calls come last.
        Assert.Equal(["root started", "child started", "root frame", "child frame", "root late", "child late"], Told());

        // Switching the component off and on gives one hidden and one shown, and the next step
        // does not start it again. Moving the active child to the top adds no call and saves it
        // from the root's end.
        teller.IsEnabled = false;
        teller.IsEnabled = true;
        child.SetParent(null);
        Assert.Equal(["child hidden", "child shown"], Told());

        root.Destroy();
        // IsGone holds right after Destroy, while the destroyed hook comes after the late calls of
        // the next step.
        Assert.True(root.IsGone && !child.IsGone);
        Step();
        Assert.Equal(["root hidden", "child frame", "child late", "root destroyed"], Told());
        child.Remove(teller);
        Assert.Equal(["child hidden", "child destroyed"], Told());
        Assert.Null(child.Get<Teller>());
        Errors.Expect("InvalidOperationException: oh");
    }

    [Fact]
    public void ChildrenMayComeAndGoWhileTheyAreWalked()
    {
        var parent = new SceneObject("parent");
        for (var i = 0; i < 6; i++)
            _ = new SceneObject($"{i}", parent);
        // Child 2 destroys the last child, 5, before the walk gets there, so 5 is not seen.
        // Children 1 and 3 drop out during their own turn, and the walk still goes on to 4.
        foreach (var child in parent.Children)
        {
            Seen.Add(child.Name);
            if (child.Name == "1")
                child.Destroy();
            if (child.Name == "2")
                parent.Children[^1].DestroyNow();
            if (child.Name == "3")
                child.SetParent(null);
        }
        Assert.Equal(["0", "1", "2", "3", "4"], Told());
        Assert.Equal(["0", "2", "4"], parent.Children.Select(child => child.Name));
        // Clones join the list that is being walked. If the walk reached them too, it would not
        // end.
        foreach (var child in parent.Children)
            child.Clone(parent);
        Assert.Equal(["0", "2", "4", "0", "2", "4"], parent.Children.Select(child => child.Name));
        foreach (var child in parent.Children)
        {
            Seen.Add(child.Name);
            if (child.Name == "4")
            {
                // Destroy has to take a child out of the list at once, or this loop would not end.
                // At the first "4" two earlier siblings go, yet the three clones behind it are
                // still visited once.
                while (parent.Children[0] != child)
                    parent.Children[0].Destroy();
            }
        }
        Assert.Equal(["0", "2", "4", "0", "2", "4"], Told());

        var signal = new Signal();
        signal.Add(Once);
        signal.Add(() => Seen.Add("always"));
        signal.Raise();
        signal.Raise();
        Assert.Equal(["once", "always", "always"], Told());

        void Once()
        {
            Seen.Add("once");
            // The handler removes itself while the signal is being raised, and the handler after
            // it must still be called.
            signal.Remove(Once);
        }
    }

    [Fact]
    public void WhatIsGoneStaysWhereItWasAndTakesNewChildrenAlong()
    {
        var tower = new SceneObject("tower") { LocalPosition = new(5, 0, 0) };
        var target = new SceneObject("target", tower) { LocalPosition = new(1, 0, 0) };
        target.DestroyNow();
        Assert.Equal(6, target.Position.X); // a shot on its way still knows where to go
        var late = new SceneObject("late");
        late.Add<Teller>();
        late.SetParent(target);
        Step();
        Assert.Equal(["late created", "late shown", "late hidden", "late destroyed"], Told());
    }

    [Fact]
    public void AYawReadsBackExactlyWhereverTheObjectHangs()
    {
        // Under these parents a local yaw is the world yaw less 37.4, so reading it back involves
        // rounding errors. The comparisons below are exact and rely on EulerAngles.Round to remove
        // them.
        var parent = new SceneObject("parent") { LocalAngles = new(0, 37.3f, 0), LocalPosition = new(3, 0, 1) };
        var middle = new SceneObject("middle", parent) { LocalAngles = new(0, 0.1f, 0) };
        var thing = new SceneObject("thing");
        for (var yaw = -360f; yaw < 360; yaw += 0.7f)
        {
            thing.SetParent(middle);
            thing.Angles = new(0, yaw, 0);
            var read = EulerAngles.Round(yaw);
            Assert.Equal(read, thing.Angles.Y);
            thing.SetParent(null, keepWorld: true);
            Assert.Equal(read, thing.LocalAngles.Y);
        }

        thing.Rotation = EulerAngles.ToRotation(new(0, -60, 0));
        Assert.Equal(new(0, 300, 0), thing.Angles);
        Assert.True(
            Vector3.Distance(new(1, 0, 0), Vector3.Transform(Vector3.UnitZ, EulerAngles.ToRotation(new(0, 90, 0))))
                < 1e-6f
        );
        // At 90 and 270 the first angle points straight up or down, where the other two turn about
        // the same axis. These cases have 0 as their third angle, so that one answer is expected.
        foreach (
            var angles in new Vector3[]
            {
                new(10, 20, 30),
                new(80, 350, 200),
                new(300, 100, 10),
                new(90, 40, 0),
                new(270, 40, 0),
            }
        )
        {
            Assert.Equal(angles, EulerAngles.Of(EulerAngles.ToRotation(angles)));
        }
    }
}
