namespace Game.Elements;

using Hexmarch.Engine;
using Kiv;

/// <summary>Stands in the table view for something that lies on a road. On the largest maps it grows, so that it can be made out.</summary>
public sealed class MapSign : Component
{
    /// <summary>How much larger than usual the signs and dots of the table view are at the present zoom.</summary>
    public static float Growth
    {
        get
        {
            const float UsualHeight = 70;
            return Math.Max(1, SystemInput.y / UsualHeight);
        }
    }

    protected override void EachLateFrame() => SceneObject.LocalScale = new(Growth);
}
