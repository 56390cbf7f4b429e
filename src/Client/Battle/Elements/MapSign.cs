namespace Game.Elements;

using Hexmarch.Engine;
using Kiv;

/// <summary>Stands in the table view for something that lies on a road. On the largest maps it grows, so that it can be made out.</summary>
public sealed class MapSign : Component
{
    /// <summary>The height of the camera, in world units, up to which it keeps its size.</summary>
    public float usualHeight = 70;

    private float _scale = 1;

    protected override void EachLateFrame()
    {
        var scale = Math.Max(1, SystemInput.y / usualHeight);
        if (scale == _scale)
            return;
        _scale = scale;
        SceneObject.LocalScale = new(scale);
    }
}
