namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;
using Vector3 = System.Numerics.Vector3;

/// <summary>
/// One cell of a <see cref="BuildTerrain"/>. It shows the model that fits its neighbours, turned towards them, as high
/// as its level, and may carry a cover and an item.
/// </summary>
public partial class BuildBlock : TerrainMesh
{
    public const int Highest = 5;

    /// <summary>Yaw that every model gets in addition.</summary>
    public float angle;
    public Vector3 size = Vector3.One;

    /// <summary>Always shows the model of a block that is surrounded by its own kind.</summary>
    public bool full;

    /// <summary>Left alone when its neighbours change.</summary>
    public bool simple;

    /// <summary>Matches all neighbours, not only those of its own kind.</summary>
    public bool edge;

    /// <summary>Connects to its own kind as roads do.</summary>
    public bool road;

    /// <summary>Plain ground, for the editors.</summary>
    public bool basic;

    /// <summary>Invisible: it only carries a cover or an item, and is removed with it.</summary>
    public bool empty;

    /// <summary>Rotates by its angle at every refresh.</summary>
    public bool rotate;
    public bool allowCover;

    /// <summary>Painting it fills the free cells around it with the same.</summary>
    public bool auto;

    /// <summary>The model of each shape.</summary>
    public SceneObject? all,
        center,
        wall,
        inWall,
        outWall;
    public SceneObject? one;
    public SceneObject? two;
    public SceneObject? three;
    public SceneObject? four;
    public SceneObject? five;
    public SceneObject? between;
    public SceneObject? betweenTwo;
    public SceneObject? betweenThree;
    public SceneObject? betweenFour;
    public SceneObject? betweenLeft;
    public SceneObject? betweenRight;
    public SceneObject? betweenCenter;
    public MoreAngle moreAngle;

    /// <summary>The block that replaces it when it is removed; null leaves a hole.</summary>
    public SceneObject? emptyBlock;

    // What a block has become is saved as well: stamps are templates of terrains with finished blocks.
    /// <summary>Which variant of its link or special part is shown; -1 for a shape of its own.</summary>
    [Saved]
    public int index { get; private set; } = -1;

    [Saved]
    public bool isLink { get; private set; }

    [Saved]
    public bool isSpecial { get; private set; }

    [Saved]
    public int height { get; private set; }

    [Saved]
    public Type type { get; private set; }
    public Shape shape => BlockFamily.Of(type, out _)?.Shape ?? Shape.None;

    /// <summary>The neighbours that its shape was found for.</summary>
    public Range range { get; private set; }

    /// <summary>The cell in its own terrain.</summary>
    [Saved]
    public Vector3Int localOffset { get; set; }

    /// <summary>Where it was put on the board last; a stamp that is turned leaves these cells.</summary>
    internal Vector3Int lastOffset;

    public BuildTerrain? Parent { get; private set; }
    public BuildBlockLink? link => SceneObject.Get<BuildBlockLink>();
    public BuildBlockSpecial? special => SceneObject.Get<BuildBlockSpecial>();

    [Saved]
    public BuildCover? cover { get; private set; }

    [Saved]
    public BuildItem? item { get; private set; }

    /// <summary>The cell on the map. A stamp's cells are turned and moved with it.</summary>
    public Vector3Int offset
    {
        get
        {
            if (Parent is not { sub: true } stamp)
                return localOffset;
            var turned = HexCube.Rotate(default, MathTools.ToVector2(localOffset), stamp.angle);
            return MathTools.ToVector3(HexCube.AddOffset(MathTools.ToVector2(stamp.offset), turned));
        }
    }

    public bool IsHex() => Parent is { hex: true };

    public bool IsCenter() => IsHex() || type == Type.Center;

    /// <summary>Whether it shows a model.</summary>
    public bool Check() => _current.Exists();

    /// <summary>Whether something may be put on it.</summary>
    public bool allow => allowCover && (IsHex() || type == Type.Center || simple || empty);

    /// <summary>
    /// Moves the block and what it carries to a terrain, where everything keeps its place in the world.
    /// </summary>
    public void SetTerrain(BuildTerrain terrain)
    {
        Parent = terrain;
        SceneObject.SetParent(terrain.SceneObject, keepWorld: true);
        item?.SceneObject.SetParent(terrain.SceneObject, keepWorld: true);
        cover?.SceneObject.SetParent(terrain.SceneObject, keepWorld: true);
    }

    public void UpdatePostion(Vector3 p)
    {
        SceneObject.Position = p;
        ShapeHeight();
    }

    /// <summary>Marks the block by lifting it one unit.</summary>
    public void Select() => SceneObject.Position += Vector3.UnitY;

    /// <summary>What stands on a cell decides how it is walked, then what lies on it.</summary>
    public override int GetArea() =>
        item is { area: > 0 } ? item.area
        : cover is { area: > 0 } ? cover.area
        : area;

    public void SetCover(BuildCover? cover)
    {
        this.cover = cover;
        TryClear();
    }

    public void SetItem(BuildItem? item)
    {
        this.item = item;
        TryClear();
    }

    /// <summary>Replaces another block, and takes over its cover and item.</summary>
    internal void TakeOver(BuildBlock? old)
    {
        item = old?.item;
        cover = old?.cover;
        item?.Stand(on: this, insteadOf: old!);
        cover?.Cover(this);
        TryClear();
    }

    /// <summary>
    /// Destroys the block with everything on it. What stands on other blocks as well leaves those, too.
    /// </summary>
    public void Clear()
    {
        cover?.Cancel();
        item?.Clear();
        ClearSelf();
    }

    public void ClearSelf() => SceneObject.Destroy();

    /// <summary>Removes an invisible block that carries nothing any more.</summary>
    public void TryClear()
    {
        if (!empty || cover is not null || item is not null)
            return;
        Parent?.RemoveBlock(this);
        ClearSelf();
    }

    /// <summary>The editors fix a linked or special look when a stroke ends on the block.</summary>
    public void SetLink() => isLink |= link is not null;

    public void SetSpecial() => isSpecial |= special is not null;

    private const int LinkIndex = 1000;
    private const int SpecialIndex = 2000;

    /// <summary>Takes a saved variant index. It only ever sets a flag.</summary>
    public void SetIndex(int i)
    {
        isSpecial |= i >= SpecialIndex;
        isLink |= i is >= LinkIndex and < SpecialIndex;
        if (i >= SpecialIndex)
            index = i - SpecialIndex;
        else if (i >= LinkIndex)
            index = i - LinkIndex;
        else
            index = i;
    }

    public int GetIndex()
    {
        if (isLink)
            return index + LinkIndex;
        if (isSpecial)
            return index + SpecialIndex;
        return index;
    }
}
