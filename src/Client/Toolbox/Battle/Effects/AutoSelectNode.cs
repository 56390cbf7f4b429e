namespace Game.Scripts.Part;

using Hexmarch.Engine;
using Kiv;

/// <summary>Turns an effect towards the first neighbouring cell that has neither a road nor a building.</summary>
public class AutoSelectNode : BasePart
{
    public float offsetAngle;

    public override void Init()
    {
        var ring = HexCube.DistanceRing(HexCube.FromPosition(SceneObject.Position).ToOffset(), 1);
        var free = Array.FindIndex(
            ring,
            cell => BigGameService.single.Get(cell) is { road: false, buildElement: null }
        );
        if (free >= 0)
            SceneObject.Angles = new(0, offsetAngle + 60 * free, 0);
    }
}
