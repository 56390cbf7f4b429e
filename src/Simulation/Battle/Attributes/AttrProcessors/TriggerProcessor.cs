/*
 * Adds a skill trigger to the result when a logic leaves vars[0] positive. PreLogic zeroes vars[0]
 * first, so a value from the previous logic cannot trigger again. Process then reads it and takes
 * the target from the logic or from DefaultTarget.
 */
namespace Core;

using global::Core.Defines;

/// <summary>Each logic that makes variable 0 positive triggers a skill, until one also sets variable 1.</summary>
public class TriggerProcessor : AttrProcessorBase
{
    protected virtual AttrTarget DefaultTarget => AttrTarget.First;

    public override bool PreEnv(in AttrEventRuntime evt, int[] vars, AttrContext ctx) =>
        ctx.First is not null && ctx.Second is not null && vars.Length >= 1;

    public override bool PreLogic(in AttrEventRuntime evt, AttrLogic logic, int[] vars, AttrContext ctx)
    {
        // A group with a single variable has no stop flag, so this check refuses none of its
        // logics.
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
        // The first parameter, cut to its low byte, overrides the default target.
        var target = logic.param.Length > 0 ? (AttrTarget)unchecked((byte)logic.param[0]) : DefaultTarget;
        if (vars[0] > 0)
            result.AddTrigger(target, vars[0], 0);
        return false;
    }
}
