namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>Keeps the node over an object or a point of the world, at an offset in pixels.</summary>
public class OverlayHelper : NodeHelper
{
    /// <summary>The main camera when it is not set.</summary>
    public Camera? camera;
    public Vector3 offset;

    public SceneObject? target { get; private set; }
    public Vector3 position { get; private set; }

    public void SetTarget(SceneObject? obj) => target = obj;

    public void SetPosition(Vector3 point)
    {
        position = point;
        target = null;
    }

    protected override void WhenShown() => Place();

    protected override void EachLateFrame() => Place();

    private void Place()
    {
        if ((camera ?? Camera.Main) is { } view)
            SceneObject.Position = view.ToScreen(target?.Position ?? position) + offset;
    }
}
