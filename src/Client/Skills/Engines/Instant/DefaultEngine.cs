namespace Kiv;

/// <summary>An effect on the target, whose model it may animate; without a target, on the place.</summary>
public class DefaultEngine : InstantEngine
{
    protected override void OnIgnition()
    {
        Log("OnIgnition");
        var effect = AddEffect();
        var target = GetTarget();
        if (target is null && !HasPosition)
            return;
        var point = target?.GetPosition() ?? GetPosition();
        LookAt(point);
        effect?.Move(point);
        if (target?.GetObject() is { } model)
            effect?.SetTarget(model.GetSceneObject());
    }
}
