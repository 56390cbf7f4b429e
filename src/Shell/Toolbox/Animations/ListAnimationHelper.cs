namespace Kiv;

public enum ListAnimationType
{
    All,
    Horizontal,
    Vertical,
}

/// <summary>Unfolds a rectangle to the size that its layout gave it.</summary>
public class ListAnimationHelper : AnimationHelper
{
    public ListAnimationType type;

    /// <summary>Begins folded.</summary>
    public bool init;

    /// <summary>The full size, measured before the first play.</summary>
    public float width;
    public float height;

    protected override void Init()
    {
        if (Rect is not { } measured)
            return;
        width = measured.Width;
        height = measured.Height;
        if (init)
            OnUpdate(valueFrom);
    }

    protected override void OnUpdate(float value)
    {
        if (Rect is not { } sized)
            return;
        if (type != ListAnimationType.Vertical)
            sized.Width = width * value;
        if (type != ListAnimationType.Horizontal)
            sized.Height = height * value;
    }
}
