namespace Kiv;

using System.Numerics;

/// <summary>
/// A curve animation whose ends scatter anew at every start, so that floating texts do not cover each other.
/// </summary>
public class RandomCurveAnimationHelper : CurveAnimationHelper
{
    public bool randomStart;
    public bool randomEnd;
    public float radiusStartMin;
    public float radiusStartMax;
    public float radiusEndMin;
    public float radiusEndMax;

    /// <summary>The ends lie within so many degrees, counted from <see cref="offsetAngle"/>.</summary>
    public float angle = 360;
    public float offsetAngle;

    private Vector3 _start;
    private Vector3 _end;

    protected override void Init()
    {
        base.Init();
        _start = start;
        _end = end;
    }

    protected override void OnStart()
    {
        base.OnStart();
        if (randomStart)
            start = AnimatedPlacement.RandomAround(_start, radiusStartMin, radiusStartMax, angle, offsetAngle);
        if (randomEnd)
            end = AnimatedPlacement.RandomAround(_end, radiusEndMin, radiusEndMax, angle, offsetAngle);
    }
}
