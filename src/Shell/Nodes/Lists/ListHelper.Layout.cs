namespace Kiv;

using System.Numerics;
using Hexmarch.Engine.Canvases;

// Sizes content that a column, row or grid group arranges. Styled content needs none of this: it follows its rows.
public partial class ListHelper
{
    private Vector2 _cellSize;
    private float _width;
    private float _height;

    public bool vertical;
    public bool horizontal;

    /// <summary>Sizes the content as a grid.</summary>
    public bool isGrid;

    /// <summary>The grid has <see cref="number"/> columns, however wide it is.</summary>
    public bool isFixed;

    /// <summary>The cells stretch to fill the width.</summary>
    public bool isFill;

    /// <summary>Sizes the content as a column or a row.</summary>
    public bool isAuto;

    /// <summary>Rows shrink so that all take the room of <see cref="number"/>.</summary>
    public bool isFull;

    /// <summary>The parent rectangle follows the content, up to the size limits.</summary>
    public bool isCenter;

    /// <summary>Rows differ in size and are measured by their <see cref="RectExtend"/>.</summary>
    public bool isChange;
    public int number;

    /// <summary>The fewest columns; 0 for no limit.</summary>
    public int minNumber;
    public int maxNumber;

    /// <summary>The room that a selected row needs beyond its size.</summary>
    public Vector2 selectSize;
    public AdaptiveSize? adaptiveSize;

    /// <summary>The content's rectangle.</summary>
    public RectNode? rectTransform;

    /// <summary>Its size gives the size limits.</summary>
    public RectNode? parentRectTransform;
    public ChildGroup? layoutGroup;

    private GridGroup Grid =>
        content!.Get<GridGroup>() ?? throw new InvalidOperationException($"\"{content.Path}\" has no grid group");
    private LineGroup Line =>
        content!.Get<LineGroup>()
        ?? throw new InvalidOperationException($"\"{content.Path}\" has no column or row group");
    private Vector2 ItemSize => item!.Get<RectNode>()?.Size ?? default;

    public void Refresh()
    {
        if (isGrid)
            GridCompute();
        if (isAuto)
            Compute();
        layoutGroup?.Arrange();
        adaptiveSize?.Refresh();
    }

    /// <summary>Takes the room that is available.</summary>
    public void RefreshWidthHeight(float width, float height)
    {
        if (debug)
            LogTools.Log("RefreshWidthHeight: {0} {1}", [width, height]);
        EnsureInit();
        _width = width;
        _height = height;
        if (content!.Active)
            Refresh();
    }

    public void GridCompute()
    {
        var grid = Grid;
        var padding = grid.padding;
        var columns = Math.Max(1, isFixed ? number : (int)MathF.Round(_width / (_cellSize.X + grid.spacing.X)));
        if (minNumber > 0 && columns < minNumber)
            columns = minNumber;
        else if (maxNumber > 0 && columns > maxNumber)
            columns = maxNumber;
        number = columns;

        var besideCells = grid.spacing.X * (columns - 1) + padding.left + padding.right;
        if (isFill)
            grid.cellSize.X = (_width - besideCells) / columns;
        if (debug)
            LogTools.Log("GridCompute size: {0} {1} {2} {3}", [columns, grid.cellSize, _width, _width - besideCells]);
        var rows = (total + columns - 1) / columns;
        if (vertical)
            SetHeight(rows * grid.cellSize.Y + Math.Max(0, rows - 1) * grid.spacing.Y + padding.top + padding.bottom);
        if (horizontal)
            SetWidth(grid.cellSize.X * columns + besideCells);
        grid.Arrange();
    }

    public void Compute()
    {
        if (isFull)
        {
            var scale = list.Count > number ? (float)number / list.Count : 1;
            foreach (var row in list)
                row.LocalScale = new(scale);
            return;
        }
        var line = Line;
        var gaps = line.spacing * (total - 1);
        var selection = isSelect && selectIndex >= 0 ? selectSize : default;
        if (vertical)
            SetHeight(total == 0 ? 0 : GetHeight(total) + gaps + line.padding.top + line.padding.bottom + selection.Y);
        if (horizontal)
            SetWidth(total == 0 ? 0 : GetWidth(total) + gaps + line.padding.left + line.padding.right + selection.X);
    }

    public float GetHeight(int count) =>
        isChange ? list.Take(count).Sum(row => row.Get<RectExtend>()!.GetHeight()) : ItemSize.Y * count;

    public float GetWidth(int count) =>
        isChange ? list.Take(count).Sum(row => row.Get<RectExtend>()!.GetWidth()) : ItemSize.X * count;

    public void SetHeight(float height)
    {
        rectTransform!.Height = height;
        if (isCenter)
            parentRectTransform?.Height = Math.Min(height, _height);
    }

    public void SetWidth(float width)
    {
        rectTransform!.Width = width;
        if (isCenter)
            parentRectTransform?.Width = Math.Min(width, _width);
    }

    /// <summary>Scrolls a row into view.</summary>
    public void ToIndex(int position)
    {
        if (content!.Get<LineGroup>() is not { } line)
        {
            if (list.ElementAtOrDefault(position)?.Get<RectNode>() is { } row)
                content.FindAbove<ScrollArea>()?.Reveal(row);
            return;
        }
        var gaps = line.spacing * (position - 1);
        if (vertical)
        {
            rectTransform!.AnchoredPosition = new(
                0,
                ItemSize.Y * position + gaps + line.padding.top + line.padding.bottom
            );
        }

        if (horizontal)
        {
            rectTransform!.AnchoredPosition = new(
                ItemSize.X * position + gaps + line.padding.left + line.padding.right,
                0
            );
        }
    }

    private void InitLayout()
    {
        rectTransform ??= content!.Get<RectNode>();
        if (isGrid)
            _cellSize = Grid.cellSize;
        if (parentRectTransform is null)
            return;
        _width = parentRectTransform.Width;
        _height = parentRectTransform.Height;
    }
}
