/*
 * Checks that pooled elements, logics and scene objects are given back and reused without carrying
 * over parts of their former life. Making an element takes a slot index and an entity; Recovery
 * gives them back, and the scene object is hidden on a later frame. The tests make and recover
 * objects, let frames run, and then look at which object and index come next.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Entities;
using Kiv;

public class ElementTests : SceneTest
{
    [Fact]
    public void RecoveredElementsAreReusedOldestFirstWithANewEntity()
    {
        // The five take the slots 0 to 4.
        var fighters = Enumerable.Range(0, 5).Select(_ => MakeFighter()).ToArray();
        var formerEntity = fighters[3].entity;
        fighters[3].Recovery();
        fighters[1].Recovery();
        Assert.False(fighters[3].IsExist());
        // Recovery ends the element at once, but its object stays visible until the next frame.
        Assert.True(fighters[3].SceneObject.IsShown);
        Run(FrameTime);
        Assert.False(fighters[3].SceneObject.IsShown);
        Assert.Null(ElementService.single.Get(formerEntity));

        Fighter[] next = [MakeFighter(new(1, 2, 3)), MakeFighter(), MakeFighter()];
        // Slot 3 was freed before slot 1, so it is reused first. The third fighter finds no free
        // slot and gets 5.
        Assert.Equal([3, 1, 5], next.Select(fighter => fighter.GetIndex()));
        Assert.Equal([fighters[3], fighters[1]], next[..2]);
        Assert.NotEqual(formerEntity, next[0].entity);
        Assert.Equal(new(1, 2, 3), next[0].GetPosition());
        Assert.Same(next[0], ElementService.single.Get(next[0].entity));
    }

    [Fact]
    public void ASecondRecoveryDoesNotEndTheNextLifeOfTheObject()
    {
        var fighter = MakeFighter();
        // The object now outlives Recovery for a while: it is still shown at 0.5 seconds.
        fighter.delayDestroy = true;
        fighter.Recovery();
        Run(0.5f);
        fighter.Recovery();
        Assert.True(fighter.SceneObject.IsShown);
        Run(0.6f);
        // By now 1.1 seconds have passed since the first Recovery. This is one more release of the
        // same object, on top of the two calls of Recovery.
        ObjectService.single.DestroyObj(fighter.SceneObject);

        Assert.Same(fighter, MakeFighter());
        // Had the object entered the pool twice, this call would return it again.
        Assert.NotSame(fighter, MakeFighter());
        // Long enough for a timer left over from the second Recovery to fire and hide the object,
        // which is in use again.
        Run(2);
        Assert.True(fighter.SceneObject.IsShown);
    }

    [Fact]
    public void AnElementWithoutATemplateIsLoggedAndTakesNoSlot()
    {
        Assert.Null(ElementService.single.MakeElement<Fighter>("Item", "madeUp", default, Quaternion.Identity));
        Assert.Contains(Log.Texts, line => line.Contains("no template \"Elements/Item/madeUp\""));
        // Index 0 shows that the failed attempt used up no slot.
        Assert.Equal(0, MakeFighter().GetIndex());
    }

    [Fact]
    public void AnEndedSceneLeavesNoEntitiesSlotsOrDeadObjectsForTheNext()
    {
        MakeFighter();
        MakeFighter().Recovery();
        Run(FrameTime);
        EndScene();
        Assert.Equal(0, World.Count);
        Fighter[] next = [MakeFighter(), MakeFighter()];
        Assert.All(next, fighter => Assert.True(fighter.SceneObject.IsShown));
        // Sorted first, because only the set of slots matters: both start again from 0.
        Assert.Equal([0, 1], next.Select(fighter => fighter.GetIndex()).Order());
    }

    [Fact]
    public void ATemporaryLogicDoesNotFreeTheSlotOfAnother()
    {
        var registered = AiLogicService.single.MakeLogic<BaseLogic>("test")!;
        // The temporary logic is recovered while the registered one holds slot 0. If that freed
        // slot 0, the next line would get 0 instead of 1.
        AiLogicService.single.MakeLogicTmp<BaseLogic>("test")!.Recovery();
        Assert.Equal(1, AiLogicService.single.MakeLogic<BaseLogic>("test")!.GetIndex());
        registered.Recovery();
        Assert.Equal(0, AiLogicService.single.MakeLogic<BaseLogic>("test")!.GetIndex());
    }

    [Fact]
    public void APooledObjectComesBackWithThePlacementOfItsTemplate()
    {
        var cover = CoverService.single.MakeCover("testRug", new(4, 0, 2), angle: 90, size: 2)!;
        // An angle of 90 turns the forward direction from Z to X.
        AssertNear(Vector3.UnitX, cover.Forward);
        Assert.Equal(new(2), cover.Scale);
        CoverService.single.DestroyCover(cover);

        var container = new SceneObject("container");
        // The name differs in the case of its first letter and still finds the same pool.
        Assert.Same(cover, ObjectService.single.SetContainer(container).MakeCover("TestRug"));
        Assert.Same(container, cover.Parent);
        // The container stands at the origin, so identity means that position, angle and size of
        // the former use are all gone.
        Assert.Equal(Matrix4x4.Identity, cover.Matrix);
    }

    [Fact]
    public void AnObjectRowIsReadCellByCell()
    {
        // The cells are read by position: 2 becomes the height of the capsule, 0.5 its radius and
        // 4 the speed.
        object?[] shape = [2f, 1f, 3, 0.5f, 0f, 0f, 0f, 0f, 0f, 0f, false, true, false, true, 4f, 90f];
        object?[] tower = [7, "tower", 1, 2, "stone", shape, 30, null, null, null, null];
        // A row without a shape must give an empty collider instead of failing.
        object?[] ghost = [8, null, 0, 0, null, null, 0, null, null, null, null];
        ElementService.single.SetObjects([tower, ghost]);

        var info = ElementService.single.GetObject(7);
        Assert.Equal(("tower", "stone", 30, 4f), (info.refInfo.name, info.skin, info.liveTime, info.baseInfo.speed));
        Assert.Equal(SolidShape.Capsule(default, new(0, 2, 0), 0.5f), info.baseInfo.ToShape());
        Assert.Equal(ObjectCollider.Empty, ElementService.single.GetObject(8).baseInfo.collider);
        // Id 7 is already stored, so adding its row once more throws.
        Assert.ThrowsAny<ArgumentException>(() => ElementService.single.SetObject(tower));
    }
}
