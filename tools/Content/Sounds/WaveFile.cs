namespace Hexmarch.Content;

/// <summary>Writes samples between -1 and 1 as a mono WAV file.</summary>
public static class WaveFile
{
    public const int Rate = 44100;
    private const short Plain = 1;
    private const short Channels = 1;
    private const short Bits = 16;

    public static byte[] Write(float[] samples)
    {
        var file = new MemoryStream();
        var writer = new BinaryWriter(file);
        var bytes = samples.Length * Bits / 8;
        writer.Write("RIFF"u8);
        writer.Write(36 + bytes);
        writer.Write("WAVEfmt "u8);
        writer.Write(16);
        writer.Write(Plain);
        writer.Write(Channels);
        writer.Write(Rate);
        writer.Write(Rate * Bits / 8);
        writer.Write((short)(Bits / 8));
        writer.Write(Bits);
        writer.Write("data"u8);
        writer.Write(bytes);
        // Soft clipping, for notes that add up to more than full scale.
        foreach (var sample in samples)
            writer.Write((short)(MathF.Tanh(sample) * short.MaxValue));
        return file.ToArray();
    }
}
