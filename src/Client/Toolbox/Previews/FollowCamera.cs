namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>Lets its object glide after an element of the scene or another object.</summary>
public class FollowCamera : Component
{
    /// <summary>The part of the way that it goes in a second.</summary>
    public float speed = 3;
    public SceneObject? customTarget;
    public Vector3 offsetPosition;

    public EngineObject? target { get; private set; }

    public void SetTarget(EngineObject? obj) => target = obj;

    public void StopFollow() => target = null;

    protected override void EachFrame()
    {
        if (target is not null)
            Approach(target.GetPosition());
        if (customTarget.Exists())
            Approach(customTarget.Position);
    }

    private void Approach(Vector3 place) =>
        SceneObject.Position = Vector3.Lerp(
            SceneObject.Position,
            place + offsetPosition,
            Math.Clamp(speed * Stage.Clock.Delta, 0, 1)
        );
}
