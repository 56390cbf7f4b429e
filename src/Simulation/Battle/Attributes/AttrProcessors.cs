namespace Core;

using global::Core.Defines;

/// <summary>Turns the variables of a rule group into results. A group's type names its processor.</summary>
public interface IAttrProcessor
{
    /// <summary>May the group run at all?</summary>
    bool PreEnv(in AttrEventRuntime evt, int[] vars, AttrContext ctx);

    /// <summary>May this logic run?</summary>
    bool PreLogic(in AttrEventRuntime evt, AttrLogic logic, int[] vars, AttrContext ctx);

    /// <summary>Takes the results; true runs the same logic once more.</summary>
    bool Process(in AttrEventRuntime evt, AttrLogic logic, int[] vars, AttrContext ctx, AttrResult result);
}

public abstract class AttrProcessorBase : IAttrProcessor
{
    public virtual bool PreEnv(in AttrEventRuntime evt, int[] vars, AttrContext ctx) => true;

    public virtual bool PreLogic(in AttrEventRuntime evt, AttrLogic logic, int[] vars, AttrContext ctx) => true;

    public virtual bool Process(
        in AttrEventRuntime evt,
        AttrLogic logic,
        int[] vars,
        AttrContext ctx,
        AttrResult result
    ) => false;
}

/// <summary>The first logic that makes variable 0 positive names the skill that is cast instead.</summary>
public class TransformProcessor : AttrProcessorBase
{
    public override bool PreEnv(in AttrEventRuntime evt, int[] vars, AttrContext ctx)
    {
        if (ctx.Second is not null || vars.Length < 2 || ctx.Result is not int)
            return false;
        vars[1] = 0;
        return true;
    }

    public override bool PreLogic(in AttrEventRuntime evt, AttrLogic logic, int[] vars, AttrContext ctx)
    {
        if (vars[1] >= 1)
            return false;
        vars[0] = 0;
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
        if (vars[1] < 1 && vars[0] > 0)
            result.TransformedSkill = vars[1] = vars[0];
        return false;
    }
}

/// <summary>Every logic that makes variable 0 positive sets a skill off, until one also sets variable 1.</summary>
public class TriggerProcessor : AttrProcessorBase
{
    protected virtual AttrTarget DefaultTarget => AttrTarget.First;

    public override bool PreEnv(in AttrEventRuntime evt, int[] vars, AttrContext ctx) =>
        ctx.First is not null && ctx.Second is not null && vars.Length >= 1;

    public override bool PreLogic(in AttrEventRuntime evt, AttrLogic logic, int[] vars, AttrContext ctx)
    {
        if (vars.Length >= 2 && vars[1] > 0)
            return false;
        vars[0] = 0;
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
        var target = logic.param.Length > 0 ? (AttrTarget)unchecked((byte)logic.param[0]) : DefaultTarget;
        if (vars[0] > 0)
            result.AddTrigger(target, vars[0], 0);
        return false;
    }
}

/// <summary>As the trigger, but every logic counts, and the other participant is meant.</summary>
public class ServerScheduleProcessor : TriggerProcessor
{
    protected override AttrTarget DefaultTarget => AttrTarget.Second;

    public override bool PreLogic(in AttrEventRuntime evt, AttrLogic logic, int[] vars, AttrContext ctx)
    {
        vars[0] = 0;
        return true;
    }
}

/// <summary>
/// Every logic gives one change of health, attribute or buff. Its parameters say who gets it (a participant), what it is
/// (a kind of change) and which variables hold the amount.
/// </summary>
public class CastChangeProcessor : AttrProcessorBase
{
    private static readonly object Yes = true,
        No = false;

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

        // A change that nobody recorded is still here, special list included.
        var change = ctx.Custom ??= Change.Make();
        var type = (ChangeType)unchecked((byte)p[1]);
        switch (type)
        {
            case ChangeType.AddAttr or ChangeType.SubAttr when p.Length == 4:
                change.Bind(type, vars[p[2]], vars[p[3]]);
                break;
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
        ctx.Result = OnChange(ctx, change, (AttrTarget)unchecked((byte)p[0]), result) ? Yes : No;
        return false;
    }

    /// <summary>Records the change. Health is first settled with its receiver, who may take less than was dealt.</summary>
    protected virtual bool OnChange(AttrContext ctx, Change change, AttrTarget target, AttrResult result)
    {
        switch (change.type)
        {
            case ChangeType.None or > ChangeType.SubPower:
                return true;
            case ChangeType.AddHealth or ChangeType.SubHealth:
                var receiver = ctx.GetTarget(target);
                if (receiver is null)
                    return true;
                if (receiver is BattleObject battler)
                    change.value = battler.ApplyHealthChange(change.value, change.type == ChangeType.SubHealth);
                break;
        }
        Record(ctx, change, target, ctx.GetChangeMode(target), result);
        return true;
    }

    protected static void Record(AttrContext ctx, Change change, AttrTarget target, ChangeMode mode, AttrResult result)
    {
        result.AddChange(target, change, mode);
        ctx.Custom = null;
    }
}

/// <summary>Records every change as it is, without asking its receiver.</summary>
public class MultiCastChangeProcessor : CastChangeProcessor
{
    protected override bool OnChange(AttrContext ctx, Change change, AttrTarget target, AttrResult result)
    {
        Record(ctx, change, target, ChangeMode.AB, result);
        return true;
    }
}

public class CastChangeMultiProcessor : MultiCastChangeProcessor;

public class MultiCastChangeMultiProcessor : MultiCastChangeProcessor;
