namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>The path that is being picked: an arch from each waypoint to the next, and one on to the pointer.</summary>
public class DragSelectPositions : Component
{
    /// <summary>The arch to the pointer.</summary>
    public ShowGuide arrowRenderer = null!;

    /// <summary>The template of the other arches.</summary>
    public SceneObject arrowRendererItem = null!;
    public RoadShow roadShow = null!;

    private readonly List<ShowGuide> _guides = [];
    private bool _show;

    public IReadOnlyList<ShowGuide> arrowRendererList => _guides;

    public void Show() => _show = true;

    public void Hide() => _show = false;

    public bool IsShow() => _show;

    /// <summary>The pointer is at no waypoint.</summary>
    public void SelectNone(Vector3 pointer, IReadOnlyList<Vector2Int> paths)
    {
        SelectPositions(paths);
        if (paths.Count > 0)
            arrowRenderer.SetPositions(Cells.Centre(paths[^1]), pointer);
    }

    public void SelectPositions(IReadOnlyList<Vector2Int> paths)
    {
        _show = true;
        RefreshList(paths);
        arrowRenderer.Clear();
    }

    public void Ok() => _guides.ForEach(guide => guide.SetType("ok"));

    public void Error() => _guides.ForEach(guide => guide.SetType("error"));

    public void Clear()
    {
        RefreshList([]);
        arrowRenderer.Clear();
        Error();
    }

    public void ShowRoads(Vector2Int[]?[] segments) => roadShow.SetPath(Cells.Join(segments));

    private void RefreshList(IReadOnlyList<Vector2Int> paths)
    {
        while (_guides.Count < paths.Count - 1)
            _guides.Add(arrowRendererItem.Clone(SceneObject).Get<ShowGuide>()!);
        for (var i = 0; i < _guides.Count; i++)
        {
            if (i < paths.Count - 1)
                _guides[i].SetPositions(Cells.Centre(paths[i]), Cells.Centre(paths[i + 1]));
            else
                _guides[i].Clear();
        }
    }
}
