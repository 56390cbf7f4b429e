/*
 * Keeps a camera at a set distance from a target point and facing it, and each frame turns mouse
 * input into a new target, yaw and distance before it places the camera.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>Flies a camera over a map: drag pans, the wheel zooms, the right button turns.</summary>
public sealed class Pilot : Component
{
    public Vector3 Target;
    public float Distance = 15;
    public float Yaw;
    public float Pitch = 50;
    public float Farthest = 45;

    /// <summary>Takes off with the scene's main camera.</summary>
    public static Pilot Start()
    {
        var camera = SmallMap.Eye(default, 50);
        camera.IsMain = true;
        return camera.SceneObject.Add<Pilot>();
    }

    protected override void EachFrame()
    {
        var camera = SceneObject.Get<Camera>()!;
        if (
            Controls.Held(MouseButton.Left)
            && camera.ToRay(Controls.MousePosition).MeetsGround() is { } now
            && camera.ToRay(Controls.MousePosition - Controls.MouseDelta).MeetsGround() is { } before
        )
        {
            // Keeps the grabbed ground under the pointer: dragged from x = 2 to x = 3, the target
            // moves by -1.
            Target += before - now;
        }

        if (Controls.Held(MouseButton.Right))
            Yaw += Controls.MouseDelta.X * 0.4f;
        // One wheel step up takes 15 to 13.2. Farthest must not be below 4, or Clamp throws.
        Distance = Math.Clamp(Distance * MathF.Pow(0.88f, Controls.Wheel.Y), 4, Farthest);
        SceneObject.LocalAngles = new(Pitch, Yaw, 0);
        // Comes after the angles, since Forward follows from them.
        SceneObject.LocalPosition = Target - SceneObject.Forward * Distance;
    }
}
