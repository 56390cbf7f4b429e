namespace Hexmarch;

/// <summary>
/// The deterministic random generator of a match: Knuth's subtractive generator. The same seed gives the same numbers
/// on every machine and in every version, so replays stay playable. Seeding is lazy and cheap, since matches reseed
/// every frame and for every hit.
/// </summary>
public sealed class SeededRandom
{
    private const int Big = int.MaxValue;
    private const int Unprepared = 1000;
    private readonly int[] _numbers = new int[56];
    private int _seed;
    private int _next;
    private int _other;

    public SeededRandom(int seed) => Reseed(seed);

    /// <summary>A generator with a different seed in every process, for numbers that peers need not agree on.</summary>
    public static SeededRandom Unshared() => new(Random.Shared.Next());

    public void Reseed(int seed)
    {
        _seed = seed;
        _next = Unprepared;
    }

    private void Prepare()
    {
        var mj = 161803398 - (_seed == int.MinValue ? int.MaxValue : Math.Abs(_seed));
        var mk = 1;
        _numbers[55] = mj;
        for (int i = 1, at = 0; i < 55; i++)
        {
            if ((at += 21) >= 55)
                at -= 55;
            _numbers[at] = mk;
            mk = unchecked(mj - mk);
            if (mk < 0)
                mk += Big;
            mj = _numbers[at];
        }
        for (var round = 1; round < 5; round++)
        {
            for (var i = 1; i < 56; i++)
            {
                var n = i + 30;
                if (n >= 55)
                    n -= 55;
                _numbers[i] = unchecked(_numbers[i] - _numbers[1 + n]);
                if (_numbers[i] < 0)
                    _numbers[i] += Big;
            }
        }
        _next = 1;
        _other = 21;
    }

    /// <summary>A whole number from 0 up to, not including, the largest one.</summary>
    public int Next()
    {
        if (++_next > Unprepared)
            Prepare();
        else if (_next >= 56)
            _next = 1;
        if (++_other >= 56)
            _other = 1;
        var number = unchecked(_numbers[_next] - _numbers[_other]);
        if (number == Big)
            number--;
        if (number < 0)
            number += Big;
        return _numbers[_next] = number;
    }

    /// <summary>From 0 up to, not including, the bound; a bound of 0 gives 0 and still draws.</summary>
    public int Next(int below)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(below);
        return (int)(NextDouble() * below);
    }

    /// <summary>From the lower bound up to, not including, the upper one.</summary>
    public int Next(int from, int below)
    {
        ArgumentOutOfRangeException.ThrowIfGreaterThan(from, below);
        var range = (long)below - from;
        return range <= int.MaxValue ? (int)(NextDouble() * range) + from : (int)((long)(Wide() * range) + from);
    }

    /// <summary>From 0 up to, not including, 1.</summary>
    public double NextDouble() => Next() * (1.0 / Big);

    private double Wide()
    {
        var number = Next();
        if (Next() % 2 == 0)
            number = -number;
        return (number + (double)(Big - 1)) / (2 * (uint)Big - 1);
    }
}
