namespace Core;

using global::Core.Defines;
using Hexmarch;

/// <summary>A skill on its way to one target.</summary>
public readonly record struct DelayedDirectTask(
    int ExecuteTime,
    int SkillId,
    int BuffId,
    CoreData Source,
    BattleObject SourceBattleObject,
    CoreData Target,
    BattleObject TargetBattleObject
);

/// <summary>Hits: some land with the cast, others when their time of flight is over.</summary>
public partial class CenterModule
{
    private readonly List<DelayedDirectTask> _delayedTasks = [];

    private void Cast(int skillId, int buffId, CoreData source, IReadOnlyList<CoreData> targets)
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
                AddBuff(buffId, null, targets);
            return;
        }

        var now = Now;
        var from = source.GetPosition();
        for (var i = 0; i < targets.Count; i++)
        {
            var target = targets[i];
            var task = new DelayedDirectTask(now, skillId, buffId, source, caster, target, CreateBattleObject(target));
            var delay = CalcDirectDelay(skill, from, target.GetPosition());
            if (delay >= 1)
                _delayedTasks.Add(task with { ExecuteTime = unchecked(now + delay) });
            else
                Land(task);
        }
    }

    /// <summary>
    /// Lands the hits whose time has come, the latest cast first. Hits that these set off wait for the next frame.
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

    /// <summary>A target that died meanwhile is missed.</summary>
    public void ExecuteDelayedDirect(in DelayedDirectTask task)
    {
        if (!CheckData(task.Target))
            Land(task);
    }

    private void Land(in DelayedDirectTask task)
    {
        if (task.SkillId > 0)
            _battleModule?.ExecuteSkillTask(new(task.SkillId, task.SourceBattleObject, [task.TargetBattleObject]));
        if (task.BuffId > 0)
            AddBuff(task.BuffId, null, [task.Target]);
    }

    public bool IsProjectilePlan(int skillPlan) =>
        (SkillPlan)skillPlan
            is SkillPlan.Shoot
                or SkillPlan.Throw
                or SkillPlan.Fall
                or SkillPlan.ShootMultiple
                or SkillPlan.MultipleShoot
                or SkillPlan.MultipleThrow
                or SkillPlan.MultipleSpit;

    /// <summary>Cast and flight in milliseconds, up to the next whole frame.</summary>
    public int CalcDirectDelay(SkillDefine? skill, Vector2Int sourcePos, Vector2Int targetPos)
    {
        if (skill is null)
            return 0;
        var time = Milliseconds(skill.castTime);
        if (skill.speed >= 1 && IsProjectilePlan(skill.skillPlan))
        {
            int x = targetPos.X - sourcePos.X;
            int y = targetPos.Y - sourcePos.Y;
            time = unchecked(time + FixedMath.Sqrt(x * x + y * y) * 1000 / skill.speed);
        }
        if (time < 1)
            return 0;

        var frame = _frameModule?.FrameTime ?? 200;
        return frame < 1 || time % frame == 0 ? time : unchecked((time / frame + 1) * frame);
    }

    /// <summary>
    /// Overflow gives the smallest int on every machine, which keeps it deterministic: an endless cast hits at once.
    /// </summary>
    private static int Milliseconds(float seconds)
    {
        var time = seconds * 1000f;
        return time is >= int.MinValue and < 2147483648f ? (int)time : int.MinValue;
    }
}
