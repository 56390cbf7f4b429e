namespace Kiv;

using System.Drawing;
using System.Numerics;
using Hexmarch;

/// <summary>
/// Keeps the blocks around a moving position loaded: 3 by 3 (centre mode) or the nearest 2 by 2 (simple mode). The
/// window moves when the position leaves its middle block by more than a margin, and reports the added and removed
/// blocks. When the block size changes, the window is rebuilt and the difference is reported as strips of ground. An
/// update yields one notice at a time, which a manager passes to its listeners. Requests that listeners make during an
/// update are deferred to its end.
/// </summary>
public abstract class BlockWindow
{
    protected enum Notice
    {
        Keep,
        UpdateBefore,
        Add,
        Remove,
        UpdateAfter,
    }

    /// <summary>The middle block of the window.</summary>
    public Block center;

    /// <summary>The blocks of the window, in load order.</summary>
    public IReadOnlyList<Vector2Int> currentSet = [];

    /// <summary>The quarter of the middle block that a 2 by 2 window follows.</summary>
    public BlockDirection direction;

    /// <summary>Half the block size and half the size with the margin; 0 switches the window off.</summary>
    public Vector2Int Gap,
        GapWrap;
    public Vector3 currentPosition;

    protected bool init;

    /// <summary>Holds the block size with which the current blocks were loaded.</summary>
    protected Block Middle;

    /// <summary>An update is running.</summary>
    protected bool waitUpdate;
    private bool _updateCenter;
    private bool _updateSimple;
    private bool _updateInit;
    private Vector3 _centeredOn;

    protected bool HasSize => Gap.X != 0 && Gap.Y != 0 && GapWrap.X != 0 && GapWrap.Y != 0;

    /// <summary>Whether the window can be laid out with the current block size.</summary>
    protected abstract bool CanLayOut { get; }

    /// <summary>
    /// Whether the window checks the current position again after a move. Then it moves on, or reports that it stays.
    /// </summary>
    protected abstract bool RepeatsAfterMove { get; }

    public bool Contains(Vector3Int position, int number) =>
        center.Contain(new Vector3(position.X, position.Y, position.Z), number);

    /// <summary>The block that contains a cell, for blocks on odd positions.</summary>
    public Block Location(int x, int z)
    {
        return At(new(Odd(x), Odd(z)));

        static int Odd(int index) => index >= 1 ? 2 * index - 1 : 2 * index + 1;
    }

    /// <summary>The middle block of the window for a position; it is on an even position.</summary>
    public Block Center(Vector3 position)
    {
        return Gap.X == 0 || Gap.Y == 0 ? default : At(new(Even(position.X, Gap.X), Even(position.Z, Gap.Y)));

        static int Even(float coordinate, int half)
        {
            var steps = (int)MathF.Round(coordinate / half, MidpointRounding.ToEven);
            if ((steps & 1) == 0)
                return steps;
            if (coordinate >= 0)
                return steps + 1;
            return steps - 1;
        }
    }

    /// <summary>The same for blocks on odd positions.</summary>
    public Block Center(Vector2Int location)
    {
        return Gap == default ? default : At(new(Odd(location.X, Gap.X), Odd(location.Y, Gap.Y)));

        static int Odd(int coordinate, int half)
        {
            var steps = half == 0 ? 0 : coordinate / half;
            if ((steps & 1) == 1)
                return steps;
            if (coordinate < 0)
                return steps - 1;
            return steps + 1;
        }
    }

    protected IEnumerable<(Notice, Block)> CenterSteps(Vector3 position)
    {
        currentPosition = position;
        if (!init && !HasSize)
            yield break;
        if (init && center.Contain(position, wrap: true))
        {
            if (!waitUpdate)
                yield return (Notice.Keep, center);
            yield break;
        }
        init = true;
        if (waitUpdate)
            yield break;
        _updateCenter = true;
        CenterOn(position);
        foreach (var notice in Move(() => BlockTools.BlockList))
            yield return notice;
        foreach (var notice in DeferredSteps(position, CenterSteps))
            yield return notice;
    }

    protected IEnumerable<(Notice, Block)> SimpleSteps(Vector3 position)
    {
        currentPosition = position;
        if (!init && !HasSize)
            yield break;
        var stays = init && center.Contain(position, wrap: true);
        if (stays)
        {
            var side = center.Direction(position, GapWrap.X - Gap.X, GapWrap.Y - Gap.Y);
            if (side == direction || !BlockTools.BlockSimpleMap.ContainsKey(side))
            {
                if (!waitUpdate)
                    yield return (Notice.Keep, center);
                yield break;
            }
        }
        init = true;
        if (waitUpdate)
            yield break;
        _updateSimple = true;
        if (!stays)
            CenterOn(position);
        foreach (var notice in Move(() => BlockTools.BlockSimpleMap[direction = center.Direction(position, 0, 0)]))
            yield return notice;
        foreach (var notice in DeferredSteps(position, SimpleSteps))
            yield return notice;
    }

    /// <summary>Rebuilds the window with the current block size.</summary>
    protected IEnumerable<(Notice, Block)> ResizeSteps()
    {
        _updateInit = false;
        waitUpdate = true;
        try
        {
            var before = center;
            center = Center(_centeredOn);
            yield return (Notice.UpdateBefore, center);
            if (CanLayOut)
            {
                currentSet = [.. BlockTools.BlockList.Select(side => Neighbour(side).Position)];
                var ground = center.ToRectInt(3);
                // A window that was off covered nothing.
                if (before.Gap == default)
                {
                    yield return (Notice.Add, Strip(ground));
                }
                else
                {
                    foreach (var strip in Difference(before.ToRectInt(3), ground))
                        yield return strip;
                }
            }
            else
            {
                foreach (var removed in currentSet)
                    yield return (Notice.Remove, At(removed, Middle));
                currentSet = [];
            }
            Middle = Size;
            yield return (Notice.UpdateAfter, center);
        }
        finally
        {
            waitUpdate = false;
        }

        IEnumerable<(Notice, Block)> next = [];
        if (_updateInit)
            next = ResizeSteps();
        else if (_updateCenter)
            next = CenterSteps(currentPosition);
        else if (_updateSimple)
            next = SimpleSteps(currentPosition);
        foreach (var notice in next)
            yield return notice;
    }

    /// <summary>
    /// Sets the size. True when the window must be rebuilt now; a running update rebuilds it at its end.
    /// </summary>
    protected bool Resize(int xGap, int zGap, int xWrap, int zWrap)
    {
        Gap = new(xGap, zGap);
        GapWrap = new(xGap + xWrap, zGap + zWrap);
        if (!init)
            Middle = Size;
        else if (waitUpdate)
            _updateInit = true;
        return init && !waitUpdate;
    }

    private void CenterOn(Vector3 position)
    {
        _centeredOn = position;
        center = Center(position);
    }

    private IEnumerable<(Notice, Block)> Move(Func<BlockDirection[]> sides)
    {
        if (!CanLayOut)
            yield break;
        waitUpdate = true;
        try
        {
            // Listeners may change the size during the update; the removed blocks were loaded with this one.
            var size = Size;
            var blocks = Array.ConvertAll(sides(), Neighbour);
            yield return (Notice.UpdateBefore, center);
            foreach (var block in blocks)
            {
                if (!currentSet.Contains(block.Position))
                    yield return (Notice.Add, block);
            }

            var positions = Array.ConvertAll(blocks, block => block.Position);
            foreach (var removed in currentSet.Except(positions))
                yield return (Notice.Remove, At(removed, size));
            currentSet = positions;
            yield return (Notice.UpdateAfter, center);
        }
        finally
        {
            waitUpdate = false;
        }
    }

    /// <summary>The work that was requested while the update ran.</summary>
    private IEnumerable<(Notice, Block)> DeferredSteps(
        Vector3 position,
        Func<Vector3, IEnumerable<(Notice, Block)>> again
    )
    {
        if (_updateInit)
            return ResizeSteps();
        if (!RepeatsAfterMove)
            return [];
        return currentPosition == position ? [(Notice.Keep, center)] : again(currentPosition);
    }

    private Block Size => new() { Gap = Gap, GapWrap = GapWrap };

    private Block At(Vector2Int position) => At(position, Size);

    private static Block At(Vector2Int position, Block size)
    {
        size.UpdatePosition(position);
        return size;
    }

    private Block Neighbour(BlockDirection side)
    {
        center.ToDirection(side, out var block);
        return block;
    }

    /// <summary>The ground that only one of two windows covers, as strips on the left, top, right and bottom.</summary>
    private static IEnumerable<(Notice, Block)> Difference(Rectangle before, Rectangle now)
    {
        // Rectangle counts y downwards: its Top is the lower edge of the ground and its Bottom the upper one.
        var left = Math.Max(before.Left, now.Left);
        var right = Math.Min(before.Right, now.Right);
        var bottom = Math.Max(before.Top, now.Top);
        var top = Math.Min(before.Bottom, now.Bottom);
        if (before.Left != now.Left)
        {
            var outer = before.Left < now.Left ? before : now;
            yield return Side(outer, outer.Left, outer.Top, left, top);
        }
        if (before.Bottom != now.Bottom)
        {
            var outer = before.Bottom > now.Bottom ? before : now;
            yield return Side(outer, outer.Left, top, right, outer.Bottom);
        }
        if (before.Right != now.Right)
        {
            var outer = before.Right > now.Right ? before : now;
            yield return Side(outer, right, bottom, outer.Right, outer.Bottom);
        }
        if (before.Top != now.Top)
        {
            var outer = before.Top < now.Top ? before : now;
            yield return Side(outer, left, outer.Top, outer.Right, bottom);
        }

        (Notice, Block) Side(Rectangle outer, int x, int y, int xEnd, int yEnd) =>
            (outer == now ? Notice.Add : Notice.Remove, Strip(Rectangle.FromLTRB(x, y, xEnd, yEnd)));
    }

    private static Block Strip(Rectangle ground)
    {
        var strip = new Block();
        strip.FromRect(ground);
        return strip;
    }
}
