namespace Kiv;

using Hexmarch.Engine;

/// <summary>Starts a piece of music when its flag comes on. It never stops it.</summary>
public class MusicHelper : AllowedHelper
{
    public SoundClip? music;

    /// <summary>Plays as soon as the node starts.</summary>
    public bool auto;

    public override void BindData(bool value)
    {
        var before = allow;
        base.BindData(value);
        if (allow && !before)
            GameCenter.single.PlayBGM(music);
    }

    protected override void WhenStarted()
    {
        if (auto)
            GameCenter.single.PlayBGM(music);
    }
}

/// <summary>Plays a sound source while its flag is on.</summary>
public class SoundSourceHelper : AllowedHelper
{
    public SoundSource? source;

    /// <summary>Plays as soon as the node starts.</summary>
    public bool auto;

    public override void BindData(bool value)
    {
        var before = allow;
        base.BindData(value);
        if (allow && !before)
            source?.Play();
        else if (!allow && before)
            source?.Stop();
    }

    protected override void WhenStarted()
    {
        if (auto)
            BindData(!invert);
    }
}
