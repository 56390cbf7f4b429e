namespace Hexmarch.Engine.Documents;

using System.Numerics;
using Kiv;

public enum ScrollWay
{
    Vertical,
    Horizontal,
    Both,
}

/// <summary>
/// Shows a part of its content and moves it by the wheel, its scrollers or code. Children added to it go into
/// <see cref="Content"/>.
/// </summary>
public class ScrollView : Element
{
    private const float PixelsPerNotch = 100;
    private const int SmoothScrollTime = 160;

    private ScrollWay _way;
    private Vector2 _offset;
    private Vector2 _target;
    private TimedCall? _smoothScroll;

    public ScrollView()
        : this(ScrollWay.Vertical) { }

    public ScrollView(ScrollWay way)
    {
        Style.Overflow = Overflow.Hidden;
        AddClass("scroll-view");
        AddPart(Frame = new() { Class = "scroll-frame", Style = { FlexGrow = 1, Overflow = Overflow.Hidden } });
        Frame.Add(Viewport = new() { Class = "scroll-viewport", Style = { FlexGrow = 1, Overflow = Overflow.Hidden } });
        Viewport.Add(Content = new() { Class = "scroll-content", Style = { FlexShrink = 0 } });
        Frame.Add(VerticalScroller = new(this, isVertical: true));
        Frame.Add(HorizontalScroller = new(this, isVertical: false));

        Viewport.On<GeometryChanged>(_ => Offset = _offset);
        Content.On<GeometryChanged>(_ => Offset = _offset);
        On<WheelTurned>(Turn);
        Way = way;
    }

    public override Element Inside => Content ?? this;

    /// <summary>Holds the viewport and the scrollers.</summary>
    public Element Frame { get; }
    public Element Viewport { get; }
    public Element Content { get; }
    public Scroller VerticalScroller { get; }
    public Scroller HorizontalScroller { get; }

    /// <summary>
    /// The direction in which the content may be longer than the view; children stand in a column, or in a row when it
    /// is horizontal.
    /// </summary>
    public ScrollWay Way
    {
        get => _way;
        set
        {
            _way = value;
            // The content stretches across the scroll direction and has any length along it.
            Viewport.Style.FlexDirection = value == ScrollWay.Horizontal ? Direction.Row : Direction.Column;
            Content.Style.FlexDirection = value == ScrollWay.Horizontal ? Direction.Row : Direction.Column;
            Content.Style.AlignSelf = value == ScrollWay.Both ? Align.Start : null;
            Content.Style.MinWidth = value == ScrollWay.Both ? Length.Percent(100) : null;
        }
    }

    /// <summary>How far the content is moved; it stays between the ends.</summary>
    public Vector2 Offset
    {
        get => _offset;
        set
        {
            _smoothScroll?.Stop();
            Show(_target = Fitting(value));
        }
    }

    /// <summary>How far the content reaches beyond the view.</summary>
    public Vector2 Longest => Vector2.Max(Vector2.Zero, Content.Size - Viewport.Size);

    private Vector2 Fitting(Vector2 offset) => Vector2.Clamp(offset, Vector2.Zero, Longest);

    private void Show(Vector2 offset)
    {
        _offset = offset;
        Content.Style.Translate = (-offset.X, -offset.Y);
        VerticalScroller.Refresh();
        HorizontalScroller.Refresh();
    }

    private void Turn(WheelTurned wheel)
    {
        var way = _way == ScrollWay.Horizontal && wheel.Notches.X == 0 ? new(wheel.Notches.Y, 0) : wheel.Notches;
        var target = Fitting(_target + way * PixelsPerNotch);
        // At the end of its range the wheel scrolls the list around this one.
        if (target == _target)
            return;
        wheel.Stop();
        var from = _offset;
        _smoothScroll?.Stop();
        _target = target;
        _smoothScroll = Animate(
            0,
            1,
            SmoothScrollTime,
            part => Show(Vector2.Lerp(from, target, part)),
            EaseType.easeOutCubic
        );
    }

    protected internal override void Read(ElementAttributes attributes)
    {
        base.Read(attributes);
        Way = attributes.Value("way", Way);
    }
}
