namespace Kiv;

using Hexmarch.Engine;
using Hexmarch.Engine.Entities;

/// <summary>Something that is shown for a skill, a buff or an animation.</summary>
public interface Effect
{
    /// <summary>The entity that flies it; the null entity for an effect without one.</summary>
    Entity GetEntity();
}

public interface ParticleEffect : Effect
{
    void Play();
    void Stop();
}

/// <summary>Particles and a sound that an animation group plays along. It stays in its scene.</summary>
public class AnimationEffect : Component, ParticleEffect
{
    /// <summary>Seconds until the particles stop; 0 leaves that to them.</summary>
    public float time;
    public float delayTime;
    public Particles? particle;
    public SoundClip? clip;
    public SoundType soundType;

    public Entity GetEntity() => Entity.Null;

    public void Play()
    {
        if (delayTime > 0)
            CallLater(nameof(PlayAll), PlayAll, delayTime);
        else
            PlayAll();
    }

    public void PlayAll()
    {
        EffectSound.Play(soundType, clip);
        particle?.Play();
        CancelCalls(nameof(Stop));
        if (time > 0)
            CallLater(nameof(Stop), Stop, time);
    }

    public void Stop() => particle?.Stop();
}
