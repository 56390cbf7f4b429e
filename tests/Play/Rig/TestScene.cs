namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>
/// A scene to look at and to play with. <see cref="Build"/> sets it up; <c>./play --scene NAME</c> opens it by hand
/// (NAME is the class's: CardHandScene is card-hand), and its tests open it in a real window, send input and look at
/// what they see. Points are pixels from the bottom left, time passes only when a test says so.
/// </summary>
public abstract partial class TestScene : IDisposable
{
    private const float FrameTime = 1 / 60f;

    protected abstract void Build();

    /// <summary>Steps and draws one frame.</summary>
    protected virtual void Frame(float seconds) => Stage.Step(seconds);

    /// <summary>Opens the scene in a window of this size and lets it come to rest for two frames.</summary>
    protected void Open(int width = 1280, int height = 720)
    {
        if (!GameWindow.IsOpen)
            Assert.True(GameWindow.Open("Hexmarch test scenes", width, height), "no window opened");
        Resize(width, height);
        Display.Quality = 2;
        InputState.LetGo();
        Begin();
        Frames(2);
    }

    /// <summary>False without a screen.</summary>
    public bool OpenByHand()
    {
        if (!GameWindow.Open($"Hexmarch: {GetType().Name}"))
            return false;
        Begin();
        GameWindow.Run(Frame);
        Stage.End();
        GameWindow.Close();
        return true;
    }

    private void Begin()
    {
        Stage.Begin();
        GameWindow.ShowStage();
        Build();
    }

    void IDisposable.Dispose()
    {
        Stage.End();
        GC.SuppressFinalize(this);
    }

    protected static Vector2Int Size => GameWindow.Size;
    protected static Vector2 Centre => new(Size.X / 2f, Size.Y / 2f);

    protected void Resize(int width, int height)
    {
        if (Size != new Vector2Int(width, height))
            GameWindow.Resize(width, height);
    }

    /// <summary>The last of them is drawn; nobody could look at those before it.</summary>
    protected void Frames(int count)
    {
        Unseen(count - 1);
        GameWindow.Turn(Frame, FrameTime);
    }

    private void Unseen(int count)
    {
        Stage.IsSeen = false;
        for (var i = 0; i < count; i++)
            Frame(FrameTime);
    }

    protected void Run(float seconds) => Frames((int)MathF.Ceiling(seconds / FrameTime));

    protected void RunUntil(Func<bool> holds, string what, float atMost = 10)
    {
        for (var passed = 0f; !holds(); passed += FrameTime)
        {
            Assert.True(passed < atMost, $"after {atMost} seconds still not: {what}");
            Frames(1);
        }
    }

    protected void MoveTo(Vector2 point)
    {
        InputState.Move(point);
        Frames(1);
    }

    protected void Click(Vector2 point, MouseButton button = MouseButton.Left)
    {
        InputState.Move(point);
        Unseen(1);
        InputState.Press(button);
        Unseen(2);
        InputState.Release(button);
        Frames(2);
    }

    /// <summary>Presses at one point, moves there in small steps as a hand does, and lets go.</summary>
    protected void Drag(Vector2 from, Vector2 to, MouseButton button = MouseButton.Left, Action? beforeRelease = null)
    {
        const int Steps = 12;
        InputState.Move(from);
        Unseen(1);
        InputState.Press(button);
        Unseen(1);
        for (var i = 1; i <= Steps; i++)
        {
            InputState.Move(Vector2.Lerp(from, to, i / (float)Steps));
            Unseen(1);
        }
        beforeRelease?.Invoke();
        InputState.Release(button);
        Frames(2);
    }

    protected void Scroll(float notches)
    {
        InputState.Scroll(notches);
        Frames(1);
    }

    protected void Press(Key key)
    {
        InputState.Press(key);
        Frames(1);
        InputState.Release(key);
        Frames(1);
    }

    protected void Type(string text)
    {
        InputState.Write(text);
        Frames(1);
    }

    /// <summary>
    /// Draws a frame in which no time passes, keeps it as out/play/SCENE-NAME.png for somebody to look at, and returns
    /// it. What <see cref="LayoutCheck"/> finds in it fails the test.
    /// </summary>
    /// <param name="fine">with smooth edges, as on a real graphics card; slow without one</param>
    protected Seen Screenshot(string name, bool fine = false) =>
        Screenshots.Take($"{SceneByHand.NameOf(GetType())}-{name}", Frame, fine, _allowedFaults);
}
