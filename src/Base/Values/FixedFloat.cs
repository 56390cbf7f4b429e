namespace Core;

/// <summary>
/// A fixed-point number in thousandths. Matches calculate with it because it is deterministic on every machine.
/// </summary>
public readonly struct FixedFloat
{
    public const int PRECISION = 1000;

    public readonly long rawValue;

    /// <summary>
    /// Multiplies in single precision, then rounds ties to even: 0.0125 is 12 thousandths, 0.0135 is 14.
    /// </summary>
    public FixedFloat(float value)
    {
        var thousandths = value * (float)PRECISION;
        rawValue = (long)Math.Round((double)thousandths, MidpointRounding.ToEven);
    }

    public FixedFloat(int value) => rawValue = (long)value * PRECISION;

    public FixedFloat(long raw, bool isRaw) => rawValue = raw;

    public static FixedFloat FromRaw(long raw) => new(raw, true);

    public static FixedFloat operator +(FixedFloat a, FixedFloat b) => FromRaw(unchecked(a.rawValue + b.rawValue));

    public static FixedFloat operator -(FixedFloat a, FixedFloat b) => FromRaw(unchecked(a.rawValue - b.rawValue));

    public static FixedFloat operator *(FixedFloat a, FixedFloat b) =>
        FromRaw(unchecked(a.rawValue * b.rawValue) / PRECISION);

    /// <summary>Division by zero gives zero.</summary>
    public static FixedFloat operator /(FixedFloat a, FixedFloat b)
    {
        if (b.rawValue == 0)
            return default;
        var scaled = unchecked(a.rawValue * PRECISION);
        // Dividing long.MinValue by -1 would throw an overflow exception.
        return FromRaw(b.rawValue == -1 ? unchecked(-scaled) : scaled / b.rawValue);
    }

    /// <summary>For the view only.</summary>
    public float ToFloat() => (float)rawValue / PRECISION;

    /// <summary>Rounds down, also below zero.</summary>
    public int ToInt() => ToFloor();

    public int ToFloor() => unchecked((int)((rawValue < 0 ? rawValue - (PRECISION - 1) : rawValue) / PRECISION));

    public int ToCeil() => unchecked((int)((rawValue < 0 ? rawValue : rawValue + (PRECISION - 1)) / PRECISION));

    public int ToRound() =>
        unchecked((int)((rawValue < 0 ? rawValue - PRECISION / 2 : rawValue + PRECISION / 2) / PRECISION));

    public override string ToString() =>
        (rawValue / (decimal)PRECISION).ToString(System.Globalization.CultureInfo.InvariantCulture);
}
