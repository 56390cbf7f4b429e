/*
 * Gates a list's scrolling by a bound flag and reports a row's hold to the page. A press or the
 * start of a drag, as `point` chooses, picks the row; the matching release or drag end lets it go.
 * In between, each frame raises Drag.
 */
namespace Kiv;

using Hexmarch.Engine.Canvases;

/// <summary>Allows or stops the scrolling of a list, and tells the page when a row is picked up, dragged and let go.</summary>
public class ScrollHelper : NodeHelper, IPointerDown, IPointerUp, IPointerEnter, IPointerLeave, IDragBegin, IDragEnd
{
    private bool _holdsRow;
    private bool _isInside;

    public ScrollArea? scrollRect;
    public bool vertical;
    public bool horizontal;
    public bool invert;

    /// <summary>Told whether scrolling is allowed.</summary>
    public List<NodeHelper> list = [];

    /// <summary>A row is picked by the press; otherwise when a drag begins.</summary>
    public bool point = true;

    public override BindDataType bindDataType => BindDataType.Bool;
    public override IEnumerable<NodeAction> Actions =>
        [UIEvent.Down, UIEvent.Drag, UIEvent.Up, UIEvent.Enter, UIEvent.Exit];

    public override void BindData(bool value)
    {
        // With `invert` set, a bound true gives false here and stops the scrolling.
        var allow = value != invert;
        if (!allow)
            scrollRect?.TakeBackDrag();
        scrollRect?.vertical = allow && vertical;
        scrollRect?.horizontal = allow && horizontal;
        PassFlag(list, allow);
    }

    public void OnPointerDown(PointerInfo pointer)
    {
        if (point)
            PickRow(pointer);
    }

    public void OnDragBegin(PointerInfo pointer)
    {
        if (!point)
            PickRow(pointer);
    }

    public void OnPointerUp(PointerInfo pointer)
    {
        if (point)
            LetGo();
    }

    public void OnDragEnd(PointerInfo pointer)
    {
        if (!point)
            LetGo();
    }

    public void OnPointerEnter(PointerInfo pointer) => Emit(UIEvent.Enter);

    public void OnPointerLeave(PointerInfo pointer)
    {
        if (!_isInside)
            return;
        // Cleared until the next pick, so one hold raises Exit at most once; entering again does
        // not rearm it.
        _isInside = false;
        Emit(UIEvent.Exit);
    }

    protected override void EachFrame()
    {
        if (_holdsRow)
            Emit(UIEvent.Drag);
    }

    private void PickRow(PointerInfo pointer)
    {
        // An index of -1 means outside a list, so such a node starts no hold.
        if (pointer.Over?.FindAbove<NodeHelper>() is not { index: >= 0 } row)
            return;
        // Only Down carries the row's index; Drag, Exit and Up go out with this node's own key or
        // index.
        Emit(row.index, UIEvent.Down);
        _holdsRow = true;
        _isInside = true;
    }

    private void LetGo()
    {
        // Without a picked row, a release raises no Up.
        if (!_holdsRow)
            return;
        _holdsRow = false;
        _isInside = false;
        Emit(UIEvent.Up);
    }
}
