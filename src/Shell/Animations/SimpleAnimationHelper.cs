namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

public enum SimpleAnimationType
{
    None,
    Scale,
    Position,
    Rotation,
    Group,
}

/// <summary>Animates one of scale, position and rotation, or fades its own object with all below it (Group).</summary>
public class SimpleAnimationHelper : AnimationHelper
{
    public SimpleAnimationType type;
    public Curve curve = Curve.Straight;

    /// <summary>Shows the starting state as soon as a play starts, not only with its first value.</summary>
    public bool init;
    public bool local = true;

    /// <summary>Starts where the object is; <see cref="end"/> is then an offset from there.</summary>
    public bool autoStart;

    /// <summary>Ends where the object is.</summary>
    public bool autoEnd;
    public Vector3 start;
    public Vector3 end;

    /// <summary>The alpha at which a Group begins.</summary>
    public float startValue;
    public float endValue = 1;

    private Fade? _canvasGroup;

    private Fade CanvasGroup => _canvasGroup ??= SceneObject.GetOrAdd<Fade>();

    private Vector3 Current =>
        type switch
        {
            SimpleAnimationType.Scale => Animated.LocalScale,
            SimpleAnimationType.Position => local ? Animated.LocalPosition : Animated.Position,
            SimpleAnimationType.Rotation => local ? Animated.LocalAngles : Animated.Angles,
            _ => Vector3.Zero,
        };

    protected override void Init()
    {
        if (type == SimpleAnimationType.Group)
        {
            if (autoStart)
                startValue = CanvasGroup.Alpha;
            if (autoEnd)
                endValue = CanvasGroup.Alpha;
            return;
        }

        var current = Current;
        if (autoStart)
        {
            start = current;
            end += current;
        }
        if (autoEnd)
        {
            end = current;
            start -= current;
        }
    }

    protected override void OnStart()
    {
        if (type != SimpleAnimationType.Group)
        {
            if (init)
                Apply(forward ? start : end);
        }
        else if (forward)
        {
            CanvasGroup.Alpha = startValue;
            SceneObject.Active = true;
        }
        else if (init)
        {
            CanvasGroup.Alpha = endValue;
        }

        base.OnStart();
    }

    protected override void OnEnd()
    {
        if (type == SimpleAnimationType.Group && (!forward || CanvasGroup.Alpha <= 0))
            SceneObject.Active = false;
        base.OnEnd();
    }

    protected override void OnUpdate(float value)
    {
        if (type == SimpleAnimationType.Group)
            ApplyAlpha(MathTools.Lerp(startValue, endValue, Share(value)));
        else
            Apply(GetValue(value));
    }

    protected virtual Vector3 GetValue(float value) => MathTools.Lerp(start, end, Share(value));

    private float Share(float value) => Math.Clamp(Shaped(curve, value), 0, 1);

    private void Apply(Vector3 value)
    {
        switch (type)
        {
            case SimpleAnimationType.Scale:
                Animated.LocalScale = value;
                break;
            case SimpleAnimationType.Position:
                AnimatedPlacement.SetPosition(Animated, value, local);
                break;
            case SimpleAnimationType.Rotation:
                AnimatedPlacement.SetAngles(Animated, value, local);
                break;
        }
    }

    private void ApplyAlpha(float alpha)
    {
        CanvasGroup.Alpha = alpha;
        // An inactive object would pause its own play for ever, so a play hides it only when it ends.
        if (alpha > 0 || !play)
            SceneObject.Active = alpha > 0;
    }
}
