/*
 * Keeps one flag for each end of a path and shows the line when a cell is announced while both are
 * clear, hiding it once both are clear again. The line is made on the first Show with a cell, from
 * the path held then, so SetPath has to come earlier.
 */
namespace Kiv;

using System.Numerics;
using Hexmarch;

/// <summary>A line between two cells that is shown while at least one of its ends is.</summary>
public sealed class Road
{
    private Vector2Int[] path = [];
    private bool _startShow,
        _endShow;

    public RoadLine? line { get; private set; }
    public Vector2Int start => path[0];
    public Vector2Int end => path[^1];

    public void SetPath(Vector2Int[] cells) => path = cells;

    public void Show(Vector2Int cell)
    {
        if (line is null)
            Init();
        // Tested before the flags change, so the second end does not show the line again.
        if (!_startShow && !_endShow)
            Show();
        _startShow |= cell == start;
        _endShow |= cell == end;
    }

    public void Hide(Vector2Int cell)
    {
        // Clears only the matching end: with both shown, hiding start leaves _endShow true and the
        // line visible.
        _startShow &= cell != start;
        _endShow &= cell != end;
        if (!_startShow && !_endShow)
            Hide();
    }

    public void Show() => line?.Show();

    public void Hide() => line?.Hide();

    public List<Vector3> MakeLine()
    {
        List<Vector3> points = [Cells.Centre(start)];
        for (var i = 1; i + 1 < path.Length; i++)
            points.AddFlatCell(path[i - 1], path[i], path[i + 1]);
        points.Add(Cells.Centre(end));
        return points;
    }

    private void Init()
    {
        line = ObjectService.single.MakeBase<RoadLine>("Road/Road");
        line?.SetList(MakeLine());
    }
}
