namespace Kiv;

using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>Lets a horizontal scroll area snap to whole pages.</summary>
public class ScrollRectHelper : Component, IDragBegin, IDragEnd
{
    private int _lastPage;
    private bool _isDragged;

    /// <summary>How fast the page is approached, per second.</summary>
    public float smooting = 5;
    public float itemCount;

    /// <summary>Items on one page.</summary>
    public int pageCount = 1;

    /// <summary>The page that is shown or approached.</summary>
    public int nowindex { get; private set; }

    private ScrollArea Area => SceneObject.GetOrAdd<ScrollArea>();

    public void ListPageValueInit() => _lastPage = Math.Max(0, (int)(itemCount / pageCount) - 1);

    public void BtnLeftGo() => GoTo(nowindex - 1);

    public void BtnRightGo() => GoTo(nowindex + 1);

    public void OnDragBegin(PointerInfo pointer) => _isDragged = true;

    public void OnDragEnd(PointerInfo pointer)
    {
        _isDragged = false;
        // Exactly between two pages, the first one wins.
        GoTo((int)MathF.Ceiling(Area.Place.X * _lastPage - 0.5f));
    }

    protected override void WhenCreated() => ListPageValueInit();

    protected override void EachFrame()
    {
        if (_isDragged)
            return;
        var place = Area.Place;
        var target = _lastPage == 0 ? 0 : (float)nowindex / _lastPage;
        Area.Place = place with { X = MathTools.linear(place.X, target, Stage.Clock.Delta * smooting) };
    }

    private void GoTo(int page) => nowindex = Math.Clamp(page, 0, _lastPage);
}
