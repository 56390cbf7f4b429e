namespace Kiv;

using System.Collections;
using Hexmarch;

/// <summary>Fills that grow block by block, as routines that yield each new block.</summary>
public partial class BuildTerrain
{
    /// <summary>
    /// Cleans up around a cell of a square terrain: removes blocks without a neighbour of their own kind.
    /// </summary>
    public void AutoRemoveBlock(Vector3Int p)
    {
        foreach (var range in BuildBlock.ranges)
        {
            var cell = p + range;
            if (GetBlock(cell) is not { } block || block.IsCenter())
                continue;
            if (block.NeedClear(cell))
                Drop(block);
            else
                CheckBlock(block);
        }
    }

    /// <summary>The free cell beside a block where a walk around its group goes on.</summary>
    public static Vector3Int? FindNextEdge(BuildBlock block) =>
        FindEdge(
            block,
            [
                HexDirectionRow.SE,
                HexDirectionRow.NE,
                HexDirectionRow.N,
                HexDirectionRow.NW,
                HexDirectionRow.SW,
                HexDirectionRow.S,
            ],
            1
        );

    public static Vector3Int? FindPrevEdge(BuildBlock block) =>
        FindEdge(
            block,
            [
                HexDirectionRow.SW,
                HexDirectionRow.NW,
                HexDirectionRow.N,
                HexDirectionRow.NE,
                HexDirectionRow.SE,
                HexDirectionRow.S,
            ],
            5
        );

    private static Vector3Int? FindEdge(BuildBlock block, HexDirectionRow[] order, int turn)
    {
        foreach (var side in order)
        {
            var beside = (HexDirectionRow)(((int)side + turn) % 6);
            if (block.range.Has(side) && !block.range.Has(beside))
                return block.GetHexDirection(beside);
        }
        return null;
    }

    /// <summary>Lays blocks along the outside of a group.</summary>
    public IEnumerator AutoEdgeBlock(BuildBlock startBlock)
    {
        var end = FindPrevEdge(startBlock);
        var passed = new HashSet<Vector3Int>();
        for (var next = FindNextEdge(startBlock); next is { } cell && passed.Add(cell); )
        {
            var block = GetBlock(cell);
            if (block is null && AllowBlock(cell))
                yield return block = MakeBlock(cell, null);
            if (next == end)
                break;
            next = block is null ? null : FindNextEdge(block);
        }
        yield return null;
    }

    /// <summary>Lays a block on every free cell.</summary>
    public IEnumerator AutoFullBlock()
    {
        for (var i = 0; i < x; i++)
        {
            for (var j = 0; j < y; j++)
            {
                var cell = new Vector3Int(i - x / 2, 0, j - y / 2);
                if (!HasBlock(cell))
                    yield return MakeBlock(cell, null);
            }
        }
        yield return null;
    }
}
