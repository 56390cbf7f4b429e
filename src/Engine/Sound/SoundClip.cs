namespace Hexmarch.Engine;

using Raylib_cs;

/// <summary>A sound or a piece of music from a file: WAV, OGG, MP3 or FLAC.</summary>
public sealed class SoundClip : IShared
{
    private readonly Func<byte[]> _read;
    private float _seconds = -1;

    // A clip may be measured before a window has set raylib's log level, and raylib logs every file that it reads.
    static SoundClip() => Raylib.SetTraceLogLevel(TraceLogLevel.Warning);

    public SoundClip(string file, Func<byte[]> read)
    {
        Name = Path.GetFileNameWithoutExtension(file);
        Format = Path.GetExtension(file);
        _read = read;
    }

    public string Name { get; }

    /// <summary>The file's ending, such as ".wav".</summary>
    internal string Format { get; }

    /// <summary>Known without any sound device; 0 when the file holds no sound.</summary>
    public float Seconds
    {
        get
        {
            if (_seconds >= 0)
                return _seconds;
            Raylib.UnloadWave(ReadWave());
            return _seconds;
        }
    }

    /// <summary>The samples, for the caller to unload.</summary>
    internal Wave ReadWave()
    {
        var wave = Raylib.LoadWaveFromMemory(Format, ReadFile());
        _seconds = wave.SampleRate == 0 ? 0 : (float)wave.SampleCount / wave.SampleRate;
        return wave;
    }

    /// <summary>Not kept here: a piece of music takes 5 MB, and the sound device keeps the short clips.</summary>
    internal byte[] ReadFile() => _read();

    public override string ToString() => Name;
}
