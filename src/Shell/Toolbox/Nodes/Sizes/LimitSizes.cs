namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;

// Rules that choose between two layouts at a limit of the screen's shape or size. A limit of 0 is not set.

/// <summary>Shows something only on screens that are wider than a limit.</summary>
public class ShowSize : NodeSize
{
    public ShowHelper? showHelper;
    public float maxWidthRatio;
    public float maxHeightRation;

    public override void OnRefresh(ScreenMeasures measures)
    {
        var limit = maxWidthRatio > 0 ? maxWidthRatio : maxHeightRation;
        if (limit > 0)
            showHelper?.SetData(limit < measures.Aspect);
    }
}

public abstract class LimitSize : NodeSize
{
    public float maxWidthRatio;
    public float maxWidth;
    public float maxHeightRatio;
    public float maxHeight;

    /// <summary>Whether the screen exceeds the limit of the width; none when there is no limit.</summary>
    protected bool? IsMaxWidth(ScreenMeasures measures) =>
        Exceeds(measures.Aspect, maxWidthRatio) ?? Exceeds(measures.Screen.X, maxWidth);

    protected bool? IsMaxHeight(ScreenMeasures measures) =>
        Exceeds(measures.Aspect, maxHeightRatio) ?? Exceeds(measures.Screen.Y, maxHeight);

    private static bool? Exceeds(float value, float limit) => limit > 0 ? value > limit : null;
}

/// <summary>One of two sizes. Where both limits are set, the height's decides.</summary>
public class MaxRectSize : LimitSize
{
    public Vector2 rect;
    public Vector2 maxRect;
    public Vector2 offsetRect;

    public override void OnRefresh(ScreenMeasures measures)
    {
        if ((IsMaxHeight(measures) ?? IsMaxWidth(measures)) is { } exceeded)
            Target.Resize((exceeded ? maxRect : rect) + offsetRect);
    }
}

/// <summary>One of two places. Where both limits are set, the width's decides.</summary>
public class MaxLocationSize : LimitSize
{
    [Saved]
    public class MaxAnchorsItem
    {
        public Vector2 max = new(0.5f);
        public Vector2 min = new(0.5f);
        public Vector2 pivot = new(0.5f);
    }

    public Vector3 position;
    public Vector3 maxPosition;

    /// <summary>The places are relative to anchors, which change with them.</summary>
    public bool anchor;
    public MaxAnchorsItem anchors = new();
    public MaxAnchorsItem maxAnchors = new();

    public override void OnRefresh(ScreenMeasures measures)
    {
        var byWidth = IsMaxWidth(measures);
        if ((byWidth ?? IsMaxHeight(measures)) is not { } exceeded)
            return;
        if (!anchor)
        {
            // By height it is the low screen that needs the other place.
            var takesMax = byWidth ?? !exceeded;
            Target.SceneObject.LocalPosition = takesMax ? maxPosition : position;
            return;
        }
        var chosen = exceeded ? maxAnchors : anchors;
        Target.AnchorMax = chosen.max;
        Target.AnchorMin = chosen.min;
        Target.Pivot = chosen.pivot;
        Target.AnchoredPosition = MathTools.ToUIVector2(exceeded ? maxPosition : position);
    }
}
