namespace Kiv.MapData;

using System.Drawing;
using Hexmarch;
using Kiv.Halvex.Logic;

/// <summary>The geometry of blocks. They are twice the level's block size wide, and centred on its odd multiples.</summary>
public partial class Render
{
    private Vector2Int LevelBlock => _block * Level;

    /// <summary>The centre of the block under a corner of the visible area. On a border, the block inside counts.</summary>
    public Vector2Int ComputeBlock(Vector2Int position, BlockDirection direction) =>
        new(
            CentreAlong(position.X, LevelBlock.X, direction, BlockDirection.Left, BlockDirection.Right),
            CentreAlong(position.Y, LevelBlock.Y, direction, BlockDirection.Bottom, BlockDirection.Top)
        );

    public Rectangle CenterToRect(Vector2Int center) =>
        new(center.X - LevelBlock.X, center.Y - LevelBlock.Y, 2 * LevelBlock.X, 2 * LevelBlock.Y);

    /// <param name="range">One bit for each level, from 1 on; 0 stands for level 1 alone.</param>
    public bool ContainLevel(int range) =>
        range == 0 ? Level == 1 : Level is >= 1 and <= 31 && (range & (1 << (Level - 1))) != 0;

    /// <summary>Where a position lies outside a square around a centre, less the margin.</summary>
    public BlockDirection Direction(Vector2Int center, Vector2Int position, int size)
    {
        var block = new Block { Center = new(center.X, 0, center.Y) };
        return block.Direction(new(position.X, 0, position.Y), size - CacheGap, size - CacheGap);
    }

    /// <summary>The centre of the neighbouring block at level 1.</summary>
    public Vector2Int ToDirection(Vector2Int center, BlockDirection direction) =>
        Offset(
            center,
            Step(direction, BlockDirection.Left, BlockDirection.Right),
            Step(direction, BlockDirection.Bottom, BlockDirection.Top)
        );

    /// <summary>Both axes step by the block's width.</summary>
    public Vector2Int Offset(Vector2Int center, int x, int y) => center + new Vector2Int(x, y) * (2 * _block.X);

    /// <summary>Registers a block and its three neighbours towards a position.</summary>
    public void PreLoadData(Vector2Int center, Vector2Int position)
    {
        var horizontal = center.X < position.X ? BlockDirection.Right : BlockDirection.Left;
        var vertical = center.Y < position.Y ? BlockDirection.Top : BlockDirection.Bottom;
        foreach (var direction in BlockTools.BlockSimpleMap[horizontal | vertical])
            ChessService.Register(ToDirection(center, direction));
    }

    private static int Step(BlockDirection direction, BlockDirection negative, BlockDirection positive) =>
        (direction.HasFlag(positive) ? 1 : 0) - (direction.HasFlag(negative) ? 1 : 0);

    private static int CentreAlong(
        int cell,
        int half,
        BlockDirection corner,
        BlockDirection negative,
        BlockDirection positive
    )
    {
        if (half == 0)
            return 0;
        var (halves, rest) = Math.DivRem(cell, half);
        if (halves % 2 != 0)
            return halves * half;
        var outwards = cell < 0 ? -1 : 1;
        var isOuterBorder = rest == 0 && cell != 0 && corner.HasFlag(cell < 0 ? negative : positive);
        return (halves + (isOuterBorder ? -outwards : outwards)) * half;
    }
}
