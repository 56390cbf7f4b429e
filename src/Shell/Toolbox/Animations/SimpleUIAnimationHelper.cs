namespace Kiv;

using System.Numerics;

public enum SimpleUIAnimationType
{
    None,
    Rect,
}

/// <summary>Takes a rectangle from one size to another.</summary>
public class SimpleUIAnimationHelper : AnimationHelper
{
    public SimpleUIAnimationType type;

    /// <summary>Has the first size before it plays.</summary>
    public bool init;
    public Vector2 start;
    public Vector2 end;

    protected override void Init()
    {
        if (init)
            OnUpdate(valueFrom);
    }

    protected override void OnUpdate(float value)
    {
        if (type != SimpleUIAnimationType.Rect || Rect is not { } sized)
            return;
        var size = MathTools.Lerp(start, end, Math.Clamp(value, 0, 1));
        sized.Width = size.X;
        sized.Height = size.Y;
    }
}
