namespace Hexmarch.Engine.Documents;

using System.Numerics;

public sealed partial class Panel
{
    private readonly Dictionary<int, Press> _presses = [];
    private List<Element> _hovered = [];
    private List<Element> _wasHovered = [];
    private Vector2? _mouse;

    /// <summary>A pointer that is down or captured.</summary>
    private sealed class Press
    {
        public Element? Target;
        public Element? Holder;

        /// <summary>The target and all above it when it was pressed; it may be somewhere else by now.</summary>
        public readonly List<Element> Active = [];
        public Vector2 Position,
            Start;

        /// <summary>A captured pointer produces no click.</summary>
        public bool WasCaptured;
    }

    /// <summary>The topmost element that a press here would reach.</summary>
    public Element? Pick(Vector2 at)
    {
        for (var i = Root.Parts.Count - 1; i >= 0; i--)
        {
            if (Pick(Root.Parts[i], at) is { } found)
                return found;
        }

        return null;
    }

    private static Element? Pick(Element element, Vector2 at)
    {
        var style = element.Computed;
        if (style.Display == DisplayStyle.None || !element.HasStyle)
            return null;
        var local = element.ToLocal(at);
        var isInside = local.X >= 0 && local.Y >= 0 && local.X < element.Width && local.Y < element.Height;
        if (!isInside && style.Overflow == Overflow.Hidden)
            return null;
        for (var i = element.Parts.Count - 1; i >= 0; i--)
        {
            if (Pick(element.Parts[i], at) is { } found)
                return found;
        }

        return isInside && element.TakesPointer && style.Visibility == Visibility.Visible ? element : null;
    }

    /// <summary>A press begins. Where no element takes it, nothing happens.</summary>
    public void Down(int pointer, Vector2 at, int button = 0)
    {
        if (Pick(at) is not { } target)
            return;
        var press = _presses[pointer] = new()
        {
            Target = target,
            Position = at,
            Start = at,
        };
        for (var element = target; element is not null; element = element.Parent)
            press.Active.Add(element);
        foreach (var element in press.Active)
            element.SetState(ElementState.Active, true);
        target.Send(
            new PointerDown
            {
                Pointer = pointer,
                Position = at,
                Button = button,
            }
        );
        // A list that captured the press may scroll, so the click's target is decided at the release.
        if (press.Holder is null || press.Holder == target)
            FocusAt(target);
    }

    public void Move(int pointer, Vector2 at)
    {
        var press = _presses.GetValueOrDefault(pointer);
        press?.Position = at;
        var target = press?.Holder ?? Pick(at);
        if (pointer == InputState.MouseFinger)
        {
            _mouse = at;
            Hover(target, at);
        }
        target?.Send(new PointerMove { Pointer = pointer, Position = at });
    }

    public void Up(int pointer, Vector2 at, int button = 0)
    {
        if (!_presses.TryGetValue(pointer, out var press))
            return;
        var target = press.Holder ?? Pick(at);
        target?.Send(
            new PointerUp
            {
                Pointer = pointer,
                Position = at,
                Button = button,
            }
        );
        _presses.Remove(pointer);
        foreach (var element in press.Active)
            element.SetState(ElementState.Active, false);
        if (button != 0 || press.WasCaptured || target is null || press.Target?.Panel != this)
            return;

        // A dialog that is still opening moves its buttons away below a pointer that stands still.
        if (at == press.Start && IsOnScreen(press.Target))
            target = press.Target;
        // Pressed on a row's icon and released on its name is a click on the row.
        var clicked = press.Target;
        while (clicked is not null && !target.IsInside(clicked))
            clicked = clicked.Parent;
        if (clicked is not null && clicked != Root && clicked.IsEnabled && press.Target.IsEnabled)
            clicked.Send(new Click { Pointer = pointer, Position = at });
    }

    private static bool IsOnScreen(Element? element)
    {
        while (element is { IsDisplayed: true })
            element = element.Parent;
        return element is null;
    }

    public void Wheel(Vector2 at, Vector2 notches) =>
        Pick(at)?.Send(new WheelTurned { Position = at, Notches = notches });

    /// <summary>Clicks the topmost element that answers Escape or Enter and is not covered. False without one.</summary>
    public bool Answer(Key key)
    {
        foreach (var element in Enumerable.Reverse(Root.FindAll<Element>()))
        {
            var answers = key == Key.Escape ? element.AnswersEscape : element.AnswersEnter;
            if (!answers || !element.IsEnabled)
                continue;
            var middle = new Vector2(element.WorldRect.MidX, element.WorldRect.MidY);
            if (Pick(middle)?.IsInside(element) != true)
                continue;
            element.Send(new Click { Position = middle });
            return true;
        }

        return false;
    }

    internal void Capture(int pointer, Element? holder)
    {
        if (!_presses.TryGetValue(pointer, out var press) || press.Holder == holder)
            return;
        var before = press.Holder;
        press.Holder = holder;
        press.WasCaptured |= holder is not null;
        if (holder is not null)
            before?.Send(new CaptureLost { Pointer = pointer, Position = press.Position }, bubbles: false);
    }

    internal bool Holds(int pointer, Element element) =>
        _presses.TryGetValue(pointer, out var press) && press.Holder == element;

    /// <summary>Checked once a frame: an element that only moved to another parent keeps its capture.</summary>
    private void ReleaseLostCaptures()
    {
        foreach (var (pointer, press) in _presses)
        {
            if (press.Holder is not { } holder || holder.Panel == this)
                continue;
            press.Holder = null;
            holder.Send(new CaptureLost { Pointer = pointer, Position = press.Position }, bubbles: false);
        }
        if (Focus is { Panel: null } gone)
            gone.Unfocus();
    }

    /// <summary>The mouse is elsewhere, for example over a window or a map.</summary>
    public void LeaveHover()
    {
        _mouse = null;
        Hover(null, default);
    }

    /// <summary>Something may have come under the mouse, or gone, while it stood still.</summary>
    private void RefreshHover()
    {
        if (_mouse is { } at && !_presses.ContainsKey(InputState.MouseFinger))
            Hover(Pick(at), at);
    }

    private void Hover(Element? target, Vector2 at)
    {
        if (_hovered.Count == 0 ? target is null : _hovered[0] == target)
            return;
        (_hovered, _wasHovered) = (_wasHovered, _hovered);
        _hovered.Clear();
        for (var element = target; element is not null; element = element.Parent)
            _hovered.Add(element);
        foreach (var element in _wasHovered.ToArray())
        {
            if (_hovered.Contains(element))
                continue;
            element.SetState(ElementState.Hover, false);
            element.Send(new PointerLeave { Position = at }, bubbles: false);
        }
        foreach (var element in _hovered.ToArray())
        {
            if (_wasHovered.Contains(element))
                continue;
            element.SetState(ElementState.Hover, true);
            element.Send(new PointerEnter { Position = at }, bubbles: false);
        }
    }

    /// <summary>The element with the keyboard focus; there is one for the whole screen.</summary>
    public static Element? Focus { get; internal set; }

    /// <summary>A press or click on a focusable element gives it the focus; one elsewhere clears the focus.</summary>
    internal static void FocusAt(Element? target)
    {
        while (target is not null && !(target.TakesFocus && target.IsEnabled))
            target = target.Parent;
        if (target is not null)
            target.TakeFocus();
        else
            Focus?.Unfocus();
    }
}
