/*
 * Keeps a pool of cloned markers that grows to the largest range asked for, places the first ones
 * on the range's cells and hides the rest.
 */
namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>One marker on each cell of a range.</summary>
public class ShowNode : Component
{
    /// <summary>The template of a marker.</summary>
    public SceneObject item = null!;

    private readonly List<SceneObject> list = [];
    private Vector2Int[] hexList = [];

    public void Refresh(Vector2Int cell, int range)
    {
        hexList = HexCube.DistanceRange(cell, range);
        while (list.Count < hexList.Length)
            list.Add(item.Clone(SceneObject));
        for (var i = 0; i < list.Count; i++)
        {
            // Surplus markers stay in the pool: with 19 made and 7 cells wanted, 7 to 18 are
            // switched off.
            list[i].Active = i < hexList.Length;
            if (i < hexList.Length)
                list[i].Position = Cells.OnGround(hexList[i]);
        }
    }

    public void Cancel() => list.ForEach(marker => marker.Active = false);

    public bool In(Vector2Int cell) => hexList.Contains(cell);
}
