/*
 * Picks the road's material by relation and turns its cells into line points, from the first
 * centre through the bends of the inner cells to the last centre.
 */
namespace Kiv;

using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>A road on a flat map, coloured by relation with materials of its own.</summary>
public class MapRoadShow : PathLine
{
    public Material? green,
        blue,
        red;

    public MapRoadShow() => offset = new(0, 0.001f, 0);

    /// <summary>
    /// Anything but Self and Partner, None included, gets red.
    /// </summary>
    public void SetRelation(Relation relation) =>
        ChangeMaterial(
            relation switch
            {
                Relation.Self => green,
                Relation.Partner => blue,
                _ => red,
            }
        );

    protected override void MakeLine(Vector2Int[] cells)
    {
        // The first cell stands in for the predecessor it lacks; reading cells[1] requires at
        // least two cells.
        list.AddCorner(Cells.Centre(cells[0]), Cells.Centre(cells[0]), Cells.Centre(cells[1]));
        for (var i = 1; i + 1 < cells.Length; i++)
            list.AddFlatCell(cells[i - 1], cells[i], cells[i + 1]);
        list.Add(Cells.Centre(cells[^1]));
    }
}
