namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>A magnifier for touch screens: it shows what lies under the finger during a drag.</summary>
public class SmallCamera : Component
{
    /// <summary>The frame on the screen.</summary>
    public SceneObject Body = null!;
    public Camera Camera = null!;
    public Vector3 offset;

    public void Set(Vector3 point) => Camera.SceneObject.Position = point + offset;

    public void Show() => Camera.SceneObject.Active = Body.Active = true;

    public void Hide() => Camera.SceneObject.Active = Body.Active = false;
}
