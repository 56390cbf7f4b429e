namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>A stake goes where the player clicks on the ground.</summary>
public class PointingScene : TestScene
{
    private static readonly Colour Pink = new(1, 0.1f, 0.8f);

    protected override void Build()
    {
        SmallMap.Build();
        SmallMap.Eye(new(1, 7, -8), 42, yaw: -12);
        new SceneObject("hand").Add<Planter>();
    }

    private sealed class Planter : Component
    {
        private readonly SceneObject _stake = SmallMap.Thing(
            "stake",
            new Prism
            {
                Radius = 0.16f,
                Height = 0.02f,
                Paint = new(Pink, new(Glow: 1)),
            }
        );

        protected override void EachFrame()
        {
            if (!Controls.Pressed(MouseButton.Left))
                return;
            if (Camera.Main!.ToRay(Controls.MousePosition).MeetsGround() is { } place)
                _stake.Position = place;
        }
    }

    [Fact]
    public void AClickMeetsTheGroundThatIsSeenThereAtEveryWindowSize()
    {
        Open(1280, 720);
        foreach (var (width, height) in (ReadOnlySpan<(int, int)>)[(1280, 720), (640, 800), (1600, 500)])
        {
            Resize(width, height);
            foreach (var part in (ReadOnlySpan<Vector2>)[new(0.5f, 0.5f), new(0.2f, 0.25f), new(0.8f, 0.6f)])
            {
                var point = new Vector2(width, height) * part;
                Click(point);
                Assert.True(
                    Screenshot($"{width}-{part.X}").Share(Pink, point, reach: 2) > 0.9f,
                    $"{width} x {height}: nothing at {point}"
                );
            }
        }
    }
}
