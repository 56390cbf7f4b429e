namespace Hexmarch.Tests;

using global::Core.Scripts;
using Hexmarch.Engine;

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

    /// <summary>The squared steps between neighbouring pixels, over the middle of the island.</summary>
    private static float Sharpness(Picture picture) =>
        Enumerable
            .Range(320, 160)
            .Sum(y => Enumerable.Range(400, 500).Sum(x => MathF.Pow(picture[x, y].G - picture[x + 1, y].G, 2)));
}
