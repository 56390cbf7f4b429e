namespace Hexmarch.Tests;

using Hexmarch.Content;
using Hexmarch.Engine;

public class SoundTests : StageTest
{
    [Fact]
    public void AHigherVolumeIsAlwaysLouderAndNeverClips()
    {
        // The content's loudest sample is below 0.9, and the device plays a centred sound at 0.69 on each side.
        const float loudestSample = 0.9f * 0.69f;
        try
        {
            var gains = Enumerable.Range(0, 101).Select(GainAt).ToArray();
            Assert.Equal(0, gains[0]);
            Assert.All(gains.Zip(gains[1..]), pair => Assert.True(pair.First < pair.Second));
            Assert.InRange(gains[^1] * loudestSample, 0.5f, 1);
        }
        finally
        {
            Mixer.Set(Mixer.All, 0);
            Mixer.Set(Mixer.Effects, 0);
        }

        static float GainAt(int volume)
        {
            Mixer.Set(Mixer.All, Kiv.MathTools.FormatAudioFader(100));
            Mixer.Set(Mixer.Effects, Kiv.MathTools.FormatAudioFader(volume));
            return Mixer.Loudness(Mixer.Effects);
        }
    }

    /// <summary>What plays, and for how long, does not depend on whether the machine can be heard.</summary>
    [Fact]
    public void ASourcePlaysItsClipToTheEndOnASilentMachine()
    {
        var source = new SceneObject("radio").Add<SoundSource>();
        source.Clip = new("beep.wav", () => WaveFile.Write(new float[WaveFile.Rate]));
        source.Play();
        Step(9);
        Assert.True(source.IsPlaying);
        Step(2);
        Assert.False(source.IsPlaying);

        source.IsLooping = true;
        source.Play();
        Step(50);
        Assert.True(source.IsPlaying);
        SoundSource.PlayAt(source.Clip, new(1, 0, 0));
        source.SceneObject.Active = false;
        Assert.False(source.IsPlaying);
    }
}
