namespace Kiv;

using Hexmarch.Engine;

/// <summary>Keeps the node over an object of the world.</summary>
public class BindHelper : AllowedHelper
{
    /// <summary>The main camera when it is not set.</summary>
    public Camera? camera;
    public SceneObject? obj;

    /// <summary>The node shrinks as the camera rises: from <see cref="max"/> percent by <see cref="number"/> a unit.</summary>
    public bool scale;
    public float number;
    public float max;

    public void SetObj(SceneObject? target)
    {
        obj = target;
        Refresh();
    }

    public void Refresh()
    {
        if (!obj.Exists() || (camera ?? Camera.Main) is not { } view)
            return;
        SceneObject.Position = view.ToScreen(obj.Position) with { Z = 0 };
        if (scale)
            SceneObject.LocalScale = new((max - view.SceneObject.Position.Y * number) / 100);
    }

    // Late, when the camera has moved: else the node would trail a frame behind.
    protected override void EachLateFrame()
    {
        if (allow)
            Refresh();
    }
}
