/*
 * Fans one call out to three kinds of members: single animations, nested groups and particle
 * effects. Nested groups pass the call on to their own members, so a group must never contain
 * itself, directly or through others. The keyed items in the map hold separate member lists, which
 * play and stop only by key or item; just the target and the notice are handed to both sets.
 */
namespace Kiv;

using Hexmarch.Engine;

/// <summary>A part of an animation group that is played by its key, such as a building's "Hit".</summary>
[Saved]
public class AnimationManagerItem
{
    public string key = "";
    public List<AnimationHelper> list = [];
    public List<AnimationManagerHelper> managerList = [];
    public List<AnimationEffect> effectList = [];
    public SoundClip? clip;
    public SoundType soundType;
}

/// <summary>Plays animations, other groups and particle effects together, with one sound.</summary>
public class AnimationManagerHelper : Component, IPlayable
{
    public bool autoPlay = true;

    /// <summary>Seconds that <see cref="Play()"/> waits.</summary>
    public float delayTime;
    public SceneObject? target;

    /// <summary>Keeps its own <see cref="target"/>, whatever <see cref="SetTarget"/> hands to its members.</summary>
    public bool self;
    public SoundClip? clip;
    public SoundType soundType;
    public List<AnimationHelper> list = [];
    public List<AnimationManagerHelper> managerList = [];
    public List<AnimationEffect> effectList = [];
    public List<AnimationManagerItem> map = [];

    /// <summary>
    /// Starts at once: neither this group's delayTime nor that of a nested group counts here,
    /// though an effect still waits its own.
    /// </summary>
    public void Forward()
    {
        EffectSound.Play(soundType, clip);
        list.ForEach(static animation => animation.Forward());
        managerList.ForEach(static group => group.Forward());
        effectList.ForEach(static effect => effect.Play());
    }

    /// <summary>
    /// Effects have no reverse, so they play as they do going forward.
    /// </summary>
    public void Backward()
    {
        EffectSound.Play(soundType, clip);
        list.ForEach(static animation => animation.Backward());
        managerList.ForEach(static group => group.Backward());
        effectList.ForEach(static effect => effect.Play());
    }

    /// <summary>
    /// Delays add up through nesting, because PlayAll calls Play on each nested group: with 0.5
    /// here and 0.2 in a nested group, that group starts after about 0.7 seconds.
    /// </summary>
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
        Play(list, managerList, effectList);
    }

    /// <summary>Does nothing for a key that no item has.</summary>
    public void Play(string key)
    {
        if (Find(key) is { } item)
            Play(item);
    }

    /// <summary>
    /// Skips this group's delayTime, while groups nested in the item still wait theirs.
    /// </summary>
    public void Play(AnimationManagerItem item)
    {
        EffectSound.Play(item.soundType, item.clip);
        Play(item.list, item.managerList, item.effectList);
    }

    public void Stop()
    {
        // A delayed play is scheduled under this same name; left pending, it would start the
        // members after the stop.
        CancelCalls(nameof(PlayAll));
        Stop(list, managerList, effectList);
    }

    public void Stop(string key)
    {
        if (Find(key) is { } item)
            Stop(item);
    }

    public void Stop(AnimationManagerItem item) => Stop(item.list, item.managerList, item.effectList);

    /// <summary>
    /// Leaves animations at the value they have reached, whereas AnimationHelper.End jumps to the
    /// last one.
    /// </summary>
    public void End() => Stop();

    /// <summary>
    /// Effects have no first value to return to, so they are left alone.
    /// </summary>
    public void Restore()
    {
        list.ForEach(static animation => animation.Restore());
        managerList.ForEach(static group => group.Restore());
    }

    public void Pause()
    {
        list.ForEach(static animation => animation.Pause());
        managerList.ForEach(static group => group.Pause());
    }

    /// <summary>Reaches the members of the keyed items too.</summary>
    public void SetTarget(SceneObject? animated)
    {
        if (!self)
            target = animated;
        foreach (var animation in AllAnimations())
            animation.SetTarget(animated);
        foreach (var group in AllGroups())
            group.SetTarget(animated);
    }

    /// <summary>Reaches the members of the keyed items too.</summary>
    public void SetNotice(AnimationHelper.Notice? notice)
    {
        foreach (var animation in AllAnimations())
            animation.SetNotice(notice);
        foreach (var group in AllGroups())
            group.SetNotice(notice);
    }

    protected override void WhenCreated()
    {
        // Members need the target before autoPlay starts them. Handing down null would wipe the
        // targets set on the members themselves.
        if (target is not null)
            SetTarget(target);
        if (autoPlay)
            Play();
    }

    /// <summary>
    /// Compares keys exactly, case included; of items with the same key, the first one wins.
    /// </summary>
    private AnimationManagerItem? Find(string key) => map.Find(item => item.key == key);

    private IEnumerable<AnimationHelper> AllAnimations() => list.Concat(map.SelectMany(item => item.list));

    private IEnumerable<AnimationManagerHelper> AllGroups() =>
        managerList.Concat(map.SelectMany(item => item.managerList));

    private static void Play(
        List<AnimationHelper> animations,
        List<AnimationManagerHelper> groups,
        List<AnimationEffect> effects
    )
    {
        animations.ForEach(static animation => animation.Forward());
        groups.ForEach(static group => group.Play());
        effects.ForEach(static effect => effect.Play());
    }

    private static void Stop(
        List<AnimationHelper> animations,
        List<AnimationManagerHelper> groups,
        List<AnimationEffect> effects
    )
    {
        animations.ForEach(static animation => animation.Stop());
        groups.ForEach(static group => group.Stop());
        effects.ForEach(static effect => effect.Stop());
    }
}
