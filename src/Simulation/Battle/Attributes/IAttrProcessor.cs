namespace Core;

using global::Core.Defines;

/// <summary>Turns the variables of a rule group into results. A group's type names its processor.</summary>
public interface IAttrProcessor
{
    /// <summary>Whether the group may run.</summary>
    bool PreEnv(in AttrEventRuntime evt, int[] vars, AttrContext ctx);

    /// <summary>Whether this logic may run.</summary>
    bool PreLogic(in AttrEventRuntime evt, AttrLogic logic, int[] vars, AttrContext ctx);

    /// <summary>Produces the logic's results. Returning true runs the same logic again.</summary>
    bool Process(in AttrEventRuntime evt, AttrLogic logic, int[] vars, AttrContext ctx, AttrResult result);
}
