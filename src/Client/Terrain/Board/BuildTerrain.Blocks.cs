namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>Painting blocks. What is painted is the template that was set with <see cref="SetAddAssets"/>.</summary>
public partial class BuildTerrain
{
    private readonly List<BuildBlock> _bare = [];

    /// <summary>Paints a cell and refreshes its neighbours.</summary>
    public void AddBlock(Vector3Int p)
    {
        if (_assets is null || !AllowBlock(p))
            return;
        var block = GetBlock(p);
        AutoRefreshBlock(
            block is not null && block.SceneObject.Name == _assets.Name ? block : MakeBlock(p, null),
            add: true
        );
    }

    /// <summary>Paints a cell only. The editors lay roads this way and refresh all their cells at the end.</summary>
    public void AddSimpleBlock(Vector3Int p)
    {
        if (_assets is null || GetBlock(p)?.SceneObject.Name == _assets.Name)
            return;
        MakeBlock(p, null);
    }

    /// <summary>
    /// Puts a block on the cell, of the given template or of the one that is being added, and hands it what the old one
    /// carried. A block of the same kind stays.
    /// </summary>
    public BuildBlock? MakeBlock(Vector3Int p, SceneObject? obj)
    {
        if (!AllowBlock(p) || (obj ?? _assets) is not { } template)
            return null;
        var old = GetBlock(p);
        if (old is not null && obj is null && !old.empty && old.SceneObject.Name == template.Name)
            return old;
        if (old is not null)
        {
            RemoveBlock(old);
            old.ClearSelf();
        }

        var block = Place(template, p);
        block.TakeOver(old);
        block.Make(BuildBlock.Type.Center, -1);
        if (!block.Exists())
            return GetBlock(p);

        block.FollowCategory(NewCategory);
        block.ApplyMaterial();
        block.item?.FollowCategory(block.category);
        block.cover?.FollowCategory(block.category);
        return block;
    }

    /// <summary>A new block on the board that shows nothing yet.</summary>
    private BuildBlock Place(SceneObject template, Vector3Int p)
    {
        var block = MakeInfo<BuildBlock>(template, p);
        block.SetTerrain(this);
        block.localOffset = p;
        AddBlock(block);
        return block;
    }

    /// <summary>The category of what is being added; the surroundings take it on.</summary>
    private string NewCategory => _assets?.Get<TerrainMesh>() is { enableCategory: true } piece ? piece.category : "";

    /// <summary>The block of the cell, or an empty one to carry something. None when that cannot stay.</summary>
    public BuildBlock? MakeEmptyBlock(Vector3Int p)
    {
        if (!HasBlock(p))
            WithTemplate(_empty, () => AddBlock(p));
        return GetBlock(p);
    }

    /// <summary>Removes a block with all on it, and refreshes its neighbours.</summary>
    public void RemoveBlock(Vector3Int p)
    {
        if (GetBlock(p) is not { } block)
            return;
        RemoveBlock(block);
        if (!block.empty)
            AutoRefreshBlock(block, add: false);
        block.Clear();
    }

    /// <summary>Turns a shaped block into empty ground.</summary>
    public void ClearBlock(Vector3Int p)
    {
        if (_empty is null || GetBlock(p) is not { type: not BuildBlock.Type.Center } block)
            return;
        Drop(block);
        WithTemplate(
            _empty,
            () =>
            {
                if (MakeBlock(p, null) is { } ground)
                    AutoRefreshBlock(ground, add: false);
                else
                    RefreshRings(p, add: false);
            }
        );
    }

    public void RefreshBlock(Vector3Int p)
    {
        if (GetBlock(p) is not { } block)
            return;
        CheckBlock(block);
        AutoRefreshBlock(block, add: false);
    }

    /// <summary>
    /// Replaces a block that has no model for its shape by the block below it, or removes it. Its neighbours change and
    /// may lose their models too, so they are queued.
    /// </summary>
    internal void GiveWay(BuildBlock block)
    {
        if (_bare.Contains(block))
            return;
        _bare.Add(block);
        if (_bare.Count > 1)
            return;
        try
        {
            for (; _bare.Count > 0; _bare.RemoveAt(0))
                Replace(_bare[0]);
        }
        finally
        {
            _bare.Clear();
        }

        void Replace(BuildBlock bare)
        {
            var cell = bare.offset;
            if (bare.Check() || GetBlock(cell) != bare)
                return;
            if (bare.emptyBlock is not { } below || below.Name == bare.SceneObject.Name)
            {
                RemoveBlock(cell);
                return;
            }
            if (MakeBlock(cell, below) is not { } ground)
                return;
            if (bare.height != 0)
                ground.SetHeight(bare.height);
            ground.FollowCategory(bare.category);
        }
    }

    /// <summary>Has no model, and is not queued for removal.</summary>
    private bool IsLeftBare(BuildBlock block) => !block.Check() && !_bare.Contains(block);

    private void WithTemplate(SceneObject? template, Action work)
    {
        var before = _assets;
        _assets = template;
        try
        {
            work();
        }
        finally
        {
            _assets = before;
        }
    }
}
