namespace Hexmarch.Engine.Documents;

using System.Numerics;
using SkiaSharp;

// The panel's place in the frame and on the screen.
public sealed partial class Panel : IOverlay
{
    private static readonly List<Panel> _joined = [];
    private static GameClock? _stage;

    float IOverlay.Order => 1_000_000;

    internal void Join()
    {
        if (Stage.IsNewTo(ref _stage))
        {
            _joined.Clear();
            Stage.At(FrameStep.Input, SendKeys, order: 1);
            Stage.At(FrameStep.Schedulers, () => Each(static panel => panel.Tick()));
            Stage.At(FrameStep.Animations, () => Each(static panel => panel.Animate()));
            Stage.At(FrameStep.Layout, () => Each(static panel => panel.Update()));
        }
        _joined.Add(this);
        Overlays.Add(this);
    }

    internal void Leave()
    {
        // Its documents may have left before it.
        if (Focus is { } focused && (focused.Panel ?? this) == this)
            focused.Unfocus();
        _presses.Clear();
        _joined.Remove(this);
        Overlays.Remove(this);
    }

    private static void Each(Action<Panel> step)
    {
        for (var i = 0; i < _joined.Count; i++)
        {
            var panel = _joined[i];
            panel.Pixels = new(GameWindow.Size.X, GameWindow.Size.Y);
            step(panel);
        }
    }

    private static void SendKeys()
    {
        if (Focus is TextInput { UsesInputMethod: true, Panel: { } panel } input)
        {
            var box = input.WorldRect;
            TextEntry.Claim(new(box.Left * panel._scale, panel._pixels.Y - box.Bottom * panel._scale));
        }
        if (Controls.Text != "")
            Focus?.Send(new TextTyped(Controls.Text));
        foreach (var key in Controls.Strokes)
            Focus?.Send(new KeyPressed(key));
    }

    /// <summary>From pixels counted from the bottom left to panel units from the top left.</summary>
    public Vector2 FromScreen(Vector2 point) => new Vector2(point.X, _pixels.Y - 1 - point.Y) / _scale;

    bool IOverlay.Takes(Vector2 point) => Pick(FromScreen(point)) is not null;

    bool IOverlay.KeepsFromWorld(Vector2 point) => Pick(FromScreen(point)) is not null;

    /// <summary>
    /// The whole page, or the document outside of any: lists make their rows anew, so a row is no longer the same after a
    /// click.
    /// </summary>
    object? IOverlay.ControlAt(Vector2 point)
    {
        var part = Pick(FromScreen(point));
        while (part is { IsPage: false, Parent: { } parent } && parent != Root)
            part = parent;
        return part;
    }

    void IOverlay.Down(int pointer, Vector2 point, int button) => Down(pointer, FromScreen(point), button);

    void IOverlay.Move(int pointer, Vector2 point) => Move(pointer, FromScreen(point));

    void IOverlay.Up(int pointer, Vector2 point, int button) => Up(pointer, FromScreen(point), button);

    void IOverlay.Wheel(Vector2 point, Vector2 notches) => Wheel(FromScreen(point), notches);

    bool IOverlay.Answer(Key key) => Answer(key);

    void IOverlay.Paint(SKCanvas screen, Func<SKSizeI, SKSurface> makeSurface) => Paint(screen, makeSurface);

    void IOverlay.DropPictures() => DropPictures();
}
