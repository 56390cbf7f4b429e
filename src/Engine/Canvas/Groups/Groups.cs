namespace Hexmarch.Engine.Canvases;

using System.Numerics;

/// <summary>Children of their own sizes one after the other.</summary>
public abstract class LineGroup : ChildGroup
{
    public float spacing;

    /// <summary>Where children stand across the group: 0 at its beginning, 0.5 in its middle, 1 at its end.</summary>
    public float across;

    /// <summary>Where the next child begins.</summary>
    private protected float Next;
}

/// <summary>Children below one another.</summary>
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

/// <summary>Children beside one another.</summary>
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

/// <summary>Children in cells of one size, as many beside one another as fit.</summary>
public sealed class GridGroup : ChildGroup
{
    public Vector2 cellSize = new(100);
    public Vector2 spacing;

    /// <summary>How many cells stand beside one another in the present width, at least one.</summary>
    public int Columns =>
        Math.Max(1, (int)((Rect.Width - padding.left - padding.right + spacing.X + 0.001f) / (cellSize.X + spacing.X)));

    protected override void Place(RectNode child, int index)
    {
        (child.Width, child.Height) = (cellSize.X, cellSize.Y);
        var (row, column) = (index / Columns, index % Columns);
        PutAt(child, padding.left + column * (cellSize.X + spacing.X), padding.top + row * (cellSize.Y + spacing.Y));
    }
}
