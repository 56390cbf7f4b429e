namespace project.core.view;

using System.Numerics;
using Hexmarch.Engine.Documents;

public sealed partial class ViewRoot
{
    /// <summary>
    /// Lets a list follow the pointer when it is dragged anywhere on its content. A tap is still one click.
    /// </summary>
    public static void EnableDragScroll(ScrollView scrollView)
    {
        scrollView.Frame.Style.FlexGrow = 0;
        new DragScroll(scrollView, Vector2.UnitY).Listen();
    }

    public static void EnableDragScrollHorizontal(ScrollView scrollView) =>
        new DragScroll(scrollView, Vector2.UnitX).Listen();

    /// <summary>
    /// Takes every press before the content sees it, and sends the click itself if the press was no drag.
    /// </summary>
    private sealed class DragScroll(ScrollView view, Vector2 axis)
    {
        private Vector2 _startPosition;
        private Vector2 _startOffset;
        private bool _dragging;

        public void Listen()
        {
            view.On<PointerDown>(Press, trickles: true);
            view.On<PointerMove>(Move);
            view.On<PointerUp>(Release);
        }

        private void Press(PointerDown down)
        {
            if (down.Button != 0 || KeepsItsPress(down.Target))
                return;
            _startPosition = down.Position;
            _startOffset = view.Offset;
            _dragging = false;
            view.CapturePointer(down.Pointer);
            down.StopAtOnce();
        }

        private void Move(PointerMove move)
        {
            if (!view.HasPointer(move.Pointer))
                return;
            var distance = Vector2.Dot(move.Position - _startPosition, axis);
            _dragging |= Math.Abs(distance) > LongPressMoveThreshold;
            if (_dragging)
                view.Offset = _startOffset - axis * distance;
        }

        private void Release(PointerUp up)
        {
            if (!view.HasPointer(up.Pointer))
                return;
            view.ReleasePointer(up.Pointer);
            up.StopAtOnce();
            if (_dragging)
                return;
            // A pointer that has left the list sideways must not click what lies beside it, such as the dialog's mask.
            var target = view.Panel!.Pick(up.Position);
            if (target is { IsEnabled: true } && target.IsInside(view))
                target.Send(new Click { Pointer = up.Pointer, Position = up.Position });
        }

        private bool KeepsItsPress(Element pressed) =>
            pressed
                .SelfAndAncestors()
                .TakeWhile(element => element != view)
                .Any(element => element is Button or Scroller);
    }
}
