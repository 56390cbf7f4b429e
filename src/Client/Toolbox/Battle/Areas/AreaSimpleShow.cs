namespace Kiv;

using global::Core.Defines;
using Hexmarch.Engine;

/// <summary>A territory without a label, coloured by relation with materials of its own.</summary>
public class AreaSimpleShow : AreaShape
{
    public Material? line_none,
        line_green,
        line_blue,
        line_red;
    public Material? arealine_none,
        arealine_green,
        arealine_blue,
        arealine_red;
    public Material? mesh_none,
        mesh_green,
        mesh_blue,
        mesh_red;
    public Material? mesh_none_select,
        mesh_green_select,
        mesh_blue_select,
        mesh_red_select;

    private Relation _relation;

    public void SetRelation(Relation relation)
    {
        _relation = relation;
        line.SetMaterial(Choose(line_none, line_green, line_blue, line_red));
        areaLine.SetMaterial(Choose(arealine_none, arealine_green, arealine_blue, arealine_red));
        Cancel();
    }

    public void Select() =>
        mesh.Materials = [Choose(mesh_none_select, mesh_green_select, mesh_blue_select, mesh_red_select)];

    public void Cancel() => mesh.Materials = [Choose(mesh_none, mesh_green, mesh_blue, mesh_red)];

    private Material? Choose(Material? none, Material? self, Material? partner, Material? enemy) =>
        _relation switch
        {
            Relation.Self => self,
            Relation.Partner => partner,
            Relation.Enemy => enemy,
            _ => none,
        };
}
