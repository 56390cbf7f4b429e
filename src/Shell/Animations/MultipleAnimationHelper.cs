namespace Kiv;

using System.Numerics;

/// <summary>Animates position, rotation and scale together, each one if it is switched on.</summary>
public class MultipleAnimationHelper : AnimationHelper
{
    /// <summary>Shows the starting state as soon as a play starts.</summary>
    public bool init;
    public bool local = true;
    public bool position;
    public Vector3 positionStart;
    public Vector3 positionEnd;
    public bool rotation;
    public Vector3 rotationStart;
    public Vector3 rotationEnd;
    public bool scale;
    public Vector3 scaleStart;
    public Vector3 scaleEnd;

    protected override void OnStart()
    {
        if (init)
            OnUpdate(forward ? 0 : 1);
        base.OnStart();
    }

    protected override void OnUpdate(float value)
    {
        var share = Math.Clamp(value, 0, 1);
        if (position)
            AnimatedPlacement.SetPosition(Animated, MathTools.Lerp(positionStart, positionEnd, share), local);
        if (rotation)
            AnimatedPlacement.SetAngles(Animated, MathTools.Lerp(rotationStart, rotationEnd, share), local);
        if (scale)
            Animated.LocalScale = MathTools.Lerp(scaleStart, scaleEnd, share);
    }
}
