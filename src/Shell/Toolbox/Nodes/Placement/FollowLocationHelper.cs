namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>Keeps its object over an object of the world, at an offset in canvas units.</summary>
public class FollowLocationHelper : Component
{
    public Vector2 offset;

    /// <summary>The main camera when it is not set.</summary>
    public Camera? camera;
    public SceneObject? target;

    protected override void EachLateFrame()
    {
        if (!target.Exists() || (camera ?? Camera.Main) is not { } view)
            return;
        var point = view.ToScreen(target.Position);
        SceneObject.Position = new(new Vector2(point.X, point.Y) + offset * SystemInput.scale, 0);
    }
}
