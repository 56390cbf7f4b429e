/*
 * Rebuilds a board from the entries that GetData writes. SetData reads and checks both record
 * lists first, then makes the blocks, then the items, and last works out the slopes. Pieces are
 * found by element id and not by the saved model place in record[2], which is ignored here.
 */
namespace Kiv;

using Hexmarch;

/// <summary>Building a saved terrain.</summary>
public partial class BuildGridTerrain
{
    /// <summary>
    /// Values 0 to 6 are read unconditionally, up to the type; index and height may be missing.
    /// </summary>
    private const int ShortestBlock = 7;

    /// <summary>
    /// Adds the blocks and items of a map; the terrain is cleared, sized and ready. A map that is no map throws an
    /// <see cref="InvalidDataException"/> before anything is touched.
    /// </summary>
    public void SetData(IReadOnlyDictionary<string, byte[]> d)
    {
        var hasCategories = TerrainEntry.VersionOf(d) >= 2;
        var blocks = Read(d, "b", ShortestBlock);
        // Only from version 2 on is the category at place 5 read, so older item records may end
        // after the element id.
        var items = Read(d, "i", hasCategories ? 6 : 5);

        int restored = 0;
        int skipped = 0;
        foreach (var record in blocks)
        {
            var category = hasCategories ? TerrainCategoryTools.Decode(record[5]).Key : "";
            var element = EditorElements.Present?.GetElement(record[4], "");
            // An id that finds no element, such as a saved 0, falls back to the category's key as
            // element key. Versions below 2 give an empty category, so there the block is skipped.
            if (element is null && category.Length > 0)
            {
                element = EditorElements.Present?.GetElement(category, "");
                if (element is not null)
                    restored++;
            }
            if (element is null)
            {
                skipped++;
                continue;
            }

            var cell = new Vector2Int(record[0], record[1]);
            var p = MathTools.ToVector3(cell);
            // A record of 7 values gets index -1 and keeps the height it was made with; the 9
            // values of GetData supply both.
            MakeBlock(element, cell, (BuildBlock.Type)record[6], record.Length > 7 ? record[7] : -1, record[3]);
            ApplyLoadedCategory(GetBlock(p), category);
            if (record.Length > 8)
                GetBlock(p)?.SetHeight(record[8]);
        }
        if (skipped > 0 || restored > 0)
        {
            PlatformLog.Warning(
                $"[BuildGridTerrain.SetData] elementId=0 脏block:按 key 恢复 {restored} 个,无法恢复跳过 {skipped} 个(重新保存该地图可清掉脏数据)"
            );
        }

        foreach (var record in items)
        {
            // Items have no fallback by category, and a dropped one is not counted in the warning
            // above.
            if (EditorElements.Present?.GetElement(record[4], "") is not { } element)
                continue;
            var cell = new Vector2Int(record[0], record[1]);
            MakeItem(element, cell, record[3]);
            ApplyLoadedCategory(
                GetItem(MathTools.ToVector3(cell)),
                hasCategories ? TerrainCategoryTools.Decode(record[5]).Key : ""
            );
        }
        RestoreSlopes();
    }

    private static List<int[]> Read(IReadOnlyDictionary<string, byte[]> d, string name, int shortest)
    {
        var records = TerrainEntry.Read(TerrainEntry.Of(d, name), shortest);
        foreach (var record in records)
        {
            if (!TerrainEntry.IsCell(record[0], record[1]))
            {
                throw new InvalidDataException(
                    $"the map's entry \"{name}\" has the impossible cell ({record[0]}, {record[1]})"
                );
            }
        }

        return records;
    }

    private static void ApplyLoadedCategory(TerrainMesh? piece, string category)
    {
        // ApplyMaterial runs only if SetCategory returns false; an empty category leaves the piece
        // as it was made.
        if (piece is not null && category.Length > 0 && !piece.SetCategory(category))
            piece.ApplyMaterial();
    }

    /// <summary>
    /// Maps do not say which roads are slopes: that follows from the heights. Other roads keep their saved shape.
    /// </summary>
    private void RestoreSlopes()
    {
        List<BuildRoad> roads = [.. blockList.OfType<BuildRoad>()];
        // Needs the heights of all blocks. CanConnect reads isSlope on both roads, so every slope
        // is settled before the first refresh.
        foreach (var road in roads)
            road.ComputeSlope();
        foreach (var road in roads)
        {
            if (road.isSlope || !road.Check())
                road.Refresh();
        }
    }
}
