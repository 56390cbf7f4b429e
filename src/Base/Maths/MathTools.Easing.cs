/*
 * Maps a progress, normally 0 to 1, to a value on an eased path from start to end. Compute uses
 * the number of the EaseType as an index into Curves, so the two must keep the same order; the
 * curves can also be called directly. The in-out curves double the progress and join two
 * half-distance pieces at the midpoint; cubic, quart and quint share InOutPower for this, and the
 * elastic curves share Wave. punch and clerp are not in the table. No call changes any state.
 */
namespace Kiv;

using static MathF;

/// <summary>
/// The easing curves. Only linear and spring clamp their progress; the others extrapolate, which overshooting
/// animations use.
/// </summary>
public static partial class MathTools
{
    /// <summary>The overshoot of the Back curves, and that of the in-out Back curve.</summary>
    private const float Overshoot = 1.70158f,
        InOutOvershoot = 2.5949094f;
    /// <summary>
    /// The length of one swing in units of progress, so a full elastic run has a little over three
    /// swings.
    /// </summary>
    private const float Period = 0.3f;

    /// <summary>In the order of <see cref="EaseType"/>; a punch runs as a spring.</summary>
    private static readonly Func<float, float, float, float>[] Curves =
    [
        linear,
        spring,
        spring,
        easeInQuad,
        easeOutQuad,
        easeInOutQuad,
        easeInCubic,
        easeOutCubic,
        easeInOutCubic,
        easeInQuart,
        easeOutQuart,
        easeInOutQuart,
        easeInQuint,
        easeOutQuint,
        easeInOutQuint,
        easeInSine,
        easeOutSine,
        easeInOutSine,
        easeInExpo,
        easeOutExpo,
        easeInOutExpo,
        easeInCirc,
        easeOutCirc,
        easeInOutCirc,
        easeInBounce,
        easeOutBounce,
        easeInOutBounce,
        easeInBack,
        easeOutBack,
        easeInOutBack,
        easeInElastic,
        easeOutElastic,
        easeInOutElastic,
    ];

    /// <summary>The value between start and end at this progress; 0 for an unknown curve.</summary>
    public static float Compute(EaseType easeType, float start, float end, float value) =>
        (uint)easeType < (uint)Curves.Length ? Curves[(int)easeType](start, end, value) : 0;

    public static float linear(float start, float end, float value) => start + (end - start) * Math.Clamp(value, 0, 1);

    public static float spring(float start, float end, float value)
    {
        // Without the clamp, a progress above 1 would raise a negative base to 2.2, which gives
        // NaN. The curve passes its end on the way: at 0.5 it is already about 1.05 of the
        // distance.
        var c = Math.Clamp(value, 0, 1);
        return start
            + (end - start) * (1 + 1.2f * (1 - c)) * (c + Pow(1 - c, 2.2f) * Sin(PI * c * (0.2f + 2.5f * c * c * c)));
    }

    public static float easeInQuad(float start, float end, float value) => start + (end - start) * value * value;

    /// <summary>
    /// The product runs from 0 down to -1, hence the minus; at 0.5 it is -0.75, three quarters of
    /// the way.
    /// </summary>
    public static float easeOutQuad(float start, float end, float value) => start - (end - start) * value * (value - 2);

    public static float easeInOutQuad(float start, float end, float value)
    {
        var half = (end - start) / 2;
        var w = value * 2;
        return w < 1 ? start + half * w * w : start - half * ((w - 1) * (w - 3) - 1);
    }

    public static float easeInCubic(float start, float end, float value) => start + (end - start) * Power(value, 3);

    public static float easeOutCubic(float start, float end, float value) =>
        start + (end - start) * (Power(value - 1, 3) + 1);

    public static float easeInOutCubic(float start, float end, float value) => InOutPower(start, end, value, 3);

    public static float easeInQuart(float start, float end, float value) => start + (end - start) * Power(value, 4);

    /// <summary>
    /// The fourth power of value - 1 is positive and falls from 1 to 0, so the signs are the
    /// reverse of those in the cubic and quint curves.
    /// </summary>
    public static float easeOutQuart(float start, float end, float value) =>
        start - (end - start) * (Power(value - 1, 4) - 1);

    public static float easeInOutQuart(float start, float end, float value) => InOutPower(start, end, value, 4);

    public static float easeInQuint(float start, float end, float value) => start + (end - start) * Power(value, 5);

    public static float easeOutQuint(float start, float end, float value) =>
        start + (end - start) * (Power(value - 1, 5) + 1);

    public static float easeInOutQuint(float start, float end, float value) => InOutPower(start, end, value, 5);

    public static float easeInSine(float start, float end, float value) => end - (end - start) * Cos(value * (PI / 2));

    public static float easeOutSine(float start, float end, float value) =>
        start + (end - start) * Sin(value * (PI / 2));

    public static float easeInOutSine(float start, float end, float value) =>
        start - (end - start) / 2 * (Cos(PI * value) - 1);

    /// <summary>
    /// Progress 0 gives 1/1024 of the distance rather than exactly start; only progress 1 is exact.
    /// </summary>
    public static float easeInExpo(float start, float end, float value) =>
        start + (end - start) * Pow(2, 10 * (value - 1));

    /// <summary>
    /// The mirror case: exact at 0, but progress 1 stops 1/1024 of the distance short of end.
    /// </summary>
    public static float easeOutExpo(float start, float end, float value) =>
        start + (end - start) * (1 - Pow(2, -10 * value));

    public static float easeInOutExpo(float start, float end, float value)
    {
        var half = (end - start) / 2;
        var w = value * 2;
        return w < 1 ? start + half * Pow(2, 10 * (w - 1)) : start + half * (2 - Pow(2, -10 * (w - 1)));
    }

    /// <summary>
    /// The root needs a progress from -1 to 1; outside that the result is NaN.
    /// </summary>
    public static float easeInCirc(float start, float end, float value) =>
        start - (end - start) * (Sqrt(1 - value * value) - 1);

    public static float easeOutCirc(float start, float end, float value) =>
        start + (end - start) * Sqrt(1 - (value - 1) * (value - 1));

    public static float easeInOutCirc(float start, float end, float value)
    {
        var half = (end - start) / 2;
        var w = value * 2;
        return w < 1 ? start - half * (Sqrt(1 - w * w) - 1) : start + half * (Sqrt(1 - (w - 2) * (w - 2)) + 1);
    }

    /// <summary>
    /// The out curve played backwards and measured from the end: progress 0 asks it for the full
    /// distance, which leaves start.
    /// </summary>
    public static float easeInBounce(float start, float end, float value) =>
        end - easeOutBounce(0, end - start, 1 - value);

    public static float easeOutBounce(float start, float end, float value)
    {
        const float steepness = 7.5625f;
        // Each arc is a parabola with its lowest point at low, where it reaches lift. As 7.5625 is
        // 2.75 squared, neighbouring arcs all meet at exactly 1: at 2 / 2.75 the second gives 0.25
        // + 0.75. Changing one number alone breaks the joins.
        var (low, lift) = value switch
        {
            < 1 / 2.75f => (0f, 0f),
            < 2 / 2.75f => (1.5f / 2.75f, 0.75f),
            _ when value < 2.5 / 2.75 => (2.25f / 2.75f, 0.9375f),
            _ => (2.625f / 2.75f, 0.984375f),
        };
        return start + (end - start) * (steepness * (value - low) * (value - low) + lift);
    }

    public static float easeInOutBounce(float start, float end, float value)
    {
        var delta = end - start;
        var w = value * 2;
        // The inner curves start from 0 so that halving scales only the distance, not the start
        // value.
        return value < 0.5f
            ? start + easeInBounce(0, delta, w) / 2
            : start + delta / 2 + easeOutBounce(0, delta, w - 1) / 2;
    }

    /// <summary>
    /// The last factor is negative until about 0.63, so the value first backs away from start, by a
    /// tenth of the distance at about 0.42.
    /// </summary>
    public static float easeInBack(float start, float end, float value) =>
        start + (end - start) * value * value * ((Overshoot + 1) * value - Overshoot);

    public static float easeOutBack(float start, float end, float value)
    {
        var u = value - 1;
        return start + (end - start) * (u * u * ((Overshoot + 1) * u + Overshoot) + 1);
    }

    public static float easeInOutBack(float start, float end, float value)
    {
        var half = (end - start) / 2;
        var w = value * 2;
        if (w < 1)
            return start + half * w * w * ((InOutOvershoot + 1) * w - InOutOvershoot);
        // Moves the second half to -1 to 0, where it mirrors the first; both give half the
        // distance at the join.
        w -= 2;
        return start + half * (w * w * ((InOutOvershoot + 1) * w + InOutOvershoot) + 2);
    }

    public static float easeInElastic(float start, float end, float value)
    {
        // The formula leaves a small remainder of the swing at 0, so the ends are returned
        // exactly.
        if (value == 0)
            return start;
        if (value == 1)
            return end;
        return start - (end - start) * Pow(2, 10 * (value - 1)) * Wave(value - 1);
    }

    public static float easeOutElastic(float start, float end, float value)
    {
        if (value == 0)
            return start;
        // Here the remainder is at 1, about 1/2048 of the distance past end.
        if (value == 1)
            return end;
        return end + (end - start) * Pow(2, -10 * value) * Wave(value);
    }

    public static float easeInOutElastic(float start, float end, float value)
    {
        var half = (end - start) / 2;
        var w = value * 2;
        if (value == 0)
            return start;
        if (w == 2)
            return end;
        var u = w - 1;
        return w < 1 ? start - half * Pow(2, 10 * u) * Wave(u) : end + half * Pow(2, -10 * u) * Wave(u);
    }

    /// <summary>A damped oscillation around 0; it is 0 at both ends.</summary>
    public static float punch(float amplitude, float value) =>
        value is 0 or 1 ? 0 : amplitude * Pow(2, -10 * value) * Sin(value * Tau / Period);

    /// <summary>Between two headings in degrees, the short way round.</summary>
    public static float clerp(float start, float end, float value)
    {
        var delta = end - start;
        // From 350 to 10 the difference is -340, so it goes up by 20 instead. The result is not
        // wrapped: it ends at 370. Both headings should lie within the same 360 degrees.
        if (delta < -180)
            return start + (360 - start + end) * value;
        if (delta > 180)
            return start - (360 - end + start) * value;
        return start + delta * value;
    }

    /// <summary>
    /// The quarter-period shift makes this -1 at 0, which is what brings the elastic formulas to
    /// start or end there, and both in-out halves to the midpoint.
    /// </summary>
    private static float Wave(float at) => Sin((at - Period / 4) * Tau / Period);

    /// <summary>
    /// Every count other than 3 and 4 gives the fifth power, so a new exponent needs its own case.
    /// </summary>
    private static float Power(float v, int times) =>
        times switch
        {
            3 => v * v * v,
            4 => v * v * v * v,
            _ => v * v * v * v * v,
        };

    /// <summary>
    /// For example, at 0.75 w is 1.5: a cubic gives -0.125 + 2 = 1.875 halves, or 93.75% of the
    /// distance.
    /// </summary>
    private static float InOutPower(float start, float end, float value, int power)
    {
        var half = (end - start) / 2;
        var w = value * 2;
        if (w < 1)
            return start + half * Power(w, power);
        // An even power is positive for a negative base, so the second half is subtracted.
        return power % 2 == 0 ? start - half * (Power(w - 2, power) - 2) : start + half * (Power(w - 2, power) + 2);
    }
}
