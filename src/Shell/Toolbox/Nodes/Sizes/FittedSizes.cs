namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

// Rules that fit something to the room that the screen has.

/// <summary>Sizes an image so that its picture covers the screen.</summary>
public class ImageSize : NodeSize
{
    public Image? image;

    protected virtual Texture? Shown => image?.Sprite;

    public override void OnRefresh(ScreenMeasures measures)
    {
        if (Shown is not { Width: > 0, Height: > 0 } picture)
            return;
        var size = new Vector2(picture.Width, picture.Height);
        var factors = measures.Canvas / size;
        Target.Resize(size * Math.Max(factors.X, factors.Y));
    }
}

public class RawImageSize : ImageSize
{
    public RawImage? rawImage;

    protected override Texture? Shown => rawImage?.Texture;
}

/// <summary>Tells a list its room: the screen within limits, or a parent's rectangle.</summary>
public class ListSize : NodeSize
{
    public ListHelper? list;
    public SceneObject? parent;
    public float width;
    public float height;
    public Vector2 offset;

    public override void OnRefresh(ScreenMeasures measures)
    {
        if (parent is null)
        {
            var room = measures.Within(width, height) + offset;
            list?.RefreshWidthHeight(room.X, room.Y);
            return;
        }
        // The parent has its new size only after the next layout.
        CancelCalls(nameof(Refresh));
        CallLater(nameof(Refresh), Refresh, after: 0.1f);
    }

    public void Refresh()
    {
        if (parent?.Get<RectNode>() is { } room)
            list?.RefreshWidthHeight(room.Width, room.Height);
    }
}

/// <summary>Tells a popup its room.</summary>
public class PopupSize : NodeSize
{
    public PopupHelper? popup;
    public float width;
    public float height;
    public float offset;
    public float safeOffset;

    public override void OnRefresh(ScreenMeasures measures)
    {
        var room = measures.Within(width, height);
        popup?.RefreshWidthHeight(room.X - offset, room.Y - offset);
        AvoidCutOut(safeOffset);
    }
}

/// <summary>Keeps its rectangle clear of a display cut-out, and applies further rules to the room that is left.</summary>
public class SafeSize : NodeSize
{
    public float offset = 80;
    public List<NodeSize> safeList = [];

    public override void OnRefresh(ScreenMeasures measures)
    {
        if (!AvoidCutOut(offset))
            return;
        var narrower = measures with { Reference = measures.Reference - new Vector2(offset, 0) };
        foreach (var rule in safeList)
            rule.Refresh(narrower);
    }
}

/// <summary>Tells a drag list its room: the screen, cut where it is too wide or too high.</summary>
public class DragListSize : NodeSize
{
    public DragListHelper? dragList;
    public float maxWidthRatio;
    public float maxWidth;
    public float maxHeightRation;
    public float maxHeight;

    public override void OnRefresh(ScreenMeasures measures)
    {
        var canvas = measures.Canvas;
        var room = measures.Within(maxWidthRatio > 0 ? 0 : maxWidth, maxHeightRation > 0 ? 0 : maxHeight);
        if (maxWidthRatio > 0 && measures.Aspect > maxWidthRatio)
            room.X = maxWidth > 0 ? maxWidth : canvas.Y * maxWidthRatio;
        if (maxHeightRation > 0 && measures.Aspect <= maxHeightRation)
            room.Y = maxHeight > 0 ? maxHeight : canvas.X / maxHeightRation;
        dragList?.RefreshWidthHeight(room.X, room.Y);
    }
}
