namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;
using Vector3 = System.Numerics.Vector3;

/// <summary>Draws an outline on the ground as a line, as a filled surface, or both.</summary>
public class AreaItem : Component
{
    public bool line;
    public bool mesh;
    public List<Vector3> list = [];
    public MeshRenderer? filter;
    public Ribbon? lineRenderer;

    /// <summary>False while the outline is being made.</summary>
    public bool check { get; private set; }

    public void SetList(List<Vector3> list)
    {
        this.list = list;
        Make();
    }

    public void Clear() => SetList([]);

    public void Make()
    {
        check = false;
        if (line)
            lineRenderer?.SetPoints(list);
        if (mesh && filter is not null)
            filter.Mesh = GenPolyMesh(list);
        check = true;
    }

    public static Mesh GenPolyMesh(IReadOnlyList<Vector3> polyVerts) => Polygons.GenPolyMesh(polyVerts);

    /// <summary>Empty when the outline cannot be filled. Flipped triangles show their other side.</summary>
    public static int[] PolygonToTriangles(IReadOnlyList<Vector3> polygonVertex, bool filpTriangle) =>
        Polygons.PolygonToTriangles(polygonVertex, filpTriangle);

    /// <summary>An area is always drawn with its own material.</summary>
    public void ChangeMaterial(Material material) { }

    public void ChangeColor(Colour color) => filter?.Material.Colour = color.WithAlpha(filter.Material.Colour.A);

    public void ChangeAlpha(float a) => filter?.Material.Colour = filter.Material.Colour.WithAlpha(a);
}
