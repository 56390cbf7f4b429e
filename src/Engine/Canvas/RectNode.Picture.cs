namespace Hexmarch.Engine.Canvases;

using System.Numerics;
using Hexmarch.Engine.Painting;
using SkiaSharp;

// Painting a rectangle and its children, and caching the result.
public sealed partial class RectNode
{
    /// <summary>After so many frames without a change, the subtree is cached as one picture.</summary>
    private const int FramesBeforeCaching = 3;

    private static readonly SKRect Unlimited = new(-1e6f, -1e6f, 1e6f, 1e6f);

    private readonly List<Graphic> _graphics = [];
    private (Vector3 Position, Quaternion Rotation, Vector3 Scale, float Alpha) _placement;
    private Vector2 _lastSize;
    private int _childrenMark,
        _graphicCount,
        _unchangedFrames;
    private bool _needsRepaint;
    private CachedPicture? _cached;

    internal float StyleAlpha = 1;
    internal bool ClipsContent;
    internal StyledBox? Box;

    internal ChildGroup? Group;
    internal float Alpha
    {
        get;
        set
        {
            field = value;
            SceneObject.MarkLayoutDirty();
        }
    } = 1;

    internal IReadOnlyList<Graphic> Graphics => _graphics;

    /// <summary>A press goes through it and all inside it, to what lies below.</summary>
    public bool LetsPressesThrough { get; set; }

    /// <summary>Clips the children to the rectangle.</summary>
    public bool Clips => ClipsContent || Box?.Computed.Overflow == Documents.Overflow.Hidden;

    /// <summary>The opacity of the subtree from its fade and its styles; 0 while its styles hide it.</summary>
    public float Opacity =>
        Box switch
        {
            null => Alpha,
            { IsCollapsed: true } => 0,
            _ => Alpha * StyleAlpha,
        };

    internal void Show(Graphic graphic)
    {
        _graphics.Add(graphic);
        MarkLook();
    }

    internal void Hide(Graphic graphic)
    {
        _graphics.Remove(graphic);
        MarkLook();
    }

    /// <summary>Marks the rectangle for repainting.</summary>
    internal void MarkLook()
    {
        _needsRepaint = true;
        SceneObject.MarkLayoutDirty();
    }

    /// <summary>
    /// Updates the layout and finds what has changed since the last frame. A subtree that only moved as a whole, like a
    /// name plate over a marching troop, counts as unchanged.
    /// </summary>
    /// <param name="skipsClean">what rests and has not been marked as dirty is not visited</param>
    internal bool FindChanges(bool skipsClean)
    {
        SceneObject.IsLayoutDirty = false;
        Refit();
        var size = Size;
        var changed = _needsRepaint || size != _lastSize;
        _lastSize = size;
        _needsRepaint = false;

        var refitsChildren = changed || !skipsClean;
        var rearranged = HasOtherChildren();
        if (Group is { } group && (rearranged || changed || group.HasResized))
            group.Arrange();

        changed |= rearranged;
        _graphicCount = _graphics.Count;
        foreach (var child in SceneObject.Children)
        {
            if (!child.IsShown)
                continue;
            var isDirty = child.IsLayoutDirty;
            child.IsLayoutDirty = false;
            if ((isDirty || refitsChildren ? Of(child) : child.Rect) is not { } node)
                continue;
            if (isDirty || refitsChildren || node._unchangedFrames < FramesBeforeCaching)
                changed |= node.FindChanges(skipsClean);
            changed |= node.HasMoved();
            _graphicCount += node._graphicCount;
        }
        _unchangedFrames = changed ? 0 : _unchangedFrames + 1;
        if (changed)
            ForgetPicture();
        return changed;
    }

    /// <summary>The children or their order have changed since the last frame.</summary>
    private bool HasOtherChildren()
    {
        var before = _childrenMark;
        _childrenMark = 0;
        foreach (var child in SceneObject.Children)
        {
            if (child.IsShown)
                _childrenMark = _childrenMark * 31 + child.Number;
        }

        return _childrenMark != before;
    }

    /// <summary>
    /// A plain object with children gets a rectangle too, because the canvas traverses only rectangles.
    /// </summary>
    private static RectNode? Of(SceneObject one)
    {
        if (one.Rect is { } node)
            return node;
        if (one.Children.Count == 0)
            return null;
        var place = one.LocalPosition;
        node = one.Add<RectNode>();
        node.Refit();
        one.LocalPosition = place;
        return node;
    }

    private bool HasMoved()
    {
        var now = (SceneObject.LocalPosition, SceneObject.LocalRotation, SceneObject.LocalScale, Opacity);
        if (now == _placement)
            return false;
        _placement = now;
        return true;
    }

    /// <param name="toScreen">from the canvas' pixels, counted from the bottom, to those of the picture</param>
    internal void Paint(CanvasPainting painting, in Matrix3x2 toScreen)
    {
        var opacity = Opacity;
        if (opacity <= 0 || _graphicCount == 0 || IsOutOfSight(painting, toScreen))
            return;
        if (
            _unchangedFrames >= FramesBeforeCaching
            && _graphicCount > 1
            && painting.MayCache
            && PaintCached(painting, toScreen)
        )
        {
            return;
        }

        var fades = opacity < 1;
        if (fades)
            painting.BeginFade(opacity, Reach(toScreen, Unlimited));
        PaintInside(painting, toScreen);
        if (fades)
            painting.Canvas.Restore();
        if (painting.PutOff == this)
            painting.PutOff = null;
    }

    /// <summary>
    /// Culls rows that are scrolled out of their list. Only a styled box is sure to contain its children.
    /// </summary>
    private bool IsOutOfSight(CanvasPainting painting, in Matrix3x2 toScreen)
    {
        const float Overhang = 200;
        if (Box is null || _lastSize.X * _lastSize.Y == 0)
            return false;
        var covered = Skia.Covered(PlaceOn(toScreen, 1).Place, SKRect.Create(_lastSize.X, _lastSize.Y));
        covered.Inflate(Overhang * painting.Scale, Overhang * painting.Scale);
        return !covered.IntersectsWith(painting.Canvas.DeviceClipBounds);
    }

    private void PaintInside(CanvasPainting painting, in Matrix3x2 toScreen)
    {
        var (place, crisp) = PlaceOn(toScreen, painting.Scale);
        foreach (var graphic in _graphics)
            graphic.Paint(painting.Painter, place, crisp, _lastSize);
        if (Clips)
        {
            painting.Canvas.Save();
            painting.Painter.Clip(place, crisp, _lastSize, Box?.Computed.Radii ?? default);
        }
        foreach (var child in SceneObject.Children)
        {
            if (child.IsShown && child.Rect is { } node)
                node.Paint(painting, toScreen);
        }

        if (Clips)
            painting.Canvas.Restore();
    }

    /// <summary>
    /// Draws the cached picture, and paints it first if there is none. False when it would be too large.
    /// </summary>
    private bool PaintCached(CanvasPainting painting, in Matrix3x2 toScreen)
    {
        var (place, crisp) = PlaceOn(toScreen, painting.Scale);
        if (_cached?.Fits(place) != true)
        {
            if (!painting.HasTimeToCache)
                return false;
            var reach = Reach(toScreen, Unlimited);
            if (!painting.MayMake(reach))
                return false;
            if (!painting.HasRoomFor(reach))
            {
                painting.PutOff = this;
                return false;
            }
            ForgetPicture();
            var corner = new Vector2(MathF.Floor(reach.Left), MathF.Floor(reach.Top));
            painting.BeginCaching(reach);
            PaintInside(painting, toScreen * Matrix3x2.CreateTranslation(-corner));
            var (image, size) = painting.EndCaching();
            _cached = new(place, corner, image, size);
        }
        _cached.Show(painting, place, crisp, Opacity);
        return true;
    }

    /// <summary>The screen bounds of the subtree's graphics.</summary>
    private SKRect Reach(in Matrix3x2 toScreen, SKRect clip)
    {
        var (place, _) = PlaceOn(toScreen, 1);
        var own = Skia.Covered(place, new(0, 0, _lastSize.X, _lastSize.Y));
        var reach = default(SKRect);
        foreach (var graphic in _graphics)
            reach = Skia.Joined(reach, Skia.Common(Skia.Covered(place, graphic.Reach(_lastSize)), clip));
        if (Clips)
            clip = SKRect.Intersect(clip, own);
        foreach (var child in SceneObject.Children)
        {
            if (child.IsShown && child.Rect is { Opacity: > 0 } node)
                reach = Skia.Joined(reach, node.Reach(toScreen, clip));
        }

        return reach;
    }

    /// <summary>
    /// The matrix from this rectangle's top left to the render target, and whether it is only the canvas's scale and a
    /// translation.
    /// </summary>
    internal (Matrix3x2 Place, bool IsCrisp) PlaceOn(in Matrix3x2 toScreen, float scale)
    {
        var world = SceneObject.Matrix;
        var toWorld = new Matrix3x2(world.M11, world.M12, world.M21, world.M22, world.M41, world.M42);
        var fromTopLeft = new Matrix3x2(1, 0, 0, -1, -_pivot.X * _lastSize.X, (1 - _pivot.Y) * _lastSize.Y);
        var place = fromTopLeft * toWorld * toScreen;
        const float slack = 1e-4f;
        var crisp =
            MathF.Abs(place.M12) < slack
            && MathF.Abs(place.M21) < slack
            && MathF.Abs(place.M11 - scale) < slack
            && MathF.Abs(place.M22 - scale) < slack;
        return (place, crisp);
    }

    internal void ForgetPicture()
    {
        _cached?.Dispose();
        _cached = null;
    }

    protected override void WhenHidden() => ForgetPicture();
}
