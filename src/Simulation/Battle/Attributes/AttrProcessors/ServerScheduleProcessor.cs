namespace Core;

using global::Core.Defines;

/// <summary>
/// Like <see cref="TriggerProcessor"/>, but every logic runs and the default target is the second participant.
/// </summary>
public class ServerScheduleProcessor : TriggerProcessor
{
    protected override AttrTarget DefaultTarget => AttrTarget.Second;

    public override bool PreLogic(in AttrEventRuntime evt, AttrLogic logic, int[] vars, AttrContext ctx)
    {
        vars[0] = 0;
        return true;
    }
}
