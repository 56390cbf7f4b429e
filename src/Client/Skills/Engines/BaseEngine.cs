namespace Kiv;

using global::Core.Defines;
using Hexmarch.Engine;
using Hexmarch.Engine.Entities;

/// <summary>
/// Shows one cast of a skill. The rules have decided what it does; the engine aims the caster, waits the skill's times,
/// plays the effect, and at the impact hands each target its changes. It goes back to the pool when the cast is over.
/// </summary>
public partial class BaseEngine : Component
{
    /// <summary>The notifications that a caster gets about its cast.</summary>
    public interface Notice
    {
        void Start(SkillDefine skill);
        void End(SkillDefine skill);
        void Ready(SkillDefine skill);

        /// <summary>The cast was cancelled during its ready phase.</summary>
        void Stop(SkillDefine skill);

        /// <summary>A sustained cast was interrupted.</summary>
        void Cancel(SkillDefine skill);
    }

    private const float MinPower = 0.15f;

    /// <summary>Chooses a variant of the skill's effect: "Skill/effect/key".</summary>
    public string key = "";

    private Notice? _notice;
    private float? _readySince;

    /// <summary>Seconds of the ready phase that had passed before the engine was created.</summary>
    private float _readyBefore;
    private bool _waiting;
    private bool _sustaining;

    public SkillDefine skill { get; private set; } = new();

    /// <summary>The caster's tag for this cast.</summary>
    public int time { get; private set; }
    public Entity entity { get; private set; }

    /// <summary>The progress of the ready phase, from 0.15 to 1; 0 for a cast without that phase.</summary>
    public float power { get; private set; }

    /// <summary>True from Init until the engine goes back to the pool.</summary>
    public bool IsRunning { get; private set; }

    protected static EntityWorld World => ObjectService.EntityWorld;
    protected Cast Caster { get; private set; } = null!;

    /// <summary>
    /// Marks its targets while the cast is on its way, and gives them their changes even if it is cancelled.
    /// </summary>
    protected virtual bool sign => false;

    /// <summary>Repeats <see cref="Cast"/>: at the skill's interval, or the skill's number of times at once.</summary>
    protected virtual bool multiple => false;

    /// <summary>
    /// Stops by itself when its shots have landed. Other engines end after the time that the skill lasts.
    /// </summary>
    protected virtual bool EndsByItself => false;

    /// <summary>
    /// Seconds before the effect begins. The rules count no flight for some plans: their shots are under way during the
    /// cast time, so that the blow and the loss come together.
    /// </summary>
    protected virtual float CastDelay => skill.castTime;

    private bool HasReadyPhase => skill.castType is SkillCastType.Ready or SkillCastType.ReadyAndSustained;
    private bool IsSustained => skill.castType is SkillCastType.Sustained or SkillCastType.ReadyAndSustained;

    public void Init(Cast caster) => Init(caster, skill, time);

    public void Init(Cast caster, SkillDefine skill, int time = 0)
    {
        Caster = caster;
        this.skill = skill;
        this.time = time;
        IsRunning = true;
        power = 0;
        _readySince = null;
        _readyBefore = 0;
        ForgetTargets();
        if (entity == Entity.Null)
            entity = World.Create();
        World.Set(entity, new SkillData(skill.Id, 0, time, caster.GetEntity(), skill.targetRelation));
        OnInit();
    }

    /// <summary>Sets how many seconds of the ready phase have already passed.</summary>
    public BaseEngine Set(float readyTime)
    {
        _readyBefore = readyTime;
        return this;
    }

    public void Ignition(Notice? notice)
    {
        _notice = notice;
        Ignition();
    }

    /// <summary>Starts the cast.</summary>
    public void Ignition()
    {
        Log("Ignition");
        OnInitEffect();
        OnIgnition();
        if (!IsRunning)
            return;
        if (HasReadyPhase)
            Ready();
        else
            ReadyCast();
    }

    /// <summary>Ends the ready phase now.</summary>
    public void Confirm()
    {
        if (!_waiting)
            return;
        CancelCalls(nameof(ReadyEnd));
        ReadyEnd();
    }

    /// <summary>Ends the cast in the normal way.</summary>
    public void Stop()
    {
        Log("Stop");
        End();
    }

    public void Cancel()
    {
        if (!IsRunning)
            return;
        if (_waiting)
        {
            _notice?.Stop(skill);
        }
        else if (_sustaining)
        {
            EndCast();
            _notice?.Cancel(skill);
        }
        else if (sign)
        {
            HitRemainingTargets();
        }

        Destroy();
    }

    /// <summary>Stops the repeated casts.</summary>
    public void Over() => CancelCalls(nameof(Cast));

    public void UpdateData() => OnUpdateData();

    public void UpdatePower()
    {
        if (_readySince is not { } since)
            return;
        var readyFor = _readyBefore + Stage.Clock.Time - since;
        power = skill.readyTime > 0 ? Math.Clamp(readyFor / skill.readyTime, MinPower, 1) : 1;
    }

    /// <summary>Targets, positions and changes are not known yet.</summary>
    protected virtual void OnInit() { }

    protected virtual void OnInitEffect() { }

    /// <summary>Aims the caster. It may cancel the cast.</summary>
    protected virtual void OnIgnition() { }

    protected virtual void Cast() { }

    protected virtual void StartCast() { }

    protected virtual void EndCast() { }

    protected virtual void OnUpdateData() { }

    protected virtual void OnDestroyEffect() { }

    protected virtual void OnDestroy() { }

    /// <summary>One tick of a sustained cast. A cast without an end is paid for tick by tick.</summary>
    protected virtual void SustainedCast()
    {
        if (skill.sustainedTime > 0 || Pay())
            Cast();
    }

    protected void Log(string title) => ObjectLog.Write(Caster, title);

    protected void Log(string title, string format, params ReadOnlySpan<object?> arguments) =>
        ObjectLog.Write(Caster, title, format, arguments);

    protected void DebugLog(string title, string format, params ReadOnlySpan<object?> arguments) =>
        ObjectLog.Error(Caster, title, format, arguments);

    /// <summary>The entity world outlives the scene, so a cast that ends with its scene cleans up too.</summary>
    protected override void WhenDestroyed() => Destroy();

    private void Ready()
    {
        _readySince = Stage.Clock.Time;
        _waiting = true;
        if (Caster.IsAuto())
            CallLater(nameof(ReadyEnd), ReadyEnd, skill.readyTime);
        _notice?.Ready(skill);
    }

    private void ReadyEnd()
    {
        _waiting = false;
        ReadyCast();
    }

    private void ReadyCast()
    {
        Log("ReadyCast");
        if (sign && !CheckTargets())
        {
            Cancel();
            return;
        }
        if (sign)
            SignTargets();
        _notice?.Start(skill);
        if (!IsRunning)
            return;
        if (CastDelay > 0)
            CallLater(nameof(Now), Now, CastDelay);
        else
            Now();
    }

    private void Now()
    {
        Log("Now");
        if (IsSustained)
            Sustain();
        else if (Pay())
            CastOnce();
    }

    private void Sustain()
    {
        _sustaining = true;
        StartCast();
        if (skill.intervalTime > 0)
            CallLater(nameof(SustainedCast), SustainedCast, 0, skill.intervalTime);
        if (skill.sustainedTime <= 0)
            return;
        Caster.OnConsume(skill, time);
        CallLater(nameof(End), End, skill.sustainedTime);
        Cast();
    }

    private void CastOnce()
    {
        if (skill.sustainedTime > 0)
            CallLater(nameof(End), End, skill.sustainedTime);
        if (!multiple)
            Cast();
        else if (skill.intervalTime > 0)
            CallLater(nameof(Cast), Cast, 0, skill.intervalTime);
        else
            CastAtOnce();
        // Nothing else would ever end such a cast, and every fight is one.
        if (skill.sustainedTime <= 0 && !EndsByItself)
            End();
    }

    /// <summary>The casts of a <see cref="multiple"/> skill without an interval.</summary>
    protected virtual void CastAtOnce()
    {
        for (var i = 0; i < skill.number && IsRunning; i++)
            Cast();
    }

    /// <summary>Charges the caster the cost, or cancels the cast if the caster refuses.</summary>
    private bool Pay()
    {
        if (!Caster.OnInspect(skill, time))
        {
            Cancel();
            return false;
        }
        Caster.OnConsume(skill, time);
        return true;
    }

    private void End()
    {
        if (!IsRunning)
            return;
        if (_sustaining)
            EndCast();
        _sustaining = false;
        _notice?.End(skill);
        Destroy();
    }

    private void Destroy()
    {
        if (!IsRunning)
            return;
        Log("Destroy");
        IsRunning = false;
        _waiting = false;
        _sustaining = false;
        foreach (
            var call in (ReadOnlySpan<string>)
                [nameof(ReadyEnd), nameof(Now), nameof(Cast), nameof(SustainedCast), nameof(End)]
        )
        {
            CancelCalls(call);
        }

        HitMarkedTargets();
        OnDestroyEffect();
        OnDestroy();
        World.Destroy(entity);
        entity = Entity.Null;
        _notice = null;
        ForgetTargets();
        EngineService.single.DestroyEngine(SceneObject);
    }
}
