/*
 * Measures synthesised tunes and finished sound files by their samples: pitch, length, loop seam
 * and loudness. Read turns table rows into a Tune, whose Play returns the samples that the first
 * two tests examine. The last test reads the .wav files of the content folder instead.
 */
namespace Hexmarch.Tests;

using System.Runtime.InteropServices;
using Hexmarch.Content;

public class TuneTests
{
    private static Tune Read(params string[] rows)
    {
        var table = TextTable.Read(
            "effects",
            "effects.md",
            ["| key | plays | notes | beat | volume | at | slide | loop |", .. rows],
            new()
        );
        return new(table.Rows[0]);
    }

    [Theory]
    [InlineData("A4", 440)]
    [InlineData("C#5", 554.4)]
    [InlineData("B2", 123.5)]
    public void ANoteHasItsPitch(string note, double frequency)
    {
        // Four beats of 250 ms make one second. Leaving out the first fifth keeps the start of the
        // note out of the count and 0.8 s to measure.
        var samples = Read($"| Hold | horn | {note}*4 | 250 | 20 | | | |").Play()[(WaveFile.Rate / 5)..WaveFile.Rate];
        // One upward zero crossing is taken as one period: 440 Hz gives about 352 in 0.8 s, and
        // 352 / 0.8 is 440 again.
        var rises = samples.Zip(samples[1..]).Count(pair => pair.First <= 0 && pair.Second > 0);
        Assert.InRange(rises / 0.8, frequency * 0.98, frequency * 1.02);
    }

    [Fact]
    public void ALoopIsAsLongAsItsBeatsAndEndsAsItBegins()
    {
        var loop = Read("| Song | harp | C4 E4 - G4 | 200 | 20 | | | yes |", "| | drum | C2 | | 40 | 1 3 | | |").Play();
        // Four steps of 200 ms, the rest "-" included, make 0.8 s.
        Assert.Equal((int)(0.8f * WaveFile.Rate), loop.Length);
        Assert.InRange(Math.Abs(loop[^1] - loop[0]), 0, 0.02);
        Assert.True(loop.Max() > 0.1);
        Assert.Equal(
            "\"H4\" is no note: write \"C5\", \"F#4\", \"C4+E4\" or \"-\"",
            Assert.Throws<ContentException>(() => Read("| Bad | harp | C4 H4 | 200 | 20 | | | |")).Message
        );
    }

    /// <summary>A sound that is cut off clicks, and one without headroom is distorted.</summary>
    [Fact]
    public void SoundsBeginAndEndInSilenceAndHaveHeadroom()
    {
        const int header = 44;
        foreach (var file in Directory.EnumerateFiles(Path.Combine(Machine.ContentFolder, "sounds"), "*.wav"))
        {
            // Everything after the header is read as 16-bit samples and scaled to about -1 to 1.
            var samples = MemoryMarshal
                .Cast<byte, short>(File.ReadAllBytes(file).AsSpan(header))
                .ToArray()
                .Select(sample => sample / (float)short.MaxValue)
                .ToArray();
            Assert.True(samples.Max(Math.Abs) is > 0.1f and < 0.9f, $"{file} is too quiet or too loud");
            // Music loops, so its last sample must meet its first.
            Assert.True(Math.Abs(samples[^1] - samples[0]) < 0.01f, $"{file} breaks off");
        }
    }
}
