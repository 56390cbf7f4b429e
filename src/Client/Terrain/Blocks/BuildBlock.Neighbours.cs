namespace Kiv;

using Hexmarch;

/// <summary>Queries of a block's neighbours.</summary>
public partial class BuildBlock
{
    public static readonly Vector3Int top = new(0, 0, 1);
    public static readonly Vector3Int bottom = new(0, 0, -1);
    public static readonly Vector3Int left = new(-1, 0, 0);
    public static readonly Vector3Int right = new(1, 0, 0);
    public static readonly Vector3Int topLeft = new(-1, 0, 1);
    public static readonly Vector3Int topRight = new(1, 0, 1);
    public static readonly Vector3Int bottomLeft = new(-1, 0, -1);
    public static readonly Vector3Int bottomRight = new(1, 0, -1);

    /// <summary>The eight cells around a cell of a square terrain.</summary>
    public static readonly Vector3Int[] ranges = [top, bottom, left, right, topLeft, topRight, bottomLeft, bottomRight];

    /// <summary>The cells so many steps away; on a square terrain always the eight neighbours.</summary>
    public static Vector3Int[] GetRinge(bool hex, Vector3Int p, int d) =>
        hex
            ? Array.ConvertAll(HexCube.DistanceRing(MathTools.ToVector2(p), d), MathTools.ToVector3)
            : Array.ConvertAll(ranges, range => p + range);

    public Vector3Int GetHexDirection(HexDirectionRow direction) =>
        MathTools.ToVector3(HexCube.GetPoint(MathTools.ToVector2(localOffset), direction));

    /// <summary>Whether the block joins its neighbour in a direction. Roads may not.</summary>
    public virtual bool CanConnect(BuildBlock? nb, HexDirectionRow r) => true;

    /// <summary>Whether the neighbour of a cell continues the key, and both let themselves be joined.</summary>
    internal bool IsSameBlock(Vector2Int p, HexDirectionRow r, string k) =>
        Beside(p, r) is { } nb
        && CanConnect(nb, r)
        && nb.CanConnect(this, r.GetOpposite())
        && BuildTerrain.IsSameBlock(nb, r, k);

    public bool IsCenterBlock(Vector2Int p, HexDirectionRow r) => Beside(p, r) is { } nb && nb.IsCenter();

    private BuildBlock? Beside(Vector2Int p, HexDirectionRow r) =>
        Parent?.GetBlock(MathTools.ToVector3(HexCube.GetPoint(p, r)));

    /// <summary>
    /// The sides of a hex cell with a neighbour of the same kind, or with any neighbour in edge mode.
    /// </summary>
    public Range GetHexBlockRange(Vector2Int p) => Range.Of(r => edge ? IsCenterBlock(p, r) : IsSameBlock(p, r, key));

    /// <summary>The same for the eight neighbours of a square cell.</summary>
    public Range GetBlockRange(Vector3Int p)
    {
        return new()
        {
            Top = Has(top),
            Bottom = Has(bottom),
            Left = Has(left),
            Right = Has(right),
            TopLeft = Has(topLeft),
            TopRight = Has(topRight),
            BottomLeft = Has(bottomLeft),
            BottomRight = Has(bottomRight),
        };

        bool Has(Vector3Int side) => Parent is not null && Parent.IsCenterBlock(p + side, this);
    }

    public Type CheckHexType(Range range)
    {
        this.range = range;
        var innerMode = road ? BlockShapes.Mode.Road : BlockShapes.Mode.Plain;
        return BlockShapes.TypeOf(range.Sides, edge ? BlockShapes.Mode.Edge : innerMode);
    }

    /// <summary>Whether the block stands alone among others.</summary>
    public bool NeedClear(Vector3Int p) =>
        IsHex() ? GetHexBlockRange(MathTools.ToVector2(p)).Sides == 0 : GetBlockRange(p) == default;
}
