/*
 * Plays animations frame by frame on the test stage and checks the values that reach their
 * objects, the notices they send and the entities they leave behind. The constructor's Stage.Begin
 * comes before any use of Stage.World, and Dispose ends the stage again. Hidden builds an inactive
 * animation, Slide makes an active move along x out of one, and Run steps the stage in frames of
 * one fixed length. The test object itself receives the notices and collects them in _heard, in
 * the order of their arrival.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Hexmarch.Engine.Entities;
using Kiv;

public sealed class AnimationTests : IDisposable, AnimationHelper.Notice
{
    private const float FrameTime = 0.02f;

    /// <summary>A value reaches its object up to two frames after its time.</summary>
    private const float Lag = 0.06f;

    private readonly List<string> _heard = [];

    public AnimationTests() => Stage.Begin();

    public void Dispose() => Stage.End();

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void APlayWaitsItsDelayPausesAndEndsExactlyOnItsLastValue(bool system)
    {
        var slide = Slide();
        slide.system = system;
        slide.delay = 0.5f;
        slide.Forward();
        // The delay of 0.5 s is not over after 0.4 s. After 0.6 s more the slide is 0.5 s into its
        // one second and stands near 0.5; the 5 s of the pause add nothing.
        Run(0.4f);
        Assert.Equal(0, X(slide));
        Run(0.6f);
        slide.Pause();
        Run(5);
        Assert.Equal(0.5f, X(slide), Lag);
        slide.Resume();
        // This makes 1.1 s of play, past the end, so the value is compared without Lag: it must be
        // exactly 1.
        Run(0.6f);
        Assert.Equal(1, X(slide));
        Assert.Equal(["start slide", "end slide"], _heard);
        Assert.False(slide.play);
        Assert.Equal(0, Stage.World!.Count);
    }

    [Theory]
    [InlineData(LoopType.loop, true, 0.25f)]
    [InlineData(LoopType.loop, false, 0.25f)]
    [InlineData(LoopType.pingPong, true, 0.75f)]
    [InlineData(LoopType.pingPong, false, 0.75f)]
    public void ALoopGoesOnUntilItIsStopped(LoopType loop, bool system, float inSecondPass)
    {
        var slide = Slide();
        slide.loopType = loop;
        slide.system = system;
        slide.Forward();
        // 1.26 s is 0.26 s into the second pass: loop has begun again at 0 and is near 0.25,
        // pingPong comes back from 1 and is near 0.75.
        Run(1.26f);
        Assert.Equal(inSecondPass, X(slide), Lag);
        // Restore puts the object back to 0 and stops the loop. A play that is broken off reports
        // no end.
        slide.Restore();
        Run(1);
        Assert.Equal(0, X(slide));
        Assert.Equal(["start slide"], _heard);
    }

    [Fact]
    public void AHiddenAnimationWaitsAndADestroyedOneLeavesNoEntity()
    {
        var slide = Slide();
        slide.Forward();
        Run(0.3f);
        slide.SceneObject.Active = false;
        Run(5);
        slide.SceneObject.Active = true;
        // 0.3 s before hiding and 0.2 s after it make 0.5; the 5 s in between do not count.
        Run(0.2f);
        Assert.Equal(0.5f, X(slide), Lag);
        // No frame runs before the check, so the entity must go at once with its object.
        slide.SceneObject.DestroyNow();
        Assert.Equal(0, Stage.World!.Count);
    }

    [Fact]
    public void AGroupFadesInFromNothingAndReportsTheEndOfItsFadeOut()
    {
        var fade = Hidden<SimpleAnimationHelper>();
        fade.type = SimpleAnimationType.Group;
        fade.delay = 0.2f;
        fade.Forward();
        Run(1.3f);
        Assert.True(fade.SceneObject.IsShown);
        Assert.Equal(1, fade.SceneObject.Get<Fade>()!.Alpha);
        fade.Backward();
        Run(1.3f);
        Assert.False(fade.SceneObject.IsShown);
        // One end for each direction. Hidden sets no key, so only the beginning of the notice is
        // compared.
        Assert.Equal(2, _heard.Count(notice => notice.StartsWith("end")));
    }

    [Fact]
    public void EachKindAppliesItsValue()
    {
        var grow = Hidden<SimpleAnimationHelper>();
        grow.SceneObject.LocalScale = new(2);
        grow.type = SimpleAnimationType.Scale;
        grow.autoStart = true;
        grow.end = Vector3.One;
        var hop = Hidden<CurveAnimationHelper>();
        hop.type = SimpleAnimationType.Position;
        hop.end = Vector3.One;
        // Halfway, the curve is at its middle key, so y is 3 while x and z are at 0.5.
        hop.y = new(new(0, 0), new(0.5f, 3), new Curve.Key(1, 0));
        var tint = Hidden<ColorAnimationHelper>();
        var model = tint.SceneObject.Add<MeshRenderer>();
        tint.type = ColorAnimationType.Material;
        tint.end = Colour.White;
        var unfold = Hidden<ListAnimationHelper>();
        var list = unfold.SceneObject.Add<RectNode>();
        unfold.type = ListAnimationType.Vertical;
        var resize = Hidden<SimpleUIAnimationHelper>();
        var box = resize.SceneObject.Add<RectNode>();
        resize.type = SimpleUIAnimationType.Rect;
        resize.end = new(40, 20);
        var scatter = Hidden<RandomMultipleAnimationHelper>();
        // Equal radii leave nothing to chance: the way is 10 long at 0 + 90 degrees, and half of
        // it ends at (0, 5, 0).
        scatter.position = scatter.randomEnd = true;
        scatter.radiusEndMin = scatter.radiusEndMax = 10;
        scatter.angle = 0;
        scatter.offsetAngle = 90;

        foreach (var animation in new AnimationHelper[] { grow, hop, tint, unfold, resize, scatter })
        {
            // Each animation stops halfway, so that its value differs from both start and end.
            animation.valueTo = 0.5f;
            animation.SceneObject.Active = true;
            animation.Forward();
        }
        Run(1.1f);
        // The end counts from the object's own scale: 2 plus half of 1.
        Assert.Equal(new(2.5f), grow.SceneObject.LocalScale);
        Assert.Equal(new(0.5f, 3, 0.5f), hop.SceneObject.Position);
        Assert.Equal(new(0.5f, 0.5f, 0.5f, 0.5f), model.Material.Colour);
        Assert.Equal(new(100, 50), list.Size);
        Assert.Equal(new(20, 10), box.Size);
        Assert.True(scatter.SceneObject.Position.IsNear(new(0, 5, 0)));
    }

    [Fact]
    public void AManagerPlaysItsMembersAfterItsDelayAndItsItemsByKey()
    {
        var manager = new SceneObject("group") { Active = false }.Add<AnimationManagerHelper>();
        var hit = Slide();
        hit.key = "hit";
        manager.list = [Slide()];
        manager.map = [new() { key = "Hit", list = [hit] }];
        manager.delayTime = 0.5f;
        manager.target = new("target");
        manager.SceneObject.Active = true;
        // An unknown key must neither throw nor play the "hit" slide.
        manager.Play("no such key");
        Run(0.4f);
        Assert.Empty(_heard);
        // 1.6 s in all cover the manager's 0.5 s and the slide's one second. It is the manager's
        // target that has moved.
        Run(1.2f);
        Assert.Equal(Vector3.UnitX, manager.target.Position);
        manager.Play("Hit");
        // "start hit" is there without another frame: playing by key does not wait for delayTime.
        Assert.Equal(["start slide", "end slide", "start hit"], _heard);
    }

    [Fact]
    public void TheSystemsMoveTurnAndScaleAnEntityBetweenTwoOthers()
    {
        var world = Stage.World!;
        AnimationSystem.AddTo(world);
        var (animated, from, to) = (world.Create(), world.Create(), world.Create());
        world.Set(from, new Placement(new(0, 0, 2), 1, Quaternion.Identity));
        world.Set(to, new Placement(new(4, 0, 2), 1, Quaternion.Identity));
        world.Set(animated, new Placement());
        world.Set(animated, new AnimationData { to = 1, time = 2 });
        world.Set(animated, new AnimationEntityData(from, to));
        world.Set(animated, new AnimationTranslationData());
        world.Set(animated, new AnimationRotationData(default, new(0, 180, 0)));
        world.Set(animated, new AnimationScaleData(new(1), new(3)));
        Run(0.5f);
        // The goal disappears after a quarter of the 2 s, and the entity still heads for its last
        // place. After 1 s it is halfway: x is 2 of 4, the turn 90 of 180 degrees, the scale 2
        // between 1 and 3.
        world.Destroy(to);
        Run(0.5f);

        var placement = world.Get<Placement>(animated);
        Assert.True(placement.Position.IsNear(new(2, 0, 2)));
        Assert.Equal(90, EulerAngles.Of(placement.Rotation).Y, 0.01f);
        Assert.Equal(2, placement.Scale, 0.001f);
    }

    void AnimationHelper.Notice.OnStart(string key) => _heard.Add($"start {key}");

    void AnimationHelper.Notice.OnEnd(string key) => _heard.Add($"end {key}");

    private static float X(Component slide) => slide.SceneObject.Position.X;

    private static void Run(float seconds)
    {
        // The division of floats can end just above a whole number, which would add a frame
        // without the rounding. 0.4 s are 20 frames.
        for (var frame = 0; frame < MathF.Round(seconds / FrameTime); frame++)
            Stage.Step(FrameTime);
    }

    /// <summary>
    /// An animation of one second that has not been created yet, so that it can be set up as a template is.
    /// </summary>
    private T Hidden<T>()
        where T : AnimationHelper
    {
        // The object is inactive before the component is added, so the caller can fill the fields
        // first. Without autoPlay, activating it does not start it either.
        var animation = new SceneObject("animated") { Active = false }.Add<T>();
        animation.autoPlay = false;
        animation.time = 1;
        animation.SetNotice(this);
        return animation;
    }

    /// <summary>Moves its object from x = 0 to x = 1.</summary>
    private SimpleAnimationHelper Slide()
    {
        var slide = Hidden<SimpleAnimationHelper>();
        slide.key = "slide";
        slide.type = SimpleAnimationType.Position;
        slide.end = Vector3.UnitX;
        slide.SceneObject.Active = true;
        return slide;
    }
}
