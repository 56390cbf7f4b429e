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
