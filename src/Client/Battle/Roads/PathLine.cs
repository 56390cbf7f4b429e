namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>A smooth line along a path of cells. Several users may share one: it stays until the last has hidden it.</summary>
public abstract class PathLine : Component
{
    public Ribbon line = null!;
    public Vector3 offset;

    /// <summary>The least width in the table view. It grows with the zoom, but less.</summary>
    public float farWidth;

    protected readonly List<Vector3> list = [];
    private float? _usualWidth;

    /// <summary>How many have shown it and not hidden it yet.</summary>
    public int total { get; private set; }
    public Vector2Int[] pathList { get; private set; } = [];

    /// <summary>Fewer than two cells are no line.</summary>
    public void SetPath(Vector2Int[] cells)
    {
        pathList = cells;
        line.SceneObject.Active = cells.Length >= 2;
        if (cells.Length < 2)
            return;
        list.Clear();
        MakeLine(cells);
        line.SetPoints(list.Select(point => point + offset));
    }

    public void ClearPath() => SetPath([]);

    public void ShowPath(Vector2Int[] cells)
    {
        if (++total == 1)
            SetPath(cells);
    }

    public void HidePath()
    {
        if (total > 0 && --total == 0)
            line.SceneObject.Active = false;
    }

    /// <summary>Keeps the line visible from afar. Zoom 0 gives it its usual width.</summary>
    public void FitZoom(float zoom)
    {
        _usualWidth ??= line.Width;
        line.FitZoom(_usualWidth.Value, farWidth, zoom);
    }

    public void ChangeMaterial(Material? material) => line.SetMaterial(material);

    public void ChangeColor(Colour colour) => line.SetColour(colour);

    protected abstract void MakeLine(Vector2Int[] cells);
}
