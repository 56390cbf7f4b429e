namespace Hexmarch.Tests;

public class SoundTests : StageTest
{
    /// <summary>What plays, and for how long, does not depend on whether the machine can be heard.</summary>
    [Fact]
    public void ASourcePlaysItsClipToTheEndOnASilentMachine()
    {
        var source = new SceneObject("radio").Add<SoundSource>();
        source.Clip = new("beep.wav", Silence(seconds: 1));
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

    private static byte[] Silence(int seconds)
    {
        const int Rate = 8000;
        var file = new MemoryStream();
        using var writer = new BinaryWriter(file);
        writer.Write("RIFF"u8);
        writer.Write(36 + Rate * seconds * 2);
        writer.Write("WAVEfmt "u8);
        writer.Write(16);
        writer.Write((short)1);
        writer.Write((short)1);
        writer.Write(Rate);
        writer.Write(Rate * 2);
        writer.Write((short)2);
        writer.Write((short)16);
        writer.Write("data"u8);
        writer.Write(Rate * seconds * 2);
        writer.Write(new byte[Rate * seconds * 2]);
        return file.ToArray();
    }
}
