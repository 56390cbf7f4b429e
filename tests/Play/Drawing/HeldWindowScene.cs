namespace Hexmarch.Tests;

using Hexmarch.Engine;
using SDL;
using static SDL.SDL3;

/// <summary>Windows keeps the program's thread as long as the player moves the window, and only sends events meanwhile.</summary>
public sealed class HeldWindowScene : TestScene
{
    private int _frames;
    private int _open;
    private bool _fails;

    protected override void Build() { }

    protected override void Frame(float seconds)
    {
        Assert.Equal(0, _open++);
        if (_fails)
            throw new InvalidOperationException("the frame failed");
        _frames++;
        base.Frame(seconds);
        // A frame may change the window's size, which reads events too.
        SendMoved();
        _open--;
    }

    [Fact]
    public void TheGameGoesOnWhileItsWindowIsMoved()
    {
        Open();
        HoldFor(10);
        Assert.Equal(10 + 1, _frames);

        _fails = true;
        Assert.Throws<InvalidOperationException>(() => HoldFor(1));
    }

    /// <summary>One turn of the loop, in which the player holds the window for so many frames.</summary>
    private void HoldFor(int frames)
    {
        _frames = 0;
        App.MayClose = () =>
        {
            for (var i = 0; i < frames; i++)
                SendMoved();
            return false;
        };
        Send(new() { type = (uint)SDL_EventType.SDL_EVENT_QUIT });
        GameWindow.Run(Frame, until: () => _frames > 0);
        App.MayClose = null;
    }

    private static void SendMoved() =>
        Send(new() { window = { type = SDL_EventType.SDL_EVENT_WINDOW_EXPOSED, data1 = 1 } });

    private static unsafe void Send(SDL_Event happening) => SDL_PushEvent(&happening);
}
