/*
 * Turns the parameters of a logic into a Change and adds it to the result. PreEnv admits the
 * group, PreLogic puts a pending Change in ctx.Custom, Process fills it from the parameters and
 * variables, and OnChange decides whether Record takes it. Record empties ctx.Custom, so the next
 * logic starts with a fresh Change. A subclass alters the outcome by overriding OnChange.
 */
namespace Core;

using global::Core.Defines;

/// <summary>
/// Each logic produces one change of health, an attribute or a buff. Its parameters are the receiver, the change type
/// and the variables that hold the amount.
/// </summary>
public class CastChangeProcessor : AttrProcessorBase
{
    /// <summary>
    /// Shared boxes spare an allocation when Process stores a bool in ctx.Result, which holds an
    /// object.
    /// </summary>
    private static readonly object BoxedTrue = true;
    private static readonly object BoxedFalse = false;

    /// <summary>
    /// Two variables are required because the default case of Process reads vars[0] and vars[1].
    /// </summary>
    public override bool PreEnv(in AttrEventRuntime evt, int[] vars, AttrContext ctx) =>
        vars.Length >= 2 && ctx.Result is true;

    public override bool PreLogic(in AttrEventRuntime evt, AttrLogic logic, int[] vars, AttrContext ctx)
    {
        ctx.Custom ??= Change.Make();
        return true;
    }

    public override bool Process(
        in AttrEventRuntime evt,
        AttrLogic logic,
        int[] vars,
        AttrContext ctx,
        AttrResult result
    )
    {
        var p = logic.param;
        if (p.Length < 2 || p[0] == 0 || p[1] == 0)
            return false;

        // A change that was not recorded is reused, including its special list.
        var change = ctx.Custom ??= Change.Make();
        var type = (ChangeType)unchecked((byte)p[1]);
        switch (type)
        {
            // The last two parameters are indexes into vars: with p = [1, type, 2, 3] the change
            // gets vars[2] and vars[3]. Any other length falls to the default case.
            case ChangeType.AddAttr or ChangeType.SubAttr when p.Length == 4:
                change.Bind(type, vars[p[2]], vars[p[3]]);
                break;
            // Here p[3] goes into the special list as a plain number, not as an index.
            case ChangeType.AddHealth or ChangeType.SubHealth when p.Length == 4:
                change.specialList.Add(p[3]);
                change.Bind(type, vars[p[2]], 0);
                break;
            default:
                if (p.Length >= 3)
                    change.specialList.Add(p[2]);
                change.Bind(type, vars[0], vars[1]);
                break;
        }
        var target = (AttrTarget)unchecked((byte)p[0]);
        ctx.Result = OnChange(ctx, change, target, result) ? BoxedTrue : BoxedFalse;
        return false;
    }

    /// <summary>Records the change. A health change is first clamped by its receiver.</summary>
    protected virtual bool OnChange(AttrContext ctx, Change change, AttrTarget target, AttrResult result)
    {
        switch (change.type)
        {
            // Returning true without a record leaves the Change pending in ctx.Custom.
            case ChangeType.None or > ChangeType.SubPower:
                return true;
            case ChangeType.AddHealth or ChangeType.SubHealth:
                var receiver = ctx.GetTarget(target);
                if (receiver is null)
                    return true;
                if (receiver is BattleObject battleObject)
                    change.value = battleObject.ApplyHealthChange(change.value, change.type == ChangeType.SubHealth);
                break;
        }
        Record(ctx, change, target, ctx.GetChangeMode(target), result);
        return true;
    }

    protected static void Record(AttrContext ctx, Change change, AttrTarget target, ChangeMode mode, AttrResult result)
    {
        result.AddChange(target, change, mode);
        // The result now holds the Change; keeping it here would let the next Bind overwrite a
        // recorded entry.
        ctx.Custom = null;
    }
}
