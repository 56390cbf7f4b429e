namespace Core;

using global::Core.Defines;
using Hexmarch;

/// <summary>A skill hit that is in flight to one target.</summary>
public readonly record struct DelayedDirectTask(
    int ExecuteTime,
    int SkillId,
    int BuffId,
    CoreData Source,
    BattleObject SourceBattleObject,
    CoreData Target,
    BattleObject TargetBattleObject,
    DirectDefine? Direct = null
);

/// <summary>Skill hits, immediate or delayed by cast and flight time.</summary>
public partial class CenterModule
{
    private readonly List<DelayedDirectTask> _delayedTasks = [];

    private void Cast(DirectDefine direct, int skillId, int buffId, CoreData source, IReadOnlyList<CoreData> targets)
    {
        var skill = _defineModule?.Get<SkillDefine>(skillId);
        var caster = CreateBattleObject(source);
        if (skill is null || !(skill.castTime > 0) && !IsProjectilePlan(skill.skillPlan))
        {
            var others = new BattleObject[targets.Count];
            for (var i = 0; i < others.Length; i++)
                others[i] = CreateBattleObject(targets[i]);
            _battleModule?.ExecuteSkillTask(new(skillId, caster, others));
            if (buffId >= 1)
                AddBuff(buffId, source, targets);
            return;
        }

        var now = Now;
        var from = source.GetPosition();
        for (var i = 0; i < targets.Count; i++)
        {
            var target = targets[i];
            var task = new DelayedDirectTask(
                now,
                skillId,
                buffId,
                source,
                caster,
                target,
                CreateBattleObject(target),
                direct
            );
            var delay = CalcDirectDelay(skill, from, target.GetPosition());
            if (delay >= 1)
                _delayedTasks.Add(task with { ExecuteTime = unchecked(now + delay) });
            else
                Land(task);
        }
    }

    /// <summary>
    /// Lands the hits that are due, latest cast first. Hits that they trigger wait for the next frame.
    /// </summary>
    public void ProcessDelayedDirects()
    {
        var now = Now;
        for (var i = _delayedTasks.Count - 1; i >= 0; i--)
        {
            var task = _delayedTasks[i];
            if (task.ExecuteTime > now)
                continue;
            _delayedTasks.RemoveAt(i);
            ExecuteDelayedDirect(task);
        }
    }

    /// <summary>
    /// Dropped if the target has died meanwhile, or now belongs to a side that the direct may not reach, as a building that the
    /// archers' own men have taken.
    /// </summary>
    public void ExecuteDelayedDirect(in DelayedDirectTask task)
    {
        if (!CheckData(task.Target) && task.Direct?.ValidIdentity(task.Source, task.Target) != false)
            Land(task);
    }

    private void Land(in DelayedDirectTask task)
    {
        if (task.SkillId > 0)
            _battleModule?.ExecuteSkillTask(new(task.SkillId, task.SourceBattleObject, [task.TargetBattleObject]));
        if (task.BuffId > 0)
            AddBuff(task.BuffId, task.Source, [task.Target]);
    }

    public bool IsProjectilePlan(int skillPlan) =>
        skillPlan is >= 0 and <= byte.MaxValue
        && (SkillPlan)skillPlan
            is SkillPlan.Shoot
                or SkillPlan.Throw
                or SkillPlan.Fall
                or SkillPlan.ShootMultiple
                or SkillPlan.MultipleShoot
                or SkillPlan.MultipleThrow
                or SkillPlan.MultipleSpit;

    /// <summary>The cast and flight time in milliseconds, rounded up to whole frames.</summary>
    public int CalcDirectDelay(SkillDefine? skill, Vector2Int sourcePos, Vector2Int targetPos)
    {
        if (skill is null)
            return 0;
        var time = Milliseconds(skill.castTime);
        if (skill.speed >= 1 && IsProjectilePlan(skill.skillPlan))
        {
            int x = targetPos.X - sourcePos.X;
            int y = targetPos.Y - sourcePos.Y;
            var distance = FixedMath.Sqrt(unchecked(x * x + y * y));
            time = unchecked(time + distance * 1000 / skill.speed);
        }
        if (time < 1)
            return 0;

        var frame = _frameModule?.FrameTime ?? 200;
        return frame < 1 || time % frame == 0 ? time : unchecked((time / frame + 1) * frame);
    }

    /// <summary>
    /// Overflow gives int.MinValue on every platform, which keeps it deterministic: an infinite cast time hits
    /// immediately.
    /// </summary>
    private static int Milliseconds(float seconds)
    {
        var time = seconds * 1000f;
        return time is >= int.MinValue and < 2147483648f ? (int)time : int.MinValue;
    }
}
