namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>A hand-made look of a block and the neighbours it fits.</summary>
[Saved]
public abstract class BlockVariant
{
    public BuildBlock.Type type;

    /// <summary>
    /// Sides on which it asks for the block's own key: all of them, or any one with <see cref="rangeAndOr"/>.
    /// </summary>
    public BuildBlock.Range range;
    public bool rangeAndOr;
    public SceneObject? obj;
    public float angle;
    public bool allowItem;

    internal abstract bool Fits(BuildBlock block, BuildBlock.Range own, BuildBlock.Range second);
    internal abstract BuildBlock.Range Second { get; }

    protected static bool Agree(BuildBlock.Range wanted, BuildBlock.Range found, bool anyOne) =>
        anyOne ? (wanted.Sides & found.Sides) != 0 : (wanted.Sides & ~found.Sides) == 0;
}

/// <summary>A part of a block that gives it one of several variants instead of the shape of its neighbours.</summary>
public abstract class BuildBlockVariants<T> : Component
    where T : BlockVariant
{
    /// <summary>The variants; the first that fits is taken.</summary>
    public List<T> list = [];

    /// <summary>Sides on which the block's own key goes on.</summary>
    public BuildBlock.Range range { get; private set; }

    /// <summary>The other thing that decides, seen on the same sides.</summary>
    protected BuildBlock.Range Second { get; private set; }

    /// <summary>Copied from the variant shown.</summary>
    public bool allowItem { get; private set; }

    protected BuildBlock Block => SceneObject.Get<BuildBlock>()!;

    protected abstract bool SeesSecond(Vector2Int p, HexDirectionRow r);

    /// <summary>The index of the variant that fits the neighbours, or -1.</summary>
    public int Choose()
    {
        var block = Block;
        var p = MathTools.ToVector2(block.localOffset);
        range = BuildBlock.Range.Of(r => block.IsSameBlock(p, r, block.key));
        Second = BuildBlock.Range.Of(r => SeesSecond(p, r));
        var place = list.FindIndex(item => item.Fits(block, range, Second));
        if (place >= 0)
            Follow(list[place]);
        return place;
    }

    /// <summary>Shows a variant; false when there is none at this index.</summary>
    internal bool Make(int index, Action<SceneObject?, float> create)
    {
        if (index < 0 || index >= list.Count)
            return false;
        var item = list[index];
        allowItem = item.allowItem;
        Follow(item);
        create(item.obj, item.angle);
        return true;
    }

    public BuildBlock.Type GetType(int index) => list[index].type;

    /// <summary>From now on the block has the sides that the variant declares, whatever stands around it.</summary>
    private void Follow(T item)
    {
        range = item.range;
        Second = item.Second;
    }
}

/// <summary>Joins the block to blocks of another key as well, such as a bridge that joins road and river.</summary>
public sealed class BuildBlockLink : BuildBlockVariants<BuildBlockLink.LinkItem>
{
    public string linkKey = "";
    public BuildBlock.Range linkRange => Second;

    protected override bool SeesSecond(Vector2Int p, HexDirectionRow r) => Block.IsSameBlock(p, r, linkKey);

    /// <summary>
    /// The key that goes on through a side: the block's own where its shape opens, else the other one; empty for none.
    /// </summary>
    public string GetKey(HexDirectionRow r)
    {
        var own = BlockShapes.KeySides(Block.type);
        if (own == 0)
            return "";
        if ((own & BuildBlock.Range.Side(r)) != 0)
            return Block.key;
        if (linkRange.Has(r))
            return linkKey;
        return "";
    }

    [Saved]
    public sealed class LinkItem : BlockVariant
    {
        public BuildBlock.Range linkRange;
        public bool linkRangeAndOr;

        internal override BuildBlock.Range Second => linkRange;

        /// <summary>
        /// A variant for items fits only a block that carries one, and the others only a block without.
        /// </summary>
        internal override bool Fits(BuildBlock block, BuildBlock.Range own, BuildBlock.Range second) =>
            allowItem == (block.item is not null)
            && Agree(range, own, rangeAndOr)
            && Agree(linkRange, second, linkRangeAndOr);
    }
}

/// <summary>
/// Gives the block a special look, depending on which of its neighbours are surrounded by their own kind.
/// </summary>
public sealed class BuildBlockSpecial : BuildBlockVariants<BuildBlockSpecial.SpecialItem>
{
    /// <summary>What the editors call the special place.</summary>
    public string specialKey = "";
    public BuildBlock.Range centerRange => Second;

    protected override bool SeesSecond(Vector2Int p, HexDirectionRow r) => Block.IsCenterBlock(p, r);

    /// <summary>Only a dead end goes on, through its one side.</summary>
    public string GetKey(HexDirectionRow r) =>
        Block.shape == BuildBlock.Shape.One && (BlockShapes.KeySides(Block.type) & BuildBlock.Range.Side(r)) != 0
            ? Block.key
            : "";

    [Saved]
    public sealed class SpecialItem : BlockVariant
    {
        public BuildBlock.Range centerRange;

        /// <summary>
        /// False: exactly these neighbours are surrounded by their own kind. True: one of them is enough.
        /// </summary>
        public bool centerRangeAndOr;

        internal override BuildBlock.Range Second => centerRange;

        internal override bool Fits(BuildBlock block, BuildBlock.Range own, BuildBlock.Range second) =>
            (allowItem || block.item is null)
            && Agree(range, own, rangeAndOr)
            && !CutsOff(own)
            && (centerRangeAndOr ? Agree(centerRange, second, anyOne: true) : centerRange.Sides == second.Sides);

        /// <summary>A road that only passes the place goes on through more sides than the one of a dead end.</summary>
        private bool CutsOff(BuildBlock.Range own) =>
            BlockFamily.Of(type, out _) is { Shape: BuildBlock.Shape.One }
            && (own.Sides & ~BlockShapes.KeySides(type)) != 0;
    }
}
