namespace Kiv;

using Hexmarch.Engine;
using Hexmarch.Engine.Entities;

/// <summary>A short effect that returns to the pool by itself: a capture, an upgrade, a find.</summary>
public class WarpEffect : Component, BaseEffect
{
    public Particles? particle;
    public SoundSource? audio;

    /// <summary>Seconds until it hides.</summary>
    public float showTime = 1;

    public Entity GetEntity() => Entity.Null;

    public void Show()
    {
        particle?.Play();
        audio?.PlayAt(SceneObject.Position);
        CancelCalls(nameof(Hide));
        CallLater(nameof(Hide), Hide, showTime);
    }

    public void Hide()
    {
        CancelCalls(nameof(Hide));
        ObjectService.single.DestroyObj(SceneObject);
    }
}
