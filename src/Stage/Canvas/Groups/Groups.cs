namespace Hexmarch.Canvases;

using System.Numerics;

/// <summary>Children of their own heights below one another.</summary>
public sealed class ColumnGroup : ChildGroup
{
    public float spacing;
    /// <summary>Where children stand across the group: 0 at its beginning, 0.5 in its middle, 1 at its end.</summary>
    public float across;

    private float _next;

    protected override void Place(RectNode child, int index, int count)
    {
        if (index == 0) _next = padding.top;
        PutAt(child, padding.left + (Rect.Width - padding.left - padding.right - child.Width) * across, _next);
        _next += child.Height + spacing;
    }
}

/// <summary>Children of their own widths beside one another.</summary>
public sealed class RowGroup : ChildGroup
{
    public float spacing;
    /// <summary>Where children stand across the group: 0 at its beginning, 0.5 in its middle, 1 at its end.</summary>
    public float across;

    private float _next;

    protected override void Place(RectNode child, int index, int count)
    {
        if (index == 0) _next = padding.left;
        PutAt(child, _next, padding.top + (Rect.Height - padding.top - padding.bottom - child.Height) * across);
        _next += child.Width + spacing;
    }
}

/// <summary>Children in cells of one size, as many beside one another as fit.</summary>
public sealed class GridGroup : ChildGroup
{
    public Vector2 cellSize = new(100);
    public Vector2 spacing;

    /// <summary>How many cells stand beside one another in the present width, at least one.</summary>
    public int Columns => Math.Max(1, (int)((Rect.Width - padding.left - padding.right + spacing.X + 0.001f) / (cellSize.X + spacing.X)));

    protected override void Place(RectNode child, int index, int count)
    {
        (child.Width, child.Height) = (cellSize.X, cellSize.Y);
        var (row, column) = (index / Columns, index % Columns);
        PutAt(child, padding.left + column * (cellSize.X + spacing.X), padding.top + row * (cellSize.Y + spacing.Y));
    }
}
