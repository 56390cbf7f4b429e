namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>Plays its own clip, which may loop, and any number of one-shot clips over it.</summary>
public sealed class SoundSource : Component
{
    private readonly List<Voice> _oneShots = [];
    private Voice? _voice;
    private double _end;
    private double _ringsUntil;

    [Saved]
    public SoundClip? Clip { get; set; }

    /// <summary>The mixer's group whose volume it follows.</summary>
    [Saved]
    public string Group { get; set; } = Mixer.Effects;

    [Saved]
    public bool IsLooping { get; set; }

    [Saved]
    public bool PlaysAtOnce { get; set; }

    /// <summary>From 0 to 1.</summary>
    [Saved]
    public float Volume { get; set; } = 1;

    /// <summary>True as long as it would be heard, also on a machine without sound.</summary>
    public bool IsPlaying => Stage.Clock.RealTime < Math.Max(_end, _ringsUntil);

    /// <summary>Plays its own clip from the beginning.</summary>
    public void Play()
    {
        StopClip();
        if (Clip is null)
            return;
        _voice = AudioDevice.Play(Clip, Group, Volume, IsLooping);
        _end = IsLooping ? double.PositiveInfinity : Stage.Clock.RealTime + Clip.Seconds;
    }

    /// <summary>Ends everything that it plays.</summary>
    public void Stop()
    {
        StopClip();
        foreach (var shot in _oneShots)
            shot.Stop();
        _oneShots.Clear();
        _ringsUntil = 0;
    }

    /// <summary>Plays a clip once, over whatever this source plays already.</summary>
    public void PlayOnce(SoundClip clip)
    {
        _oneShots.RemoveAll(static shot => shot.IsOver);
        if (AudioDevice.Play(clip, Group, Volume) is { } shot)
            _oneShots.Add(shot);
        RingFor(clip);
    }

    /// <summary>
    /// Plays its own clip once at a place of the scene. The sound rings out, also if the source is hidden.
    /// </summary>
    public void PlayAt(Vector3 place)
    {
        if (Clip is null)
            return;
        PlayAt(Clip, place, Volume, Group);
        RingFor(Clip);
    }

    /// <summary>
    /// Plays a clip once at a place of the scene: fainter from afar, and from the side where it is seen.
    /// </summary>
    public static void PlayAt(SoundClip clip, Vector3 place, float volume = 1, string group = "")
    {
        var (near, side) = Camera.Main is { } camera ? Heard(camera, place) : (1, 0);
        AudioDevice.Play(clip, group, volume * near, side: side);
    }

    protected override void WhenShown()
    {
        if (PlaysAtOnce)
            Play();
    }

    protected override void WhenHidden() => StopClip();

    private void RingFor(SoundClip clip) => _ringsUntil = Math.Max(_ringsUntil, Stage.Clock.RealTime + clip.Seconds);

    private void StopClip()
    {
        _voice?.Stop();
        _voice = null;
        _end = 0;
    }

    /// <summary>Everything in the middle of the picture is near, however high the camera stands.</summary>
    private static (float Near, float Side) Heard(Camera camera, Vector3 place)
    {
        var on = camera.ToScreen(place);
        var (width, height) = camera.PixelSize;
        var x = on.X / width * 2 - 1;
        var far = on.Z < 0 ? 4 : new Vector2(x, on.Y / height * 2 - 1).Length();
        return (1 / (1 + MathF.Max(0, far - 0.5f) * 2), Math.Clamp(x, -1, 1) * 0.7f);
    }
}
