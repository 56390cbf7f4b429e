/*
 * Scans the logics of a group for a replacement skill. PreEnv clears vars[1] and PreLogic resets
 * vars[0] before a logic. Process copies a positive vars[0] to vars[1], which makes PreLogic
 * refuse the remaining logics.
 */
namespace Core;

using global::Core.Defines;

/// <summary>The first logic that makes variable 0 positive selects the skill to cast instead.</summary>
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
        {
            // With vars[0] = 305, vars[1] becomes 305 and the next PreLogic returns false.
            vars[1] = vars[0];
            result.TransformedSkill = vars[0];
        }
        return false;
    }
}
