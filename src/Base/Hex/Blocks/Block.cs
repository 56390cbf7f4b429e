namespace Kiv;

using System.Drawing;
using System.Numerics;
using Hexmarch;

/// <summary>Where a block lies from another: left and right along x, bottom and top along z.</summary>
[Flags]
public enum BlockDirection
{
    Center = 0,
    Top = 1,
    Bottom = 2,
    Left = 4,
    Right = 8,
    LeftTop = Left | Top,
    LeftBottom = Left | Bottom,
    RightTop = Right | Top,
    RightBottom = Right | Bottom,
}

/// <summary>
/// A rectangular chunk of ground. Blocks of one size tile the ground; each is loaded and unloaded as a whole.
/// </summary>
public record struct Block
{
    /// <summary>The position in half blocks: neighbours are 2 apart.</summary>
    public Vector2Int Position;
    public Vector3Int Center;

    /// <summary>Half the size along x and z.</summary>
    public Vector2Int Gap;

    /// <summary>Half the size within which a position still counts as inside the middle block of a window.</summary>
    public Vector2Int GapWrap;

    /// <summary>The column and row in a pattern of 3 by 3 blocks, as 0 to 8.</summary>
    public readonly int index => BlockTools.PositionIndex(Position);
    public readonly int seed => index + Position.X + Position.Y;

    public void UpdatePosition(Vector2Int position)
    {
        Position = position;
        Center = Center with { X = Gap.X * position.X, Z = Gap.Y * position.Y };
    }

    /// <summary>The block at an offset, counted in blocks.</summary>
    public readonly void Offset(int x, int z, out Block block) =>
        block = this with
        {
            Position = Position + new Vector2Int(2 * x, 2 * z),
            Center = Center + new Vector3Int(2 * x * Gap.X, 0, 2 * z * Gap.Y),
        };

    public readonly Vector2Int GetOffset(Block block) => Position - block.Position;

    public readonly void ToDirection(BlockDirection direction, out Block block)
    {
        var x = Bit(BlockDirection.Right) - Bit(BlockDirection.Left);
        var z = Bit(BlockDirection.Top) - Bit(BlockDirection.Bottom);
        Offset(x, z, out block);

        int Bit(BlockDirection side) => direction.HasFlag(side) ? 1 : 0;
    }

    /// <summary>The block's rectangle; a number of 3 gives that of the 3 by 3 blocks around it.</summary>
    public readonly Rectangle ToRectInt(int number = 1) =>
        new(Center.X - number * Gap.X, Center.Z - number * Gap.Y, 2 * number * Gap.X, 2 * number * Gap.Y);

    public readonly RectangleF ToRect(int number = 1) => ToRectInt(number);

    public void FromRect(Rectangle rect)
    {
        Gap = new(rect.Width / 2, rect.Height / 2);
        Center = Center with
        {
            X = Math.Min(rect.Left, rect.Right) + Gap.X,
            Z = Math.Min(rect.Top, rect.Bottom) + Gap.Y,
        };
    }

    public readonly bool Contain(Vector3 position, bool wrap) => Contain(position, wrap ? GapWrap : Gap);

    public readonly bool Contain(Vector3 position, int number) => Contain(position, Gap * number);

    private readonly bool Contain(Vector3 position, Vector2Int half) =>
        Center.X - half.X <= position.X
        && position.X < Center.X + half.X
        && Center.Z - half.Y <= position.Z
        && position.Z < Center.Z + half.Y;

    /// <summary>The side on which a position lies, ignoring a dead zone around the block's centre lines.</summary>
    public readonly BlockDirection Direction(Vector3 position, float xVision, float zVision)
    {
        BlockDirection side = 0;
        if (position.X <= Center.X - xVision)
            side = BlockDirection.Left;
        else if (position.X >= Center.X + xVision)
            side = BlockDirection.Right;
        if (position.Z <= Center.Z - zVision)
            side |= BlockDirection.Bottom;
        else if (position.Z >= Center.Z + zVision)
            side |= BlockDirection.Top;
        return side;
    }
}

/// <summary>The process's block managers, and the blocks that make up a window.</summary>
public static class BlockTools
{
    public static readonly BlockManager Manager = new();

    /// <summary>The manager that the visible terrain follows.</summary>
    public static readonly BlockSyncManager SyncManager = new();

    /// <summary>The blocks of a 3 by 3 window in the order in which they are loaded.</summary>
    public static readonly BlockDirection[] BlockList =
    [
        BlockDirection.Center,
        BlockDirection.Top,
        BlockDirection.Bottom,
        BlockDirection.Left,
        BlockDirection.Right,
        BlockDirection.LeftTop,
        BlockDirection.LeftBottom,
        BlockDirection.RightTop,
        BlockDirection.RightBottom,
    ];

    /// <summary>The blocks of a 2 by 2 window, by the quarter of the middle block that holds the position.</summary>
    public static readonly Dictionary<BlockDirection, BlockDirection[]> BlockSimpleMap = new()
    {
        [BlockDirection.LeftTop] =
        [
            BlockDirection.Center,
            BlockDirection.Left,
            BlockDirection.Top,
            BlockDirection.LeftTop,
        ],
        [BlockDirection.LeftBottom] =
        [
            BlockDirection.Center,
            BlockDirection.Left,
            BlockDirection.Bottom,
            BlockDirection.LeftBottom,
        ],
        [BlockDirection.RightTop] =
        [
            BlockDirection.Center,
            BlockDirection.Right,
            BlockDirection.Top,
            BlockDirection.RightTop,
        ],
        [BlockDirection.RightBottom] =
        [
            BlockDirection.Center,
            BlockDirection.Right,
            BlockDirection.Bottom,
            BlockDirection.RightBottom,
        ],
    };

    /// <summary>
    /// The column and row of an odd position in a pattern of 3 by 3 blocks, as 0 to 8; 0 for any other position.
    /// </summary>
    public static int PositionIndex(Vector2Int position)
    {
        var (x, y) = ((position.X % 6 + 6) % 6, (position.Y % 6 + 6) % 6);
        return x % 2 == 1 && y % 2 == 1 ? x / 2 + 3 * (y / 2) : 0;
    }
}
