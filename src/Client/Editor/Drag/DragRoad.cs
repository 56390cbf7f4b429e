namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>The road, river or wall that is being drawn: a line between two marks, in a valid or an invalid look.</summary>
public class DragRoad : Component
{
    public SceneObject start = null!,
        end = null!;
    public Material? okMaterial,
        errorMaterial;
    public RoadShow roadShow = null!;

    private bool show,
        error;
    private List<Vector2Int> positionList = [];

    public Vector2Int startP { get; private set; }
    public Vector2Int endP { get; private set; }

    public void Show() => SceneObject.Active = show = true;

    /// <summary>It is invalid until the next <see cref="ShowOk"/>.</summary>
    public void Hide()
    {
        show = false;
        error = true;
        SceneObject.Active = false;
        roadShow.ClearPath();
        positionList = [];
    }

    public bool IsShow() => show;

    public bool IsOk() => !error;

    public void SetStart(Vector2Int cell, float height)
    {
        startP = cell;
        start.Position = Cells.Centre(cell) with { Y = height };
        SetEnd(cell, height);
    }

    public void SetEnd(Vector2Int cell, float height)
    {
        endP = cell;
        end.Position = Cells.Centre(cell) with { Y = height };
    }

    public bool IsChangeEnd(Vector2Int cell) => cell != endP;

    public void ShowRoads(IEnumerable<Vector2Int> roads, IReadOnlyDictionary<Vector2Int, float> heights)
    {
        positionList = [.. roads];
        roadShow.cellY = heights;
        roadShow.SetPath([.. positionList]);
    }

    /// <summary>The cells that are shown; a release builds exactly these.</summary>
    public List<Vector2Int> GetPositionList() => positionList;

    public void ShowOk() => ShowLook(isOk: true);

    public void ShowError() => ShowLook(isOk: false);

    private void ShowLook(bool isOk)
    {
        if (!show)
            return;
        GameCenter.single.PlayEFF(isOk ? SoundType.Cast : SoundType.Hit);
        error = !isOk;
        roadShow.ChangeMaterial(isOk ? okMaterial : errorMaterial);
    }
}
