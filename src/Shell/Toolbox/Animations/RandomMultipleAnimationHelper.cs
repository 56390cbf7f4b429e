namespace Kiv;

using System.Numerics;

/// <summary>A multiple animation whose positions scatter anew at every start.</summary>
public class RandomMultipleAnimationHelper : MultipleAnimationHelper
{
    public bool randomStart;
    public bool randomEnd;
    public float radiusStartMin;
    public float radiusStartMax;
    public float radiusEndMin;
    public float radiusEndMax;

    /// <summary>The positions lie within so many degrees, counted from <see cref="offsetAngle"/>.</summary>
    public float angle = 360;
    public float offsetAngle;

    private Vector3 _start;
    private Vector3 _end;

    protected override void Init()
    {
        _start = positionStart;
        _end = positionEnd;
    }

    protected override void OnStart()
    {
        base.OnStart();
        if (randomStart)
            positionStart = AnimatedPlacement.RandomAround(_start, radiusStartMin, radiusStartMax, angle, offsetAngle);
        if (randomEnd)
            positionEnd = AnimatedPlacement.RandomAround(_end, radiusEndMin, radiusEndMax, angle, offsetAngle);
    }
}
