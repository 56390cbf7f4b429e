namespace Kiv;

using global::Core.Utils;
using Hexmarch;
using Hexmarch.Engine;
using Vector3 = System.Numerics.Vector3;

/// <summary>
/// The board that map editors build on: one <see cref="BuildBlock"/> a cell, covers and items on the blocks, stamps of
/// finished blocks, and areas. A cell is written (column, 0, row) and counted from the middle of the board. Things made
/// from one template are known by their common name.
/// </summary>
public partial class BuildTerrain : Component
{
    public const float UsualHeightStep = 0.475f;

    /// <summary>Columns and rows.</summary>
    public int x,
        y;
    public bool hex;

    /// <summary>Height of a level in the world.</summary>
    public float heightStep = UsualHeightStep;

    /// <summary>The blocks, in the order in which they came.</summary>
    public List<BuildBlock> blockList = [];

    /// <summary>A version counter: it changes whenever a cell is taken or freed.</summary>
    public int Version { get; private set; }

    private XYMap<BuildBlock?>? _blockMap;
    private Notice? _notice;

    /// <summary>What adding puts on the board, and what fills a cell that has to carry something.</summary>
    private SceneObject? _assets,
        _empty;
    private int _itemIndex;
    private List<NavigationSource>? _sources;

    public interface Notice
    {
        void TerrainInit(int x, int y);
    }

    public void SetSize(Vector2Int size) => (x, y) = (size.X, size.Y);

    public void Set(Notice? notice) => _notice = notice;

    public void UpdateSize() => _notice?.TerrainInit(x, y);

    /// <summary>
    /// Makes the board of the size that was set, once, and puts the blocks on it that are there already.
    /// </summary>
    public void Init()
    {
        if (_blockMap is not null)
            return;
        UpdateSize();
        _blockMap = new(x, y);
        Settle(around: null);
        foreach (var block in blockList)
            SetBlock(block.localOffset, block);
        foreach (var stamp in subList)
        {
            stamp.Settle(this);
            foreach (var block in stamp.blockList)
            {
                var cell = block.offset;
                SetBlock(cell, block);
                block.UpdatePostion(SceneObject.ToWorld(FormatPosition(cell)));
            }
        }
    }

    public void SetAddAssets(SceneObject? template)
    {
        _assets = template;
        foreach (var stamp in subList)
            stamp.SetAddAssets(template);
    }

    public void SetEmpty(SceneObject? template)
    {
        _empty = template;
        foreach (var stamp in subList)
            stamp.SetEmpty(template);
    }

    public bool AssetsIsEmpty() => _assets is null;

    /// <summary>None outside the board and where nothing stands.</summary>
    public BuildBlock? GetBlock(Vector3Int p) => _blockMap?.Get(MathTools.ToVector2(p), center: true);

    public BuildBlock? GetBlock(int x, int z) => GetBlock(new Vector3Int(x, 0, z));

    public BuildItem? GetItem(Vector3Int p) => GetBlock(p)?.item;

    public bool AllowBlock(Vector3Int p) => _blockMap is not null && _blockMap.In(MathTools.ToVector2(p), center: true);

    public bool HasBlock(Vector3Int p) => GetBlock(p) is not null;

    /// <summary>Whether a block stands at a cell of the map around a stamp.</summary>
    public bool InRange(Vector3Int p) => HasBlock(p - offset);

    public bool IsCenterBlock(Vector3Int p) => GetBlock(p) is { } block && block.IsCenter();

    public bool IsCenterBlock(Vector3Int p, BuildBlock b) =>
        GetBlock(p) is { } block && block.IsCenter() && block.key == b.key;

    /// <summary>Whether a block that lies in direction r continues the key towards where one looks from.</summary>
    public static bool IsSameBlock(BuildBlock a, HexDirectionRow r, string k)
    {
        if (a.isLink)
            return a.link?.GetKey(r.GetOpposite()) == k;
        if (a.isSpecial)
            return a.special?.GetKey(r.GetOpposite()) == k;
        return a.key == k;
    }

    /// <summary>Whether the block there carries a cover of the kind that is being added.</summary>
    public bool HasSamePlane(Vector3Int p) =>
        GetBlock(p)?.cover is { } cover && cover.SceneObject.Name == _assets?.Name;

    /// <summary>Every cell with a block, column by column.</summary>
    public void ForEach(Action<Vector2Int, BuildBlock> callback) =>
        _blockMap?.ForEach((cell, block) => callback(cell, block!), center: true);

    /// <summary>Where a cell lies on the terrain's object.</summary>
    public Vector3 FormatPosition(Vector3Int p) =>
        hex ? HexCube.FromOffset(MathTools.ToVector2(p)).ToPosition() : new(p.X, p.Y, p.Z);

    /// <summary>One turn of a stamp, in degrees.</summary>
    public int GetStepAngle() => hex ? 60 : 90;

    /// <summary>Writes the cell only; nothing is made or destroyed.</summary>
    public void SetBlock(Vector3Int p, BuildBlock? block)
    {
        if (!AllowBlock(p))
            return;
        _blockMap!.Set(MathTools.ToVector2(p), block, center: true);
        Version++;
        block?.lastOffset = p;
    }

    public void AddBlock(BuildBlock block)
    {
        blockList.Add(block);
        SetBlock(block.localOffset, block);
    }

    public void RemoveBlock(BuildBlock block)
    {
        blockList.Remove(block);
        if (block.Parent != this)
            block.Parent?.blockList.Remove(block);
        TakeUp(block);
    }

    /// <summary>Destroys a block with all on it, without refreshing its neighbours.</summary>
    private void Drop(BuildBlock block)
    {
        RemoveBlock(block);
        block.Clear();
    }

    /// <summary>Frees the block's cell. A stamp's blocks stand on the board around it.</summary>
    private void TakeUp(BuildBlock block)
    {
        var board = _around ?? this;
        if (board.GetBlock(block.lastOffset) == block)
            board.SetBlock(block.lastOffset, null);
    }

    /// <summary>Destroys all blocks with what they carry. The board keeps its size and its item counter.</summary>
    public void Clear()
    {
        // A copy, because removing an item also removes the invisible blocks below it.
        BuildBlock[] blocks = [.. blockList];
        blockList.Clear();
        foreach (var block in blocks)
        {
            TakeUp(block);
            block.Clear();
        }
    }

    public void ClearAll()
    {
        while (subList.Count > 0)
            RemoveSub(subList[0]);
        Clear();
    }

    /// <summary>The blocks as navigation ground, cached at the first use.</summary>
    public List<NavigationSource> GetNavMeshSources() =>
        _sources ??= SceneObject.GetFromChildren<BuildBlock>().ConvertAll(block => block.GetNavMesh());

    private T MakeInfo<T>(SceneObject template, Vector3Int p)
        where T : Component
    {
        var made = template.Clone(SceneObject);
        made.LocalPosition = FormatPosition(p);
        return made.GetOrAdd<T>();
    }

    /// <summary>Copies another object's transform.</summary>
    private T MakeInfo<T>(SceneObject template, SceneObject like)
        where T : Component
    {
        var made = template.Clone(SceneObject);
        made.Position = like.Position;
        made.Angles = like.Angles;
        made.LocalScale = like.LocalScale;
        return made.GetOrAdd<T>();
    }
}
