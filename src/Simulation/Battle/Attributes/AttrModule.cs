/*
 * Runs groups of rules over two participants and collects the outcome in a pooled result. Execute
 * and Calculate hand each event to Run, which looks up the group, finds the processor for its type
 * and takes a zeroed variable array. Logic by logic, conditions are tested and variables computed,
 * and the processor turns these into triggers, changes or a replaced skill. Variables last for one
 * group, so whatever the next event needs travels in the context. The pools are plain stacks
 * without locks, so only one thread at a time may use the module.
 */
namespace Core;

using global::Core.Defines;

/// <summary>
/// The interpreter of the attribute rules of skills and buffs. A rule group tests the two participants and computes
/// variables, which its processor turns into changes. The battle module applies those changes.
/// </summary>
public class AttrModule : ModuleBase
{
    [Inject]
    private DefineModule? _defineModule = null;

    /// <summary>
    /// Holds registered groups together with those that GetGroup has already fetched from the
    /// tables.
    /// </summary>
    private readonly Dictionary<int, AttrGroupDefine> _groups = [];
    private readonly Dictionary<byte, IAttrProcessor> _processors = [];

    // A frame may run thousands of rules, so their contexts are pooled.
    private readonly Stack<AttrContext> _contextPool = [];
    private readonly Stack<AttrResult> _resultPool = [];
    /// <summary>
    /// Keyed by array length, since processors test the length of the array to see which variables
    /// a group has.
    /// </summary>
    private readonly Dictionary<int, Stack<int[]>> _varPools = [];

    public override string Key => "Attr";
    public override int Priority => 10;

    public override void OnInit()
    {
        // The numbers are matched against the type of a group, so they must agree with the rule
        // data.
        RegisterProcessor(0, new TransformProcessor());
        RegisterProcessor(1, new TriggerProcessor());
        RegisterProcessor(2, new CastChangeProcessor());
        RegisterProcessor(3, new ServerScheduleProcessor());
        RegisterProcessor(4, new MultiCastChangeProcessor());
        RegisterProcessor(5, new CastChangeMultiProcessor());
        RegisterProcessor(6, new MultiCastChangeMultiProcessor());
    }

    public override void OnDestroy()
    {
        _groups.Clear();
        _processors.Clear();
        _contextPool.Clear();
        _resultPool.Clear();
        _varPools.Clear();
    }

    /// <summary>
    /// Groups that GetGroup has already cached stay in use after the tables are replaced.
    /// </summary>
    public void SetDefineModule(DefineModule? defineModule) => _defineModule = defineModule;

    public AttrInfo? GetAttrInfo(int id) => _defineModule?.GetAttrById(id);

    public AttrInfo? GetAttrInfo(string key) => _defineModule?.GetAttrByKey(key);

    /// <summary>
    /// Reads the tables alone and so misses registered groups; Run goes through GetGroup instead.
    /// </summary>
    public AttrGroupDefine? GetAttrGroup(int id) => _defineModule?.Get<AttrGroupDefine>(id);

    public SkillDefine? GetSkill(int id) => _defineModule?.Get<SkillDefine>(id);

    public BuffDefine? GetBuff(int id) => _defineModule?.Get<BuffDefine>(id);

    /// <summary>A registered group overrides the table's.</summary>
    public void RegisterGroup(AttrGroupDefine group) => _groups[group.Id] = group;

    public AttrGroupDefine? GetGroup(int id)
    {
        if (_groups.TryGetValue(id, out var group))
            return group;
        if (GetAttrGroup(id) is not { } found)
            return null;
        // Only hits are cached, so an unknown id is looked up again on each call.
        return _groups[id] = found;
    }

    public void RegisterProcessor(byte type, IAttrProcessor processor) => _processors[type] = processor;

    public IAttrProcessor? GetProcessor(byte type) => _processors.GetValueOrDefault(type);

    public AttrContext GetContext() => _contextPool.TryPop(out var context) ? context : new();

    /// <summary>
    /// Clearing drops participants, Result and an unrecorded change, but leaves Time, Power and the
    /// random generator as they were. Whoever rents the context next must set those its rules read.
    /// </summary>
    public void ReleaseContext(AttrContext ctx)
    {
        ctx.Clear();
        _contextPool.Push(ctx);
    }

    public AttrResult GetResult() => _resultPool.TryPop(out var result) ? result : new();

    /// <summary>
    /// The result is emptied here and may be handed out again, so read everything from it before
    /// releasing it.
    /// </summary>
    public void ReleaseResult(AttrResult result)
    {
        result.Clear();
        _resultPool.Push(result);
    }

    /// <summary>The caller returns the result to the pool.</summary>
    public AttrResult Execute(AttrEventRuntime evt, AttrContext ctx)
    {
        var result = GetResult();
        Run(evt, ctx, result);
        return result;
    }

    /// <summary>Runs the events in order into one result, which the caller returns to the pool.</summary>
    public AttrResult Execute(ReadOnlySpan<AttrEventRuntime> events, AttrContext ctx)
    {
        var result = GetResult();
        // Result and Custom in the context carry over between events, so a cast change can decide
        // whether the next one passes PreEnv. The order of events therefore matters.
        foreach (var evt in events)
            Run(evt, ctx, result);
        return result;
    }

    /// <summary>
    /// The same seed gives the rules the same random sequence. Result starts as null here, so of
    /// the processors registered in OnInit only types 1 and 3 get past PreEnv; the others need a
    /// Result set by the caller of Execute.
    /// </summary>
    public AttrResult Calculate(AttrObject first, AttrObject second, ReadOnlySpan<AttrEventRuntime> events, int seed)
    {
        var context = GetContext();
        context.First = first;
        context.Second = second;
        context.Time = seed;
        context.Random.Reseed(seed);
        var result = Execute(events, context);
        ReleaseContext(context);
        return result;
    }

    public AttrResult Calculate(AttrObject first, AttrObject second, int groupId, int[]? param, int seed) =>
        Calculate(first, second, [new(groupId, param ?? [])], seed);

    private void Run(AttrEventRuntime evt, AttrContext ctx, AttrResult result)
    {
        // An unknown group or type is skipped silently and adds nothing to the result.
        if (GetGroup(evt.GroupId) is not { } group || GetProcessor(group.type) is not { } processor)
            return;
        var vars = TakeVars(group.varLength);
        try
        {
            if (!processor.PreEnv(evt, vars, ctx))
                return;
            // The variables carry over from one logic to the next.
            for (var i = 0; i < group.logicList.Count; i++)
            {
                if (group.logicList[i] is not { } logic)
                    continue;
                // PreLogic comes first because it may reset variable 0, which the conditions can
                // read. The conditions see the variables as earlier logics left them, before this
                // logic computes its own. If Process returns true, both tests are repeated with
                // the new values, and a failed test moves on to the next logic.
                while (processor.PreLogic(evt, logic, vars, ctx) && Passes(logic.conditionList, vars, ctx))
                {
                    Compute(evt, logic, vars, ctx);
                    if (!processor.Process(evt, logic, vars, ctx, result))
                        break;
                }
            }
        }
        finally
        {
            // Also reached when PreEnv refuses or a rule throws, so the array always returns to
            // its pool.
            ReturnVars(vars);
        }
    }

    private bool Passes(AttrConditionList? conditions, int[] vars, AttrContext ctx)
    {
        if (conditions is null)
            return true;
        for (var i = 0; i < conditions.Count; i++)
        {
            var condition = conditions[i];
            // For a participant the index is an attribute id; for a variable it is a position in
            // the array.
            var value = condition.target switch
            {
                AttrConditionTarget.First => ctx.GetAttr(AttrTarget.First, AttrIndex(condition.index)),
                AttrConditionTarget.Second => ctx.GetAttr(AttrTarget.Second, AttrIndex(condition.index)),
                AttrConditionTarget.Var or AttrConditionTarget.VarPercent => At(vars, condition.index),
                _ => 0,
            };
            // All conditions must hold, and the first failure ends the test. A missing or empty
            // list passes.
            if (!condition.Compute(vars, value))
                return false;
        }
        return true;
    }

    private void Compute(AttrEventRuntime evt, AttrLogic logic, int[] vars, AttrContext ctx)
    {
        if (logic.computeList is not { } computes)
            return;
        for (var i = 0; i < computes.Count; i++)
        {
            var compute = computes[i];
            // The target decides what the value means: an attribute id, a position in an array or
            // the operand itself. With logic parameters [3, 7], value 1 gives 7 and value 2 gives
            // 0.
            var operand = compute.target switch
            {
                AttrComputeTarget.First => ctx.GetAttr(AttrTarget.First, AttrIndex(compute.value)),
                AttrComputeTarget.Second => ctx.GetAttr(AttrTarget.Second, AttrIndex(compute.value)),
                AttrComputeTarget.FirstMaster => ctx.GetAttr(AttrTarget.FirstMaster, AttrIndex(compute.value)),
                AttrComputeTarget.SecondMaster => ctx.GetAttr(AttrTarget.SecondMaster, AttrIndex(compute.value)),
                AttrComputeTarget.Logic => At(logic.param, compute.value),
                AttrComputeTarget.Runtime => At(evt.Param, compute.value),
                AttrComputeTarget.Var => At(vars, compute.value),
                AttrComputeTarget.Value or AttrComputeTarget.Attr or AttrComputeTarget.Prop or AttrComputeTarget.Buff =>
                    compute.value,
                _ => 0,
            };
            // The variable is both input and destination, so later steps build on earlier ones.
            // Unlike a read through At, an index past the end throws here.
            vars[compute.index] = compute.Compute(vars[compute.index], operand, ctx.Random);
        }
    }

    /// <summary>An id that is not in the catalogue is used as the index.</summary>
    private int AttrIndex(int id) => _defineModule?.AttrIndex(id) is { } index and >= 0 ? index : id;

    /// <summary>
    /// Reading past the end gives 0, so rules may name parameters that an event leaves out. The
    /// index must not be negative.
    /// </summary>
    private static int At(int[] values, int index) => index < values.Length ? values[index] : 0;

    private int[] TakeVars(int length)
    {
        if (!_varPools.TryGetValue(length, out var pool) || !pool.TryPop(out var vars))
            return new int[length];
        // Pooled arrays still hold the values of their last run, and rules count on starting from
        // zero.
        Array.Clear(vars);
        return vars;
    }

    private void ReturnVars(int[] vars)
    {
        if (!_varPools.TryGetValue(vars.Length, out var pool))
            _varPools.Add(vars.Length, pool = []);
        pool.Push(vars);
    }
}
