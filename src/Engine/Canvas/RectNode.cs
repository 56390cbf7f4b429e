namespace Hexmarch.Engine.Canvases;

using System.Numerics;

/// <summary>
/// Makes a scene object a rectangle of a canvas. Its two anchors are normalised points of the parent's rectangle, from
/// 0, 0 at the lower left to 1, 1. With equal anchors the rectangle keeps its offset; with different ones it stretches
/// with its parent. The object's position is that of the <see cref="Pivot"/>; its world position is in pixels from the
/// bottom left.
/// </summary>
public sealed partial class RectNode : Component
{
    private static readonly Vector2 Middle = new(0.5f);

    private Vector2 _anchorMin = Middle,
        _anchorMax = Middle,
        _pivot = Middle,
        _sizeDelta = new(100);

    // The anchors' point from the parent's pivot, and the position that was right for it.
    private RectNode? _fittedTo;
    private Vector2 _reference,
        _fittedAt;

    [Saved]
    public Vector2 AnchorMin
    {
        get => _anchorMin;
        set
        {
            Refit();
            _anchorMin = value;
            Refit();
            SceneObject.MarkLayoutDirty();
        }
    }

    [Saved]
    public Vector2 AnchorMax
    {
        get => _anchorMax;
        set
        {
            Refit();
            _anchorMax = value;
            Refit();
            SceneObject.MarkLayoutDirty();
        }
    }

    /// <summary>The point of the rectangle that stands at the object's position, and about which it turns.</summary>
    [Saved]
    public Vector2 Pivot
    {
        get => _pivot;
        set
        {
            Refit();
            if (value == _pivot)
                return;
            _pivot = value;
            Refit();
            MarkLook();
        }
    }

    /// <summary>The size minus the distance between the anchors; with equal anchors, the size itself.</summary>
    [Saved]
    public Vector2 SizeDelta
    {
        get => _sizeDelta;
        set
        {
            if (value == _sizeDelta)
                return;
            _sizeDelta = value;
            SceneObject.MarkLayoutDirty();
        }
    }

    /// <summary>The pivot's offset from the anchors.</summary>
    [Saved]
    public Vector2 AnchoredPosition
    {
        get
        {
            Refit();
            return Local - _reference;
        }
        set
        {
            Refit();
            Local = value + _reference;
            _fittedAt = Local;
        }
    }

    public RectNode? ParentRect => SceneObject.Parent?.Rect;

    public Vector2 Size =>
        _anchorMin == _anchorMax
            ? _sizeDelta
            : ((ParentRect?.Size ?? default) * (_anchorMax - _anchorMin)) + _sizeDelta;

    /// <summary>The width as it is now; setting it leaves the anchors where they are.</summary>
    public float Width
    {
        get => Size.X;
        set => SizeDelta += new Vector2(value - Size.X, 0);
    }
    public float Height
    {
        get => Size.Y;
        set => SizeDelta += new Vector2(0, value - Size.Y);
    }

    /// <summary>From the lower anchor to the lower left corner.</summary>
    public Vector2 LowerLeft
    {
        get => AnchoredPosition - _sizeDelta * _pivot;
        set => SetCorners(value, UpperRight);
    }

    /// <summary>From the upper anchor to the upper right corner.</summary>
    public Vector2 UpperRight
    {
        get => AnchoredPosition + _sizeDelta * (Vector2.One - _pivot);
        set => SetCorners(LowerLeft, value);
    }

    /// <summary>Sets width and height and leaves the anchors where they are.</summary>
    public void Resize(Vector2 size) => SizeDelta = size - (Size - _sizeDelta);

    /// <summary>A corner in pixels: 0, 0 for the lower left, 1, 1 for the upper right; any other point in between.</summary>
    public Vector2 WorldPoint(Vector2 part)
    {
        Refit();
        var world = Vector3.Transform(new((part - _pivot) * Size, 0), SceneObject.Matrix);
        return new(world.X, world.Y);
    }

    /// <summary>Whether a pixel lies inside.</summary>
    public bool Contains(Vector2 pixel)
    {
        var part = ToPart(pixel);
        return part is { X: >= 0 and < 1, Y: >= 0 and < 1 };
    }

    /// <summary>Where a pixel lies in the rectangle, from 0, 0 at the lower left to 1, 1.</summary>
    internal Vector2 ToPart(Vector2 pixel)
    {
        var local = SceneObject.ToLocal(new(pixel, 0));
        return new Vector2(local.X, local.Y) / Size + _pivot;
    }

    private Vector2 Local
    {
        get => new(SceneObject.LocalPosition.X, SceneObject.LocalPosition.Y);
        set => SceneObject.LocalPosition = new(value, SceneObject.LocalPosition.Z);
    }

    private void SetCorners(Vector2 lowerLeft, Vector2 upperRight)
    {
        SizeDelta = upperRight - lowerLeft;
        AnchoredPosition = lowerLeft + _sizeDelta * _pivot;
    }

    /// <summary>Keeps the offset from the anchors when the parent is resized or replaced.</summary>
    internal void Refit()
    {
        var parent = ParentRect;
        var anchor = _anchorMin + (_anchorMax - _anchorMin) * _pivot;
        var reference = parent is null ? default : (anchor - parent._pivot) * parent.Size;
        var local = Local;
        // A position that was set together with the new parent is kept.
        if (parent != _fittedTo && local != _fittedAt)
            _reference = reference;
        _fittedTo = parent;
        if (reference != _reference)
        {
            Local = local += reference - _reference;
            _reference = reference;
        }
        _fittedAt = local;
    }
}
