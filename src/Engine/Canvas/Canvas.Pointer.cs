/*
 * Finds the graphic under a pixel and turns pointer input into calls on the components of scene
 * objects. Down picks the object, climbs with FindHandler to the nearest ancestors that handle a
 * press, a click or a drag, and keeps them in a Press under the pointer's number. Move and Up look
 * that Press up, so a drag or release reaches the object that was pressed, even when the pointer
 * has left it. Hovering is tracked separately in _entered, and Move updates it for the mouse only.
 * Events are delivered through Tell, which contains the failures of handlers.
 */
namespace Hexmarch.Engine.Canvases;

using System.Numerics;

// Hit testing, and the dispatch of pointer events.
public sealed partial class Canvas
{
    /// <summary>
    /// The drag threshold in pixels: a press on a button that moves further scrolls the list around it.
    /// </summary>
    private const float DragDistance = 10;

    /// <summary>
    /// An entry lives from Down to Up. A Down that hits nothing adds none, so the Up that follows
    /// is ignored.
    /// </summary>
    private readonly Dictionary<int, Press> _presses = [];
    /// <summary>
    /// The objects that were told of an enter and not yet of a leave. Hiding the canvas empties the
    /// list without sending leave events.
    /// </summary>
    private readonly List<SceneObject> _entered = [];

    private sealed class Press(PointerInfo pointer, SceneObject? down, SceneObject? click, SceneObject? drag)
    {
        public readonly PointerInfo Pointer = pointer;
        public readonly SceneObject? Down = down,
            Drag = drag;
        /// <summary>
        /// Not readonly, unlike the other targets: a drag that begins on a different object clears
        /// it, and the release then sends no click.
        /// </summary>
        public SceneObject? Click = click;
        public bool Drags;
    }

    /// <summary>The topmost graphic that takes a press at this pixel.</summary>
    /// <param name="pixel">from the bottom left</param>
    /// <param name="except">leaves out this object and all inside it</param>
    public Graphic? Pick(Vector2 pixel, SceneObject? except = null) =>
        ReceivesPointer ? Pick(Rect, pixel, onLayer: null, except) : null;

    /// <param name="onLayer">leaves out graphics on other layers</param>
    private static Graphic? Pick(RectNode node, Vector2 pixel, int? onLayer, SceneObject? except = null)
    {
        // This cuts off the whole branch, children included, and not just the node's own graphics.
        if (node.SceneObject == except || node.LetsPressesThrough)
            return null;
        var isInside = node.Contains(pixel);
        // Children may reach beyond their parent, so a miss ends the search only where the node
        // clips.
        if ((!isInside && node.Clips) || node.Box?.IsCollapsed == true)
            return null;
        // Children are tried before the node's own graphics, and the last child first, so that the
        // first hit is the topmost one.
        var children = node.SceneObject.Children;
        for (var i = children.Count - 1; i >= 0; i--)
        {
            if (
                children[i].IsShown
                && children[i].Get<RectNode>() is { } child
                && Pick(child, pixel, onLayer, except) is { } found
            )
            {
                return found;
            }
        }

        // Without onLayer the node's layer is compared with itself and passes. The check comes
        // after the children, so a node on another layer does not hide children on the wanted one.
        if (!isInside || (onLayer ?? node.SceneObject.Layer) != node.SceneObject.Layer)
            return null;
        for (var i = node.Graphics.Count - 1; i >= 0; i--)
        {
            var graphic = node.Graphics[i];
            if (
                graphic.TakesPointer == TakesPointer.Always
                || (graphic.TakesPointer == TakesPointer.WherePictureShows && graphic.IsOpaqueAt(node.ToPart(pixel)))
            )
            {
                return graphic;
            }
        }
        return null;
    }

    bool IOverlay.Takes(Vector2 point) => Pick(point) is not null;

    /// <summary>
    /// Stricter than Takes: a graphic outside the interface layer can take a press without keeping
    /// it from the world.
    /// </summary>
    bool IOverlay.KeepsFromWorld(Vector2 point) => ReceivesPointer && Pick(Rect, point, Layers.Interface) is not null;

    object? IOverlay.ControlAt(Vector2 point) => FindPressed(Pick(point)?.SceneObject);

    /// <summary>A component that handles only the release or the click also counts as pressed.</summary>
    private static SceneObject? FindPressed(SceneObject? over) =>
        FindHandler<IPointerDown>(over) ?? FindHandler<IPointerUp>(over) ?? FindHandler<IPointerClick>(over);

    void IOverlay.Down(int pointer, Vector2 point, int button)
    {
        // Other mouse buttons do nothing here, but are still kept from the world.
        if (button != 0 || Pick(point)?.SceneObject is not { } over)
            return;
        var info = new PointerInfo
        {
            Pointer = pointer,
            Position = point,
            PressedAt = point,
            Over = over,
        };
        // The three searches climb independently from the same object. A press on a row's button
        // can therefore have the button as its click target and the list around it as its drag
        // target.
        var press = _presses[pointer] = new(
            info,
            FindPressed(over),
            FindHandler<IPointerClick>(over),
            FindHandler<IDrag>(over)
        );
        Tell<IPointerDown>(press.Down, info, static (one, pointer) => one.OnPointerDown(pointer));
    }

    void IOverlay.Move(int pointer, Vector2 point)
    {
        if (!_presses.TryGetValue(pointer, out var press))
        {
            // Other pointers do not hover, so without a press their moves have no effect.
            if (pointer == InputState.MouseFinger)
                Enter(Pick(point)?.SceneObject, point);
            return;
        }
        var info = Follow(press, point);
        if (pointer == InputState.MouseFinger)
            Enter(info.Over, point);
        if (!press.Drags)
        {
            // Only when click and drag belong to different objects is there something to tell
            // apart. The drag then waits until the pointer is more than 10 pixels from where it
            // was pressed: at 10 it is still a click, at 11 a drag. Otherwise the first move
            // starts the drag.
            var mayClick = press.Click is not null && press.Click != press.Drag;
            if (press.Drag is null || (mayClick && Vector2.Distance(point, info.PressedAt) <= DragDistance))
                return;
            press.Drags = true;
            // Dragging a list by one of its rows cancels the row's click.
            if (press.Drag != press.Click)
                press.Click = null;
            Tell<IDragBegin>(press.Drag, info, static (one, pointer) => one.OnDragBegin(pointer));
        }
        // The move that begins a drag also gets here, so OnDragBegin is followed at once by
        // OnDrag.
        Tell<IDrag>(press.Drag, info, static (one, pointer) => one.OnDrag(pointer));
    }

    void IOverlay.Up(int pointer, Vector2 point, int button)
    {
        if (!_presses.Remove(pointer, out var press))
            return;
        var info = Follow(press, point);
        Tell<IPointerUp>(press.Down, info, static (one, pointer) => one.OnPointerUp(pointer));
        // The release must lead to the same click handler as the press. Pressing a button and
        // letting go beside it gives OnPointerUp but no click.
        if (press.Click is not null && press.Click == FindHandler<IPointerClick>(info.Over))
            Tell<IPointerClick>(press.Click, info, static (one, pointer) => one.OnPointerClick(pointer));
        if (press.Drags)
            Tell<IDragEnd>(press.Drag, info, static (one, pointer) => one.OnDragEnd(pointer));
    }

    private PointerInfo Follow(Press press, Vector2 point)
    {
        var info = press.Pointer;
        // The old position is needed here, so Delta must be computed before Position is
        // overwritten. PressedAt stays untouched for the drag threshold.
        info.Delta = point - info.Position;
        info.Position = point;
        info.Over = Pick(point)?.SceneObject;
        return info;
    }

    void IOverlay.Wheel(Vector2 point, Vector2 notches) =>
        Tell<IWheel>(
            FindHandler<IWheel>(Pick(point)?.SceneObject),
            new() { Position = point, Notches = notches },
            static (one, pointer) => one.OnWheel(pointer)
        );

    bool IOverlay.Answer(Key key)
    {
        // An open drop-down comes first: whatever the key is, it closes the list and goes no
        // further.
        if (SceneObject.FindAll<DropDown>().Find(dropDown => dropDown.IsOpen) is { } open)
        {
            open.Close();
            return true;
        }
        var button = SceneObject.FindAll<Button>().FindLast(button => button.Answers(key) && CanBePressed(button));
        if (button is not null)
            Tell<IPointerClick>(button.SceneObject, new(), static (one, pointer) => one.OnPointerClick(pointer));
        return button is not null;
    }

    /// <summary>
    /// A key may press only what a pointer could. The button's middle must belong to this canvas
    /// and hit something inside the button, so one that is covered there does not answer.
    /// </summary>
    private bool CanBePressed(Button button)
    {
        var middle = button.Rect.WorldPoint(new(0.5f));
        return button.IsInteractable
            && Overlays.Topmost(middle) == this
            && Pick(middle)!.SceneObject.IsInside(button.SceneObject);
    }

    void IOverlay.LeaveHover() => Enter(null, default);

    /// <summary>An object and all its ancestors count as hovered. Exit events are sent before enter events.</summary>
    private void Enter(SceneObject? over, Vector2 point)
    {
        if (over is null && _entered.Count == 0)
            return;
        var info = new PointerInfo { Position = point, Over = over };
        // Runs backwards because entries are removed on the way.
        for (var i = _entered.Count - 1; i >= 0; i--)
        {
            var left = _entered[i];
            // Ancestors common to the old and the new object stay hovered. Moving between two
            // buttons of one panel leaves the first button but not the panel.
            if (left.IsShown && over?.IsInside(left) == true)
                continue;
            _entered.RemoveAt(i);
            Tell<IPointerLeave>(left, info, static (one, pointer) => one.OnPointerLeave(pointer));
        }
        // The climb stops below the canvas's own object, which gets no hover events.
        for (var above = over; above is not null && above != SceneObject; above = above.Parent)
        {
            if (_entered.Contains(above))
                continue;
            _entered.Add(above);
            Tell<IPointerEnter>(above, info, static (one, pointer) => one.OnPointerEnter(pointer));
        }
    }

    /// <summary>
    /// Returns the nearest object, beginning with the given one, that has an enabled component of
    /// this type. A disabled handler is passed over in favour of an ancestor's.
    /// </summary>
    private static SceneObject? FindHandler<T>(SceneObject? one)
        where T : class
    {
        for (; one is not null; one = one.Parent)
        {
            foreach (var component in one.Components)
            {
                if (component is T && component.IsEnabled)
                    return one;
            }
        }

        return null;
    }

    private static void Tell<T>(SceneObject? handler, PointerInfo pointer, Action<T, PointerInfo> tell)
        where T : class
    {
        // The target was chosen at an earlier event or before other handlers ran, and may have
        // been destroyed since.
        if (handler is null || handler.IsGone)
            return;
        foreach (var component in handler.Components)
        {
            if (component is not T one || !component.IsEnabled)
                continue;
            // A handler that throws is logged, and the object's other components and the caller's
            // remaining events still get their turn.
            try
            {
                tell(one, pointer);
            }
            catch (Exception error)
            {
                PlatformLog.Error(error, $"{component.GetType().Name} of \"{handler.Path}\" failed ({typeof(T).Name})");
            }
        }
    }
}
