/*
 * Keeps the parameter handling of its base class but records with mode AB, without the type check.
 */
namespace Core;

using global::Core.Defines;

/// <summary>Records every change unclamped.</summary>
public class MultiCastChangeProcessor : CastChangeProcessor
{
    protected override bool OnChange(AttrContext ctx, Change change, AttrTarget target, AttrResult result)
    {
        Record(ctx, change, target, ChangeMode.AB, result);
        return true;
    }
}
