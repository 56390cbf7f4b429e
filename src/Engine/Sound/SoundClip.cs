namespace Hexmarch.Engine;

using Raylib_cs;

/// <summary>A sound or a piece of music from a file: WAV, OGG, MP3 or FLAC.</summary>
public sealed class SoundClip : IShared
{
    private float _seconds = -1;

    // A clip may be measured before a window has set raylib's log level, and raylib logs every file that it reads.
    static SoundClip() => Raylib.SetTraceLogLevel(TraceLogLevel.Warning);

    public SoundClip(string file, byte[] bytes)
    {
        Name = Path.GetFileNameWithoutExtension(file);
        Format = Path.GetExtension(file);
        Bytes = bytes;
    }

    public string Name { get; }

    /// <summary>The file's ending, such as ".wav".</summary>
    internal string Format { get; }
    internal byte[] Bytes { get; }

    /// <summary>Known without any sound device; 0 when the file holds no sound.</summary>
    public float Seconds
    {
        get
        {
            if (_seconds >= 0)
                return _seconds;
            var wave = Raylib.LoadWaveFromMemory(Format, Bytes);
            _seconds = wave.SampleRate == 0 ? 0 : (float)wave.SampleCount / wave.SampleRate;
            Raylib.UnloadWave(wave);
            return _seconds;
        }
    }

    public override string ToString() => Name;
}
