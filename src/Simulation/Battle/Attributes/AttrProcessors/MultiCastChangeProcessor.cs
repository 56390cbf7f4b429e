namespace Core;

using global::Core.Defines;

/// <summary>Records every change as it is, without asking its receiver.</summary>
public class MultiCastChangeProcessor : CastChangeProcessor
{
    protected override bool OnChange(AttrContext ctx, Change change, AttrTarget target, AttrResult result)
    {
        Record(ctx, change, target, ChangeMode.AB, result);
        return true;
    }
}
