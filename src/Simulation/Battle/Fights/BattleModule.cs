/*
 * Turns skill, buff, reach and touch tasks into rule lists looked up by id, and funnels them into
 * Run. Run fills a context from the attribute module, flattens the rules into a shared buffer,
 * executes them and passes the result to Apply, which calls back into the bound core. BindCore has
 * to come first: without a core the rules still execute, but their results are dropped.
 */
namespace Core;

using global::Core.Basics;
using global::Core.Defines;

/// <summary>
/// Runs the attribute rules of one hit, one tick, one arrival or one meeting and hands every change to the battle core,
/// which applies it to the match.
/// </summary>
public class BattleModule : ModuleBase
{
    [Inject]
    private AttrModule? _attrModule = null;

    [Inject]
    private DefineModule? _defineModule = null;
    private BattleCore? _core;
    /// <summary>
    /// Scratch buffer reused by every Flatten call to spare an allocation per hit. It grows on
    /// demand and does not shrink.
    /// </summary>
    private AttrEventRuntime[] _events = new AttrEventRuntime[16];

    public override string Key => "Battle";
    public override int Priority => 40;

    public override void OnDestroy()
    {
        _core = null;
        _attrModule = null;
        _defineModule = null;
    }

    public void BindCore(BattleCore? core) => _core = core;

    /// <summary>
    /// An unknown skill or one without rules does nothing. Each target gets its own Run, so the
    /// changes to one target are applied before the next is calculated.
    /// </summary>
    public void ExecuteSkillTask(in SkillTask task)
    {
        if (_defineModule?.Get<SkillDefine>(task.Id) is not { attrEvent.Count: > 0 } skill)
            return;
        foreach (var other in task.Others)
            Run(task.Self, other, skill.attrEvent, TaskType.Skill);
    }

    public void ExecuteReachTask(in ReachTask task) => RunDirect(task.Id, task.First, task.Second, TaskType.Reach);

    /// <summary>
    /// Despite its name, SkillId is looked up as a direct's id here; the skill comes from that
    /// direct.
    /// </summary>
    public void ExecuteTouchTask(in TouchTask task) => RunDirect(task.SkillId, task.First, task.Second, TaskType.Touch);

    /// <summary>
    /// The bearer stands on both sides, so rules aimed at either one reach it.
    /// </summary>
    public void ExecuteBuffTask(in BuffTask task)
    {
        if (_defineModule?.Get<BuffDefine>(task.Id) is { attrEvent.Count: > 0 } buff)
            Run(task.Self, task.Self, buff.attrEvent, TaskType.Buff);
    }

    private void RunDirect(int directId, BattleObject first, BattleObject second, TaskType type)
    {
        if (
            _defineModule?.Get<DirectDefine>(directId) is { } direct
            && _defineModule.Get<SkillDefine>(direct.SkillId) is { attrEvent.Count: > 0 } skill
        )
        {
            Run(first, second, skill.attrEvent, type);
        }
    }

    private void Run(BattleObject attacker, BattleObject target, AttrEventList events, TaskType type)
    {
        if (_attrModule is not { } attrs)
            return;
        (attacker.Data as FightingObject)?.BattleBefore();
        (target.Data as FightingObject)?.BattleBefore();

        var time = Core?.RunTime ?? 0;
        var context = attrs.GetContext();
        context.First = attacker;
        context.Second = target;
        context.Time = time;
        // The seed is the run time alone, so a replay with equal times draws equal numbers, and
        // hits at the same time start from the same seed.
        context.Random.Reseed(time);
        context.Result = true;

        var result = attrs.Execute(Flatten(events), context);
        Apply(result, attacker, target, type);
        // Released only after Apply, which still reads the result's changes and triggers.
        attrs.ReleaseContext(context);
        attrs.ReleaseResult(result);
    }

    /// <summary>The rules of all events run on every hit, in list order.</summary>
    private ReadOnlySpan<AttrEventRuntime> Flatten(AttrEventList events)
    {
        var count = 0;
        for (var i = 0; i < events.Count; i++)
        {
            foreach (var addition in events[i].list)
            {
                // The 17th rule doubles the initial 16 slots to 32. Resizing replaces the array,
                // so the span is taken only after the loop.
                if (count == _events.Length)
                    Array.Resize(ref _events, count * 2);
                _events[count++] = new(addition.groupIndex, addition.param);
            }
        }
        return _events.AsSpan(0, count);
    }

    private void Apply(AttrResult result, BattleObject attacker, BattleObject target, TaskType type)
    {
        if (_core is not { } core)
            return;
        foreach (var info in result.Changes)
        {
            // The origin is the opposite side: a change aimed at First is received by the attacker
            // and originates from the target.
            var (receiver, origin) = info.Target == AttrTarget.First ? (attacker, target) : (target, attacker);
            var change = info.Change;
            // Sent before the change is applied, and also for change types that the switch passes
            // over.
            core.ApplyChangeMessage(origin, receiver, info, type);
            switch (change.type)
            {
                case ChangeType.AddAttr or ChangeType.SubAttr or ChangeType.ChangeAttr:
                    core.ApplyAttrChange(receiver, change.index, change.value, change.type);
                    break;
                case ChangeType.AddBuff or ChangeType.ClearBuff:
                    core.ApplyBuffChange(receiver, change.index, change.type == ChangeType.AddBuff);
                    break;
                case ChangeType.AddHealth or ChangeType.SubHealth:
                    core.ApplyHealthChange(origin, receiver, change.value, change.type == ChangeType.SubHealth, type);
                    break;
            }
        }
        // Triggers follow once all changes are handed over, so the core handles them after the
        // hit's own effects.
        foreach (var trigger in result.Triggers)
        {
            core.ApplyTrigger(
                trigger.Target == AttrTarget.First ? attacker : target,
                trigger.SkillId,
                trigger.DirectId
            );
        }
    }
}
