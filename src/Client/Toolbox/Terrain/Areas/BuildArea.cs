namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;
using Vector3 = System.Numerics.Vector3;

/// <summary>
/// An area on the board that is outlined by hand: a marker at every corner cell, and the surface between them.
/// </summary>
public class BuildArea : Component
{
    private const float Selected = 0.5f;
    private const float AtRest = 0.25f;

    [Saved]
    public sealed class AreaEdge
    {
        public Vector3Int p;
        public SceneObject? o;
    }

    /// <summary>Where the markers stand.</summary>
    public SceneObject? body;

    /// <summary>Templates of a corner's marker and of the middle's.</summary>
    public SceneObject? edgePre,
        pointPre;
    public Material? edgeMaterial;
    public Colour color;
    public AreaItem? areaItem;

    /// <summary>The corners, in drawing order.</summary>
    public List<AreaEdge> list = [];
    public AreaEdge? center;

    /// <summary>Bounds of the markers, y along z.</summary>
    public float maxX,
        minX,
        maxY,
        minY;

    private AreaEdge? _dragged;

    /// <summary>The corner that was made first or named last.</summary>
    public AreaEdge? start { get; private set; }

    public void Init() => RandomColor();

    public void RandomColor()
    {
        color = new(Part(), Part(), Part(), 0);
        areaItem?.ChangeColor(color);
        static float Part() => Random.Shared.Next(100) / 100f;
    }

    public AreaEdge? Get(Vector3Int p) => list.Find(edge => edge.p == p);

    /// <summary>Adds a corner and selects it; an existing one is only selected.</summary>
    public void Add(Vector3Int p, Vector3 position)
    {
        _dragged = Get(p);
        if (_dragged is null)
        {
            list.Add(_dragged = new() { p = p, o = MakeMarker(edgePre, position) });
            start ??= _dragged;
            Set(_dragged.o, Selected);
        }
        Refresh();
    }

    /// <summary>Moves the selected corner.</summary>
    public void Move(Vector3Int p, Vector3 position)
    {
        if (_dragged is null)
            return;
        _dragged.p = p;
        _dragged.o?.LocalPosition = position;
        Refresh();
    }

    public void Remove(Vector3Int p)
    {
        if (Get(p) is not { } edge)
            return;
        edge.o?.Destroy();
        list.Remove(edge);
        if (start == edge)
            start = list.FirstOrDefault();
        Refresh();
    }

    public void Refresh(Vector3Int p)
    {
        start = Get(p) ?? start;
        Refresh();
    }

    /// <summary>Rebuilds the surface, which needs three corners.</summary>
    public void Refresh()
    {
        if (list.Count <= 2)
            return;
        List<Vector3> points = [.. list.Where(edge => edge.o is not null).Select(edge => edge.o!.Position)];
        minX = points.Min(point => point.X);
        maxX = points.Max(point => point.X);
        minY = points.Min(point => point.Z);
        maxY = points.Max(point => point.Z);
        areaItem?.SetList(points);
    }

    public void RefreshAll()
    {
        Refresh();
        areaItem?.ChangeColor(color);
        foreach (var marker in Markers)
        {
            if (edgeMaterial is not null)
                marker.Materials = [edgeMaterial];
        }

        SetAll(AtRest);
    }

    public void Select()
    {
        SetAll(Selected);
        _dragged = null;
    }

    public void UnSelect()
    {
        SetAll(AtRest);
        _dragged = null;
    }

    public void Set(SceneObject? obj, float alpha)
    {
        if (obj?.Get<MeshRenderer>() is { } marker)
            SetAlpha(marker, alpha);
        areaItem?.ChangeAlpha(alpha);
    }

    public void SetCenter(Vector3Int p, Vector3 position)
    {
        center ??= new() { o = MakeMarker(pointPre, position) };
        center.p = p;
        center.o?.LocalPosition = position;
    }

    /// <summary>Every corner belongs to the cell where its marker stands now.</summary>
    public void FixPosition()
    {
        foreach (var edge in list)
        {
            if (edge.o is not null)
                edge.p = MathTools.ToVector3(HexCube.FromPosition(edge.o.Position).ToOffset());
        }
    }

    /// <summary>Whether a point lies in the box around the area.</summary>
    public bool IsIn(Vector3 p)
    {
        LogTools.Log("{0} {1} {2} {3} {4}", [p, minX, maxX, minY, maxY]);
        return minX < p.X && p.X < maxX && minY < p.Z && p.Z < maxY;
    }

    public bool Check() => areaItem is { check: true };

    /// <summary>Whether two corners lie side by side in one row or column.</summary>
    public static bool IsHorn(AreaEdge prev, AreaEdge next) =>
        Math.Abs(prev.p.X - next.p.X) + Math.Abs(prev.p.Z - next.p.Z) == 1;

    private static readonly HexDirectionRow[] Around =
    [
        HexDirectionRow.S,
        HexDirectionRow.SW,
        HexDirectionRow.NW,
        HexDirectionRow.N,
        HexDirectionRow.NE,
        HexDirectionRow.SE,
    ];

    /// <summary>The first corner on a neighbouring cell that is not to be ignored.</summary>
    public AreaEdge? FindNextEdge(AreaEdge area, IReadOnlySet<Vector3Int> ignored)
    {
        foreach (var direction in Around)
        {
            var cell = MathTools.ToVector3(HexCube.GetPoint(MathTools.ToVector2(area.p), direction));
            if (!ignored.Contains(cell) && Get(cell) is { } edge)
                return edge;
        }
        return null;
    }

    private IEnumerable<MeshRenderer> Markers =>
        list.Select(edge => edge.o?.Get<MeshRenderer>()).OfType<MeshRenderer>();

    private void SetAll(float alpha)
    {
        foreach (var marker in Markers)
            SetAlpha(marker, alpha);
        areaItem?.ChangeAlpha(alpha);
    }

    private static void SetAlpha(MeshRenderer marker, float alpha) =>
        marker.Material.Colour = marker.Material.Colour.WithAlpha(alpha);

    private SceneObject? MakeMarker(SceneObject? template, Vector3 position)
    {
        var marker = template?.Clone(body ?? SceneObject);
        marker?.LocalPosition = position;
        return marker;
    }
}
