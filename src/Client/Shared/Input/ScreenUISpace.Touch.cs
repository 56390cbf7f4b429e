namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;

// Fingers: one drags or pans, a second one pans beside a drag or drags beside a pan, and otherwise two pinch.
public abstract partial class ScreenUISpace
{
    private const int NoTouch = -1;

    /// <summary>The place in the list of touches of the finger that is the pointer.</summary>
    private int _touchIndex = NoTouch;

    /// <summary>The ids of the finger that drags and of the one that pans.</summary>
    private int _touchId = NoTouch,
        _touchMoveId = NoTouch;
    private bool _usesFingers,
        _isPinching;

    /// <summary>Kept here, since canvases publish the mouse's place as the pointer in every frame.</summary>
    private Vector2 _fingerPosition;

    private void SaveTouch()
    {
        SystemInput.cp = _fingerPosition;
        var fingers = Controls.Touches;
        if (fingers.Count == 0)
        {
            LiftAllFingers();
            return;
        }
        if (_touchIndex == NoTouch)
            BeginPress(fingers[0].Position);
        HoldDrag();
        if (touch || otherTouch)
            FollowDrag(fingers);
        else if (fingers.Count == 1)
            FollowOneFinger(fingers[0]);
        else if (!_isPinching)
            AddSecondFinger(fingers);

        _touchIndex = Math.Max(0, IndexOf(_touchId));
        ScreenHandle.moveIndex = Math.Max(0, IndexOf(_touchMoveId));
        ScreenHandle.move = _touchMoveId != NoTouch;
        ScreenHandle.boundary = _touchId != NoTouch && _touchMoveId == NoTouch;
        ScreenHandle.scale = _isPinching;
        // In the frame in which the dragging finger is lifted, the pointer stays where that finger was.
        if (!touchUp)
            SystemInput.cp = _fingerPosition = fingers[_touchIndex].Position;
    }

    private static int IndexOf(int fingerId) =>
        Controls.Touches.Select(finger => finger.FingerId).ToList().IndexOf(fingerId);

    private void FollowDrag(IReadOnlyList<Touch> fingers)
    {
        if (IndexOf(_touchId) < 0)
        {
            _touchId = NoTouch;
            EndDrag();
        }
        _touchMoveId = fingers.Select(finger => finger.FingerId).FirstOrDefault(id => id != _touchId, NoTouch);
    }

    private void FollowOneFinger(Touch finger)
    {
        if (_touchIndex == NoTouch && TryStartDrag(finger))
            return;
        _isPinching = false;
        _touchMoveId = finger.FingerId;
    }

    private void AddSecondFinger(IReadOnlyList<Touch> fingers)
    {
        _wasPanned = true;
        if (_touchMoveId != NoTouch && TryStartDrag(fingers.First(finger => finger.FingerId != _touchMoveId)))
            return;
        _isPinching = true;
        _touchId = _touchMoveId = NoTouch;
    }

    private bool TryStartDrag(Touch finger)
    {
        touchDown = SystemInput.rUI == RUITypte.All && ScreenCheckDrag(finger.Position.X, finger.Position.Y);
        if (touchDown)
            _touchId = finger.FingerId;
        return touchDown;
    }

    private void LiftAllFingers()
    {
        EndDrag();
        _touchIndex = _touchId = _touchMoveId = NoTouch;
        _isPinching = ScreenHandle.move = ScreenHandle.scale = ScreenHandle.boundary = false;
        if (EndsAsClick())
            ScreenClick(SystemInput.cp.X, SystemInput.cp.Y);
    }

    /// <summary>The newest finger is the one on the control; an older one goes on panning.</summary>
    private void OtherTouchStart()
    {
        if (Controls.Touches.Count == 0)
            return;
        _isPinching = false;
        _touchId = Controls.Touches[^1].FingerId;
    }
}
