/*
 * Turns the offset of a scroll view into the place and length of a thumb, and drags of that thumb
 * back into an offset. The view owns the offset: MoveThumb only sets it, and the view then calls
 * Refresh, which redraws the thumb from the new value. Along picks the one axis that this bar
 * serves, so the same arithmetic does for both directions.
 */
namespace Hexmarch.Engine.Documents;

using System.Numerics;

/// <summary>
/// The scrollbar of a scroll view. It lies over the content and shows only when the content is longer than the view.
/// </summary>
public class Scroller : Element
{
    private const float ShortestThumb = 30;

    private readonly ScrollView _view;
    private readonly bool _isVertical;
    private readonly Element _thumb = new()
    {
        Class = "scroller-thumb",
        TakesPointer = false,
        Style = { Position = Position.Absolute },
    };
    private float _grabbedAt;

    internal Scroller(ScrollView view, bool isVertical)
    {
        _view = view;
        _isVertical = isVertical;
        AddClass(isVertical ? "scroller scroller--vertical" : "scroller scroller--horizontal");
        Style.Position = Position.Absolute;
        Style.Right = 0;
        Style.Bottom = 0;
        if (isVertical)
            Style.Top = 0;
        else
            Style.Left = 0;
        Add(_thumb);

        On<GeometryChanged>(_ => Refresh());
        On<PointerDown>(down =>
        {
            var at = Along(down.Local);
            var (start, length) = Thumb;
            // A press on the track moves the thumb to the pointer.
            _grabbedAt = at >= start && at < start + length ? at - start : length / 2;
            // Moves count only while this element holds the pointer, which the test in the move
            // handler checks.
            CapturePointer(down.Pointer);
            MoveThumb(at);
            down.Stop();
        });
        On<PointerMove>(move =>
        {
            if (HasPointer(move.Pointer))
                MoveThumb(Along(move.Local));
        });
    }

    private float Along(Vector2 vector) => _isVertical ? vector.Y : vector.X;

    /// <summary>Where the thumb begins and how long it is.</summary>
    private (float Start, float Length) Thumb
    {
        get
        {
            float way = Along(Size);
            float longest = Along(_view.Longest);
            // With nothing to scroll the thumb fills the track, and the division by longest below
            // is never reached with zero.
            if (longest <= 0 || way <= 0)
                return (0, way);
            // A track of 200 with 600 to scroll gives 200 * 200 / 800 = 50; at offset 300 the
            // thumb starts at 150 * 300 / 600 = 75. The lower bound is capped at the track's
            // length, because Clamp throws when its minimum exceeds its maximum.
            var length = Math.Clamp(way * way / (way + longest), Math.Min(ShortestThumb, way), way);
            return ((way - length) * Along(_view.Offset) / longest, length);
        }
    }

    internal void Refresh()
    {
        // An excess of up to half a unit does not count as scrollable. Null takes back the inline
        // value, so the sheets decide again.
        Style.Visibility = Along(_view.Longest) > 0.5f ? null : Visibility.Hidden;
        var (start, length) = Thumb;
        if (_isVertical)
        {
            _thumb.Style.Top = start;
            _thumb.Style.Height = length;
            _thumb.Style.Left = 0;
            _thumb.Style.Right = 0;
        }
        else
        {
            _thumb.Style.Left = start;
            _thumb.Style.Width = length;
            _thumb.Style.Top = 0;
            _thumb.Style.Bottom = 0;
        }
    }

    private void MoveThumb(float pointer)
    {
        var free = Along(Size) - Thumb.Length;
        if (free <= 0)
            return;
        // The reverse of Thumb: with 150 free and 600 to scroll, a pointer at 100 that grabbed the
        // thumb at 25 gives 75 / 150 * 600 = 300. Values beyond the ends need no check here, as
        // the Offset setter clamps them.
        var offset = (pointer - _grabbedAt) / free * Along(_view.Longest);
        _view.Offset = _isVertical ? _view.Offset with { Y = offset } : _view.Offset with { X = offset };
    }
}
