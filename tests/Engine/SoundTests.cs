namespace Hexmarch.Tests;

using Hexmarch.Content;
using Hexmarch.Engine;

public class SoundTests : StageTest
{
    /// <summary>What plays, and for how long, does not depend on whether the machine can be heard.</summary>
    [Fact]
    public void ASourcePlaysItsClipToTheEndOnASilentMachine()
    {
        var source = new SceneObject("radio").Add<SoundSource>();
        source.Clip = new("beep.wav", WaveFile.Write(new float[WaveFile.Rate]));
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
