namespace Hexmarch.Content;

/// <summary>An additive synthesiser: attack, decay and partials. Times are in seconds.</summary>
/// <param name="Overtones">How loud the tone and its overtones are, each with its place above the tone.</param>
/// <param name="IsHeld">It sounds as long as the note lasts and rings afterwards; others ring from the
/// beginning.</param>
/// <param name="Drop">Half tones from which a struck skin falls to its tone.</param>
/// <param name="Breath">The share of noise.</param>
public sealed record Instrument(
    float Attack,
    float Ring,
    (float Place, float Loudness)[] Overtones,
    bool IsHeld = false,
    float Drop = 0,
    float Breath = 0
)
{
    private const float Fading = 5;
    private const float Vibrato = 5.2f;
    private static readonly float _rest = MathF.Exp(-Fading);

    public static readonly Dictionary<string, Instrument> All = new()
    {
        ["harp"] = new(0.003f, 1.1f, [(1, 1), (2, 0.45f), (3, 0.22f), (4, 0.1f)]),
        ["bell"] = new(0.002f, 1.4f, [(1, 1), (2.76f, 0.4f), (5.4f, 0.18f)]),
        ["wood"] = new(0.001f, 0.12f, [(1, 1), (3.9f, 0.3f)]),
        ["flute"] = new(0.06f, 0.2f, [(1, 1), (2, 0.25f), (3, 0.08f)], IsHeld: true, Breath: 0.04f),
        ["horn"] = new(0.04f, 0.18f, [(1, 1), (2, 0.7f), (3, 0.5f), (4, 0.3f), (5, 0.18f), (6, 0.1f)], IsHeld: true),
        ["drum"] = new(0.001f, 0.35f, [(1, 1), (1.6f, 0.45f), (2.3f, 0.25f)], Drop: 14, Breath: 0.2f),
        ["wind"] = new(0.12f, 0.3f, [], IsHeld: true, Breath: 1),
    };

    /// <summary>Mixes a note into the samples from an index on. What exceeds their end wraps to the start.</summary>
    /// <param name="slide">Half tones by which the note rises while it lasts.</param>
    public void Play(float[] samples, int from, float frequency, float seconds, float loudness, float slide)
    {
        var noise = new SeededRandom(from);
        var length = (int)((Ring + (IsHeld ? seconds : 0)) * WaveFile.Rate);
        var turns = 0.0;
        var hiss = 0f;
        var breath = 0f;
        for (var i = 0; i < length; i++)
        {
            var time = (float)i / WaveFile.Rate;
            var bend = slide * Math.Min(time / seconds, 1) + Drop * MathF.Exp(-40 * time);
            // Vibrato for held notes.
            if (IsHeld)
                bend += 0.12f * Math.Min(time, 1) * MathF.Sin(2 * MathF.PI * Vibrato * time);
            turns += frequency * MathF.Pow(2, bend / 12) / WaveFile.Rate;
            // Two low-pass stages: after one the noise still hisses.
            hiss += ((float)noise.NextDouble() * 2 - 1 - hiss) * 0.25f;
            breath += (hiss - breath) * 0.25f;

            var sample = breath * Breath * 2;
            foreach (var (place, loud) in Overtones)
            {
                sample +=
                    loud
                    * (float)Math.Sin(2 * Math.PI * turns * place)
                    * MathF.Exp(-(place - 1) * time * (IsHeld ? 0.5f : 3));
            }

            samples[(from + i) % samples.Length] += sample * loudness * Envelope(time, seconds);
        }
    }

    /// <summary>Fades to exactly zero: a tone that is cut off clicks.</summary>
    private float Envelope(float time, float seconds)
    {
        var rise = Math.Min(time / Attack, 1);
        var ringing = IsHeld ? Math.Max(time - seconds, 0) : time;
        return rise * (MathF.Exp(-Fading * ringing / Ring) - _rest) / (1 - _rest);
    }
}
