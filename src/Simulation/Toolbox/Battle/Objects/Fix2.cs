namespace Core;

using System.Numerics;

/// <summary>
/// A point or a direction of lane movement in fixed-point thousandths, which is deterministic on every machine.
/// </summary>
public readonly record struct Fix2(int x, int y)
{
    public const int PRECISION = 1000;

    public static Fix2 Zero => default;

    public static Fix2 FromInt(int xInt, int yInt) => unchecked(new(xInt * PRECISION, yInt * PRECISION));

    public static Fix2 FromFloat(float xF, float yF) =>
        unchecked(new((int)new FixedFloat(xF).rawValue, (int)new FixedFloat(yF).rawValue));

    public static Fix2 operator +(Fix2 a, Fix2 b) => unchecked(new(a.x + b.x, a.y + b.y));

    public static Fix2 operator -(Fix2 a, Fix2 b) => unchecked(new(a.x - b.x, a.y - b.y));

    public static Fix2 operator -(Fix2 v) => unchecked(new(-v.x, -v.y));

    /// <summary>The factor is in thousandths, too.</summary>
    public static Fix2 Mul(Fix2 v, int scalarFix) =>
        unchecked(new((int)((long)v.x * scalarFix / PRECISION), (int)((long)v.y * scalarFix / PRECISION)));

    /// <summary>Division by zero gives zero.</summary>
    public static Fix2 Div(Fix2 v, int scalarFix) =>
        scalarFix == 0
            ? Zero
            : unchecked(new((int)((long)v.x * PRECISION / scalarFix), (int)((long)v.y * PRECISION / scalarFix)));

    public long SqrMagnitude() => ((long)x * x + (long)y * y) / PRECISION;

    public int Magnitude() => FixedMath.Sqrt((long)x * x + (long)y * y);

    public Fix2 Normalize()
    {
        var length = Magnitude();
        return length < 1 ? Zero : Div(this, length);
    }

    /// <summary>The float conversions are for the view only.</summary>
    public Vector3 ToVector3() => new(ToFloatX(), 0, ToFloatY());

    public float ToFloatX() => x / (float)PRECISION;

    public float ToFloatY() => y / (float)PRECISION;

    public override string ToString() => $"({ToFloatX():F2},{ToFloatY():F2})";
}
