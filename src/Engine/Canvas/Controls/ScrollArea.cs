namespace Hexmarch.Engine.Canvases;

using System.Numerics;

/// <summary>
/// Clips its content, a child of its object, and scrolls it by drag and wheel, with inertia and elastic ends.
/// </summary>
public sealed class ScrollArea : CanvasPart, IDragBegin, IDrag, IDragEnd, IWheel
{
    private const float Slack = 0.4f,
        PixelsPerNotch = 100,
        SpringPerSecond = 14,
        KeptPerSecond = 0.135f,
        Stopped = 5;

    private bool _isDragged;
    private Vector2 _offsetBefore;
    private Vector2 _speed;

    public RectNode? content;

    /// <summary>The axes along which it can scroll now.</summary>
    public bool vertical = true,
        horizontal;

    /// <summary>How far the content is moved: to the left and up.</summary>
    public Vector2 Offset
    {
        get
        {
            if (content is null)
                return default;
            var at = content.SceneObject.LocalPosition;
            return new(
                -Rect.Pivot.X * Rect.Width - (at.X - content.Pivot.X * content.Width),
                at.Y + (1 - content.Pivot.Y) * content.Height - (1 - Rect.Pivot.Y) * Rect.Height
            );
        }
        set
        {
            if (content is null)
                return;
            var move = value - Offset;
            if (move != default)
                content.SceneObject.LocalPosition += new Vector3(-move.X, move.Y, 0);
        }
    }

    /// <summary>How far the content reaches beyond the area.</summary>
    public Vector2 Longest => content is null ? default : Vector2.Max(default, content.Size - Rect.Size);
    private Vector2 Fitting => Vector2.Clamp(Offset, default, Longest);

    /// <summary>
    /// The normalised scroll position, from 0, 0 (left, bottom) to 1, 1 (right, top). It leaves that range while the
    /// content is pulled beyond an end.
    /// </summary>
    public Vector2 Place
    {
        get
        {
            var part = Offset / Vector2.Max(Vector2.One, Longest);
            return new(part.X, 1 - part.Y);
        }
        set => Offset = new Vector2(value.X, 1 - value.Y) * Longest;
    }

    // Also runs while the component is disabled, which only stops scrolling.
    protected override void WhenCreated() => Rect.ClipsContent = true;

    protected override void WhenDestroyed() => Rect.ClipsContent = false;

    /// <summary>Moves the content just far enough to show a rectangle inside it.</summary>
    public void Reveal(RectNode inside)
    {
        var topLeft = Rect.ToPart(inside.WorldPoint(new(0, 1)));
        var bottomRight = Rect.ToPart(inside.WorldPoint(new(1, 0)));
        var before = Vector2.Min(Vector2.Zero, new(topLeft.X, 1 - topLeft.Y));
        var beyond = Vector2.Max(Vector2.Zero, new(bottomRight.X - 1, -bottomRight.Y));
        Offset += Allowed((before + beyond) * Rect.Size);
        Offset = Fitting;
    }

    public void OnDragBegin(PointerInfo pointer)
    {
        // A drag across the scroll direction drags an item out of the list, and does not scroll.
        var way = pointer.Position - pointer.PressedAt;
        var along = Allowed(way);
        _isDragged = 2 * along.Length() >= (way - along).Length();
        _offsetBefore = Offset;
        _speed = default;
    }

    /// <summary>The drag turns out to take an item out of the list: the list goes back to where it was.</summary>
    public void TakeBackDrag()
    {
        if (!_isDragged)
            return;
        _isDragged = false;
        Offset = _offsetBefore;
        _speed = default;
    }

    public void OnDrag(PointerInfo pointer)
    {
        if (!_isDragged)
            return;
        var way = Allowed(new Vector2(-pointer.Delta.X, pointer.Delta.Y) / SceneObject.Scale.X);
        Offset += way * (Offset == Fitting ? 1 : Slack);
        var seconds = Math.Max(Stage.Clock.RealDelta, 0.001f);
        _speed = Vector2.Lerp(_speed, way / seconds, 0.5f);
    }

    public void OnDragEnd(PointerInfo pointer) => _isDragged = false;

    public void OnWheel(PointerInfo pointer)
    {
        var notches = vertical || pointer.Notches.X != 0 ? pointer.Notches : new(pointer.Notches.Y, 0);
        _speed = default;
        Offset += Allowed(notches * PixelsPerNotch);
        Offset = Fitting;
    }

    private Vector2 Allowed(Vector2 way) => new(horizontal ? way.X : 0, vertical ? way.Y : 0);

    protected override void EachLateFrame()
    {
        if (_isDragged || content is null)
            return;
        var seconds = Stage.Clock.RealDelta;
        var (offset, fitting) = (Offset, Fitting);
        if (offset != fitting)
        {
            // Springs back to the end, and snaps to it when close.
            _speed = default;
            var next = Vector2.Lerp(offset, fitting, 1 - MathF.Exp(-SpringPerSecond * seconds));
            Offset = Vector2.Distance(next, fitting) < 0.5f ? fitting : next;
        }
        else if (_speed.Length() > Stopped)
        {
            Offset += Allowed(_speed) * seconds;
            _speed *= MathF.Pow(KeptPerSecond, seconds);
        }
    }
}
