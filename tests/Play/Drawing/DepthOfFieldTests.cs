namespace Hexmarch.Tests;

using System.Numerics;
using global::Core.Scripts;
using Hexmarch.Engine;
using Kiv;

public sealed class DepthOfFieldTests
{
    [Fact]
    public void TheFocusFollowsTheHeightAndWhatIsFarFromItBlurs()
    {
        using var game = GameDriver.Start();
        game.CloseNews();
        var camera = Camera.Main!.SceneObject;
        var handle = camera.Add<PostProcessHandle>();
        handle.volume = camera.Add<DepthOfField>();
        handle.depthValue = new(17, 200);
        handle.depthHValue = new(5, 10);
        handle.SetHeight(7.5f);
        Assert.Equal(10, handle.volume.FocusDistance);

        handle.depthOfField = true;
        handle.SetHeight(0);
        var onTheIsland = Sharpness(game.Screenshot("focus-near").Picture);
        handle.SetHeight(99);
        Assert.Equal(200, handle.volume.FocusDistance);
        Assert.True(Sharpness(game.Screenshot("focus-far").Picture) < onTheIsland / 2);
    }

    /// <summary>On large land a battle opens from far above.</summary>
    [Fact]
    public void ABattleIsInFocusFromEveryHeight()
    {
        using var game = GameDriver.InBattle("room/match/403", waitForStart: false);
        var camera = game.View.FreeCamera;
        var focus = Camera.Main!.SceneObject.Get<DepthOfField>()!;
        foreach (var zoom in new[] { 0.4f, 1.7f, 3, 5 })
        {
            camera.SetProcess(zoom);
            var eye = camera.SceneObject.Position;
            var middle = camera.Camera.ToRay(SystemInput.screenCenter).MeetsGround()!.Value;
            Assert.Equal(1, focus.FocusDistance / Vector3.Distance(eye, middle), tolerance: 0.05);
        }
    }

    /// <summary>The squared steps between neighbouring pixels, over the middle of the island.</summary>
    private static float Sharpness(Picture picture) =>
        Enumerable
            .Range(320, 160)
            .Sum(y => Enumerable.Range(400, 500).Sum(x => MathF.Pow(picture[x, y].G - picture[x + 1, y].G, 2)));
}
