/*
 * Turns the sizes that Solve has found into places. Place goes from line to line across the main
 * direction, PlaceLine goes along the children of one line, and PlaceFree handles the absolutely
 * positioned children, which take no part in the lines. All of them end in Settle, which stores
 * the box in the child and has its inside arranged. Settle also notes moved elements that listen
 * for it, and TellMoved sends their events when it is called afterwards.
 */
namespace Hexmarch.Engine.Documents;

using Hexmarch.Engine.Painting;
using static MathF;

internal sealed partial class FlexLayout
{
    /// <summary>Gives the children of all lines their places.</summary>
    private void Place(Element element, int first, int lines, float used, in Axis axis, in Sides edge)
    {
        var style = axis.Style;
        var free = axis.Cross - used;
        // Without wrapping there is at most one line and it takes the whole cross room, so nothing
        // is left to spread.
        var (offset, between) = axis.Wraps
            ? Spread(
                style.AlignContent switch
                {
                    Align.Center => Justify.Center,
                    Align.End => Justify.End,
                    Align.SpaceBetween => Justify.SpaceBetween,
                    Align.SpaceAround => Justify.SpaceAround,
                    _ => Justify.Start,
                },
                free,
                lines
            )
            : (0, 0);
        // Stretched lines share the free room evenly: with 300 across and two lines that use 200,
        // each gets 50 more. A negative rest makes no line thinner.
        var stretch =
            axis.Wraps && style.AlignContent is Align.Stretch or Align.Auto && lines > 0 ? Max(0, free / lines) : 0;

        var at = offset;
        var end = first;
        for (var line = 0; line < lines; line++)
        {
            var start = end;
            end = EndOfLine(start);
            // Asked for again because Solve has kept only the sum of the lines.
            var cross = CrossOfLine(start, end, axis) + stretch;
            // Mirrored: the first line stands at the far edge and the later ones in front of it.
            var from = style.FlexWrap == Wrapping.WrapReverse ? axis.Cross - at - cross : at;
            PlaceLine(start, end, from, cross, axis, edge);
            at += cross + axis.CrossGap + between;
        }
    }

    private void PlaceLine(int start, int end, float lineAt, float lineCross, in Axis axis, in Sides edge)
    {
        var free = axis.Main - Length(start, end, axis);
        var (before, after) = axis.IsRow
            ? (StyleKey.MarginLeft, StyleKey.MarginRight)
            : (StyleKey.MarginTop, StyleKey.MarginBottom);
        var autos = 0;
        for (var i = start; i < end; i++)
            autos += (IsAuto(_items[i].Element, before) ? 1 : 0) + (IsAuto(_items[i].Element, after) ? 1 : 0);
        // Automatic margins take all the room that is left.
        var each = autos > 0 && free > 0 ? free / autos : 0;
        // Room that automatic margins have taken counts as none here, so JustifyContent has no
        // effect then. A line that is too long keeps its negative rest: centred it sticks out on
        // both sides, with End it sticks out at the start.
        var (at, between) = Spread(axis.Style.JustifyContent, each > 0 ? 0 : free, end - start);
        var isReverse = axis.Style.FlexDirection is Direction.RowReverse or Direction.ColumnReverse;

        for (var i = start; i < end; i++)
        {
            // A copy: arranging the child's inside may move the items to a larger array.
            var item = _items[i];
            var child = item.Element;
            var (marginBefore, marginAfter) = axis.IsRow
                ? (item.Margin.Left, item.Margin.Right)
                : (item.Margin.Top, item.Margin.Bottom);
            if (IsAuto(child, before))
                marginBefore = each;
            if (IsAuto(child, after))
                marginAfter = each;
            at += marginBefore;
            // The running position counts from the start in either case; reversed, it is taken
            // from the far edge. In a room of 100, items of 20 and 30 without gaps and margins
            // stand at 80 and 50.
            var main = isReverse ? axis.Main - at - item.Main : at;
            at += item.Main + marginAfter + axis.MainGap + between;

            // A child without a cross size of its own fills the line, less its margins. Its limits
            // still hold below, so it may end up smaller than the line.
            var cross = item.HasCross ? item.Cross : lineCross - axis.CrossMargin(item);
            if (!item.HasCross)
            {
                cross = axis.IsRow
                    ? ClampHeight(child, cross, axis.PartsOfHeight)
                    : ClampWidth(child, cross, axis.RoomWidth);
            }

            var crossAt = lineAt + AlignCross(child, item, lineCross - cross, axis);

            var (x, y, width, height) = axis.IsRow
                ? (main, crossAt, item.Main, cross)
                : (crossAt, main, cross, item.Main);
            // The offset moves this child alone, since the running position has already gone on.
            // Left wins over Right: 10 and 5 move it 10 to the right, a Right of 5 alone moves it
            // 5 to the left.
            x += Or(Or(child.Computed.Left.In(axis.RoomWidth), -child.Computed.Right.In(axis.RoomWidth)), 0);
            y += Or(Or(child.Computed.Top.In(axis.PartsOfHeight), -child.Computed.Bottom.In(axis.PartsOfHeight)), 0);
            // The height counts as known for the child's inside if it is stated, or if the
            // parent's is known and has determined it: along a column, or by stretching in a row.
            var isFixed =
                !float.IsNaN(axis.PartsOfHeight) && (!axis.IsRow || !item.HasCross)
                || !float.IsNaN(child.Computed[StyleKey.Height].Length.In(axis.PartsOfHeight));
            Settle(child, edge.Left + x, edge.Top + y, width, height, isFixed);
        }
    }

    /// <summary>How far from the line's edge a child stands, its margin included.</summary>
    private static float AlignCross(Element child, in Item item, float free, in Axis axis)
    {
        var (before, after) = axis.IsRow
            ? (StyleKey.MarginTop, StyleKey.MarginBottom)
            : (StyleKey.MarginLeft, StyleKey.MarginRight);
        var (marginBefore, marginAfter) = axis.IsRow
            ? (item.Margin.Top, item.Margin.Bottom)
            : (item.Margin.Left, item.Margin.Right);
        // What comes in is the line less the child's size; its margins come off here.
        free -= marginBefore + marginAfter;
        // Automatic margins outrank the alignment. Two of them centre the child, one before it
        // pushes it to the end, and a child that is too large gets no negative room from them.
        if (IsAuto(child, before))
            return marginBefore + Max(0, free) / (IsAuto(child, after) ? 2 : 1);
        if (IsAuto(child, after))
            return marginBefore;
        return marginBefore
            + axis.AlignOf(child) switch
            {
                Align.Center => free / 2,
                Align.End => free,
                _ => 0,
            };
    }

    /// <summary>Places the absolutely positioned children; their offsets refer to the box inside the border.</summary>
    private void PlaceFree(Element element, float width, float height, in Axis axis, in Sides edge)
    {
        foreach (var child in element.Parts)
        {
            var style = child.Computed;
            if (style.Display == DisplayStyle.None || style.Position != Position.Absolute)
                continue;
            var border = Border(element);
            var roomWidth = width - border.Left - border.Right;
            var roomHeight = height - border.Top - border.Bottom;
            child.Layout.RoomWidth = roomWidth;
            var margin = Margin(child, roomWidth);
            // A side that is not stated is NaN, which the tests below rely on.
            float left = style.Left.In(roomWidth);
            float right = style.Right.In(roomWidth);
            float top = style.Top.In(roomHeight);
            float bottom = style.Bottom.In(roomHeight);

            // With both sides and no width, the child fills what lies between: a room of 400 with
            // Left 20 and Right 30 leaves 350, less the margins. When a side is missing, Fitting
            // chooses the width instead.
            var across = roomWidth - Or(left, 0) - Or(right, 0) - margin.Left - margin.Right;
            var childWidth = ClampWidth(
                child,
                Or(
                    style[StyleKey.Width].Length.In(roomWidth),
                    float.IsNaN(left) || float.IsNaN(right) ? Fitting(child, across) : across
                ),
                roomWidth
            );
            var down = roomHeight - Or(top, 0) - Or(bottom, 0) - margin.Top - margin.Bottom;
            // Stays NaN without a stated height or both sides. HeightAt then measures at the width
            // found above, which is why the width comes first.
            var ownHeight = Or(
                style[StyleKey.Height].Length.In(roomHeight),
                float.IsNaN(top) || float.IsNaN(bottom) ? float.NaN : down
            );
            var childHeight = ClampHeight(
                child,
                float.IsNaN(ownHeight) ? HeightAt(child, childWidth) : ownHeight,
                roomHeight
            );

            // Without a side it stands where it would as the only child.
            var freeX = width - edge.Left - edge.Right - childWidth - margin.Left - margin.Right;
            var freeY = height - edge.Top - edge.Bottom - childHeight - margin.Top - margin.Bottom;
            // The fallback keeps inside edge, while stated sides count from the border. Left is
            // asked first, so it wins when both are stated, even against a stated width; Top does
            // the same below.
            var x = edge.Left + margin.Left + freeX * Alone(child, axis, alongRow: true);
            if (!float.IsNaN(left))
                x = border.Left + left + margin.Left;
            else if (!float.IsNaN(right))
                x = border.Left + roomWidth - right - margin.Right - childWidth;
            var y = edge.Top + margin.Top + freeY * Alone(child, axis, alongRow: false);
            if (!float.IsNaN(top))
                y = border.Top + top + margin.Top;
            else if (!float.IsNaN(bottom))
                y = border.Top + roomHeight - bottom - margin.Bottom - childHeight;
            Settle(child, x, y, childWidth, childHeight, isFixed: !float.IsNaN(ownHeight));
        }
    }

    /// <summary>Where an only child stands in its room: 0 at the beginning, 1 at the end.</summary>
    private static float Alone(Element child, in Axis axis, bool alongRow) =>
        axis.IsRow == alongRow
            ? axis.Style.JustifyContent switch
            {
                Justify.End => 1,
                Justify.Center or Justify.SpaceAround or Justify.SpaceEvenly => 0.5f,
                _ => 0,
            }
            : axis.AlignOf(child) switch
            {
                Align.Center => 0.5f,
                Align.End => 1,
                _ => 0,
            };

    /// <summary>
    /// The place counts from the parent's top left corner, as the callers have already added its
    /// edge.
    /// </summary>
    private void Settle(Element child, float x, float y, float width, float height, bool isFixed)
    {
        // By reference, so that the values reach the element's own layout and not a copy.
        ref var layout = ref child.Layout;
        if (layout.X != x || layout.Y != y || layout.Width != width || layout.Height != height)
        {
            layout.X = x;
            layout.Y = y;
            layout.Width = width;
            layout.Height = height;
            child.MarkPlace();
            if (child.Hears<GeometryChanged>())
                _moved.Add(child);
        }
        // Also for an unchanged box, since the same outer size says nothing about changes inside.
        Arrange(child, width, height, isFixed);
    }

    /// <summary>Elements whose geometry has changed and that have a handler for it.</summary>
    private readonly List<Element> _moved = [];

    /// <summary>Raises their geometry events; the handlers may change the layout again.</summary>
    public bool TellMoved()
    {
        if (_moved.Count == 0)
            return false;
        // Copied and emptied first, because a handler may cause a new layout that adds to the
        // list. Such additions wait for the next call; the result tells the caller that events
        // were sent.
        var moved = _moved.ToArray();
        _moved.Clear();
        foreach (var element in moved)
            element.Send(new GeometryChanged(), bubbles: false);
        return true;
    }

    /// <summary>The room before the first and between the others.</summary>
    private static (float Before, float Between) Spread(Justify justify, float free, int count) =>
        justify switch
        {
            Justify.End => (free, 0),
            Justify.Center => (free / 2, 0),
            // What does not fit is not spread: it begins at the start.
            Justify.SpaceBetween when count > 1 && free > 0 => (0, free / (count - 1)),
            Justify.SpaceAround when free > 0 => (free / count / 2, free / count),
            Justify.SpaceEvenly when free > 0 => (free / (count + 1), free / (count + 1)),
            _ => (0, 0),
        };
}
