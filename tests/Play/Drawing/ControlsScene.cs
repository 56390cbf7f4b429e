namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Raylib_cs;
using MouseButton = Hexmarch.Engine.MouseButton;

/// <summary>Follows the mouse: a square where the mouse is, red while it is held, and a spot for every click.</summary>
public class ControlsScene : TestScene
{
    private readonly List<Vector2> _clicks = [];
    private string _written = "";

    protected override void Build() => _clicks.Clear();

    protected override void Frame(float seconds)
    {
        Controls.Step();
        _written += Controls.Text;
        if (Controls.Pressed(MouseButton.Left))
            _clicks.Add(Controls.MousePosition);

        Raylib.ClearBackground(Color.DarkGray);
        foreach (var click in _clicks)
            Square(click, 40, Color.Green);
        Square(Controls.MousePosition, 16, Controls.Held(MouseButton.Left) ? Color.Red : Color.White);
    }

    private static void Square(Vector2 centre, int size, Color colour) =>
        Raylib.DrawRectangle((int)centre.X - size / 2, Size.Y - 1 - (int)centre.Y - size / 2, size, size, colour);

    [Theory]
    [InlineData(1280, 720)]
    [InlineData(800, 600)]
    public void ClicksLandWhereTheyAreSeen(int width, int height)
    {
        Open(width, height);
        Click(new(200, 500));
        Drag(
            new(100, 100),
            new(300, 120),
            beforeRelease: () =>
                Assert.True(Seen.IsLike(Screenshot($"held-{width}").At(new(300, 120)), Colour.FromBytes(230, 41, 55)))
        );
        Type("你好");

        var seen = Screenshot($"clicked-{width}");
        Assert.Equal([new(200, 500), new(100, 100)], _clicks);
        Assert.True(seen.Share(Colour.FromBytes(0, 228, 48), new(200, 500)) > 0.99f);
        Assert.Equal("你好", _written);
    }
}
