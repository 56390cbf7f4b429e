namespace Kiv;

using Hexmarch;

/// <summary>After an edit the blocks around it find their shapes anew, and roads their slopes.</summary>
public partial class BuildTerrain
{
    /// <summary>
    /// Each pass may remove the slope of a road whose neighbour lost its own; a long ramp needs several.
    /// </summary>
    private const int SlopePasses = 8;

    /// <summary>Refreshes a block, or drops it when it shows nothing.</summary>
    public void CheckBlock(BuildBlock? b)
    {
        if (b is null || GetBlock(b.offset) != b)
            return;
        if (b.Check())
            b.Refresh();
        else
            CheckBlocks([b.offset]);
    }

    /// <summary>Drops the first of these blocks that shows nothing; true when there was none.</summary>
    public bool CheckBlocks(IEnumerable<Vector3Int> cells)
    {
        foreach (var cell in cells)
        {
            if (GetBlock(cell) is not { } block || !IsLeftBare(block))
                continue;
            Drop(block);
            return false;
        }
        return true;
    }

    /// <summary>
    /// Refreshes a block and everything within two steps. First, a new road fills the free cells beside it with empty
    /// ground, and a spreading block fills them with its own kind.
    /// </summary>
    public void AutoRefreshBlock(BuildBlock? b, bool add)
    {
        if (b is null or { simple: true })
            return;
        var cell = b.offset;
        if (add && b.auto)
            AutoAddBlock(cell);
        if (add && b.road)
            WithTemplate(_empty, () => AutoAddBlock(cell));
        RefreshRings(cell, add);
        CheckBlock(b);
    }

    private void RefreshRings(Vector3Int p, bool add)
    {
        AutoRefreshBlock(p, 1, add);
        AutoRefreshBlock(p, 2, add);
    }

    /// <summary>Refreshes the blocks so many steps away; they take on the category of what is being added.</summary>
    public void AutoRefreshBlock(Vector3Int p, int d, bool add)
    {
        var cells = BuildBlock.GetRinge(hex, p, d);
        var showsAll = add;
        while (!showsAll)
            showsAll = CheckBlocks(cells);
        var category = NewCategory;
        foreach (var cell in cells)
        {
            GetBlock(cell)?.Refresh();
            // The refresh may have put another block here.
            if (GetBlock(cell) is not { } block)
                continue;
            block.FollowCategory(category);
            block.item?.FollowCategory(category);
        }
    }

    /// <summary>Fills the free cells beside a cell with what is being added.</summary>
    public void AutoAddBlock(Vector3Int p)
    {
        foreach (var cell in BuildBlock.GetRinge(hex, p, 1))
        {
            if (!HasBlock(cell))
                MakeBlock(cell, null);
        }
    }

    /// <summary>
    /// Refreshes cells that were edited together, and all within two steps of them: first which roads are slopes, then
    /// the shapes. With check it goes over all those once more, for what followed from the first time.
    /// </summary>
    public void RefreshBlock(IReadOnlyList<Vector3Int> cells, bool check)
    {
        var around = new List<Vector3Int>();
        var known = new HashSet<Vector3Int>();
        foreach (var cell in cells)
            Add(cell);
        foreach (var cell in cells)
        {
            for (var d = 1; d <= 2; d++)
            {
                foreach (var near in BuildBlock.GetRinge(hex, cell, d))
                    Add(near);
            }
        }

        for (var pass = 0; pass < SlopePasses && LoseSlopes(around); pass++) { }

        var refreshed = new List<Vector3Int>();
        foreach (var cell in around)
        {
            if (GetBlock(cell) is not { } block)
                continue;
            block.Refresh();
            refreshed.Add(cell);
        }
        if (check && refreshed.Count > 0)
            RefreshBlock(refreshed, check: false);

        void Add(Vector3Int cell)
        {
            if (known.Add(cell))
                around.Add(cell);
        }
    }

    /// <summary>
    /// Decides anew which roads are slopes. One that no longer is turns into ground; true when there was any.
    /// </summary>
    private bool LoseSlopes(List<Vector3Int> cells)
    {
        var changed = false;
        foreach (var cell in cells)
        {
            if (GetBlock(cell) is not BuildRoad road)
                continue;
            var was = road.isSlope;
            road.ComputeSlope();
            if (!was || road.isSlope)
                continue;
            ClearRoadToEmpty(cell);
            changed = true;
        }
        return changed;
    }

    /// <summary>Turns a road into the ground below it, as high and of the same category.</summary>
    public void ClearRoadToEmpty(Vector3Int p)
    {
        if (GetBlock(p) is not { road: true, emptyBlock: { } ground } road)
            return;
        if (ground.Get<TerrainMesh>() is { elementId: 0, key.Length: > 0 } piece)
            piece.elementId = EditorElements.Present?.GetElementId(piece.key) ?? 0;
        WithTemplate(ground, () => AddSimpleBlock(p));
        if (GetBlock(p) is not { } block)
            return;
        block.angle = 0;
        if (road.height != 0)
            block.SetHeight(road.height);
        block.FollowCategory(road.category);
    }
}
