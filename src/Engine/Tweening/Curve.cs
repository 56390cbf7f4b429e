namespace Hexmarch.Engine;

/// <summary>
/// A keyframe curve. It is constant before the first key and after the last. Keys without tangents are joined by
/// straight lines.
/// </summary>
public sealed class Curve : IShared
{
    public static readonly Curve Straight = new(new(0, 0), new Key(1, 1));

    private readonly Key[] _keys;

    public Curve(params ReadOnlySpan<Key> keys)
    {
        if (keys.IsEmpty)
            throw new ArgumentException("a curve needs a key");
        _keys = keys.ToArray();
        Array.Sort(_keys, static (a, b) => a.Time.CompareTo(b.Time));
    }

    public float At(float time)
    {
        if (!(time > _keys[0].Time))
            return _keys[0].Value;
        for (var i = 1; i < _keys.Length; i++)
        {
            if (time < _keys[i].Time)
                return Between(_keys[i - 1], _keys[i], time);
        }

        return _keys[^1].Value;
    }

    private static float Between(Key from, Key to, float time)
    {
        var length = to.Time - from.Time;
        var straight = (to.Value - from.Value) / length;
        var t = (time - from.Time) / length;
        var leave = (from.SlopeOut ?? straight) * length;
        var arrive = (to.SlopeIn ?? straight) * length;
        var rest = 1 - t;
        return rest * rest * ((1 + 2 * t) * from.Value + t * leave)
            + t * t * ((1 + 2 * rest) * to.Value - rest * arrive);
    }

    /// <summary>A keyframe with its in and out tangents.</summary>
    public readonly record struct Key(float Time, float Value, float? SlopeIn = null, float? SlopeOut = null);
}
