namespace Kiv;

using Hexmarch.Engine;

/// <summary>Shows an effect that ends by itself, such as a <see cref="WarpEffect"/>, from the ignition on.</summary>
public class ComplexEngine : BaseEngine
{
    protected override bool sign => true;

    protected override void OnInitEffect()
    {
        if (MakeEffect<BaseEffect>() is not { } effect)
            return;
        // Below the engine it would be hidden as soon as the cast is over.
        (effect as Component)?.SceneObject.SetParent(SceneObject.Parent, keepWorld: true);
        effect.Show();
    }

    protected override void Cast() => HitTargets();
}
