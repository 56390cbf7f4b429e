namespace Core;

using global::Core.Defines;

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
