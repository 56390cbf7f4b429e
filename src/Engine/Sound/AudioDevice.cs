namespace Hexmarch.Engine;

using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Raylib_cs;

/// <summary>The machine's sound device. Without one everything is silent and nothing else changes.</summary>
internal static partial class AudioDevice
{
    /// <summary>The most voices of one clip at a time: a battle of hundreds must not become noise.</summary>
    private const int MostVoicesOfAClip = 6;

    /// <summary>Copies of a clip that start together add up in phase: six would be 15 dB louder than one.</summary>
    private const double LeastSecondsApart = 0.04;

    /// <summary>
    /// Music is streamed once a frame. Each of its two buffers holds three seconds, which outlasts loading a scene.
    /// </summary>
    private const int StreamBufferFrames = 131072;

    private static readonly Dictionary<SoundClip, Sound> Loaded = [];
    private static readonly List<Voice> Voices = [];
    private static bool? _isReady;

    public static Voice? Play(SoundClip clip, string group, float volume, bool isLooping = false, float side = 0)
    {
        if (!IsReady)
            return null;
        Voices.RemoveAll(static voice => voice.IsOver);
        Voice voice;
        if (isLooping)
        {
            voice = new Melody(clip, group, volume);
        }
        else
        {
            if (IsRedundant(clip, volume))
                return null;
            voice = new OneShot(clip, Find(clip), group, volume, side);
        }
        Voices.Add(voice);
        return voice;
    }

    /// <summary>Once a frame: streams the music.</summary>
    public static void Step()
    {
        foreach (var voice in Voices)
            voice.Continue();
    }

    public static void ChangeVolumes()
    {
        // Finished voices are unloaded: setting their volume would write to freed memory.
        Voices.RemoveAll(static voice => voice.IsOver);
        foreach (var voice in Voices)
            voice.ChangeVolume();
    }

    /// <summary>All sounds end and the device is free again.</summary>
    public static void Close()
    {
        if (_isReady != true)
            return;
        foreach (var voice in Voices)
            voice.Stop();
        Voices.Clear();
        foreach (var sound in Loaded.Values)
            Raylib.UnloadSound(sound);
        Loaded.Clear();
        Raylib.CloseAudioDevice();
        _isReady = null;
    }

    private static bool IsReady
    {
        get
        {
            if (_isReady is { } known)
                return known;
            if (Machine.Headless || !GameWindow.IsOpen)
                return false;
            SilenceAlsaLog();
            Raylib.SetAudioStreamBufferSizeDefault(StreamBufferFrames);
            Raylib.InitAudioDevice();
            _isReady = Raylib.IsAudioDeviceReady();
            return _isReady.Value;
        }
    }

    /// <summary>A louder copy is not dropped for a quieter one, so a distant shot cannot silence a near one.</summary>
    private static bool IsRedundant(SoundClip clip, float volume)
    {
        var alike = 0;
        foreach (var voice in Voices)
        {
            if (voice is not OneShot shot || shot.Clip != clip)
                continue;
            var hasJustStarted = Stage.Clock.RealTime - shot.StartTime < LeastSecondsApart;
            if (hasJustStarted && shot.Volume >= volume)
                return true;
            alike++;
        }
        return alike >= MostVoicesOfAClip;
    }

    private static Sound Find(SoundClip clip)
    {
        if (Loaded.TryGetValue(clip, out var sound))
            return sound;
        var wave = clip.ReadWave();
        sound = Raylib.LoadSoundFromWave(wave);
        Raylib.UnloadWave(wave);
        Loaded.Add(clip, sound);
        return sound;
    }

    /// <summary>
    /// Silences ALSA, which writes a page of errors to the terminal of a machine without a sound device.
    /// </summary>
    private static unsafe void SilenceAlsaLog()
    {
        if (!OperatingSystem.IsLinux())
            return;
        try
        {
            snd_lib_error_set_handler(&Ignore);
        }
        catch (DllNotFoundException) { }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static unsafe void Ignore(byte* file, int line, byte* function, int error, byte* text) { }

    [LibraryImport("libasound.so.2")]
    private static unsafe partial int snd_lib_error_set_handler(
        delegate* unmanaged[Cdecl]<byte*, int, byte*, int, byte*, void> handler
    );
}
