namespace Hexmarch.Engine.Documents;

using Hexmarch.Engine.Painting;
using static MathF;

/// <summary>
/// Arranges elements by the flexbox rules of the web, with borders and paddings inside the stated sizes and columns as
/// the usual direction. Widths are settled first, from the parent down; heights follow from them. Measurements are
/// cached until an element inside changes, so a change costs the path up to the root and little else.
/// </summary>
internal sealed partial class FlexLayout
{
    /// <summary>
    /// A child while its parent arranges it: "main" runs along the parent's direction, "cross" across it.
    /// </summary>
    private struct Item
    {
        public Element Element;
        public Sides Margin;
        public float Base;
        public float Min;
        public float Max;
        public float Main;
        public float Cross;

        /// <summary>The cross size is the child's own, not that of the line.</summary>
        public bool HasCross,
            IsSettled;
        public int Line;
    }

    // One array for all levels: each arranges its items above those of its parent.
    private Item[] _items = new Item[256];
    private int _top;

    /// <summary>Arranges the inside of an element whose size is known.</summary>
    /// <param name="isFixed">the height does not depend on the content: parts of it can be taken</param>
    public void Arrange(Element element, float width, float height, bool isFixed)
    {
        if (element.Layout.IsArrangedIn(width, height, isFixed))
            return;
        Solve(element, width, height, isFixed, place: true);
        element.Stale &= ~Stale.Layout;
    }

    /// <summary>The min-content and max-content width, border and padding included.</summary>
    private (float Smallest, float Natural) Widths(Element element)
    {
        if (element.Layout.Widths is { } known)
            return known;
        var edge = Edge(element);
        var (smallest, natural) = element.HasContent ? element.MeasureWidths() : default;
        var style = element.Computed;
        var isRow = IsRow(style);
        var count = 0;
        var gap = style[StyleKey.ColumnGap].Length.In(0);
        foreach (var child in element.Parts)
        {
            if (!IsInFlow(child))
                continue;
            var margin = Margin(child, 0);
            var (low, high) = Widths(child);
            if (child.Computed[StyleKey.Width].Length is { Unit: Unit.Pixels, Value: var own })
                low = high = own;
            low = ClampWidth(child, low, float.NaN) + margin.Left + margin.Right;
            high = ClampWidth(child, high, float.NaN) + margin.Left + margin.Right;
            var sum = isRow && style.FlexWrap == Wrapping.NoWrap;
            var gapBefore = count > 0 ? gap : 0;
            smallest = sum ? smallest + low + gapBefore : Max(smallest, low);
            natural = isRow ? natural + high + gapBefore : Max(natural, high);
            count++;
        }
        var widths = (smallest + edge.Left + edge.Right, natural + edge.Left + edge.Right);
        element.Layout.Remember(widths);
        return widths;
    }

    /// <summary>The height that an element takes by itself at this width.</summary>
    private float HeightAt(Element element, float width)
    {
        if (element.Layout.HeightAt(width) is { } known)
            return known;
        var height = Solve(element, width, float.NaN, isFixed: false, place: false);
        element.Layout.Remember(width, height);
        return height;
    }

    private static bool IsInFlow(Element child) =>
        child.Computed.Display != DisplayStyle.None && child.Computed.Position == Position.Relative;

    private static bool IsRow(ComputedStyle style) => style.FlexDirection is Direction.Row or Direction.RowReverse;

    /// <summary>Border and padding together.</summary>
    public static Sides Edge(Element element)
    {
        var style = element.Computed;
        var room = element.Layout.RoomWidth;
        return new(Side(0), Side(1), Side(2), Side(3));
        float Side(int side) =>
            style[StyleKey.BorderLeftWidth + side].Number + style[StyleKey.PaddingLeft + side].Length.In(room);
    }

    private static Sides Border(Element element)
    {
        var style = element.Computed;
        return new(Side(0), Side(1), Side(2), Side(3));
        float Side(int side) => style[StyleKey.BorderLeftWidth + side].Number;
    }

    /// <summary>Automatic margins count as 0 until there is room to share.</summary>
    private static Sides Margin(Element element, float room)
    {
        var style = element.Computed;
        return new(Side(0), Side(1), Side(2), Side(3));
        float Side(int side) => Or(style[StyleKey.MarginLeft + side].Length.In(room), 0);
    }

    private static bool IsAuto(Element element, StyleKey key) => element.Computed[key].Length.IsAuto;

    private static float Or(float value, float other) => float.IsNaN(value) ? other : value;

    private static float ClampWidth(Element child, float width, float room) =>
        Clamp(
            width,
            child,
            StyleKey.MinWidth,
            StyleKey.MaxWidth,
            room,
            Edge(child) is var edge ? edge.Left + edge.Right : 0
        );

    private static float ClampHeight(Element child, float height, float room) =>
        Clamp(
            height,
            child,
            StyleKey.MinHeight,
            StyleKey.MaxHeight,
            room,
            Edge(child) is var edge ? edge.Top + edge.Bottom : 0
        );

    /// <summary>The lower limit wins over the upper one, and nothing is smaller than its border and padding.</summary>
    private static float Clamp(float size, Element child, StyleKey min, StyleKey max, float room, float edge)
    {
        size = Min(size, Or(child.Computed[max].Length.In(room), float.PositiveInfinity));
        return Max(Max(size, Or(child.Computed[min].Length.In(room), 0)), edge);
    }

    /// <summary>
    /// The fit-content width: the natural one, capped by the available one, but at least min-content.
    /// </summary>
    private float Fitting(Element child, float room)
    {
        var (smallest, natural) = Widths(child);
        return Min(natural, Max(smallest, room));
    }
}
