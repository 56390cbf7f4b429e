/*
 * The IsSameBlock forms here fill in a key or look up a block, then leave the comparison to
 * another overload.
 */
namespace Kiv;

using Hexmarch;

/// <summary>More forms of the question whether a neighbour is of the same kind.</summary>
public partial class BuildTerrain
{
    public static bool IsSameBlock(BuildBlock a, HexDirectionRow r, BuildBlock b) => IsSameBlock(a, r, b.key);

    /// <summary>
    /// A cell without a block gives false for any k, and the form below inherits that.
    /// </summary>
    public bool IsSameBlock(Vector3Int p, HexDirectionRow r, string k) =>
        GetBlock(p) is { } block && IsSameBlock(block, r, k);

    public bool IsSameBlock(Vector3Int p, HexDirectionRow r, BuildBlock b) => IsSameBlock(p, r, b.key);
}

public partial class BuildBlock
{
    public bool HasBlock(Vector2Int p, HexDirectionRow r) => Beside(p, r) is not null;

    public bool IsSameBlock(Vector2Int p, HexDirectionRow r) => IsSameBlock(p, r, key);
}
