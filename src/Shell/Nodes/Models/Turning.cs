namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>Turns scene objects by degrees, about z first, then x, then y.</summary>
public static class Turning
{
    public static void TurnInWorld(this SceneObject obj, Vector3 degrees) =>
        obj.Rotation = Quaternion.Normalize(EulerAngles.ToRotation(degrees) * obj.Rotation);

    public static void TurnAboutOwnAxes(this SceneObject obj, Vector3 degrees) =>
        obj.LocalRotation = Quaternion.Normalize(obj.LocalRotation * EulerAngles.ToRotation(degrees));
}
