namespace Kiv;

using Hexmarch.Engine;

/// <summary>The sound of an animation or an effect, which a template names by its occasion or by a clip.</summary>
public static class EffectSound
{
    public static void Play(SoundType type, SoundClip? clip)
    {
        if (!GameCenter.single.Exists())
            return;
        if (type != SoundType.None)
            GameCenter.single.PlayEFF(type);
        else
            GameCenter.single.PlayEFF(clip);
    }
}
