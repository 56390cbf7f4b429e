namespace Hexmarch.Engine.Canvases;

using System.Numerics;

/// <summary>Lines up children that keep their own sizes.</summary>
public abstract class LineGroup : ChildGroup
{
    public float spacing;

    /// <summary>Where children stand across the group: 0 at its beginning, 0.5 in its middle, 1 at its end.</summary>
    public float across;

    /// <summary>Where the next child begins.</summary>
    private protected float Next;
}

/// <summary>A vertical layout group.</summary>
public sealed class ColumnGroup : LineGroup
{
    protected override void Place(RectNode child, int index)
    {
        if (index == 0)
            Next = padding.top;
        PutAt(child, padding.left + (Rect.Width - padding.left - padding.right - child.Width) * across, Next);
        Next += child.Height + spacing;
    }
}

/// <summary>A horizontal layout group.</summary>
public sealed class RowGroup : LineGroup
{
    protected override void Place(RectNode child, int index)
    {
        if (index == 0)
            Next = padding.left;
        PutAt(child, Next, padding.top + (Rect.Height - padding.top - padding.bottom - child.Height) * across);
        Next += child.Width + spacing;
    }
}

/// <summary>A grid layout group: cells of one size, in as many columns as fit.</summary>
public sealed class GridGroup : ChildGroup
{
    public Vector2 cellSize = new(100);
    public Vector2 spacing;

    /// <summary>The number of columns at the current width, at least one.</summary>
    public int Columns =>
        Math.Max(1, (int)((Rect.Width - padding.left - padding.right + spacing.X + 0.001f) / (cellSize.X + spacing.X)));

    protected override void Place(RectNode child, int index)
    {
        (child.Width, child.Height) = (cellSize.X, cellSize.Y);
        var (row, column) = (index / Columns, index % Columns);
        PutAt(child, padding.left + column * (cellSize.X + spacing.X), padding.top + row * (cellSize.Y + spacing.Y));
    }
}
