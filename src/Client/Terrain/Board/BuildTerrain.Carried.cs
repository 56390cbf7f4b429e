namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;
using Vector3 = System.Numerics.Vector3;

/// <summary>Putting covers and items on blocks.</summary>
public partial class BuildTerrain
{
    /// <summary>Lays the template on a cell, in place of what lay there.</summary>
    public void AddCover(Vector3Int p)
    {
        if (
            _assets is null
            || MakeEmptyBlock(p) is not { allow: true } block
            || block.cover?.SceneObject.Name == _assets.Name
        )
        {
            return;
        }

        var old = block.cover;
        var cover = MakeInfo<BuildCover>(_assets, OwnCell(block));
        cover.Cover(block);
        cover.Confirm();
        old?.Cancel();
        if (cover.road)
        {
            cover.Refresh(p);
            AutoAddCover(p);
        }
        if (cover.scatter)
            cover.Refresh();
    }

    /// <summary>Lets the covers on the four sides of a cell join the new one.</summary>
    public void AutoAddCover(Vector3Int p)
    {
        foreach (var range in BuildCover.ranges)
            GetBlock(p + range)?.cover?.Refresh(p + range);
    }

    public void RemoveCover(Vector3Int p) => GetBlock(p)?.cover?.Clear();

    /// <summary>Places the template on a cell and the cells around it that it covers.</summary>
    public void AddItem(Vector3Int p)
    {
        if (_assets is null || MakeEmptyBlock(p) is not { allow: true, item: null } block)
            return;
        var item = MakeInfo<BuildItem>(_assets, OwnCell(block));
        item.Init();
        item.SetCenter(p);
        item.FollowCategory(block.category);
        Stand(item, Array.ConvertAll(item.GetCoverRange(hex, p), MakeEmptyBlock), block);
    }

    private Vector3Int OwnCell(BuildBlock block) => sub ? block.localOffset : block.offset;

    /// <summary>A preview: it is shown, but occupies no block.</summary>
    public BuildItem? AddTmpItem(Vector3Int p)
    {
        if (_assets is null || GetBlock(p) is not { } block)
            return null;
        var item = MakeInfo<BuildItem>(_assets, block.offset);
        item.Init();
        item.Cover(Array.ConvertAll(item.GetCoverRange(hex, p), GetBlock));
        return item;
    }

    public void RemoveItem(Vector3Int p) => GetItem(p)?.Clear();

    /// <summary>Frees the item's cells; it stays visible.</summary>
    public void ResetItem(Vector3Int p) => GetItem(p)?.Reset();

    private void Stand(BuildItem item, BuildBlock?[] blocks, BuildBlock? center)
    {
        item.Cover(blocks);
        item.Confirm();
        if (center is not null)
            item.SceneObject.Position += new Vector3(0, heightStep * center.height, 0);
        item.id = ++_itemIndex;
    }

    /// <summary>A saved block. Its neighbours are saved as well and need no refresh.</summary>
    public void MakeBlock(SceneObject obj, Vector2Int c, BuildBlock.Type type, int i, float a)
    {
        var p = MathTools.ToVector3(c);
        if (!AllowBlock(p))
            return;
        if (GetBlock(p) is { } old)
            Drop(old);
        var block = Place(obj, p);
        if (i >= 0)
            block.SetIndex(i);
        block.Make(type, block.index);
        block.SetAngle(a);
    }

    /// <summary>A saved item. It needs a block to stand on.</summary>
    public void MakeItem(SceneObject obj, Vector2Int c, float a)
    {
        var p = MathTools.ToVector3(c);
        var item = MakeInfo<BuildItem>(obj, p);
        item.Init();
        item.SetCenter(p);
        BuildBlock[] blocks = [.. item.GetCoverRange(hex, p).Select(GetBlock).OfType<BuildBlock>()];
        if (blocks.Length == 0)
        {
            PlatformLog.Warning($"[BuildTerrain.MakeItem] item '{obj.Name}' @ {c} 覆盖格无地块,跳过该 item");
            item.Cancel();
            return;
        }
        Stand(item, blocks, GetBlock(p));
        item.SetAngle(a);
    }
}
