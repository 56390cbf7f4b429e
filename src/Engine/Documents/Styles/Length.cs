namespace Hexmarch.Engine.Documents;

public enum Unit : byte
{
    Pixels,
    Percent,
    Auto,
}

/// <summary>A length in panel units, a percentage of the parent, or auto. A plain number means panel units.</summary>
public readonly record struct Length(float Value, Unit Unit = Unit.Pixels)
{
    public static readonly Length Auto = new(0, Unit.Auto);

    public static Length Percent(float value) => new(value, Unit.Percent);

    public static implicit operator Length(float value) => new(value);

    public bool IsAuto => Unit == Unit.Auto;

    /// <summary>The length in panel units; NaN for auto, or for a percentage of an unknown size.</summary>
    public float In(float whole) =>
        Unit switch
        {
            Unit.Pixels => Value,
            Unit.Percent => Value * whole / 100,
            _ => float.NaN,
        };
}
