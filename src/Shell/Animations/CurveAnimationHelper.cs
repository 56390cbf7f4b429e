namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>Gives each axis a curve of its own, which may overshoot: arcs, hops and squashes.</summary>
public class CurveAnimationHelper : SimpleAnimationHelper
{
    public Curve x = Curve.Straight;
    public Curve y = Curve.Straight;
    public Curve z = Curve.Straight;

    protected override Vector3 GetValue(float value) =>
        start + (end - start) * new Vector3(Shaped(x, value), Shaped(y, value), Shaped(z, value));
}
