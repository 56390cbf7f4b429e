namespace Hexmarch;

/// <summary>
/// The deterministic random generator of a match: Knuth's subtractive generator. The same seed gives the same numbers
/// on every machine and in every version, so replays stay playable. Seeding is lazy and cheap, since matches reseed
/// every frame and for every hit.
/// </summary>
public sealed class SeededRandom
{
    private const int Modulus = int.MaxValue;
    private const int NotSeeded = 1000;
    private readonly int[] _state = new int[56];
    private int _seed;
    private int _next;
    private int _other;

    public SeededRandom(int seed) => Reseed(seed);

    /// <summary>The count of numbers drawn so far. Peers of a match draw equally many in every frame.</summary>
    public long Drawn { get; private set; }

    /// <summary>A generator with a different seed in every process, for numbers that peers need not agree on.</summary>
    public static SeededRandom Unshared() => new(Random.Shared.Next());

    public void Reseed(int seed)
    {
        _seed = seed;
        _next = NotSeeded;
    }

    private void FillState()
    {
        var mj = 161803398 - (_seed == int.MinValue ? int.MaxValue : Math.Abs(_seed));
        var mk = 1;
        _state[55] = mj;
        for (int i = 1, at = 0; i < 55; i++)
        {
            at += 21;
            if (at >= 55)
                at -= 55;
            _state[at] = mk;
            mk = unchecked(mj - mk);
            if (mk < 0)
                mk += Modulus;
            mj = _state[at];
        }
        for (var round = 1; round < 5; round++)
        {
            for (var i = 1; i < 56; i++)
            {
                var n = i + 30;
                if (n >= 55)
                    n -= 55;
                _state[i] = unchecked(_state[i] - _state[1 + n]);
                if (_state[i] < 0)
                    _state[i] += Modulus;
            }
        }
        _next = 1;
        _other = 21;
    }

    /// <summary>An integer from 0 up to, not including, <see cref="int.MaxValue"/>.</summary>
    public int Next()
    {
        Drawn++;
        if (++_next > NotSeeded)
            FillState();
        else if (_next >= 56)
            _next = 1;
        if (++_other >= 56)
            _other = 1;
        var number = unchecked(_state[_next] - _state[_other]);
        if (number == Modulus)
            number--;
        if (number < 0)
            number += Modulus;
        _state[_next] = number;
        return number;
    }

    /// <summary>
    /// From 0 up to, not including, the bound. A bound of 0 returns 0 and still advances the generator.
    /// </summary>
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
        if (range <= int.MaxValue)
            return (int)(NextDouble() * range) + from;
        return (int)((long)(NextWideDouble() * range) + from);
    }

    /// <summary>From 0 up to, not including, 1.</summary>
    public double NextDouble() => Next() * (1.0 / Modulus);

    private double NextWideDouble()
    {
        var number = Next();
        if (Next() % 2 == 0)
            number = -number;
        return (number + (double)(Modulus - 1)) / (2 * (uint)Modulus - 1);
    }
}
