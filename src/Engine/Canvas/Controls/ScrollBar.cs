/*
 * Derives the thumb's start and length from the area's offset in each late frame, and repaints
 * when they change. Painting, hit testing and dragging all read that stored thumb. A drag writes
 * only the area's offset, so the thumb follows at the next late frame.
 */
namespace Hexmarch.Engine.Canvases;

using System.Numerics;
using Hexmarch.Engine.Painting;

/// <summary>Shows how far a scroll area is moved, and moves it. It is seen only while there is more than fits.</summary>
public sealed class ScrollBar : Graphic, IPointerDown, IDrag
{
    private const float ShortestThumb = 30;

    /// <summary>Where the thumb begins, from the top or the left, and how long it is.</summary>
    private (float Start, float Length) _thumb;
    private float _grabbedAt;

    public ScrollArea? area;

    public ScrollBar() => TakesPointer = TakesPointer.WherePictureShows;

    private bool IsVertical => Rect.Height >= Rect.Width;

    public void OnPointerDown(PointerInfo pointer)
    {
        // A press on the track moves the thumb to the pointer.
        var inThumb = PlaceOf(pointer) - _thumb.Start;
        // A press inside the thumb keeps its distance from the thumb's start, so nothing jumps;
        // elsewhere the thumb is centred on the pointer.
        _grabbedAt = inThumb >= 0 && inThumb < _thumb.Length ? inThumb : _thumb.Length / 2;
        OnDrag(pointer);
    }

    public void OnDrag(PointerInfo pointer)
    {
        var free = Along(Rect.Size) - _thumb.Length;
        // With no free track the division below would fail, and a hidden thumb has length 0.
        if (area is null || _thumb.Length == 0 || free <= 0)
            return;
        var offset = Math.Clamp((PlaceOf(pointer) - _grabbedAt) / free, 0, 1) * Along(area.Longest);
        area.Offset = IsVertical ? area.Offset with { Y = offset } : area.Offset with { X = offset };
    }

    protected override void EachLateFrame()
    {
        var way = Along(Rect.Size);
        var longest = area is null ? 0 : Along(area.Longest);
        if (longest < 1 || way <= ShortestThumb)
        {
            Change(ref _thumb, default);
            return;
        }
        // Treats the bar's length as the visible extent: a bar of 400 with 400 beyond gives a
        // thumb of 200, and an offset of 100 starts it at 50.
        var length = Math.Max(ShortestThumb, way * way / (way + longest));
        // The clamp keeps the thumb on the track while the content is pulled beyond an end.
        Change(ref _thumb, ((way - length) * Math.Clamp(Along(area!.Offset) / longest, 0, 1), length));
    }

    protected internal override bool IsOpaqueAt(Vector2 part) => _thumb.Length > 0;

    protected internal override void Paint(Painter painter, in Matrix3x2 place, bool crisp, Vector2 size)
    {
        var corner = IsVertical ? new Vector2(0, _thumb.Start) : new Vector2(_thumb.Start, 0);
        var thumb = IsVertical ? size with { Y = _thumb.Length } : size with { X = _thumb.Length };
        var look = new BoxLook { Fill = Shown, Radii = new(Math.Min(size.X, size.Y) / 2) };
        painter.Box(Matrix3x2.CreateTranslation(corner) * place, crisp, thumb, look);
    }

    private float Along(Vector2 vector) => IsVertical ? vector.Y : vector.X;

    private float PlaceOf(PointerInfo pointer)
    {
        var part = Rect.ToPart(pointer.Position);
        // Y is flipped because parts count from the bottom, but the thumb from the top.
        return Along(new Vector2(part.X, 1 - part.Y) * Rect.Size);
    }
}
