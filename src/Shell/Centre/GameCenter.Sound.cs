namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>Music, sound effects and their volumes. Nothing plays in the first second after start-up.</summary>
public sealed partial class GameCenter
{
    private SoundSource _music = null!;
    private SoundSource _effects = null!;
    private bool audio;

    /// <summary>Music that was requested during that first second.</summary>
    private SoundClip? bgm;

    public int GetALLVolume() => CacheTools.GetVal(CacheKey.ALL, 100, player: false);

    public int GetBGMVolume() => CacheTools.GetVal(CacheKey.BGM, 50, player: false);

    public int GetEFFVolume() => CacheTools.GetVal(CacheKey.EFF, 50, player: false);

    public void SetALLVolume(int v) => SetVolume(CacheKey.ALL, v);

    public void SetBGMVolume(int v) => SetVolume(CacheKey.BGM, v);

    public void SetEFFVolume(int v) => SetVolume(CacheKey.EFF, v);

    /// <summary>Requesting the clip that is already playing does not restart it.</summary>
    public void PlayBGM(SoundClip? clip)
    {
        if (!audio)
        {
            bgm = clip;
            return;
        }
        if (clip is null || (_music.Clip == clip && _music.IsPlaying))
            return;
        _music.Clip = clip;
        _music.Play();
    }

    public void StopBGM() => _music.Stop();

    public void PlayEFF(SoundType type)
    {
        if (audio)
            PlayEFF(SoundTools.Get(type));
    }

    public void PlayEFF(SoundClip? clip)
    {
        if (clip is not null)
            _effects.PlayOnce(clip);
    }

    /// <summary>Plays a sound effect at a world position.</summary>
    public void PlayEFF(SoundClip? clip, Vector3 position)
    {
        if (clip is not null)
            SoundSource.PlayAt(clip, position, _effects.Volume);
    }

    public void StopEFF() => _effects.Stop();

    private void InitAudio()
    {
        _music = SceneObject.Add<SoundSource>();
        _music.Group = Mixer.Music;
        _music.IsLooping = true;
        _effects = SceneObject.Add<SoundSource>();
        _effects.Group = Mixer.Effects;
        WaitSeconds(
            1,
            () =>
            {
                Mixer.Set(Mixer.All, MathTools.FormatAudioFader(GetALLVolume()));
                Mixer.Set(Mixer.Music, MathTools.FormatAudioFader(GetBGMVolume()));
                Mixer.Set(Mixer.Effects, MathTools.FormatAudioFader(GetEFFVolume()));
                audio = true;
                PlayBGM(bgm);
            }
        );
    }

    /// <summary>A mixer group's name is also the key under which its volume is saved.</summary>
    private static void SetVolume(string group, int v)
    {
        CacheTools.SetVal(group, v, player: false);
        Mixer.Set(group, MathTools.FormatAudioFader(v));
    }
}
