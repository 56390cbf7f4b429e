namespace Kiv;

using System.Numerics;
using global::Core.Defines;
using Hexmarch.Engine;

/// <summary>An effect that moves with the target, or with each figure of a caster who casts on himself.</summary>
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
            AddEffect(target.GetSceneObject())?.Move(target.GetPosition());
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
