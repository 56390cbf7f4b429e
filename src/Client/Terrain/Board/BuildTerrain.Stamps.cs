namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// Stamps: terrains of finished blocks that lie on this one, can be turned, and become part of it. Their blocks stay
/// theirs until then, but take their cells on the board as soon as the stamp is confirmed.
/// </summary>
public partial class BuildTerrain
{
    /// <summary>The terrain is a stamp.</summary>
    public bool sub;

    /// <summary>A stamp's cell on the board, and how far it is turned, in degrees.</summary>
    public Vector3Int offset;
    public int angle;

    /// <summary>Counts the stamps of a board; a stamp's own number.</summary>
    public int index;
    public List<BuildTerrain> subList = [];

    private BuildTerrain? _around;

    public BuildTerrain? GetSub(Vector3Int p) => GetBlock(p)?.Parent is { sub: true } stamp ? stamp : null;

    /// <summary>Puts a new stamp down. It takes no cells yet.</summary>
    public BuildTerrain? AddSub(Vector3Int p)
    {
        if (_assets is null)
            return null;
        var stamp = MakeInfo<BuildTerrain>(_assets, p);
        stamp.offset = p;
        stamp.index = ++index;
        subList.Add(stamp);
        stamp.Settle(this);
        return stamp;
    }

    /// <summary>Registers another terrain's blocks here, at their local cells. They stay children of that terrain.</summary>
    public void AddSub(BuildTerrain terrain)
    {
        foreach (var block in terrain.blockList)
            AddBlock(block);
    }

    /// <summary>Binds the blocks that came with a template to this terrain, and shows their models.</summary>
    private void Settle(BuildTerrain? around)
    {
        _around = around;
        foreach (var block in blockList)
        {
            block.SetTerrain(this);
            block.ShowAgain();
        }
    }

    /// <summary>Whether all cells that the stamp covers are on the board and free.</summary>
    public bool AllowSub(BuildTerrain terrain) =>
        terrain.blockList.TrueForAll(block =>
            AllowBlock(block.offset) && (GetBlock(block.offset) is not { } there || there.Parent == terrain)
        );

    /// <summary>The stamp occupies its cells, or is removed if it does not fit.</summary>
    public void ConfirmSub(BuildTerrain terrain)
    {
        if (!AllowSub(terrain))
        {
            RemoveSub(terrain);
            return;
        }
        foreach (var block in terrain.blockList)
            TakeUp(block);
        foreach (var block in terrain.blockList)
            SetBlock(block.offset, block);
    }

    public void RemoveSub(BuildTerrain terrain)
    {
        if (!terrain.sub)
            return;
        subList.Remove(terrain);
        terrain.Clear();
        terrain.SceneObject.Destroy();
    }

    /// <summary>Rotates a stamp by one step.</summary>
    public virtual void Refresh()
    {
        if (!sub)
            return;
        angle = (angle + GetStepAngle()) % 360;
        SceneObject.Angles = new(0, angle, 0);
    }

    /// <summary>All stamps become part of this terrain.</summary>
    public void Merge()
    {
        foreach (var stamp in subList)
            MergeSub(stamp);
        subList = [];
    }

    public void MergeSub(BuildTerrain terrain)
    {
        foreach (var block in terrain.blockList)
            TakeUp(block);
        foreach (var block in terrain.blockList)
            MergeBlock(block);
        terrain.blockList.Clear();
        terrain.SceneObject.Destroy();
    }

    private void MergeBlock(BuildBlock block)
    {
        var cell = block.offset;
        if (GetBlock(cell) is { } old)
            Drop(old);
        block.SetTerrain(this);
        block.localOffset = cell;
        AddBlock(block);
    }
}
