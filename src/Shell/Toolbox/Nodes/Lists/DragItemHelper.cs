/*
 * Passes presses and drags on a slot to its list, and moves the slot to the place the list gives
 * it. OnInit must come first, since the other steps read parent. A press calls StartDrag, each
 * move calls Check, and the release calls EndDrag. OnChange sets the place, and EachFrame slides
 * there.
 */
namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>A slot of a <see cref="DragListHelper"/>: it follows the pointer while it is held, and slides to its place.</summary>
public class DragItemHelper : NodeHelper, IPointerDown, IPointerUp, IDrag
{
    private Vector3 _slideStart;
    private float _slideLeft;

    public bool allowDrag;

    public DragListHelper parent { get; private set; } = null!;

    /// <summary>It is being dragged.</summary>
    public bool drag { get; private set; }

    /// <summary>Its place in the list.</summary>
    public Vector2 Target { get; private set; }
    public Vector2 Size => OwnRect.Size;

    public override IEnumerable<NodeAction> Actions => [UIEvent.Select, NodeAction.Change];

    public void OnInit(DragListHelper list)
    {
        SceneObject.Active = true;
        parent = list;
    }

    /// <summary>Slides to a new place, unless it is being dragged.</summary>
    public void OnChange(float x, float y)
    {
        // The new place is not stored either, so the list must give it again after the drag.
        if (drag)
            return;
        Target = new(x, y);
        _slideStart = SceneObject.LocalPosition;
        // A slot already near its place, or a list time of 0, skips the slide; this also keeps
        // EachFrame from dividing by 0.
        _slideLeft = _slideStart.IsNear(new(Target, 0)) ? 0 : parent.time;
        if (_slideLeft <= 0)
            SceneObject.LocalPosition = new(Target, 0);
    }

    public void OnChange(int position)
    {
        if (position != index)
            Change(position);
    }

    public void OnClear() => Emit(UIEvent.Del);

    public void OnPointerDown(PointerInfo pointer)
    {
        if (!allowDrag || !parent.allowDrag)
            return;
        SceneObject.Index = int.MaxValue;
        drag = true;
        // A slide still under way would pull the slot from the pointer.
        _slideLeft = 0;
        parent.StartDrag(index);
        Emit(UIEvent.Select);
    }

    public void OnDrag(PointerInfo pointer)
    {
        if (!drag)
            return;
        var place = SceneObject.Position;
        var origin = parent.SceneObject.Position;
        // Without allowOut only one axis moves, within the list's bounds. With origin.Y 500,
        // bottom -200 and top 0, a pointer at 250 gives -250, held to -200, so Y is 300.
        if (parent.allowOut)
            place = new(pointer.Position, place.Z);
        else if (parent.vertical)
            place.Y = origin.Y + Math.Max(parent.bottom, Math.Min(parent.top, pointer.Position.Y - origin.Y));
        else
            place.X = origin.X + Math.Max(parent.left, Math.Min(parent.right, pointer.Position.X - origin.X));
        SceneObject.Position = place;
        parent.Check((int)SceneObject.LocalPosition.X, (int)SceneObject.LocalPosition.Y, index);
    }

    public void OnPointerUp(PointerInfo pointer)
    {
        if (!drag)
            return;
        // Cleared before EndDrag, because OnChange ignores a slot that is still dragged.
        drag = false;
        parent.EndDrag();
    }

    protected override void EachFrame()
    {
        if (_slideLeft <= 0)
            return;
        _slideLeft = Math.Max(0, _slideLeft - Stage.Clock.RealDelta);
        // The last step uses exactly 1, so the slot ends on Target whatever the easing returns.
        var progress = _slideLeft == 0 ? 1 : MathTools.Compute(parent.easeType, 1, 0, _slideLeft / parent.time);
        SceneObject.LocalPosition = Vector3.Lerp(_slideStart, new(Target, 0), progress);
    }
}
