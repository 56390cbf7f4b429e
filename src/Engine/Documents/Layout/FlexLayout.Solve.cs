/*
 * Works out the sizes of an element's children, first along the main direction, then across it.
 * Solve adds an item for each child in the flow, breaks the items into lines, lets Flex share out
 * the free room and asks CrossOfLine how thick each line is. The items lie in _items, a stack that
 * ends at _top: a Solve owns the entries from the _top it found and gives them back when it ends,
 * so that one running inside another works above them. NaN stands for a size that is not known.
 */
namespace Hexmarch.Engine.Documents;

using static MathF;

internal sealed partial class FlexLayout
{
    /// <summary>
    /// Tolerance for rounding in float sums. Cells that fill the room exactly stay in one line, and
    /// Flex does not start another round for a trifle.
    /// </summary>
    private const float Slack = 0.005f;

    /// <summary>
    /// Sizes the children of an element at a known width. Without a height the content says how high the element gets;
    /// with <paramref name="place"/> every child gets its place and arranges its own inside.
    /// </summary>
    private float Solve(Element element, float width, float height, bool isFixed, bool place)
    {
        var edge = Edge(element);
        var roomWidth = Max(0, width - edge.Left - edge.Right);
        var roomHeight = float.IsNaN(height) ? float.NaN : Max(0, height - edge.Top - edge.Bottom);
        var first = _top;
        var style = element.Computed;
        // Percentages of heights get NaN unless the height is fixed, as a share of a height that
        // the content decides would go round in a circle.
        var axis = new Axis(IsRow(style), roomWidth, roomHeight, isFixed ? roomHeight : float.NaN, style);

        foreach (var child in element.Parts)
        {
            if (IsInFlow(child))
                AddItem(child, axis);
        }

        var lines = BreakLines(first, axis);
        float used = 0;
        float longest = 0;
        for (int line = 0, start = first; line < lines; line++)
        {
            var end = EndOfLine(start);
            Flex(start, end, axis);
            longest = Max(longest, Length(start, end, axis));
            used += CrossOfLine(start, end, axis) + (line > 0 ? axis.CrossGap : 0);
            start = end;
        }

        // A row is as high as its lines together, a column as its longest line. In a row that does
        // not wrap, the line reports the known room, so the result tells the content's height only
        // when the height is NaN.
        var content = axis.IsRow ? used : longest;
        if (element.HasContent)
            content = Max(content, element.MeasureHeight(roomWidth));
        if (place)
        {
            Place(element, first, lines, used, axis, edge);
            PlaceFree(element, width, height, axis, edge);
        }
        // Only now, because placing still reads the entries while inner calls work above them.
        _top = first;
        return content + edge.Top + edge.Bottom;
    }

    /// <summary>The parent's direction and its available main and cross size; NaN where the content decides.</summary>
    private readonly struct Axis(
        bool isRow,
        float roomWidth,
        float roomHeight,
        float partsOfHeight,
        ComputedStyle style
    )
    {
        public readonly bool IsRow = isRow;
        public readonly float RoomWidth = roomWidth;

        /// <summary>What percentages of heights refer to.</summary>
        public readonly float PartsOfHeight = partsOfHeight;
        public readonly float Main = isRow ? roomWidth : roomHeight;
        public readonly float Cross = isRow ? roomHeight : roomWidth;
        /// <summary>
        /// Percentages of gaps refer to the width in both directions.
        /// </summary>
        public readonly float MainGap = style[isRow ? StyleKey.ColumnGap : StyleKey.RowGap].Length.In(roomWidth);
        public readonly float CrossGap = style[isRow ? StyleKey.RowGap : StyleKey.ColumnGap].Length.In(roomWidth);
        public readonly bool Wraps = style.FlexWrap != Wrapping.NoWrap;
        public readonly ComputedStyle Style = style;

        /// <summary>The width of a child in a grid; NaN elsewhere.</summary>
        public float CellWidth
        {
            get
            {
                // As many cells of this width as fit, but at least one, and then resized to fill
                // the row. The gap is added to the room because n cells have n - 1 gaps: a width
                // of 350, a gap of 10 and cells of 100 give 360 / 110, so 3 columns of 110.
                var cell = Style[StyleKey.GridCell].Number;
                var columns =
                    cell > 0
                        ? Max(1, Floor((RoomWidth + MainGap) / (cell + MainGap)))
                        : Style[StyleKey.GridColumns].Number;
                return IsRow && columns >= 1 ? (RoomWidth - MainGap * (columns - 1)) / columns : float.NaN;
            }
        }

        public float MainMargin(in Item item) =>
            IsRow ? item.Margin.Left + item.Margin.Right : item.Margin.Top + item.Margin.Bottom;

        public float CrossMargin(in Item item) =>
            IsRow ? item.Margin.Top + item.Margin.Bottom : item.Margin.Left + item.Margin.Right;

        public Align AlignOf(Element child) =>
            child.Computed.AlignSelf is var own and not Align.Auto ? own : Style.AlignItems;

        /// <summary>Whether a child without a size of its own fills the line.</summary>
        public bool Stretches(Element child) =>
            AlignOf(child) == Align.Stretch
            && !IsAuto(child, IsRow ? StyleKey.MarginTop : StyleKey.MarginLeft)
            && !IsAuto(child, IsRow ? StyleKey.MarginBottom : StyleKey.MarginRight);
    }

    /// <summary>
    /// In a column the width is settled here, as the height is measured at that width. In a row the
    /// height waits for CrossOfLine, since Flex may still change the width.
    /// </summary>
    private void AddItem(Element child, in Axis axis)
    {
        child.Layout.RoomWidth = axis.RoomWidth;
        var style = child.Computed;
        var item = new Item { Element = child, Margin = Margin(child, axis.RoomWidth) };
        var ownWidth = Or(style[StyleKey.Width].Length.In(axis.RoomWidth), axis.CellWidth);
        var ownHeight = style[StyleKey.Height].Length.In(axis.PartsOfHeight);
        var clips = style.Overflow == Overflow.Hidden;
        float own;
        float content;
        float least;
        float most;
        if (axis.IsRow)
        {
            var (smallest, natural) = Widths(child);
            own = ownWidth;
            content = natural;
            // Without a stated minimum, a child that clips may shrink to nothing, another one to
            // its smallest width or its stated width if that is less: 80 and 50 give 50.
            least = Or(
                style[StyleKey.MinWidth].Length.In(axis.RoomWidth),
                clips ? 0 : Min(smallest, Or(own, smallest))
            );
            most = Or(style[StyleKey.MaxWidth].Length.In(axis.RoomWidth), float.PositiveInfinity);
        }
        else
        {
            // False marks a child that PlaceLine stretches to the line.
            item.HasCross = !float.IsNaN(ownWidth) || !axis.Stretches(child);
            var room = axis.RoomWidth - item.Margin.Left - item.Margin.Right;
            // In a wrapping column the width of a line is not known yet.
            item.Cross = ClampWidth(
                child,
                item.HasCross || axis.Wraps ? Or(ownWidth, Fitting(child, room)) : room,
                axis.RoomWidth
            );
            own = ownHeight;
            // A child of a stated height that clips needs no measuring; the others never get lower than their content.
            content = clips && !float.IsNaN(own) ? own : HeightAt(child, item.Cross);
            least = Or(
                style[StyleKey.MinHeight].Length.In(axis.PartsOfHeight),
                clips ? 0 : Min(content, Or(own, content))
            );
            most = Or(style[StyleKey.MaxHeight].Length.In(axis.PartsOfHeight), float.PositiveInfinity);
        }
        var edge = Edge(child);
        // The first that is known counts: the basis, the stated size, the content.
        item.Base = Or(Or(style.FlexBasis.In(axis.IsRow ? axis.RoomWidth : axis.PartsOfHeight), own), content);
        // A maximum limits the automatic minimum, but a stated minimum is put back below and wins:
        // 200 with a maximum of 150 gives 200. The child's own edges are the lower bound in any
        // case.
        item.Min = Max(Min(least, most), axis.IsRow ? edge.Left + edge.Right : edge.Top + edge.Bottom);
        item.Max = most;
        if (style[axis.IsRow ? StyleKey.MinWidth : StyleKey.MinHeight].Length.Unit != Unit.Auto)
            item.Min = Max(item.Min, least);
        item.Main = Max(Min(item.Base, item.Max), item.Min);
        if (_top == _items.Length)
            Array.Resize(ref _items, _top * 2);
        // Stored last, since measuring the child may use the array and its end as well.
        _items[_top++] = item;
    }

    /// <summary>
    /// In a room of 100 with a gap of 10, three items of 40 reach 40, 90 and 140, so the third
    /// opens a new line. The first item never does, so no line is empty. With an unknown main size
    /// the comparison fails and all items stay in one line.
    /// </summary>
    private int BreakLines(int first, in Axis axis)
    {
        var line = 0;
        var length = 0f;
        for (var i = first; i < _top; i++)
        {
            var size = _items[i].Main + axis.MainMargin(_items[i]);
            var starts = i == first || _items[i - 1].Line != line;
            if (axis.Wraps && i > first && length + axis.MainGap + size > axis.Main + Slack)
            {
                line = line + 1;
                length = 0;
                starts = true;
            }
            length += size + (starts ? 0 : axis.MainGap);
            _items[i].Line = line;
        }
        return _top == first ? 0 : line + 1;
    }

    /// <summary>
    /// Returns the index after the line's last item, where the next line starts. The start must be
    /// an item of the running Solve.
    /// </summary>
    private int EndOfLine(int start)
    {
        var end = start + 1;
        while (end < _top && _items[end].Line == _items[start].Line)
            end++;
        return end;
    }

    private float Length(int start, int end, in Axis axis)
    {
        var length = axis.MainGap * (end - start - 1);
        for (var i = start; i < end; i++)
            length += _items[i].Main + axis.MainMargin(_items[i]);
        return length;
    }

    /// <summary>Grows or shrinks the items of a line, and repeats until none breaks its limits.</summary>
    private void Flex(int start, int end, in Axis axis)
    {
        // In an unknown room nothing grows or shrinks; the items keep the sizes from AddItem.
        if (float.IsNaN(axis.Main))
            return;
        var grows = Length(start, end, axis) < axis.Main;
        for (var i = start; i < end; i++)
        {
            ref var item = ref _items[i];
            // Left out are items without a share and those whose limit already works against the
            // direction, such as a growing item that its maximum holds below its base.
            item.IsSettled = Share(item, grows) == 0 || (grows ? item.Base > item.Main : item.Base < item.Main);
        }
        float? atFirst = null;
        while (true)
        {
            // Settled items count with their final size and the others with their base, so each
            // round shares out the room anew.
            var free = axis.Main - axis.MainGap * (end - start - 1);
            float shares = 0;
            float factors = 0;
            for (var i = start; i < end; i++)
            {
                ref var item = ref _items[i];
                free -= axis.MainMargin(item) + (item.IsSettled ? item.Main : item.Base);
                if (item.IsSettled)
                    continue;
                // Shrinking is weighted by base: if 40 are missing, bases of 100 and 300 with
                // equal factors lose 10 and 30.
                shares += Share(item, grows);
                factors += grows ? item.Element.Computed.FlexGrow : item.Element.Computed.FlexShrink;
            }
            if (shares == 0)
                return;
            // Kept from the first round, since small factors refer to it: 100 free and a single
            // factor of 0.25 give 25.
            atFirst ??= free;
            // Grow factors that add up to less than 1 take only that part of the free space.
            if (factors < 1 && Abs(atFirst.Value * factors) < Abs(free))
                free = atFirst.Value * factors;

            // What the limits have added or taken in sum. Take 300 for three items with base 0 and
            // factor 1, one of them at most 50: each wants 100, the sum is -50, the limited one is
            // settled, and the others get 125 in the next round.
            var broken = 0f;
            for (var i = start; i < end; i++)
            {
                ref var item = ref _items[i];
                if (item.IsSettled)
                    continue;
                var wanted = item.Base + free * Share(item, grows) / shares;
                item.Main = Max(Min(wanted, item.Max), item.Min);
                broken += item.Main - wanted;
            }
            for (var i = start; i < end; i++)
            {
                ref var item = ref _items[i];
                if (item.IsSettled)
                    continue;
                var wanted = item.Base + free * Share(item, grows) / shares;
                // A positive sum settles the items that a minimum has raised, a negative one those
                // that a maximum has cut. At least one drops out per round, so the loop ends.
                item.IsSettled = Abs(broken) < Slack || (broken > 0 ? item.Main > wanted : item.Main < wanted);
            }
            if (Abs(broken) < Slack)
                return;
        }
    }

    /// <summary>Shrinking is weighted by size.</summary>
    private static float Share(in Item item, bool grows) =>
        grows ? item.Element.Computed.FlexGrow : item.Element.Computed.FlexShrink * item.Base;

    /// <summary>
    /// Sizes the line's children across it; the largest decides, unless there is only one line in a known room.
    /// </summary>
    private float CrossOfLine(int start, int end, in Axis axis)
    {
        var cross = 0f;
        for (var i = start; i < end; i++)
        {
            // Needs the widths that Flex has left, as a height is measured at the final width. In
            // a column, AddItem has already set the cross size.
            if (axis.IsRow)
            {
                var child = _items[i].Element;
                var own = child.Computed[StyleKey.Height].Length.In(axis.PartsOfHeight);
                var size = ClampHeight(
                    child,
                    float.IsNaN(own) ? HeightAt(child, _items[i].Main) : own,
                    axis.PartsOfHeight
                );
                _items[i].Cross = size;
                // A child that stretches is measured too, since its content may decide how thick
                // the line gets.
                _items[i].HasCross = !float.IsNaN(own) || !axis.Stretches(child);
            }
            cross = Max(cross, _items[i].Cross + axis.CrossMargin(_items[i]));
        }
        // A single line in a known room takes all of it, whether its children are smaller or
        // larger.
        return axis.Wraps || float.IsNaN(axis.Cross) ? cross : axis.Cross;
    }
}
