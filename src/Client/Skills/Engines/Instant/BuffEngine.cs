namespace Kiv;

using System.Numerics;
using global::Core.Defines;
using Hexmarch.Engine;

/// <summary>An effect that follows each target, or each of the caster's figures for a self-cast.</summary>
public class BuffEngine : InstantEngine
{
    protected override void OnIgnition()
    {
        if (skill.targetRelation == TargetRelation.Self)
        {
            for (var i = 0; i < GetNumber(); i++)
                AddOnFigure(Caster.GetObject(i)?.GetSceneObject());
        }
        else if (GetTarget() is { } target)
        {
            foreach (var one in Targets.DefaultIfEmpty(target).OfType<Life>())
                AddEffect(one.GetSceneObject())?.Move(one.GetRealPosition());
            LookAt(target.GetPosition());
        }
        else
        {
            Cancel();
        }
    }

    /// <summary>The effect keeps its own size, also on a small follower.</summary>
    private void AddOnFigure(SceneObject? figure)
    {
        if (figure is not null)
            AddEffect(figure)?.SceneObject.LocalScale = Vector3.One / figure.LocalScale;
    }
}
