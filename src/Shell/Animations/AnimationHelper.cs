namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Hexmarch.Engine.Entities;

/// <summary>
/// Plays one value from a start to an end; a subclass says what the value does. Panels, skins and effects call
/// <see cref="Forward"/> to show and <see cref="Backward"/> to hide.
/// </summary>
public class AnimationHelper : Component, IPlayable
{
    public interface Notice
    {
        void OnStart(string key);
        void OnEnd(string key);
    }

    /// <summary>The key that is passed to the notice.</summary>
    public string key = "";

    /// <summary>The object to animate; the component's own when empty.</summary>
    public SceneObject? target;

    /// <summary>Keeps its target, whatever <see cref="SetTarget"/> is given.</summary>
    public bool self;
    public RectNode? rect;
    public bool debug;
    public float valueFrom;
    public float valueTo = 1;

    /// <summary>Seconds of one pass.</summary>
    public float time;
    public float delay;
    public LoopType loopType;
    public EaseType easeType;

    /// <summary>Goes on while the game is paused. Needs <see cref="system"/> off.</summary>
    public bool ignoreTimescale;
    public bool autoPlay = true;

    /// <summary>The direction of the last play.</summary>
    public bool forward;

    /// <summary>Jumps to the end instead of playing forward.</summary>
    public bool fastForward;
    public bool fastBackward;

    /// <summary>Destroys the animated object when a play ends.</summary>
    public bool destroy;

    /// <summary>Steps the value in the entity world, on worker threads; a tween plays it otherwise.</summary>
    public bool system = true;
    public Notice? notice;
    public SoundClip? clip;
    public SoundType soundType;

    private Entity _entity;
    private Tween? _tween;
    private bool _isInitialised;

    /// <summary>A play is under way.</summary>
    public bool play { get; private set; }

    protected SceneObject Animated => target.Exists() ? target : SceneObject;
    protected RectNode? Rect => rect ?? Animated.Get<RectNode>();

    public void SetNotice(Notice? receiver) => notice = receiver;

    public void SetTarget(SceneObject? animated)
    {
        if (!self)
            target = animated;
    }

    public void Play() => Forward();

    public void Forward()
    {
        Trace("Forward");
        forward = true;
        if (fastForward)
            JumpTo(valueTo);
        else
            Play(valueFrom, valueTo);
    }

    public void Backward()
    {
        Trace("Backward");
        forward = false;
        if (fastBackward)
            JumpTo(valueFrom);
        else
            Play(valueTo, valueFrom);
    }

    public void Play(float from, float to)
    {
        InitOnce();
        play = true;
        EffectSound.Play(soundType, clip);
        if (system)
            StartEntity(from, to);
        else
            StartTween(from, to);
    }

    public void Restore() => JumpTo(valueFrom);

    /// <summary>Stops and shows the last value of the last direction.</summary>
    public void End() => JumpTo(forward ? valueTo : valueFrom);

    public void Stop()
    {
        play = false;
        if (system)
            Stage.World?.Remove<AnimationData>(_entity);
        else
            Tweens.Stop(Animated);
    }

    public void Pause()
    {
        if (system)
            PauseEntity(true);
        else
            Tweens.Pause(Animated);
    }

    public void Resume()
    {
        if (system)
            PauseEntity(false);
        else
            Tweens.Resume(Animated);
    }

    /// <summary>Runs once, before the first value is applied.</summary>
    protected virtual void Init() { }

    protected virtual void OnStart()
    {
        Trace("OnStart");
        notice?.OnStart(key);
    }

    protected virtual void OnEnd()
    {
        Trace("OnEnd");
        if (loopType == LoopType.none)
            play = false;
        if (destroy)
            Animated.Destroy();
        notice?.OnEnd(key);
    }

    protected virtual void OnUpdate(float value) { }

    /// <summary>A curve shapes only a value that no ease has shaped already.</summary>
    protected float Shaped(Curve curve, float value) => easeType == EaseType.linear ? curve.At(value) : value;

    protected override void WhenCreated()
    {
        InitOnce();
        if (autoPlay && !play)
            Forward();
    }

    protected override void WhenShown() => PauseEntity(false);

    protected override void WhenHidden() => PauseEntity(true);

    protected override void WhenDestroyed()
    {
        _tween?.Stop();
        DestroyEntity();
    }

    protected override void EachFrame()
    {
        if (!play || Stage.World?.TryGet(_entity, out AnimationData data) != true)
            return;
        if (debug)
            Trace($"{data.value}");
        OnUpdate(data.value);
        if (!data.end)
            return;
        DestroyEntity();
        OnEnd();
    }

    // A group may play its members before their own objects have been created.
    private void InitOnce()
    {
        if (_isInitialised)
            return;
        _isInitialised = true;
        Init();
    }

    private void JumpTo(float value)
    {
        InitOnce();
        if (play)
            Stop();
        OnUpdate(value);
    }

    private void StartEntity(float from, float to)
    {
        if (Stage.World is not { } world)
            return;
        AnimationSystem.AddTo(world);
        if (!world.Exists(_entity))
            _entity = world.Create();
        var data = new AnimationData
        {
            value = from,
            from = from,
            to = to,
            time = time,
            delay = delay,
            loopType = loopType,
            easeType = easeType,
        };
        world.Set(_entity, data);
        OnStart();
    }

    private void StartTween(float from, float to)
    {
        _tween?.Stop();
        _tween = new()
        {
            From = from,
            To = to,
            Seconds = time,
            Delay = delay,
            Ease = easeType,
            Loop = loopType,
            InRealTime = ignoreTimescale,
            Started = OnStart,
            Step = OnUpdate,
            Ended = OnEnd,
        };
        Tweens.Play(Animated, _tween);
    }

    private void PauseEntity(bool isPaused)
    {
        if (Stage.World is { } world && world.Has<AnimationData>(_entity))
            world.RecordsOf<AnimationData>()[_entity].stop = isPaused;
    }

    private void DestroyEntity()
    {
        Stage.World?.Destroy(_entity);
        _entity = Entity.Null;
    }

    private void Trace(string text)
    {
        if (debug)
            PlatformLog.Warning($"{SceneObject.Path}: {text}");
    }
}
