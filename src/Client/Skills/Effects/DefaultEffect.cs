/*
 * Plays its optional parts together, at once or after a delay. Show and both forms of Open lead
 * through PlayAfterDelay to Play, which starts whatever parts are set. Close stops the particles
 * and runs the animation backward, Hide pauses the particles, and Clear gives the object back to
 * ObjectService.
 */
namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>
/// Particles, animations, an object and a sound that play together on one place. Each of them is optional.
/// </summary>
public class DefaultEffect : EntityEffect, BaseEffect, SprayEffect
{
    /// <summary>Seconds from being shown to playing.</summary>
    public float delayTime;
    public Particles? particle;
    public AnimationManagerHelper? manager;

    /// <summary>Is active while the effect plays.</summary>
    public SceneObject? obj;
    public SoundSource? audio;
    public SoundClip? clip;
    public SoundType soundType;
    public BasePart? part;

    public virtual void Show() => PlayAfterDelay();

    public virtual void Open() => PlayAfterDelay();

    /// <summary>
    /// The origin is not used here; Move sets the place.
    /// </summary>
    public virtual void Open(SceneObject origin) => PlayAfterDelay();

    public virtual void SetTarget(SceneObject target) => manager?.SetTarget(target);

    public void Move(Vector3 position) => SceneObject.Position = position;

    public void Move(Vector3 position, Quaternion rotation)
    {
        SceneObject.Position = position;
        SceneObject.Rotation = rotation;
    }

    public void Play()
    {
        obj?.Active = true;
        particle?.Play();
        manager?.Play();
        // A sound source takes precedence and plays at the effect's place; the clip and sound type
        // count only without one.
        if (audio is not null)
            audio.PlayAt(SceneObject.Position);
        else
            EffectSound.Play(soundType, clip);
        part?.Init();
    }

    public virtual void Close()
    {
        particle?.Stop();
        manager?.Backward();
        obj?.Active = false;
    }

    public virtual void Hide()
    {
        // A delayed Play still waiting would otherwise activate obj again after the hiding.
        CancelCalls(nameof(Play));
        particle?.Pause();
        obj?.Active = false;
    }

    public virtual void Clear()
    {
        CancelCalls(nameof(Play));
        ObjectService.single.DestroyObj(SceneObject);
    }

    private void PlayAfterDelay()
    {
        // A delay of zero or less plays within the same call.
        if (delayTime > 0)
            CallLater(nameof(Play), Play, delayTime);
        else
            Play();
    }
}
