/*
 * Translates fingers into the per-frame values of SystemInput: pan, zoom and turn. HandleMobile
 * clears the old zoom and turn, then pans with one chosen finger or hands two fingers to Pinch.
 * PanOrPinch is the counterpart for HandleComplex and either zooms or pans in a frame. Both
 * measure change against _lastSpan, so they must store the span at the end of each call.
 * CheckHandleAction stands apart and reports only through handle.
 */
namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>Gestures of fingers.</summary>
public partial class ScreenHandle
{
    public enum HandleAction
    {
        None,
        ThreeTouchUp,
        ThreeTouchDown,
    }

    /// <summary>Pixels by which two fingers must part or close in one frame to zoom.</summary>
    private const float PinchThreshold = 5;

    /// <summary>The same in <see cref="HandleComplex"/>, and the pixels of one step of zoom.</summary>
    public float touchThreshold = 10,
        touchRatio = 100;

    /// <summary>Pixels that each of three fingers must travel up or down.</summary>
    public float swipeThreshold = 50;

    /// <summary>Degrees that two fingers must turn before the view follows: a pinch alone should not turn it.</summary>
    public float rotateThreshold = 6;

    /// <summary>Which of two fingers pans.</summary>
    public int moveIndex;

    /// <summary>
    /// Its length is also the number of fingers that a swipe needs.
    /// </summary>
    private readonly Vector2[] touchStartPositions = new Vector2[3];
    private Vector2 _lastSpan;
    /// <summary>
    /// Signed sum of the turns since the second finger landed, so turning back and forth cancels
    /// out.
    /// </summary>
    private float _rotateAccum;
    private bool _rotateEngaged;

    /// <summary>What <see cref="CheckHandleAction"/> has found.</summary>
    public HandleAction handle { get; private set; }

    public void HandleSimple() => HandleMobile();

    public void HandleMobile()
    {
        if (!boundary)
            StopEdgeScroll();
        // SystemInput.sm still holds the previous frame's value here, so this catches the frame in
        // which panning starts; it must precede the assignment below.
        if (move && !SystemInput.sm)
            Pan(Vector2.Zero);
        SystemInput.sm = move;
        // Cleared before the early return, or the last zoom and turn would repeat after the
        // fingers lift.
        SystemInput.si = 0;
        SystemInput.sr = 0;

        var touches = Controls.Touches;
        if (touches.Count == 0)
            return;
        if (touches.Count == 1 && !move && boundary)
            BoundaryHandle(touches[0].Position);
        if (touches[0].Phase == TouchPhase.Began)
            Pan(Vector2.Zero);
        if (move && touches.Count <= 2)
            Pan(touches[touches.Count == 2 ? moveIndex : 0].Delta);
        if (scale && touches.Count == 2)
            Pinch(touches[0], touches[1]);
    }

    /// <summary>Finds out whether three fingers have swiped up or down together.</summary>
    public void CheckHandleAction()
    {
        handle = HandleAction.None;
        var touches = Controls.Touches;
        if (touches.Count != touchStartPositions.Length)
            return;

        // Each finger past the threshold adds its sign, so only unanimous travel reaches 3 or -3;
        // two up and one still give 2, which is no swipe.
        var direction = 0;
        for (var i = 0; i < touches.Count; i++)
        {
            if (touches[i].Phase == TouchPhase.Began)
                touchStartPositions[i] = touches[i].Position;
            var travel = touches[i].Position.Y - touchStartPositions[i].Y;
            if (Math.Abs(travel) >= swipeThreshold)
                direction += Math.Sign(travel);
        }
        if (direction == touches.Count)
            handle = HandleAction.ThreeTouchUp;
        if (direction == -touches.Count)
            handle = HandleAction.ThreeTouchDown;
    }

    private static bool HasMoved(Touch first, Touch second) =>
        first.Phase == TouchPhase.Moved || second.Phase == TouchPhase.Moved;

    /// <summary>
    /// Atan2 jumps between 180 and -180, so Pinch compares angles through ShortestAngle instead of
    /// subtracting them.
    /// </summary>
    private static float Degrees(Vector2 span) => MathF.Atan2(span.Y, span.X) * Vectors.ToDegrees;

    private void Pinch(Touch first, Touch second)
    {
        // HandleMobile has just copied move into sm; a pinch must not count as a pan.
        SystemInput.sm = false;
        var span = second.Position - first.Position;
        if (second.Phase == TouchPhase.Began)
        {
            _rotateAccum = 0;
            _rotateEngaged = false;
        }
        else if (HasMoved(first, second))
        {
            var spread = span.Length() - _lastSpan.Length();
            // A span growing from 200 to 212 pixels gives 12 / 100 = 0.12 with the default ratio.
            if (Math.Abs(spread) > PinchThreshold)
                SystemInput.si = spread / touchRatio;
            var turn = Vectors.ShortestAngle(Degrees(_lastSpan), Degrees(span));
            _rotateAccum += turn;
            // Stays on until a second finger lands again. With turns of 4, 3 and 1 degrees, the
            // second engages it (7 > 6) and sr gets 3, then 1; the first 4 are not made up.
            _rotateEngaged |= Math.Abs(_rotateAccum) > rotateThreshold;
            if (_rotateEngaged)
                SystemInput.sr = turn;
        }
        _lastSpan = span;
    }

    private void PanOrPinch(Touch first, Touch second)
    {
        var span = second.Position - first.Position;
        // The first frame only starts the pan and records the span, as there is no earlier span to
        // compare.
        if (!moving)
        {
            StartComplexPan();
        }
        else if (HasMoved(first, second))
        {
            var spread = span.Length() - _lastSpan.Length();
            if (Math.Abs(spread) > touchThreshold)
                SystemInput.si = spread / touchRatio;
            else
                Pan(first.Delta / 2);
        }
        _lastSpan = span;
    }
}
