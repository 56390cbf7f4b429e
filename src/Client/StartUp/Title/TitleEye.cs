/*
 * Each frame advances the yaw, then derives the angles and finally the position from it.
 */
namespace Hexmarch.Title;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>Orbits the title screen's camera slowly around the board.</summary>
public sealed class TitleEye : Component
{
    public float distance = 16.5f;
    public float pitch = 23;
    public float height = 1.75f;
    public float degreesPerSecond = 3;
    public float yaw = 20;

    protected override void EachFrame()
    {
        yaw += degreesPerSecond * Stage.Clock.Delta;
        SceneObject.LocalAngles = new(pitch, yaw, 0);
        // Needs the angles set first: backing away along Forward keeps the point at this height
        // centred.
        SceneObject.LocalPosition = new Vector3(0, height, 0) - SceneObject.Forward * distance;
    }
}
