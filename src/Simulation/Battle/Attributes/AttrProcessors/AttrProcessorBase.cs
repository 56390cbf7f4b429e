/*
 * Supplies defaults that admit a group and its logics but produce no result and ask for no repeat,
 * so a subclass overrides the steps it needs.
 */
namespace Core;

using global::Core.Defines;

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
