namespace project.core.view;

using Hexmarch.Engine.Documents;

/// <summary>Sizes the items of a scroll view so that as many columns as fit fill its width.</summary>
public sealed class FillGrid
{
    private readonly ScrollView _scrollView;
    private readonly float _minWidth;
    private readonly float _spacing;
    private readonly int _minCols;
    private readonly int _maxCols;
    private readonly string? _itemClass;
    private float _lastViewportWidth;

    /// <param name="maxCols">0 for no limit</param>
    /// <param name="itemClass">only children of this class are sized; null for all</param>
    public FillGrid(
        ScrollView scrollView,
        float minWidth,
        float spacing,
        int minCols = 1,
        int maxCols = 0,
        string? itemClass = null
    )
    {
        _scrollView = scrollView;
        _minWidth = minWidth;
        _spacing = spacing;
        _minCols = Math.Max(1, minCols);
        _maxCols = maxCols > 0 ? maxCols : int.MaxValue;
        _itemClass = itemClass;
        scrollView.Viewport.On<GeometryChanged>(_ => Compute());
    }

    public float ItemWidth { get; private set; }
    public int Columns { get; private set; }

    public void Compute()
    {
        var width = _scrollView.Viewport.Width;
        var isUnchanged = ItemWidth > 0 && Math.Abs(width - _lastViewportWidth) < 1;
        if (width <= 0 || isUnchanged)
            return;
        _lastViewportWidth = width;
        var fitting = (int)((width + _spacing) / (_minWidth + _spacing));
        Columns = Math.Min(Math.Max(fitting, _minCols), _maxCols);
        ItemWidth = (width - _spacing * (Columns - 1)) / Columns;
        foreach (var item in _scrollView.Children.Where(child => _itemClass is null || child.HasClass(_itemClass)))
            Apply(item);
    }

    /// <summary>Gives an item that was added later the computed width.</summary>
    public void Apply(Element item)
    {
        if (ItemWidth > 0)
            item.Style.Width = ItemWidth;
    }

    /// <summary>Makes the next <see cref="Compute"/> run although the width has not changed.</summary>
    public void Reset() => _lastViewportWidth = 0;
}
