namespace Hexmarch.Engine;

using System.Numerics;
using Hexmarch.Engine.Canvases;
using SkiaSharp;

/// <summary>
/// All UI layers on the screen, and the dispatch of the pointer to them. The topmost one that takes a press keeps the
/// pointer until its release; a press that none takes goes to the world.
/// </summary>
public static class Overlays
{
    private static readonly List<IOverlay> _all = [];
    private static readonly Dictionary<int, (IOverlay Overlay, int Button)> _holders = [];

    /// <summary>
    /// The release point of a cancelled press: far outside, so that it neither clicks nor drops anything.
    /// </summary>
    private static readonly Vector2 Nowhere = new(-100_000);

    private static GameClock? _stage;
    private static ClickSeries _clicks = new();
    private static Vector2 _mouse;

    /// <summary>In this frame Escape has closed something of an interface, so it means nothing to the world.</summary>
    public static bool TookEscape { get; private set; }

    /// <summary>The player has just clicked: the next click may be the second half of a double click.</summary>
    public static bool HasJustBeenClicked => _clicks.GoesOn;

    /// <summary>No interface takes presses or Escape for a moment after a <see cref="Surprise"/>.</summary>
    public static bool IsSurprised => _clicks.IsSurprised;

    /// <summary>
    /// Something has come up by itself, and has buttons where the player may be about to click: call it so that this click,
    /// which was meant for something else, presses none of them.
    /// </summary>
    public static void Surprise() => _clicks.Surprise();

    /// <summary>
    /// Whether a press at this pixel (from the bottom left) would reach an interface and not the world.
    /// </summary>
    public static bool PointerOverUi(Vector2 point)
    {
        foreach (var overlay in _all)
        {
            if (overlay.KeepsFromWorld(point))
                return true;
        }

        return false;
    }

    internal static void Add(IOverlay overlay)
    {
        Join();
        Sort(overlay);
    }

    /// <summary>Sorts the overlay in again after its order has changed.</summary>
    internal static void Sort(IOverlay overlay)
    {
        _all.Remove(overlay);
        var at = _all.FindIndex(other => other.Order > overlay.Order);
        _all.Insert(at < 0 ? _all.Count : at, overlay);
    }

    /// <summary>A press that it holds is cancelled.</summary>
    internal static void Remove(IOverlay overlay)
    {
        _all.Remove(overlay);
        foreach (var (pointer, holder) in _holders)
        {
            if (holder.Overlay != overlay)
                continue;
            _holders.Remove(pointer);
            overlay.Up(pointer, Nowhere, holder.Button);
        }
        overlay.DropPictures();
    }

    /// <summary>The first overlay of a stage registers the frame's work.</summary>
    private static void Join()
    {
        if (!Stage.IsNewTo(ref _stage))
            return;
        _all.Clear();
        _holders.Clear();
        _clicks = new();
        Stage.At(FrameStep.Input, ReadInput);
        Stage.At(FrameStep.Drawing, Paint, order: 100);
    }

    internal static IOverlay? Topmost(Vector2 point)
    {
        for (var i = _all.Count - 1; i >= 0; i--)
        {
            if (_all[i].Takes(point))
                return _all[i];
        }

        return null;
    }

    private static void ReadInput()
    {
        _clicks.Step(Stage.Clock.RealDelta);
        var mouse = Controls.MousePosition;
        foreach (var touch in Controls.Touches)
        {
            if (touch.Phase == TouchPhase.Began)
                Down(touch.FingerId, touch.Position, 0);
            else if (touch.Phase == TouchPhase.Moved)
                Move(touch.FingerId, touch.Position);
            else if (touch.Phase is TouchPhase.Ended)
                Up(touch.FingerId, touch.Position, 0);
            else if (touch.Phase is TouchPhase.Cancelled)
                Up(touch.FingerId, Nowhere, 0);
        }
        for (var button = MouseButton.Right; button <= MouseButton.Middle; button++)
        {
            if (Controls.Pressed(button))
                Down(InputState.MouseFinger, mouse, (int)button);
            if (Controls.Released(button))
                Up(InputState.MouseFinger, mouse, (int)button);
        }
        if (mouse != _mouse && !_holders.ContainsKey(InputState.MouseFinger))
            Hover(mouse);
        if (Controls.Wheel != default)
            Topmost(mouse)?.Wheel(mouse, Controls.Wheel with { Y = -Controls.Wheel.Y });
        _mouse = mouse;
        TookEscape = Controls.Pressed(Key.Escape) && (IsSurprised || Answer(Key.Escape));
        if (Controls.Pressed(Key.Enter) && !IsSurprised && !InputField.TakesEnter)
            Answer(Key.Enter);
    }

    private static bool Answer(Key key)
    {
        for (var i = _all.Count - 1; i >= 0; i--)
        {
            if (_all[i].Answer(key))
                return true;
        }

        return false;
    }

    private static void Down(int pointer, Vector2 point, int button)
    {
        // A second button during a press is ignored.
        if (_holders.ContainsKey(pointer))
            return;
        if (pointer == InputState.MouseFinger)
            Hover(point);
        if (Topmost(point) is not { } overlay)
            return;
        if (IsSurprised || (button == 0 && !_clicks.Takes(overlay.ControlAt(point), point)))
            return;
        overlay.Down(pointer, point, button);
        _holders[pointer] = (overlay, button);
    }

    private static void Move(int pointer, Vector2 point)
    {
        if (_holders.TryGetValue(pointer, out var holder))
            holder.Overlay.Move(pointer, point);
    }

    private static void Up(int pointer, Vector2 point, int button)
    {
        if (!_holders.TryGetValue(pointer, out var holder) || holder.Button != button)
            return;
        _holders.Remove(pointer);
        _clicks.Release();
        holder.Overlay.Up(pointer, point, button);
        if (pointer == InputState.MouseFinger)
            Hover(point);
    }

    private static void Hover(Vector2 mouse)
    {
        var over = Topmost(mouse);
        foreach (var overlay in _all.ToArray())
        {
            if (overlay != over)
                overlay.LeaveHover();
        }

        over?.Move(InputState.MouseFinger, mouse);
    }

    private static void Paint()
    {
        if (GameWindow.IsOpen && _all.Count > 0)
            WindowPainter.Paint(Paint);
    }

    internal static void Paint(SKCanvas screen, Func<SKSizeI, SKSurface> makeSurface)
    {
        foreach (var overlay in _all)
            overlay.Paint(screen, makeSurface);
    }

    internal static void DropPictures()
    {
        foreach (var overlay in _all)
            overlay.DropPictures();
    }
}
