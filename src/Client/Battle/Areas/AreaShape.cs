namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>One territory as a thin dividing line on the terrain and as a filled shape with a border.</summary>
public abstract class AreaShape : Component
{
    public Ribbon line = null!,
        areaLine = null!;
    public MeshRenderer mesh = null!;

    public void ShowDivider(IEnumerable<Vector3> points) => line.SetPoints(points);

    public void ShowAreaLine(IEnumerable<Vector3> points) => areaLine.SetPoints(points.Reverse());

    public void ShowArea(IReadOnlyList<Vector3> points)
    {
        mesh.Mesh = Polygons.GenPolyMesh(points);
        ShowAreaLine(points);
    }

    public void Clear()
    {
        line.Clear();
        areaLine.Clear();
        mesh.Mesh = null;
    }

    public void ChangeMaterial(Material? material) => line.SetMaterial(material);

    public void ChangeColor(Colour colour)
    {
        line.SetColour(colour);
        areaLine.SetColour(colour);
        mesh.Material.Colour = colour;
    }
}
