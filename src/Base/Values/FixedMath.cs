namespace Core;

using Hexmarch;

/// <summary>
/// Deterministic integer maths of the match: results are rounded down, and chances draw exactly as many random numbers
/// as stated.
/// </summary>
public static class FixedMath
{
    private static readonly FixedFloat Hundred = new(100);

    public static int Multiply(int a, int b) => (new FixedFloat(a) * new FixedFloat(b)).ToInt();

    public static int Multiply(float a, float b) => (new FixedFloat(a) * new FixedFloat(b)).ToInt();

    public static int Divide(int a, int b) => (new FixedFloat(a) / new FixedFloat(b)).ToInt();

    public static int Divide(float a, float b) => (new FixedFloat(a) / new FixedFloat(b)).ToInt();

    public static int AddPercent(int value, int percent) => Percent(value, unchecked(100 + percent));

    public static int SubtractPercent(int value, int percent) => Percent(value, unchecked(100 - percent));

    public static int Percent(int value, int percent) =>
        (new FixedFloat(value) * new FixedFloat(percent) / Hundred).ToInt();

    /// <summary>Picks by weight: the first index whose running sum exceeds the roll, else the last one.</summary>
    public static int GetIndex(int randomValue, int[] weights)
    {
        var sum = 0;
        for (var i = 0; i < weights.Length; i++)
        {
            unchecked
            {
                sum += weights[i];
            }
            if (sum > randomValue)
                return i;
        }
        return weights.Length - 1;
    }

    public static int GetIndex(int randomValue, int length) => Percent(randomValue, length);

    /// <summary>The number of distinct rolls of <see cref="RandomIndex"/>.</summary>
    public const int Rolls = 99;

    /// <summary>
    /// Always draws one random number, even for an empty list. The highest roll is 98, so the last entries of a list
    /// above 50 are never picked.
    /// </summary>
    public static int RandomIndex(SeededRandom random, int length) => Percent(length, random.Next(0, Rolls));

    /// <summary>A percent chance. It draws a random number only for 1 to 99.</summary>
    public static bool IsOk(SeededRandom random, int percent) =>
        percent > 99 || (percent >= 1 && random.Next(0, 100) < percent);

    /// <summary>The integer square root.</summary>
    public static int Sqrt(long n)
    {
        if (n < 1)
            return 0;
        if (n < 4)
            return 1;
        var x = n / 2 + (n & 1);
        while (true)
        {
            var y = (x + n / x) / 2;
            if (y >= x)
                return (int)x;
            x = y;
        }
    }

    /// <summary>Sine in thousandths by Bhaskara's formula.</summary>
    public static int SinDeg(int deg)
    {
        var r = deg % 360;
        if (r < 0)
            r += 360;
        if (r > 180)
            return -HalfWave(r - 180);
        return HalfWave(r);
    }

    public static int CosDeg(int deg) => SinDeg(unchecked(deg + 90));

    private static int HalfWave(int r)
    {
        var p = r * (180 - r);
        return 4000 * p / (40500 - p);
    }
}
