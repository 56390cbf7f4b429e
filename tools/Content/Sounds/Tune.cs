namespace Hexmarch.Content;

using System.Text.RegularExpressions;

/// <summary>
/// A sound as it is written: rows of notes for an instrument, "C5 E5+G5 - A4*2" with chords, rests and lengths in
/// beats. The rows of one sound play together, each from its beat on; a row that comes back names several beats.
/// </summary>
public sealed partial class Tune
{
    private const string Names = "C.D.EF.G.A.B";
    private const int A4 = 57;

    private readonly Voice[] _voices;

    /// <summary>The length of a beat in seconds.</summary>
    private readonly float _beat;
    private readonly bool _isLoop;

    /// <summary>Throws <see cref="ContentException"/>; playing finds no more errors.</summary>
    public Tune(TextRow row)
    {
        _beat = Cell.Fraction(row["beat"]) / 1000;
        _isLoop = Cell.Flag(row["loop"]);
        _voices =
        [
            .. row.WithParts.Select(part => new Voice(
                Instrument.All.GetValueOrDefault(part["plays"])
                    ?? throw new ContentException(
                        $"there is no instrument \"{part["plays"]}\"{Spelling.Hint(part["plays"], Instrument.All.Keys)}"
                    ),
                Array.ConvertAll(Cell.Words(part["notes"]), Read),
                Cell.Number(part["volume"]) / 100f,
                part["at"] is { Length: > 0 } at ? Array.ConvertAll(Cell.Words(at), Cell.Number) : [0],
                part["slide"] is { Length: > 0 } slide ? Cell.Number(slide) : 0
            )),
        ];
    }

    private sealed record Voice(Instrument Player, (int[] Tones, int Beats)[] Notes, float Volume, int[] At, int Slide);

    public float[] Play()
    {
        var beats = _voices.Max(voice => voice.At.Max() + voice.Notes.Sum(note => note.Beats));
        // A sound gets time to decay; a loop's decay wraps to its start.
        var rest = _isLoop ? 0 : _voices.Max(voice => voice.Player.Ring);
        var samples = new float[(int)((beats * _beat + rest) * WaveFile.Rate)];
        foreach (var voice in _voices)
        {
            foreach (var beat in voice.At)
            {
                var at = beat * _beat;
                foreach (var (tones, length) in voice.Notes)
                {
                    foreach (var tone in tones)
                    {
                        voice.Player.Play(
                            samples,
                            (int)(at * WaveFile.Rate),
                            440 * MathF.Pow(2, (tone - A4) / 12f),
                            length * _beat,
                            voice.Volume,
                            voice.Slide
                        );
                    }

                    at += length * _beat;
                }
            }
        }

        return samples;
    }

    private static (int[] Tones, int Beats) Read(string word)
    {
        var parts = word.Split('*');
        return (
            parts[0] == "-" ? [] : Array.ConvertAll(parts[0].Split('+'), Tone),
            parts.Length > 1 ? Cell.Number(parts[1]) : 1
        );
    }

    /// <summary>Semitones above C0: "C#4" is 49.</summary>
    private static int Tone(string name) =>
        Note().Match(name) is { Success: true } note
            ? Names.IndexOf(note.Groups[1].Value[0]) + note.Groups[2].Length + 12 * (note.Groups[3].Value[0] - '0')
            : throw new ContentException($"\"{name}\" is no note: write \"C5\", \"F#4\", \"C4+E4\" or \"-\"");

    [GeneratedRegex("^([A-G])(#?)([0-8])$")]
    private static partial Regex Note();
}
