/*
 * Wraps sounds playing through raylib, so that AudioDevice can keep short effects and streamed
 * music in one list. A constructor sets the volume and starts playback; the device then calls
 * Continue once a frame and ChangeVolume when the mixer changes. Stop releases the native
 * resources once, after which the volume must not be set.
 */
namespace Hexmarch.Engine;

using System.Runtime.InteropServices;
using System.Text;
using Raylib_cs;

/// <summary>A clip that is heard now.</summary>
internal abstract class Voice(string group, float volume)
{
    public float Volume { get; } = volume;
    /// <summary>
    /// Worked out on each reading, but heard only once ChangeVolume passes it on. With the mixer at
    /// 0 dB its gain is about 0.92, so a Volume of 0.5 gives 0.46.
    /// </summary>
    protected float Loudness => Mixer.Loudness(group) * Volume;

    public abstract bool IsOver { get; }
    public abstract void ChangeVolume();

    public virtual void Continue() { }

    public abstract void Stop();
}

/// <summary>A clip that is heard once. Several of one clip share its samples.</summary>
internal sealed class OneShot : Voice
{
    private readonly Sound _sound;
    private bool _isOver;

    public OneShot(SoundClip clip, Sound sound, string group, float volume, float side)
        : base(group, volume)
    {
        Clip = clip;
        _sound = Raylib.LoadSoundAlias(sound);
        // Side 0 gives 0.5, the centre; side 0.7 gives 0.15.
        Raylib.SetSoundPan(_sound, 0.5f - side / 2);
        ChangeVolume();
        Raylib.PlaySound(_sound);
    }

    public SoundClip Clip { get; }
    public double StartTime { get; } = Stage.Clock.RealTime;

    public override bool IsOver
    {
        get
        {
            // Asking also frees a finished alias. The flag is tested first, because an unloaded
            // alias must not be queried.
            if (!_isOver && !Raylib.IsSoundPlaying(_sound))
                Stop();
            return _isOver;
        }
    }

    public override void ChangeVolume() => Raylib.SetSoundVolume(_sound, Loudness);

    public override void Stop()
    {
        if (_isOver)
            return;
        _isOver = true;
        Raylib.StopSound(_sound);
        Raylib.UnloadSoundAlias(_sound);
    }
}

/// <summary>A looping clip, streamed until it is stopped.</summary>
internal sealed unsafe class Melody : Voice
{
    // Pinned, because the stream reads these bytes as long as it plays.
    private readonly GCHandle _bytes;
    private readonly Music _music;
    private bool _isOver;

    public Melody(SoundClip clip, string group, float volume)
        : base(group, volume)
    {
        var file = clip.ReadFile();
        _bytes = GCHandle.Alloc(file, GCHandleType.Pinned);
        // Native code needs the closing zero, which GetBytes does not add.
        fixed (byte* format = Encoding.ASCII.GetBytes(clip.Format + '\0'))
            _music = Raylib.LoadMusicStreamFromMemory((sbyte*)format, (byte*)_bytes.AddrOfPinnedObject(), file.Length);

        _music.Looping = true;
        ChangeVolume();
        Raylib.PlayMusicStream(_music);
    }

    public override bool IsOver => _isOver;

    public override void ChangeVolume() => Raylib.SetMusicVolume(_music, Loudness);

    public override void Continue()
    {
        // A stopped voice can stay in the device's list until the next Play or ChangeVolumes.
        if (!_isOver)
            Raylib.UpdateMusicStream(_music);
    }

    public override void Stop()
    {
        if (_isOver)
            return;
        _isOver = true;
        // Unloaded before the bytes are unpinned, since the stream reads them.
        Raylib.UnloadMusicStream(_music);
        _bytes.Free();
    }
}
